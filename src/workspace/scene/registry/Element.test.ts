import { Group, Object3D } from 'three';
import { expect, it } from 'vitest';
import { ElementType, ViewState } from '../enums.ts';
import { Element } from './Element.ts';
import { TestElement } from './testModel.ts';

it('shows the largest state that it holds, and changes its look only with that', () => {
  const element = new TestElement(1, ElementType.VERTEX);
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
