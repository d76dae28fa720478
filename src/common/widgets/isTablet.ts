/** A window wider than this is a tablet's. */
export const isTablet = () => innerWidth > 767;
