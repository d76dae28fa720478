/** In pixels. A mouse with Ctrl turns further at once than fingers on a trackpad move. */
const most = 35;

/** Browsers tell of a pinch on a trackpad as of a wheel with Ctrl. The result is by how much the fingers moved apart. */
export const wheelPinch = (deltaY: number): number =>
  Math.exp(-Math.min(most, Math.max(-most, deltaY)) / 100);
