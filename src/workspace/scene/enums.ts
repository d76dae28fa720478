// The codes and view constants that every part of the workspace shares. The numbers of `ElementType`,
// `EntityType` and `GeomType` travel in the model messages.

/** An element holds a set of these and shows the largest, so the order of the numbers is a priority. */
export const ViewState = {
  Normal: 1,
  RefSelected: 2,
  RefHighlight: 3,
  RelatedHighlight: 4,
  Selected: 5,
  Highlight: 6,
  Preview: 7,
} as const;
export type ViewState = (typeof ViewState)[keyof typeof ViewState];

export const RenderMode = {
  Shaded: 0,
  ShadedWithoutEdges: 1,
  NotShaded: 2,
  Translucent: 3,
  ShadedWithHiddenEdges: 4,
  NoHiddenLines: 5,
} as const;
export type RenderMode = (typeof RenderMode)[keyof typeof RenderMode];

/** Draw order: objects with a larger value are drawn later. */
export const RenderOrder = {
  Curve: 0.1,
  Line: 0.2,
  ClipStencilRenderGap: 0.3,
  ClipCoverRenderGap: 0.6,
  handle: 0.9,
  tempGroup: 0,
  entityGroup: 0.1,
  select: 1,
  highlight: 2,
  annotation: 3,
} as const;

/** Sizes of point markers in pixels; the two effects are added to a base size. */
export const pointSize = {
  normal: 5,
  constraint: 12,
  originPoint: 7,
  snowFlake: 11,
  skipPoint: 5,
  viewEffect: 4,
  relatedViewEffect: 1,
} as const;

export const CursorType = {
  auto: 'cursor-auto',
  pointer: 'cursor-pointer',
  disabled: 'cursor-disabled',
  tag: 'cursor-tag',
  move: 'cursor-move',
  s_resize: 'cursor-s-resize',
  w_resize: 'cursor-w-resize',
  se_resize: 'cursor-se-resize',
  ne_resize: 'cursor-ne-resize',
} as const;
export type CursorType = (typeof CursorType)[keyof typeof CursorType];

export const StatusTipCategory = {
  info: 'statusTipInfo',
  warning: 'statusTipWarning',
  error: 'statusTipError',
} as const;
export type StatusTipCategory = (typeof StatusTipCategory)[keyof typeof StatusTipCategory];

/** Codes of the pickable pieces of a model. Shares its numbers with `EntityType`, but for 13. */
export const ElementType = {
  UNKNOWN: 0,
  SKETCHREGION: 7,
  CURVE: 8,
  WORKPLANE: 9,
  DATUMPLANE: 10,
  DATUMLINE: 11,
  DATUMPOINT: 12,
  DATUMPLANEPOINT: 13,
  FACE: 19,
  EDGE: 20,
  VERTEX: 21,
  POINT: 22,
  MARKER: 23,
  SURFACE: 24,
  CONSTRAINT: 25,
  DIMENSION: 26,
  _3DDIMENSION: 27,
  VARIABLE: 28,
  DRIVEDIMENSION: 29,
  LABEL: 30,
  GROUP: 31,
  FILE: 32,
  PROPERTY: 33,
  DDIMENSION: 34,
  SKETCHTEXT: 35,
  MESH: 36,
  LABEL_TEXT: 37,
  COMB: 89,
  SNAPPOINT: 97,
  POINTONCURVE: 98,
  ORIGINPOINT: 99,
  ERROE: 100,
} as const;
export type ElementType = (typeof ElementType)[keyof typeof ElementType];

/** Codes of bodies, sketches and other owners of elements. `ENTIYY` and `TYPE_ERROE` are spelt so. */
export const EntityType = {
  UNKNOWN: 0,
  PART: 1,
  ASSEMBLY: 2,
  ENTIYY: 3,
  SOLID: 4,
  SHELL: 5,
  SKETCH: 6,
  SKETCHREGION: 7,
  CURVE: 8,
  WORKPLANE: 9,
  DATUMPLANE: 10,
  DATUMLINE: 11,
  DATUMPOINT: 12,
  PARTFILE: 13,
  ASSEMBLYFILE: 14,
  UNDOREDO: 15,
  DELETE: 16,
  VISIBLE: 17,
  VIEW: 18,
  FACE: 19,
  EDGE: 20,
  VERTEX: 21,
  POINT: 22,
  MARKER: 23,
  SURFACE: 24,
  CONSTRAINT: 25,
  DIMENSION: 26,
  _3DDIMENSION: 27,
  VARIABLE: 28,
  DRIVEDIMENSION: 29,
  LABEL: 30,
  GROUP: 31,
  FILE: 32,
  PROPERTY: 33,
  DDIMENSION: 34,
  MESH: 36,
  LABEL_TEXT: 37,
  SNAPPOINT: 97,
  POINTONCURVE: 98,
  ORIGINPOINT: 99,
  TYPE_ERROE: 100,
} as const;
export type EntityType = (typeof EntityType)[keyof typeof EntityType];

/** Kinds of geometry: curves from 10 to 19, surfaces from 50 to 65. */
export const GeomType = {
  UNKNOWN: 0,
  POINT: 1,
  LINE: 10,
  CIRCLE: 11,
  ARC: 12,
  ELLIPSE: 13,
  NURBSCURVE: 14,
  INTERPOLATIONNURBSCURVE: 15,
  CONTROLNURBSCURVE: 16,
  CURVEONSURFACE: 17,
  OFFSCURVE: 18,
  ELLIPSEARC: 19,
  PLANE: 50,
  CYLINDER: 51,
  RULE: 52,
  COONS: 53,
  REVOLUTION: 54,
  TABCYLINDER: 55,
  NURBSSURFACE: 56,
  BLEND: 57,
  DEFORM: 58,
  MONODRIVEN: 59,
  BIDRIVEN: 60,
  DAVID: 61,
  OFFSSRF: 62,
  CONE: 63,
  SPHERE: 64,
  TORUS: 65,
  ERROR: 100,
} as const;
export type GeomType = (typeof GeomType)[keyof typeof GeomType];

/** The two document types that carry a model. */
export const DocType = {
  PART: 'PartDocument',
  ASSEMBLY: 'AssemblyDocument',
} as const;
export type DocType = (typeof DocType)[keyof typeof DocType];

export const DirectionType = {
  Direction_TWO_POINTS: 1,
  Direction_LINE: 2,
  Direction_PT_VERTEXS: 19,
} as const;
export type DirectionType = (typeof DirectionType)[keyof typeof DirectionType];
