/** Why faces can't be moved, as the user reads it. */
export const reasons = {
  nothing: '移动后没有变化',
  plane: '相邻的平面不能随之移动',
  round: '相邻的曲面不能延伸',
  left: '标注的面已移动',
  crossing: '移动后的面与其他面相交',
};
