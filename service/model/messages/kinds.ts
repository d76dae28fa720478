// The numbers by which the kernel's messages say what something is.

/** Of messages, entities and elements, which share one numbering. */
export const EntityKind = {
  PART: 1,
  ASSEMBLY: 2,
  SOLID: 4,
  SHELL: 5,
  SKETCH: 6,
  REGION: 7,
  CURVE: 8,
  DATUMPLANE: 10,
  DATUMLINE: 11,
  FACE: 19,
  EDGE: 20,
  VERTEX: 21,
  POINT: 22,
  CONSTRAINT: 25,
  SKETCH_DIMENSION: 26,
  DIMENSION: 27,
  LABEL: 30,
  ANNOTATION: 34,
  MESH: 36,
} as const;

/** What shape an element has. */
export const GeometryKind = {
  NONE: 0,
  POINT: 1,
  LINE: 10,
  CIRCLE: 11,
  ARC: 12,
  ELLIPSE: 13,
  FREE_CURVE: 14,
  SPLINE: 15,
  CONTROL_SPLINE: 16,
  ELLIPSE_ARC: 19,
  PLANE: 50,
  CYLINDER: 51,
  FREE_SURFACE: 56,
  CONE: 63,
  SPHERE: 64,
  TORUS: 65,
} as const;
