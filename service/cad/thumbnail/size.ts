/** Of the pictures in the lists, in pixels. */
export const [width, height] = [480, 280];

/** The colour of the cards that show them. */
export const ground = '#e8edf4';
