import { MathUtils, Matrix4, Quaternion, Vector3 } from 'three';

/** How the camera looks at the model. */
export interface View {
  target: Vector3;
  position: Vector3;
  up: Vector3;
  zoom: number;
}

const vertical = new Vector3(0, 1, 0);

/** From what is looked at to the camera. */
export const offsetOf = ({ position, target }: View) => position.clone().sub(target);

/** On its way the camera goes round what it looks at. */
export function viewBetween(start: View, end: View, share: number): View {
  const turn = turnBetween(turnOf(start), turnOf(end), share);
  const target = start.target.clone().lerp(end.target, share);
  const distance = MathUtils.lerp(offsetOf(start).length(), offsetOf(end).length(), share);
  return {
    target,
    position: new Vector3(0, 0, distance).applyQuaternion(turn).add(target),
    up: vertical.clone().applyQuaternion(turn),
    zoom: MathUtils.lerp(start.zoom, end.zoom, share),
  };
}

const turnOf = ({ position, target, up }: View) =>
  new Quaternion().setFromRotationMatrix(new Matrix4().lookAt(position, target, up));

/**
 * Whoever sees the model upright before and after sees it so all the way: the camera walks round it, and rises or sinks
 * meanwhile. The shortest turn would lay the model on its side between the back and the top. Between the top and the bottom
 * it could lead over the back, with the model on its head. A model that starts or ends on its head takes the shortest turn.
 */
function turnBetween(from: Quaternion, to: Quaternion, share: number): Quaternion {
  const isWalk = isUpright(from) && isUpright(to);
  const walk = isWalk ? shortWay(headingOf(to) - headingOf(from)) : 0;
  to.premultiply(aboutVertical(-walk));
  // Two quaternions stand for each turn, and the way to one of them leads over the model's head.
  const likeness = isWalk ? from.w * to.w + from.y * to.y : from.dot(to);
  if (likeness < 0) to.set(-to.x, -to.y, -to.z, -to.w);
  const angle = Math.acos(MathUtils.clamp(from.dot(to), -1, 1));
  const [before, after] = angle < 1e-6 ? [1, 0] : [Math.sin((1 - share) * angle), Math.sin(share * angle)];
  const mix = (axis: 'x' | 'y' | 'z' | 'w') => before * from[axis] + after * to[axis];
  return new Quaternion(mix('x'), mix('y'), mix('z'), mix('w'))
    .normalize()
    .premultiply(aboutVertical(share * walk));
}

const aboutVertical = (angle: number) => new Quaternion().setFromAxisAngle(vertical, angle);

/** How far the camera has walked round the model, whatever it is tilted by. */
const headingOf = ({ y, w }: Quaternion) => 2 * Math.atan2(y, w);

/** Seen from straight above or below, and a little beyond, the model still counts as upright. */
const isUpright = (turn: Quaternion) => vertical.clone().applyQuaternion(turn).y > -0.2;

const shortWay = (angle: number) => MathUtils.euclideanModulo(angle + Math.PI, 2 * Math.PI) - Math.PI;
