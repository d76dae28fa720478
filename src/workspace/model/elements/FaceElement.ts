/*
 * Holds the triangle patches of a body's face, sorts them by material for the body to draw, and
 * builds the face's own objects for taps and highlights. `takeRecords` fills the patches that
 * everything else reads. `mergeGeometry` settles texture, colour and opacity, and `deleteUV`
 * relies on the texture name it leaves behind. The highlight in `viewObj` is an outline from the
 * neighbouring edges plus a surface, both recoloured by `updateViewObj`.
 */
import { Group, type Material, Mesh, type MeshPhongMaterial, type Object3D, type Ray } from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { scene } from '../../scene/currentScene.ts';
import { FlatShadingMode } from '../../scene/displayToggles.ts';
import { ElementType, type GeomType, RenderMode, ViewState } from '../../scene/enums.ts';
import { textureStore } from '../../scene/materials/appearanceTextures.ts';
import { entityMaterialStore } from '../../scene/materials/entityMaterialStore.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element } from '../../scene/registry/Element.ts';
import type { Entity } from '../../scene/types.ts';
import { type DisplayRecord, kindOf } from '../body/displayRecords.ts';
import { Triangles } from '../body/Triangles.ts';

/** The patches of a body by the material that draws them; null stands for the body's own. */
export type FaceGroups = Map<MeshPhongMaterial | null, Triangles[]>;

type BodyWithMaterial = Partial<Entity> & { material?: MeshPhongMaterial | null };

/** The outline of a face with more edges would take too long to draw when it is highlighted. */
const outlineLimit = 100;
const none: readonly never[] = [];

/** A face of a body. The body draws it; its own display object is what a tap tests. */
export class FaceElement extends Element {
  override piece = true;
  override type: ElementType = ElementType.FACE;
  patches: readonly Triangles[] = none;
  surfaceType?: GeomType;
  geometry: { area?: number; box?: { MinCorner?: readonly number[]; MaxCorner?: readonly number[] } } = {};
  /** Its own look, if it has one. */
  color?: string;
  opacity?: number;
  texture?: string;

  get points(): readonly Float32Array[] {
    return this.patches.map(({ position }) => position);
  }

  isNear(ray: Ray): boolean {
    return this.patches.some(patch => patch.isNear(ray));
  }

  override takeRecords(records: readonly DisplayRecord[]): void {
    // Records of other kinds are dropped, so a face may end up without patches.
    this.patches = records.filter(record => kindOf(record) === 't').map(record => new Triangles(record));
    // Only threads come with texture coordinates.
    if (this.patches.some(({ uv }) => uv)) this.texture = 'thread';
  }

  override buildObject3d(renderMode: RenderMode = RenderMode.Shaded): void {
    if (this.display) return;
    const { material } = (this.entityRef ?? {}) as BodyWithMaterial;
    const group = new Group();
    // The meshes share the geometry of the patches, and the body's material goes before the one
    // for the render mode.
    for (const { geometry } of this.patches)
      group.add(new Mesh(geometry, material ?? materialStore.getMaterialByRenderMode(renderMode, 'normal')));
    group.visible = this.active;
    group.elementRef = this;
    this.display = group;
  }

  /** Files its patches under the materials that draw them. */
  mergeGeometry(groups: FaceGroups): void {
    // An unusable name is cleared on the element itself, so that `deleteUV` later treats the face
    // as untextured.
    if (!this.texture || this.texture === 'None' || !isTexture(this.texture)) this.texture = undefined;
    const { texture } = this;
    const { material: body } = (this.entityRef ?? {}) as BodyWithMaterial;
    // Without a colour of its own it takes the body's: a thread looks like its screw.
    const color = this.color ?? body?.color.getHex();
    // A face with its own colour is opaque unless it says otherwise. On a body with opacity 0.4, a
    // coloured face without an opacity gets 1, and one without a colour gets 0.4.
    const opacity = this.opacity || (this.color ? 1 : (body?.opacity ?? 1));
    let material: MeshPhongMaterial | null = null;
    for (const patch of this.patches) {
      // Has to come before the next test, which chooses the textured material by `patch.uv`.
      if (texture && !patch.uv) patch.assignUV();
      if (patch.uv) material = entityMaterialStore.tryGetMaterial(color, opacity, texture);
      else if (this.color || this.opacity !== undefined)
        material = entityMaterialStore.tryGetMaterial(color, opacity);
      if (texture === 'thread') patch.fitThread();
      // A `Map` compares materials by identity, so patches share a group only if the store gave
      // them the very same object. The key stays null for a face without a look of its own.
      const group = groups.get(material);
      if (group) group.push(patch);
      else groups.set(material, [patch]);
    }
  }

