/*
 * Picks the function that draws an annotation by the name of its dimension type. Labels are looked
 * up first, then the dimensions, and a name found in neither table is drawn as a distance.
 */
import { angle } from './angle.ts';
import type { Drawing } from './Drawing.ts';
import { datum, datumTarget } from './datum.ts';
import { distance } from './distance.ts';
import { note } from './note.ts';
import { roughness } from './roughness.ts';
import { diameter, radius } from './rounds.ts';
import { toleranceFrame } from './toleranceFrame.ts';

const dimensions: Readonly<Record<string, Drawing>> = { ANGLE: angle, Radius: radius, Diameter: diameter };

/**
 * These keys also decide `isLabel`, so a kind added here counts as a label.
 */
const labels: Readonly<Record<string, Drawing>> = {
  Label_std: note,
  Label_rough: roughness,
  Label_geotol: toleranceFrame,
  Label_refer: datum,
  Label_refpar: datumTarget,
  Text: note,
};

export const isLabel = (dimensionType: string): boolean => dimensionType in labels;

/** Every other kind measures a distance. */
export const drawingOf = (dimensionType: string): Drawing =>
  labels[dimensionType] ?? dimensions[dimensionType] ?? distance;
