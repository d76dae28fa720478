/** Why faces can't be moved, as the user reads it. */
export const reasons = {
  nothing: '移动后没有变化',
  plane: '相邻的平面不能随之移动',
  corner: '移动后相邻的平面不再交于一点',
  round: '相邻的曲面不能延伸',
  crossing: '移动后的面与其他面相交',
};
