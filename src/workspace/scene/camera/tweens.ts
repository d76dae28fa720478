// Everything that moves by itself. The frame loop of the 3D view advances it with `tweens.update()`.
import { Group } from '@tweenjs/tween.js';

export const tweens = new Group();
