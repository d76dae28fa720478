// The colours of the workspace. Materials read them when they are made and again on `updateColorSchema`.
import { type Color, ColorManagement } from 'three';

// Lights and body colours are made for a renderer that takes them as they are, without decoding or encoding.
ColorManagement.enabled = false;

export const Colors = {
  GENERAL: { HIGHLIGHT: 0xff7f00, SELECT: 0x1677ff, OUTLINE: 0xf5142f, HIGHLIGHT_OUTLINE: 0xf7a023 },
  ENTITY: { DEFAULT: 0xc4d0de, PREVIEW: 0xf4b860, CURVE: 0x2c5282 },
  EDGE: {
    NORMAL: 0x1f2937,
    PREVIEW: 0xf4b860,
    FIX: 0x111827,
    OUTWORK: 0x1f2937,
    HIDDEN: 0x1f2937,
    VERTICAL_LINE: 0xf5142f,
  },
  DATUM: { PLANE: 0x3b82c4, PREVIEW_PLANE: 0xf4b860, EDGE: 0x7d9cc0, LINE: 0x5b7fa8 },
  AXIS: { X: 0xe5484d, Y: 0x2f9e5f, Z: 0x2f6fed },
  POINT: { NORMAL: 0x15325c, OUTWORK: 0x64748b, RING: 0xffffff },
  SKETCH: {
    NORMAL: 0x0f766e,
    FIX: 0x111827,
    OVER: 0xd97706,
    ERROR: 0xdc2626,
    OUTWORK: 0x64748b,
    PREVIEW: 0x2aa198,
    GUIDE: 0x94a3b8,
    NOTE: 0xdc2626,
  },
  SKETCH_REGION: { NORMAL: 0x3b82f6, PREVIEW: 0xf4b860 },
  CONSTRAINT: {
    NORMAL_SYMBOL: 0x15325c,
    NORMAL_BACK: 0xdce8f7,
    PREVIEW_BACK: 0xffe3bf,
    OVER_SYMBOL: 0x8a4b08,
    OVER_BACK: 0xfbe3b5,
    ERROR_SYMBOL: 0xa61b1b,
    ERROR_BACK: 0xfbd5d5,
    HIGHLIGHT_BACK: 0xffb366,
    SELECT_BACK: 0x8bbcff,
    REF_HIGHLIGHT: 0xffa64d,
    REF_SELECT: 0x6ba8ff,
  },
  DIMENSION: { NORMAL: 0x15325c, HIGHLIGHT: 0xff7f00, SELECT: 0x1677ff, PREVIEW: 0x4f8df5 },
  MATCH_POINT: { NORMAL: 0x33b42a },
  VIEW_CUBE: { FACE: 0xeef2f7, TEXT: 0x15325c, EDGE: 0xc9d5e4, CORNER: 0xb4c4d8 },
};

/** Colours of section caps: the plane with index i takes the colour at i modulo 6. */
export const StencilColors = ['#54b0ff', '#dfc451', '#E91E63', '#6cd279', '#8f84a8', '#b46110'] as const;

type Table = typeof Colors;
/** An entry of the table, as "SKETCH.NORMAL". */
export type ColorName = { [G in keyof Table]: `${G}.${Extract<keyof Table[G], string>}` }[keyof Table];

export function colorOf(name: ColorName): number {
  const [group, entry] = name.split('.') as [keyof Table, string];
  return (Colors[group] as Record<string, number>)[entry] ?? 0;
}

/** The look of machined metal: a wide, soft highlight. */
export const Effect = {
  METAL: { EMISSIVE: 0x000000, SPECULAR: 0x2b2f36, SHININESS: 10, REFLECTIVITY: 0.52 },
};

/** Leaves an absent material alone. */
export function setColor(material: { color: Color } | null | undefined, color: number): void {
  material?.color.set(color);
}
