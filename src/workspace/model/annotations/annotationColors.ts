/** By the service's numbers, from 1 on: through the hues from red to violet, then magenta, black, greys and white. */
const colors = [
  '#FF0000 #FF1E00 #FF5A00 #FF9600 #FFD200 #FFFF00 #D2FF00 #96FF00',
  '#78FF00 #5AFF00 #1EFF00 #00FF00 #00FF1E #00FF5A #00FF96 #00FFD2',
  '#00FFFF #00D2FF #0096FF #0078FF #005AFF #001EFF #0000FF #1E00FF',
  '#5A00FF #7800FF #9600FF #FF00FF #000000 #555555 #AAAAAA #FFFFFF',
].flatMap(row => row.split(' '));

export const getColorRGB = (index: number | undefined): string => colors[(index ?? 0) - 1] ?? '#000000';

/** The other way round, as commands send it. Not called yet: for a panel that makes annotations. */
export const getColorIndex = (color: string): string => String(colors.indexOf(color) + 1 || 29);
