// Everything that moves by itself. The 3D view's frame loop advances it with `tweens.update()`.
import { Group } from '@tweenjs/tween.js';

export const tweens = new Group();
