/** Every font size passes through here. The phone's own setting doesn't change the app's texts. */
export function setSpText(size: number): number {
  return size;
}

/** A window wider than this is a tablet's. */
export const isTablet = () => innerWidth > 767;
