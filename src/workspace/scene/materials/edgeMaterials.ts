// Model edges, thin and wide, the overlays of picked faces, and the lines of measurements and 3D curves.
import { CustomBlending, DstColorFactor, GreaterDepth, SrcColorFactor } from 'three';
import { Colors } from '../colors.ts';
import { offset, phong, silhouette, thinLine, unseen, wideDashes, wideLine } from './pens.ts';

export const EdgeMaterials = {
  outwork: thinLine(Colors.EDGE.NORMAL),
  silhouette: silhouette(Colors.EDGE.NORMAL),
  selected: thinLine(Colors.GENERAL.SELECT, { transparent: true }),
  hidden: thinLine(0, { ...unseen, transparent: true }),
  // Darkens what lies behind it.
  seeThrough: thinLine(0x808080, {
    transparent: true,
    blending: CustomBlending,
    blendSrc: SrcColorFactor,
    blendDst: DstColorFactor,
    depthWrite: false,
  }),
  // Drawn only where something nearer lies already.
  hiddenLine: silhouette(Colors.EDGE.HIDDEN, {
    transparent: true,
    opacity: 0.4,
    depthFunc: GreaterDepth,
    depthWrite: false,
  }),
};

const overlay = {
  emissive: 0x000000,
  specular: 0xf0f0f0,
  shininess: 5,
  reflectivity: 0.63,
  transparent: true,
};

export const Edge2Materials = {
  preview: wideLine(Colors.ENTITY.PREVIEW, 3),
  outwork: wideLine(Colors.EDGE.NORMAL, 2, {}),
  refHighlightNormal: wideLine(Colors.CONSTRAINT.REF_HIGHLIGHT, 3),
  refSelectedNormal: wideLine(Colors.CONSTRAINT.REF_SELECT, 3),
  dashHighlight: wideDashes(Colors.GENERAL.HIGHLIGHT, 3, 0.3),
  dashSelected: wideDashes(Colors.GENERAL.SELECT, 3, 0.3),
  highlightNormal: wideLine(Colors.GENERAL.HIGHLIGHT, 3),
  selected: wideLine(Colors.GENERAL.SELECT, 3),
  faceHighlight: phong(Colors.GENERAL.HIGHLIGHT, { ...overlay, opacity: 0.5, ...offset(-4, 0.05) }),
  faceSelected: phong(Colors.GENERAL.SELECT, { ...overlay, opacity: 0.7 }),
  measureLine: wideLine(Colors.EDGE.NORMAL, 2),
  verticalLine: wideLine(Colors.EDGE.VERTICAL_LINE, 2),
  extendedLine: wideDashes(0x000000, 2, 1, { dashSize: 4 }),
};

export const Curve3DMaterials = {
  outwork: wideLine(Colors.ENTITY.CURVE, 2, {}),
  opaque: thinLine(Colors.ENTITY.CURVE, { linewidth: 2 }),
};
