import { BufferAttribute, BufferGeometry, Group, type Material, Mesh } from 'three';
import { ElementType, ViewState } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element } from '../../scene/registry/Element.ts';
import { type DisplayRecord, positionsOf, triangleIndexOf } from '../body/displayRecords.ts';

/** A closed area of a sketch, filled faintly. */
export class SketchRegionElement extends Element {
  override type: ElementType = ElementType.SKETCHREGION;

  private geometries: readonly BufferGeometry[] = [];
  private work = false;

  override takeRecords(records: readonly DisplayRecord[]): void {
    this.geometries = records.map(regionGeometry);
  }

  override buildObject3d(): void {
    const group = this.surface(this.geometries, this.look);
    group.elementRef = this;
    this.display = group;
  }

  override updateViewObj(state: ViewState): void {
    const meshes = (this.display?.children ?? []) as Mesh[];
    if (state === ViewState.Preview || state === ViewState.Normal) {
      const preview = materialStore.getMaterial('SketchRegionMaterials', 'preview');
      for (const mesh of meshes) mesh.material = state === ViewState.Preview ? preview : this.look;
    } else if (state === ViewState.Highlight && this.display) {
      const material = materialStore.getMaterial('SketchRegionMaterials', 'highlight');
      this.viewObj ??= new Group().add(this.surface(this.geometries, material));
    }
  }

  /** The region of the open sketch shows through the bodies before it. */
  setWorkMode(flag: boolean): void {
    this.work = flag;
  }

  getVisible(): boolean {
    return this.display?.visible ?? false;
  }

  private get look(): Material {
    return materialStore.getMaterial('SketchRegionMaterials', this.work ? 'normal' : 'outwork');
  }

  private surface(geometries: readonly BufferGeometry[], material: Material): Group {
    const group = new Group();
    for (const geometry of geometries) group.add(new Mesh(geometry, material));
    return group;
  }
}

function regionGeometry(record: DisplayRecord): BufferGeometry {
  const geometry = new BufferGeometry();
  const position = positionsOf(record).slice();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setIndex(new BufferAttribute(Uint32Array.from(triangleIndexOf(record, position.length / 3)), 1));
  geometry.computeVertexNormals();
  return geometry;
}
