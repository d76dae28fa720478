import { useState } from 'react';
import type { Vector2Like } from 'three';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { ValueLabel } from '../../commands/panel/ValueLabel.ts';
import { HandleBase } from '../../handles/HandleBase.ts';
import { onScreen } from '../../handles/screenWays.ts';
import { scene } from '../../scene/currentScene.ts';
import { getLayout } from '../../scene/viewportLayout.ts';
import type { SketchTool } from '../tools/SketchTool.ts';

/** True while the prompt would cover a handle, a number that the user can change, or the point that he draws on from. */
export function useIsPromptInWay(tool: SketchTool): boolean {
  const [isInWay, setInWay] = useState(false);
  useBusEvent('beforeFrame', () => {
    const last = tool.drawnFrom ? [onScreen(tool.drawnFrom)] : [];
    setInWay([...last, ...numbers(), ...grips()].some(isUnderPrompt));
  });
  return isInWay;
}

const numbers = () =>
  (scene?.css2DGroup.children ?? []).flatMap(label =>
    label instanceof ValueLabel && label.visible && !label.element.disabled ? label.seenAt : [],
  );

const grips = () =>
  (scene?.handleGroup.children ?? []).flatMap(({ visible, handleRef }) =>
    visible && handleRef instanceof HandleBase
      ? handleRef.grips.filter(({ shape }) => shape.visible).map(({ middle }) => onScreen(middle))
      : [],
  );

/** Takes the middle of a handle or a number: all of them are about as large as an arrow. */
function isUnderPrompt({ x, y }: Vector2Like): boolean {
  const { width = 0, height = 0 } = getLayout() ?? {};
  return Math.abs(x - width / 2) < 200 && Math.abs(y - height) < 76;
}
