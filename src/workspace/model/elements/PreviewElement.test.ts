/*
 * Checks how a command's records become preview objects: which children a record gets, how it is
 * repeated at other places, and that a section cuts it. Each test builds its element through
 * `preview`, which switches the data mode for the whole module. The mode is put back after each
 * test so that the order of tests doesn't matter.
 */
import { Matrix4, type Mesh, type Points, Vector3 } from 'three';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { afterEach, expect, it } from 'vitest';
import { DataModeType, dataMode, setDataMode } from '../../../common/dataMode.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { emptyWorkspace } from '../testPart.ts';
import { PreviewElement } from './PreviewElement.ts';

const modeBefore = dataMode;
afterEach(() => setDataMode(modeBefore));

/**
 * Three corners but just one normal, so the normals can't be used as they are.
 */
const triangle = { T: 't', V: [0, 0, 0, 1, 0, 0, 0, 1, 0], I: [0, 1, 2], N: [0, 0, 1] };
/**
 * Two segments, 0 to 1 and 1 to 2, which share the middle point.
 */
const line = { T: 'c', V: [0, 0, 0, 1, 0, 0, 1, 1, 0], I: [0, 1, 1, 2] };
const points = { T: 'p', V: [1, 2, 3, 4, 5, 6] };

/**
 * The mode is set before the records are taken, because they are plain arrays here, not binary
 * data.
 */
function preview(...records: object[]): PreviewElement {
  setDataMode(DataModeType.JSON);
  const element = new PreviewElement();
  element.takePreview(records as Parameters<PreviewElement['takePreview']>[0]);
  element.buildObject3d();
  return element;
}

it('previews the triangles, lines and points of a running command', () => {
  const element = preview({ D: [triangle, line, points, { T: 'x' }] });
  const [record] = element.obj3d?.children ?? [];
  const [face, wide, first, second] = (record?.children ?? []) as [Mesh, LineSegments2, Points, Points];
  // One face, one line and two points make four; the record of the unknown kind 'x' adds nothing.
  expect(record?.children).toHaveLength(4);
  // There were too few normals in the message, so they are computed.
  expect([...(face.geometry.getAttribute('normal')?.array ?? [])]).toEqual([0, 0, 1, 0, 0, 1, 0, 0, 1]);
  // One instance for each segment, not for each point.
  expect(wide.geometry.getAttribute('instanceStart')?.count).toBe(2);
  expect(first.material).toBe(materialStore.getMaterial('VertexMaterials', 'hidden'));
  expect([...(second.geometry.getAttribute('position')?.array ?? [])]).toEqual([4, 5, 6]);
});

it('repeats the last line of a record at its places, without triangles', () => {
  // Three axes, then the origin. The x axis turns into (0, 1, 0) and the origin moves to (10, 0,
  // 0), so the point (1, 0, 0) lands at (10, 1, 0), as expected below.
  const place = [0, 1, 0, -1, 0, 0, 0, 0, 1, 10, 0, 0];
  const element = preview({ D: [triangle, line], Matrix: [place] }, { D: [points], Matrix: [place] });
  const [record, placed, pointsOnly, ...more] = element.obj3d?.children ?? [];
  // The first record keeps its line but not its triangle. The second has its two points and no
  // line to repeat, so no fourth child follows.
  expect([record?.children.length, pointsOnly?.children.length, more.length]).toEqual([1, 2, 0]);
  element.obj3d?.updateMatrixWorld();
  expect(placed?.localToWorld(new Vector3(1, 0, 0)).toArray()).toEqual([10, 1, 0]);
});

it('is cut open by a section like the model', () => {
  emptyWorkspace();
  clippingManager.change({ isShown: true, planes: [makeSectionPlane(1, new Matrix4())] });
  const element = preview({ D: [triangle] });
  // Handed to the manager after the section is switched on; the material is then expected to carry
  // that one plane.
  elementManager.setPreviewElement(element);
  const [face] = (element.obj3d?.children[0]?.children ?? []) as [Mesh];
  expect(face.material).toHaveProperty('clippingPlanes.length', 1);
});