  override getViewObj(): Group {
    const made = this.viewObj as Group | null;
    if (made) return made;
    const view = new Group().add(
      this.makeLoop(materialStore.getMaterial('Edge2Materials', 'selected')),
      this.makeSurface(overlay('faceSelected')),
    );
    this.viewObj = view;
    return view;
  }

  override updateViewObj(state: ViewState): void {
    // Preview recolours the face's own meshes, not the view object. It has no entry in `looks`, so
    // the method ends right after.
    if (state === ViewState.Preview) {
      const material = materialStore.getMaterialByRenderMode(scene?.renderMode, 'preview');
      for (const mesh of (this.obj3d?.children ?? []) as Mesh[]) mesh.material = material;
    }
    const look = looks[state];
    // A state without an entry, such as the normal one, leaves the view object as it was and
    // doesn't create one.
    if (!look) return;
    const [outline, surface] = [
      materialStore.getMaterial('Edge2Materials', look.outline),
      overlay(look.surface),
    ];
    this.getViewObj().traverse((object: Object3D) => {
      // `LineSegments2` is itself a `Mesh`, so it has to be tested first, or the outline would get
      // the surface's material.
      if (object instanceof LineSegments2) object.material = outline;
      else if (object instanceof Mesh) object.material = surface;
    });
  }

  /** Its edges as wide lines. */
  makeLoop(material: LineMaterial): Group {
    const outline = new Group();
    // The relations are nested lists that may hold null, so they are flattened and filtered before
    // counting.
    const edges = this.topoRelations.flat().filter(edge => edge !== null) as OutlineEdge[];
    // 100 edges still get an outline; from 101 on the group stays empty and the surface alone
    // shows the highlight.
    if (edges.length > outlineLimit) return outline;
    for (const edge of edges) {
      const line = edge.makeEdge2();
      line.material = material;
      outline.add(line);
    }
    return outline;
  }

  makeSurface(material: Material): Group {
    const surface = new Group();
    for (const { geometry } of this.patches) surface.add(new Mesh(geometry, material));
    return surface;
  }

  /**
   * A textured face keeps its coordinates, because its material still needs them.
   */
  deleteUV(): void {
    if (!this.texture) for (const patch of this.patches) patch.deleteUV();
  }
}

/** A face of a mesh body. */
export class MeshElement extends FaceElement {
  override type: ElementType = ElementType.MESH;
  surfacetype?: GeomType;
}

interface OutlineEdge extends Element {
  makeEdge2(): LineSegments2;
}

/**
 * Also the list of states that `updateViewObj` reacts to with a view object.
 */
const looks: Partial<
  Record<ViewState, { outline: 'highlightNormal' | 'selected'; surface: 'faceHighlight' | 'faceSelected' }>
> = {
  [ViewState.Highlight]: { outline: 'highlightNormal', surface: 'faceHighlight' },
  [ViewState.Selected]: { outline: 'selected', surface: 'faceSelected' },
};

/**
 * The material is shared by all faces, so one change serves them all. Flat shading is compiled
 * into the shader, which is why a change needs `needsUpdate`; comparing first avoids a rebuild on
 * each call.
 */
export function overlay(key: 'faceHighlight' | 'faceSelected'): MeshPhongMaterial {
  const material = materialStore.getMaterial('Edge2Materials', key);
  if (material.flatShading !== FlatShadingMode) {
    material.flatShading = FlatShadingMode;
    material.needsUpdate = true;
  }
  return material;
}

/**
 * Threads pass without a lookup in the texture store.
 */
const isTexture = (name: string) => name === 'thread' || textureStore.searchTextureByName(name) !== null;
