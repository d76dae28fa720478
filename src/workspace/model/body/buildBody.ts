import { LineSegments, Mesh, type MeshPhongMaterial } from 'three';
import { assignUV } from '../../scene/assignUV.ts';
import { ElementType, RenderOrder } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { FaceElement, type FaceGroups, MeshElement } from '../elements/FaceElement.ts';
import { Body } from './Body.ts';
import { mergePolylines, type Polyline } from './Polyline.ts';
import { mergeTriangles } from './Triangles.ts';

/** A mesh of a body: the faces of one material. */
export class BodyMesh extends Mesh {
  declare material: MeshPhongMaterial;
  /** As it was built: render modes and see-through bodies come back to it. */
  material0: MeshPhongMaterial;
  /** Its faces have a look of their own and keep it when the body gets another. */
  readonly colored: boolean;

  constructor(geometry: Mesh['geometry'], material: MeshPhongMaterial, colored: boolean) {
    super(geometry, material);
    this.material0 = material;
    this.colored = colored;
  }
}

/** However many faces and edges a body has, it is drawn with one mesh for each material and one object for its edges. */
export function buildBody(elements: readonly Element[], material: MeshPhongMaterial): Body {
  const groups: FaceGroups = new Map();
  const lines: Polyline[] = [];
  for (const element of elements) collect(element, material, groups, lines);

  const body = new Body(elements);
  for (const [own, patches] of groups) {
    const geometry = mergeTriangles(patches);
    const drawn = own ?? material;
    if (drawn.map) assignUV(geometry);
    body.add(new BodyMesh(geometry, drawn, own !== null));
  }
  if (lines.length === 0) return body;
  const edges = new LineSegments(
    mergePolylines(lines),
    materialStore.getMaterial('EdgeMaterials', 'outwork'),
  );
  edges.renderOrder = RenderOrder.Line;
  return body.add(edges);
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
