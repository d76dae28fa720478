import type { PointerEvent } from 'react';
import type { ViewTouch } from '../../scene/types.ts';

/** Where a finger or a pressed mouse is, in pixels of the view that listens. */
export function touchOf({ currentTarget, clientX, clientY }: PointerEvent): ViewTouch {
  const { left, top } = currentTarget.getBoundingClientRect();
  return { locationX: clientX - left, locationY: clientY - top };
}
