import { Group, type Mesh, Object3D, type Points, Vector3 } from 'three';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { afterEach, expect, it } from 'vitest';
import { DataModeType, dataMode, setDataMode } from '../../../common/dataMode.ts';
import { ViewState } from '../enums.ts';
import { materialStore } from '../materials/materialStore.ts';
import { Element } from './Element.ts';
import { TestElement } from './testModel.ts';

const modeBefore = dataMode;
afterEach(() => setDataMode(modeBefore));

it('shows the largest state that it holds, and changes its look only with that', () => {
  const element = new TestElement(1);
  const { Selected, Highlight, Normal, RefSelected } = ViewState;
  for (const state of [Selected, Selected, Highlight, RefSelected]) element.setViewState(state);
  element.clearViewState(Highlight);
  element.clearViewState(Highlight);
  expect(element.shown).toEqual([Selected, Highlight, Selected]);
  element.setViewState(Normal);
  expect([element.viewState, element.viewStates.size, element.shown.at(-1)]).toEqual([Normal, 0, Normal]);
});

it('is found from anything below its display object', () => {
  const element = new TestElement(1);
  const deep = new Object3D();
  element.obj3d?.add(new Group().add(deep));
  expect(Element.findElementRef(deep)).toBe(element);
  expect(Element.findElementRef(new Object3D())).toBeNull();
});

const triangle = { T: 't', V: [0, 0, 0, 1, 0, 0, 0, 1, 0], I: [0, 1, 2], N: [0, 0, 1] };
const line = { T: 'c', V: [0, 0, 0, 1, 0, 0, 1, 1, 0], I: [0, 1, 1, 2] };
const points = { T: 'p', V: [1, 2, 3, 4, 5, 6] };

function preview(...records: object[]) {
  setDataMode(DataModeType.JSON);
  const element = new Element();
  element.buildObject3d(records);
  return element;
}

it('previews the triangles, lines and points of a running command', () => {
  const element = preview({ D: [triangle, line, points, { T: 'x' }] });
  const [record] = element.obj3d?.children ?? [];
  const [face, wide, first, second] = (record?.children ?? []) as [Mesh, LineSegments2, Points, Points];
  expect(record?.children).toHaveLength(4);
  // The normals sent were too few: they are computed.
  expect([...(face.geometry.getAttribute('normal')?.array ?? [])]).toEqual([0, 0, 1, 0, 0, 1, 0, 0, 1]);
  expect(wide.geometry.getAttribute('instanceStart')?.count).toBe(2);
  expect(first.material).toBe(materialStore.getMaterial('VertexMaterials', 'hidden'));
  expect([...(second.geometry.getAttribute('position')?.array ?? [])]).toEqual([4, 5, 6]);
});

it('repeats the last line of a record at its places, without triangles', () => {
  const place = [0, 1, 0, -1, 0, 0, 0, 0, 1, 10, 0, 0];
  const element = preview({ D: [triangle, line], Matrix: [place] }, { D: [points], Matrix: [place] });
  const [record, placed, pointsOnly, ...more] = element.obj3d?.children ?? [];
  expect([record?.children.length, pointsOnly?.children.length, more.length]).toEqual([1, 2, 0]);
  element.obj3d?.updateMatrixWorld();
  expect(placed?.localToWorld(new Vector3(1, 0, 0)).toArray()).toEqual([10, 1, 0]);
});
