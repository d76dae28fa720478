// Elements of a part definition have no display object in the scene: one shared object for each kind tests their
// geometry in the definition's own coordinates.

import {
  DoubleSide,
  type Intersection,
  Line,
  LineSegments,
  type Matrix4,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  type Raycaster,
  Vector3,
} from 'three';
import { ElementType } from '../enums.ts';
import type { ElementView, ProtoElement } from '../types.ts';
import { dynamicRaycaster } from './dynamicRaycaster.ts';
import { rayTest } from './rayTest.ts';

const surface = new Mesh(undefined, new MeshBasicMaterial({ side: DoubleSide }));
const segments = new LineSegments();
const strip = new Line();
const vertex = new Object3D();

/** Appends a hit for each triangle, segment or point met; the matrix is the one that moved the ray. */
export function raycastElementGeometries(
  elements: readonly ElementView[] | null | undefined,
  raycaster: Raycaster,
  hits: Intersection[],
  matrix?: Matrix4,
): void {
  for (const element of elements ?? []) {
    const first = hits.length;
    testElement(element as ProtoElement, raycaster, hits, matrix);
    for (let i = first; i < hits.length; i++)
      (hits[i] as Intersection & { elementRef?: ElementView }).elementRef = element;
  }
}

function testElement(
  { type, geometry, rawGeometries }: ProtoElement,
  raycaster: Raycaster,
  hits: Intersection[],
  matrix?: Matrix4,
): void {
  if (type === ElementType.VERTEX) {
    const position = geometry?.attributes.position?.array ?? rawGeometries?.position;
    if (position) testVertex(new Vector3().fromArray(position), raycaster, hits, matrix);
  } else if (geometry && (type === ElementType.FACE || type === ElementType.MESH)) {
    surface.geometry = geometry;
    rayTest(surface, raycaster, hits);
  } else if (geometry && (type === ElementType.EDGE || type === ElementType.CURVE)) {
    const line = geometry.index ? segments : strip;
    line.geometry = geometry;
    rayTest(line, raycaster, hits);
  }
}

/** A square that faces the viewer, as large on the screen at every zoom. */
function testVertex(point: Vector3, raycaster: Raycaster, hits: Intersection[], matrix?: Matrix4): void {
  const { ray, camera } = raycaster;
  const beside = point.clone().sub(ray.origin);
  const distance = beside.dot(ray.direction);
  beside.addScaledVector(ray.direction, -distance);
  const half = dynamicRaycaster.spriteThreshold / 2;
  for (const column of [0, 1]) {
    const axis = new Vector3().setFromMatrixColumn(camera.matrixWorld, column);
    if (matrix) axis.transformDirection(matrix);
    if (Math.abs(beside.dot(axis)) > half) return;
  }
  if (distance < raycaster.near || distance > raycaster.far) return;
  hits.push({ distance, point: ray.at(distance, new Vector3()), object: vertex });
}
