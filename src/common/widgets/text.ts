/** Every font size passes through here; the app's texts keep the size that they were drawn with. */
export function setSpText(size: number): number {
  return size;
}

/** A window wider than this is a tablet's. */
export const isTablet = () => innerWidth > 767;
