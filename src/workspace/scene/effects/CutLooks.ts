import { LineBasicMaterial, type Material, type Object3D, type Plane, ShaderChunk } from 'three';
import { sceneAccess } from '../sceneAccess.ts';

// Without `centroid`, a pixel that a triangle covers only in part would be judged by a place beside the triangle.
for (const part of ['clipping_planes_pars_vertex', 'clipping_planes_pars_fragment'] as const)
  ShaderChunk[part] = ShaderChunk[part].replace('varying', 'centroid varying');

// Some samples of a pixel lie beside a short line that leads away from the viewer. Computed there, its depth would
// make it show through the cap in front of it.
ShaderChunk.clipping_planes_pars_vertex += '\n#ifdef CUT_LINE\ncentroid varying float lineDepth;\n#endif\n';
ShaderChunk.clipping_planes_pars_fragment += '\n#ifdef CUT_LINE\ncentroid varying float lineDepth;\n#endif\n';
ShaderChunk.clipping_planes_vertex +=
  '\n#ifdef CUT_LINE\nlineDepth = 0.5 + 0.5 * gl_Position.z / gl_Position.w;\n#endif\n';
ShaderChunk.clipping_planes_fragment += '\n#ifdef CUT_LINE\ngl_FragDepth = lineDepth;\n#endif\n';

/** An object with one material, or with several for different ranges. */
export type Drawn = Object3D & { material: Material | Material[] };
export const isDrawn = (object: Object3D): object is Drawn => 'material' in object;

/**
 * Gives objects looks that the section planes cut. Materials are shared, so each has one cut twin for all objects. It
 * holds the live list of planes: what happens to a plane shows in the next frame.
 */
export class CutLooks {
  private readonly planes: Plane[];
  private readonly twins = new Map<Material, Material>();
  private readonly originals = new WeakMap<Material, Material>();
  private shown: readonly Drawn[] = [];
  private intersection = false;

  constructor(planes: Plane[]) {
    this.planes = planes;
  }

  /** Cuts these and restores all others. With `intersection`, only what all planes cut away is removed. */
  show(objects: readonly Drawn[], intersection: boolean): void {
    this.intersection = intersection;
    for (const twin of this.twins.values()) twin.clipIntersection = intersection;
    for (const object of this.shown) this.restore(object);
    for (const object of objects) this.cut(object);
    this.shown = objects;
  }

  cut(object: Drawn): void {
    this.paint(object, material => this.twinOf(material));
  }

  restore(object: Drawn): void {
    this.paint(object, material => this.originals.get(material) ?? material);
  }

  private paint(object: Drawn, by: (material: Material) => Material): void {
    const { material, parent } = object;
    object.material = Array.isArray(material) ? material.map(by) : by(material);
    if (parent) sceneAccess?.entityGroup.bodyChanged(parent);
  }

  private twinOf(material: Material): Material {
    const known = this.originals.has(material) ? material : this.twins.get(material);
    if (known) return known;
    const twin = material.clone();
    twin.clippingPlanes = this.planes;
    twin.clipIntersection = this.intersection;
    if (twin instanceof LineBasicMaterial) twin.defines = { ...twin.defines, CUT_LINE: '' };
    this.twins.set(material, twin);
    this.originals.set(twin, material);
    const end = () => {
      material.removeEventListener('dispose', end);
      this.twins.delete(material);
      twin.dispose();
    };
    material.addEventListener('dispose', end);
    return twin;
  }
}
