/** Of the pictures in the lists, in pixels. */
export const [width, height] = [480, 280];
