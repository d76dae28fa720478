import {
  Box3,
  BufferGeometry,
  type Intersection,
  LineSegments,
  type MeshPhongMaterial,
  type Raycaster,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType, EntityType, RenderOrder } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { hitObjects } from '../../scene/picking/hitObjects.ts';
import { type Element, releaseGeometries } from '../../scene/registry/Element.ts';
import type { ElementId, Proto as ProtoView } from '../../scene/types.ts';
import { Body } from '../body/Body.ts';
import { generateEdgeIndex } from '../body/indexBuffers.ts';
import type { Polyline } from '../body/Polyline.ts';
import { mergePlainTriangles, type Triangles } from '../body/Triangles.ts';
import { CurveElement } from '../elements/CurveElement.ts';
import { FaceElement } from '../elements/FaceElement.ts';
import { edgesOf, meshOf, piecesOf } from '../entities/buildBody.ts';
import { type ElementSource, type Entity, isBody } from '../entities/Entity.ts';
import { isDatum, makeDatumElement, makeEntity } from '../parsing/addModel.ts';
import { ElementParser } from '../parsing/ElementParser.ts';

type ProtoData = Node<'ProtoDataMessage'>;

/** These show only while the sketch itself is open. */
const sketched: ReadonlySet<ElementType> = new Set([
  ElementType.CONSTRAINT,
  ElementType.DIMENSION,
  ElementType.SKETCHREGION,
]);

/**
 * A part as assemblies place it. Its elements, bodies and geometries exist once, in the part's own coordinates; each
 * instance adds only a place.
 */
export class Proto implements ProtoView, ElementSource {
  readonly id: string;
  /** The document and version that it comes from. */
  readonly docId: string;
  readonly versionId: string;
  readonly name: string;
  readonly elementMap = new Map<ElementId, Element>();
  readonly entityList: Entity[] = [];
  /** What is drawn, and what a ray tests, of all its bodies. The scene shows copies. */
  readonly obj3d: Body;
  readonly box = new Box3();
  private readonly curves: CurveElement[];
  private caps?: BufferGeometry | null;

  constructor(id: string, data: ProtoData) {
    this.id = id;
    this.docId = ModelDataReader.getDocId(data) ?? '';
    this.versionId = ModelDataReader.getVersionId(data) ?? '';
    this.name = ModelDataReader.getName(data) ?? '';
    for (const record of ModelDataReader.getElementsObjArray(data) ?? []) {
      const element = ElementParser.parseElement(record);
      if (sketched.has(element.type)) continue;
      element.takeRecords(ModelDataReader.getDObjArray(record) ?? []);
      this.elementMap.set(element.id, element);
    }
    for (const record of ModelDataReader.getEntitiesObjArray(data) ?? []) this.addEntity(record);
    this.dropLoose();
    this.curves = this.elementsOf(({ type }) => type === EntityType.CURVE).filter(
      element => element instanceof CurveElement,
    );
    this.obj3d = this.build();
    for (const { geometry } of this.obj3d.children as LineSegments[]) {
      if (!geometry.boundingBox) geometry.computeBoundingBox();
      if (geometry.boundingBox) this.box.union(geometry.boundingBox);
    }
  }

  getElement(id: ElementId): Element | undefined {
    return this.elementMap.get(id);
  }

  /** The ray is in the part's own coordinates, and so are the hits. */
  raycast(raycaster: Raycaster, hits: Intersection[]): void {
    hitObjects(this.obj3d, raycaster, hits);
    for (const curve of this.curves) {
      if (!curve.obj3d) curve.buildObject3d();
      if (curve.obj3d) hitObjects(curve.obj3d, raycaster, hits);
    }
  }

  /** Shells have no inside, so there is nothing to cap. */
  buildFaceTemplatesWithoutShell(): BufferGeometry | null {
    if (this.caps !== undefined) return this.caps;
    const faces = this.elementsOf(({ type }) => isBody(type) && type !== EntityType.SHELL);
    const patches = faces.flatMap(face => (face instanceof FaceElement ? face.patches : []));
    this.caps = patches.length > 0 ? mergePlainTriangles(patches) : null;
    return this.caps;
  }

  dispose(): void {
    releaseGeometries(this.obj3d);
    this.caps?.dispose();
    for (const element of this.elementMap.values()) element.dispose();
  }

  /** Hidden bodies never show in an assembly, so they are left out. */
  private addEntity(data: Node<'EntityData'>): void {
    if (ModelDataReader.getVisible(data) === false) return;
    const entity = makeEntity(data, this);
    const datum = isDatum(data) && makeDatumElement(data, null);
    if (datum) {
      datum.entityRef = entity;
      this.elementMap.set(datum.id, datum);
      entity.elementList.push(datum.id);
    }
    this.entityList.push(entity);
  }

  /** Drops the pieces of hidden bodies, which would keep the whole message in memory. */
  private dropLoose(): void {
    for (const [id, element] of this.elementMap) {
      if (!element.entityRef) this.elementMap.delete(id);
      // The open document uses the same ids for its own entities.
      element.entityId = undefined;
    }
  }

  private elementsOf(isMeant: (entity: Entity) => boolean): Element[] {
    return this.entityList.filter(isMeant).flatMap(entity => this.elementsIn(entity));
  }

  private elementsIn({ elementList }: Entity): Element[] {
    return elementList.flatMap(id => this.elementMap.get(id) ?? []);
  }

  /** One mesh for each material, one object for all edges, one for all curves. */
  private build(): Body {
    const groups = new Map<MeshPhongMaterial, Triangles[]>();
    const lines: Polyline[] = [];
    for (const entity of this.entityList) {
      if (!isBody(entity.type) || !entity.material) continue;
      const pieces = piecesOf(this.elementsIn(entity), entity.material);
      for (const line of pieces.lines) lines.push(line);
      for (const [own, patches] of pieces.groups) {
        const group = groups.get(own ?? entity.material);
        if (group) for (const patch of patches) group.push(patch);
        else groups.set(own ?? entity.material, [...patches]);
      }
    }
    const body = new Body(this.elementsOf(({ type }) => isBody(type)));
    if (groups.size > 0 || lines.length > 0) body.add(edgesOf(lines));
    for (const [material, patches] of groups) body.add(meshOf(patches, material, false));
    const shapes = this.curves.flatMap(curve => curve.shapes);
    return shapes.length > 0 ? body.add(curvesOf(shapes)) : body;
  }
}

function curvesOf(shapes: readonly BufferGeometry[]): LineSegments {
  const material = materialStore.getMaterial('Curve3DMaterials', 'opaque');
  const curves = new LineSegments(mergeGeometries(shapes.map(inSegments)), material);
  curves.renderOrder = RenderOrder.Curve;
  curves.noRenderMode = true;
  return curves;
}

/** A construction curve is a plain list of points, which can't be joined with segments. */
function inSegments(shape: BufferGeometry): BufferGeometry {
  if (shape.index) return shape;
  const points = shape.getAttribute('position');
  return new BufferGeometry()
    .setAttribute('position', points)
    .setIndex(generateEdgeIndex(Math.max(0, points.count - 1)));
}
