import { BufferGeometry, Group, LineSegments, type Vector3 } from 'three';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ViewState } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { releaseGeometries } from '../../scene/registry/Element.ts';
import { DashedElement } from './DashedElement.ts';
import { dashedCopy } from './dashedCopy.ts';

/** The ids of the axes as elements and as entities. */
export const AxisId = { X: 'X', Y: 'Y', Z: 'Z' } as const;
export type AxisId = (typeof AxisId)[keyof typeof AxisId];

/** An axis of the world, as far as the default planes reach. */
export class Axis extends DashedElement {
  readonly isAxis = true;
  readonly axisId: AxisId;
  readonly name: string;
  readonly normal: Vector3;
  private forward: number;
  private reverse: number;
  private readonly line: LineSegments;

  constructor(axisId: AxisId, direction: Vector3, forward: number, reverse: number) {
    super();
    this.id = axisId;
    this.axisId = axisId;
    this.entityId = axisId;
    this.name = `${axisId}轴`;
    this.normal = direction.clone();
    this.forward = forward;
    this.reverse = reverse;
    const key = axisId.toLowerCase() as Lowercase<AxisId>;
    this.line = new LineSegments(undefined, materialStore.getMaterial('DatumLineMaterials', key));
  }

  override buildObject3d(): void {
    this.drawLine();
    const group = new Group().add(this.line);
    group.elementRef = this;
    this.display = group;
  }

  /** Runs whenever a plane is shown or hidden. Mostly the ends stay as they are. */
  setAxisParams(forward: number, reverse: number): void {
    if (forward === this.forward && reverse === this.reverse) return;
    this.forward = forward;
    this.reverse = reverse;
    this.drawLine();
    if (!this.viewObj) return;
    releaseGeometries(this.viewObj);
    this.viewObj.clear();
    this.viewObj.add(this.makeEdge2());
    this.show(this.viewState);
  }

  makeEdge2(): LineSegments2 {
    return dashedCopy(this.line.geometry);
  }

  protected override makeCopies(): LineSegments2[] {
    return [this.makeEdge2()];
  }

  protected override show(state: ViewState): void {
    const key = state === ViewState.Highlight ? 'dashHighlight' : 'dashSelected';
    for (const line of this.copies) line.material = materialStore.getMaterial('Edge2Materials', key);
  }

  private drawLine(): void {
    const end = (distance: number) => this.normal.clone().multiplyScalar(distance);
    this.line.geometry.dispose();
    this.line.geometry = new BufferGeometry().setFromPoints([end(this.reverse), end(this.forward)]);
    this.line.computeLineDistances();
  }
}
