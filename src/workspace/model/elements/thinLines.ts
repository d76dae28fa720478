import { Group, LineSegments } from 'three';
import { RenderMode } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { Element } from '../../scene/registry/Element.ts';
import type { Polyline } from '../body/Polyline.ts';

/** What a tap tests for an edge. The body draws it. */
export function thinLines(element: Element, lines: readonly Polyline[], mode?: RenderMode): Group {
  const hidden = mode === RenderMode.ShadedWithoutEdges;
  const material = materialStore.getMaterial('EdgeMaterials', hidden ? 'hidden' : 'outwork');
  const group = new Group();
  for (const { geometry } of lines) group.add(new LineSegments(geometry, material));
  group.visible = element.active;
  group.elementRef = element;
  return group;
}
