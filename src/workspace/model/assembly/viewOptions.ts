// What an instance can show of its part besides the bodies.
import { EntityType } from '../../scene/enums.ts';

export type ViewOption = 'showDimension' | 'showSketch' | 'showDatumPlanes' | 'showDatumLines';
export type ViewOptions = Readonly<Record<ViewOption, boolean>>;

const { SKETCH, DATUMPLANE, DATUMLINE, _3DDIMENSION, LABEL, DDIMENSION } = EntityType;

export const typesOf: Readonly<Record<ViewOption, readonly EntityType[]>> = {
  showDimension: [_3DDIMENSION, LABEL, DDIMENSION],
  showSketch: [SKETCH],
  showDatumPlanes: [DATUMPLANE],
  showDatumLines: [DATUMLINE],
};

export const viewOptions = Object.keys(typesOf) as readonly ViewOption[];

/** Sketches and datums are hidden until the user asks for them. */
export const atFirst: ViewOptions = {
  showDimension: true,
  showSketch: false,
  showDatumPlanes: false,
  showDatumLines: false,
};
