import { BufferGeometry, Group, Line, Vector3 } from 'three';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ViewState } from '../../scene/enums.ts';
import type { DashedMaterial } from '../../scene/materials/dashedLines.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { Triple } from '../../scene/types.ts';
import { DashedElement } from './DashedElement.ts';
import { dashedCopy } from './dashedCopy.ts';

/** A dashed line with dots between the dashes: each segment is drawn twice. */
export class DatumLineElement extends DashedElement {
  private geometry: BufferGeometry | null = null;

  /** Drawn a tenth longer at each end. */
  setEnds(start: Triple | undefined, end: Triple | undefined): void {
    if (!start || !end) return;
    const [from, to] = [new Vector3(...start), new Vector3(...end)];
    const beyond = from.clone().sub(to).multiplyScalar(0.1);
    this.geometry = new BufferGeometry().setFromPoints([from.add(beyond), to.sub(beyond)]);
  }

  override buildObject3d(): void {
    const { geometry } = this;
    if (!geometry) return;
    const material = materialStore.getMaterial('DatumLineMaterials', 'outwork');
    const group = new Group().add(
      new Line(geometry, material).computeLineDistances(),
      new Line(geometry, material.getDotLineMaterial()),
    );
    group.elementRef = this;
    this.display = group;
  }

  getLineMaterial(state: ViewState): DashedMaterial {
    const key =
      state === ViewState.Highlight ? 'highlight' : state === ViewState.Selected ? 'select' : 'outwork';
    return materialStore.getMaterial('DatumLineMaterials', key) as DashedMaterial;
  }

  makeEdge2(): LineSegments2 {
    return dashedCopy(this.geometry);
  }

  protected override makeCopies(): LineSegments2[] {
    return [this.makeEdge2(), this.makeEdge2()];
  }

  protected override show(state: ViewState): void {
    const material = this.getLineMaterial(state) as LineSegments2['material'] & DashedMaterial;
    const [line, dots] = this.copies;
    if (!('isLineMaterial' in material) || !line || !dots) return;
    line.material = material;
    dots.material = material.getDotLineMaterial() as LineSegments2['material'];
  }
}
