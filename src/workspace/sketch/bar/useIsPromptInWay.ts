import { useState } from 'react';
import { type Object3D, Vector3 } from 'three';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { ValueLabel } from '../../commands/panel/ValueLabel.ts';
import { scene } from '../../scene/currentScene.ts';
import { getLayout } from '../../scene/viewportLayout.ts';

/** In pixels, from the middle of the lower border: how near the middle of a number, or the foot of an arrow, may come. */
const reach = { aside: 200, number: 65, arrow: 100 };

const place = new Vector3();

/** True while the prompt would cover a handle or a number that the user can change. */
export function useIsPromptInWay(): boolean {
  const [isInWay, setInWay] = useState(false);
  useBusEvent('beforeFrame', () => {
    if (!scene) return;
    const { css2DGroup, handleGroup } = scene;
    const numbers = css2DGroup.children.filter(
      label => label instanceof ValueLabel && label.visible && !label.element.disabled,
    );
    const grips = handleGroup.children.flatMap(({ visible, children }) => (visible ? children : []));
    setInWay(
      numbers.some(number => isLow(number, reach.number)) || grips.some(grip => isLow(grip, reach.arrow)),
    );
  });
  return isInWay;
}

function isLow(thing: Object3D, up: number): boolean {
  const { width = 0, height = 0 } = getLayout() ?? {};
  const { x = 0, y = 0 } = scene?.worldToScreen(thing.getWorldPosition(place)) ?? {};
  return Math.abs(x - width / 2) < reach.aside && Math.abs(y - height) < up;
}
