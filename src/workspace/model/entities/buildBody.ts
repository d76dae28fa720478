import { LineSegments, Mesh, type MeshPhongMaterial } from 'three';
import { assignUV } from '../../scene/assignUV.ts';
import { ElementType, RenderOrder } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { Body } from '../body/Body.ts';
import { mergePolylines, type Polyline } from '../body/Polyline.ts';
import { mergeTriangles, type Triangles } from '../body/Triangles.ts';
import { FaceElement, type FaceGroups, MeshElement } from '../elements/FaceElement.ts';

/** A mesh of a body: the faces of one material. */
export class BodyMesh extends Mesh {
  declare material: MeshPhongMaterial;
  /** The material that it was built with. Render modes and see-through bodies return to it. */
  material0: MeshPhongMaterial;
  /** True if its faces have a look of their own, which they keep when the body gets another. */
  readonly colored: boolean;

  constructor(geometry: Mesh['geometry'], material: MeshPhongMaterial, colored: boolean) {
    super(geometry, material);
    this.material0 = material;
    this.colored = colored;
  }
}

/** However many faces and edges a body has, it is drawn with one mesh for each material and one object for its edges. */
export function buildBody(elements: readonly Element[], material: MeshPhongMaterial): Body {
  const { groups, lines } = piecesOf(elements, material);
  const body = new Body(elements);
  for (const [own, patches] of groups) body.add(meshOf(patches, own ?? material, own !== null));
  return body.add(edgesOf(lines));
}

/** What is drawn of the elements: patches by their own material, or by none for the body's, and the lines of edges. */
export function piecesOf(
  elements: readonly Element[],
  material: MeshPhongMaterial,
): { groups: FaceGroups; lines: Polyline[] } {
  const groups: FaceGroups = new Map();
  const lines: Polyline[] = [];
  for (const element of elements) collect(element, material, groups, lines);
  return { groups, lines };
}

export function meshOf(
  patches: readonly Triangles[],
  material: MeshPhongMaterial,
  colored: boolean,
): BodyMesh {
  const geometry = mergeTriangles(patches);
  if (material.map) assignUV(geometry);
  return new BodyMesh(geometry, material, colored);
}

export function edgesOf(lines: readonly Polyline[]): LineSegments {
  const edges = new LineSegments(
    mergePolylines(lines),
    materialStore.getMaterial('EdgeMaterials', 'outwork'),
  );
  edges.renderOrder = RenderOrder.Line;
  return edges;
}

function collect(element: Element, material: MeshPhongMaterial, groups: FaceGroups, lines: Polyline[]): void {
  if (element instanceof FaceElement) {
    if (element.patches.length === 0) warn(element);
    else if (element instanceof MeshElement)
      groups.set(material, [...(groups.get(material) ?? []), ...element.patches]);
    else if (element.type === ElementType.FACE) element.mergeGeometry(groups);
  } else if (element.type === ElementType.EDGE && 'lines' in element) {
    const own = element.lines as Polyline[];
    if (own.length === 0) warn(element);
    for (const line of own) lines.push(line);
  }
}

const warn = ({ id }: Element) => console.warn(`Warning:Element With id = ${id} Lack of Geometry Data`);
