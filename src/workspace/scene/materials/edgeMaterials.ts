// Model edges, thin and wide, the overlays of picked faces, and the lines of measurements and 3D curves.
import { CustomBlending, DstColorFactor, GreaterDepth, ZeroFactor } from 'three';
import { Colors } from '../colors.ts';
import {
  edge,
  materialSet,
  noDepth,
  offset,
  onTop,
  phong,
  recolorDots,
  silhouette,
  thinLine,
  unseen,
  wideDashes,
  wideLine,
} from './pens.ts';

export const EdgeMaterials = materialSet(
  'EdgeMaterials',
  {
    preview: thinLine('EDGE.PREVIEW', { transparent: true, opacity: 0.5 }),
    // The next colours only look mixed up: "outwork" means outside the open sketch, where edges look as usual.
    outwork: edge('EDGE.NORMAL'),
    silhouette: silhouette('EDGE.NORMAL'),
    opaque: edge('EDGE.NORMAL'),
    fix: thinLine('EDGE.FIX', onTop),
    normal: thinLine('EDGE.OUTWORK', onTop),
    highlightNormal: thinLine('GENERAL.HIGHLIGHT', onTop),
    selected: thinLine('GENERAL.SELECT', { transparent: true }),
    hidden: thinLine(null, { ...unseen, transparent: true }),
    // Darkens what lies behind it.
    seeThrough: thinLine('#808080', {
      transparent: true,
      blending: CustomBlending,
      blendSrc: DstColorFactor,
      blendDst: ZeroFactor,
      depthWrite: false,
    }),
    // Drawn only where something nearer lies already.
    hiddenLine: silhouette('EDGE.HIDDEN', {
      transparent: true,
      opacity: 0.4,
      depthFunc: GreaterDepth,
      depthWrite: false,
    }),
  },
  ({ preview }) => preview.material.color.set(Colors.ENTITY.PREVIEW),
);

const overlay = {
  emissive: 0x000000,
  specular: 0xf0f0f0,
  shininess: 5,
  reflectivity: 0.63,
  transparent: true,
};

export const Edge2Materials = materialSet(
  'Edge2Materials',
  {
    preview: wideLine('ENTITY.PREVIEW', 3),
    outwork: wideLine('EDGE.NORMAL', 2, {}),
    normal: wideLine('EDGE.NORMAL', 2, noDepth),
    refHighlightNormal: wideLine('CONSTRAINT.REF_HIGHLIGHT', 3),
    refSelectedNormal: wideLine('CONSTRAINT.REF_SELECT', 3),
    dashHighlight: wideDashes('GENERAL.HIGHLIGHT', 3, 0.3),
    dashSelected: wideDashes('GENERAL.SELECT', 3, 0.3),
    highlightPreview: wideLine('GENERAL.HIGHLIGHT', 3, { ...onTop, opacity: 0.5 }),
    highlightNormal: wideLine('GENERAL.HIGHLIGHT', 3),
    selected: wideLine('GENERAL.SELECT', 3),
    faceHighlight: phong('GENERAL.HIGHLIGHT', { ...overlay, opacity: 0.5, ...offset(-4, 0.05) }),
    faceSelected: phong('GENERAL.SELECT', { ...overlay, opacity: 0.7 }),
    hidden: wideLine(null, 2, { ...unseen, ...noDepth }),
    measureLine: wideLine('EDGE.NORMAL', 2),
    // Under dark lines: it shows them on dark bodies.
    rim: wideLine('#ffffff', 5, { ...onTop, opacity: 0.7 }),
    verticalLine: wideLine('EDGE.VERTICAL_LINE', 2),
    extendedLine: wideDashes('#000000', 2, 1, { dashSize: 4 }),
  },
  looks => {
    looks.extendedLine.material.color.set(Colors.EDGE.NORMAL);
    recolorDots(looks);
  },
);

export const Curve3DMaterials = materialSet('Curve3DMaterials', {
  outwork: wideLine('ENTITY.CURVE', 2, {}),
  opaque: thinLine('ENTITY.CURVE', { linewidth: 2 }),
});
