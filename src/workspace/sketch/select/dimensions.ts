// A tap on a dimension of the sketch asks for another value, a drag puts its text elsewhere.
import type { Vector3 } from 'three';
import { say } from '../../../common/notice.ts';
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import { shown, valueEntry } from '../../commands/panel/valueEntry.ts';
import type { DimensionElement } from '../../model/annotations/DimensionElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands, typed } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';

const titles: Partial<Record<string, string>> = { Radius: '半径', Diameter: '直径', ANGLE: '角度' };

export const isDimension = (element: ElementView | undefined): element is DimensionElement =>
  element?.type === ElementType.DIMENSION;

export function editDimension({ id, dimensionType, params, variable, drawing }: DimensionElement): void {
  const view = scene?.renderer?.domElement.getBoundingClientRect();
  const text = drawing && scene?.worldToScreen(drawing.getTextPosition());
  if (!view || !text) return;
  const [before, named = ''] = [Math.abs(params.systemValue ?? 0), variable.variableName];
  valueEntry.ask({
    title: titles[dimensionType] ?? '长度',
    value: before,
    variable: named,
    unit: dimensionType === 'ANGLE' ? '°' : 'mm',
    label: { getBoundingClientRect: () => new DOMRect(view.left + text.x, view.top + text.y) },
    accept: (value, variable) => {
      // The tap has selected it. The next tool would begin with that, and "删除" would delete it.
      selectionManager.removeSelectElementById(id);
      scene?.render();
      // Typing the same value again would make a step of undo that changes nothing.
      if (variable === named && shown(value) === shown(before)) return;
      change(id, EntityCommandBuilder.editDimensionValueInSketch(Number(id), typed(value, variable)));
    },
  });
}

/** A co-editor or an undo may have taken it away by then. */
const change = (id: ElementId, command: KernelCommand) =>
  changeSketch(() => (sketchManager.getElementById(id) ? [command] : []));

/** The dimension among the created elements, if it is still there. */
export const dimensionAmong = (created: readonly ElementId[]): DimensionElement | undefined =>
  created.map(id => sketchManager.getElementById(id) ?? undefined).find(isDimension);

/**
 * Deletes a new dimension whose size follows from other constraints already: another value for it could only contradict
 * them.
 */
export function withoutRedundant(created: readonly ElementId[]): readonly KernelCommand[] {
  const dimension = dimensionAmong(created);
  if (!dimension?.isRedundant) return [];
  say('该尺寸已由其他约束确定');
  return [SketchCommands.delElements([dimension.id])];
}

export class DimensionDrag {
  private readonly dimension: DimensionElement;
  private place?: Vector3;

  constructor(dimension: DimensionElement) {
    this.dimension = dimension;
  }

  move(event: GestureEvent): void {
    const place = scene?.calcIntersectionsWithPlane(sketchManager.geoPlane, event);
    if (!place) return;
    this.place = place;
    this.dimension.drawing?.setPosition(place);
    scene?.render();
  }

  end(): void {
    const { place, dimension } = this;
    if (place)
      change(dimension.id, EntityCommandBuilder.modifyDimensionPostionInSketch(Number(dimension.id), place));
  }
}
