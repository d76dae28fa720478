// Point markers of the 3D view. They are white: the colour of their material tints them.
import { type Picture, type Pictures, stroke, svg } from './picture.ts';

const sprite = (content: string): Picture => ({ svg: svg(content), width: 64 });

export default {
  'sprites/vertex.png': sprite('<circle cx="12" cy="12" r="11" fill="#fff"/>'),
  'sprites/point.png': sprite(
    '<circle cx="12" cy="12" r="10" fill="#fff" fill-opacity=".35"/><circle cx="12" cy="12" r="6" fill="#fff"/>',
  ),
  'sprites/disc.png': sprite(
    '<circle cx="12" cy="12" r="9.75" fill="none" stroke="#fff" stroke-width="3.5"/>' +
      '<circle cx="12" cy="12" r="4" fill="#fff"/>',
  ),
  'sprites/rectangle.png': sprite('<rect x="2" y="2" width="20" height="20" rx="2.5" fill="#fff"/>'),
  'sprites/snowflake.png': sprite(stroke('M12 2V22M3.34 7L20.66 17M20.66 7L3.34 17', '#fff', 3)),
} satisfies Pictures;
