import type { KeyboardEvent } from 'react';
import { device } from '../../platform/device.ts';

/**
 * Escape gives up what the user has begun. With the code 229 the same key only takes back a word that is being composed.
 * With some keyboards Android makes a back press of it, too, which would leave what lies behind.
 */
export const isEscape = ({ keyCode }: KeyboardEvent) => keyCode === 27 && device !== 'android';
