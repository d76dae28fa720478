// Icons of the menu over the 3D view and of its lists.
import { type Pictures, stroke, svg } from './picture.ts';

const soft = '#a9c8f5';

/** Drawn for 22 points, sharp on the finest screens. */
const icon = (content: string) => ({ svg: svg(content), width: 66 });
const lines = (d: string) => icon(stroke(d));

// A cube, seen so that its nearest and its farthest corner fall together in the middle.
const outline = 'm12 3 8 4.5v9L12 21l-8-4.500v-9z';
const near = 'M4 7.5 12 12l8-4.500M12 12v9';
const far = 'M4 16.5 12 12l8 4.500M12 12V3';
const faces = {
  top: 'm12 3 8 4.5-8 4.5-8-4.500z',
  front: 'm4 7.5 8 4.500v9l-8-4.500z',
  right: 'm20 7.5-8 4.500v9l8-4.500z',
  bottom: 'm12 12 8 4.5-8 4.5-8-4.500z',
  back: 'm12 3 8 4.500v9L12 12z',
  left: 'm12 3-8 4.500v9l8-4.500z',
};
const fill = (d: string, colour = soft) => `<path d="${d}" fill="${colour}"/>`;
const dashed = (d: string) => stroke(`<path d="${d}" stroke-dasharray="1.2 2.6"/>`, '#15325c', 1.4);
const cube = (filled: string, edges: string) => icon(fill(filled) + stroke(outline + edges, '#15325c', 1.5));

export default {
  'undo.svg': { svg: svg(stroke('M8.5 4.5 4 9l4.5 4.500M4 9h10a5.5 5.5 0 0 1 0 11h-3.5')) },
  'redo.svg': { svg: svg(stroke('M15.5 4.5 20 9l-4.5 4.500M20 9H10a5.5 5.5 0 0 0 0 11h3.5')) },
  'coordination.png': lines(
    `<circle cx="9" cy="8" r="3.3"/><path d="M3 19.500c0-3.5 2.7-5.5 6-5.500s6 2 6 5.500M15.7 5.100a3.1 3.1 0 0 1 0 5.900M17.7 14.500c2 .7 3.3 2.5 3.3 5"/>`,
  ),
  'comment.png': lines(
    'M5 5h14a1.5 1.5 0 0 1 1.5 1.500v8.500a1.5 1.5 0 0 1-1.5 1.500h-6.500L8 20.500v-4H5A1.5 1.5 0 0 1 3.5 15V6.500A1.5 1.5 0 0 1 5 5zM8 9h8M8 12.500h5',
  ),
  'clip-plane.png': icon(
    fill('m12 7 8 4.5-8 4.5-8-4.500z', '#f5b73d') +
      stroke('M4 11.500v5l8 4.5 8-4.500v-5M12 16v5M4 11.5 12 7l8 4.5-8 4.500z') +
      dashed('M4 9V7.500L12 3l8 4.500V9'),
  ),
  'measure.png': lines(
    'M15.5 3.5 20.5 8.5 8.5 20.5 3.5 15.500zM12.7 6.300l2.2 2.200M9.8 9.200l1.5 1.500M7 12l2.2 2.2',
  ),
  'view.png': cube(faces.front, near),
  'resetView.png': icon(
    fill('M8.5 8.500h7v7h-7z') +
      stroke('M3.5 8V3.500H8M16 3.500h4.500V8M20.5 16v4.500H16M8 20.500H3.500V16M8.5 8.500h7v7h-7z'),
  ),
  'topView.png': cube(faces.top, near),
  'leftView.png': cube(faces.left, far),
  'frontView.png': cube(faces.front, near),
  'rightView.png': cube(faces.right, near),
  'backView.png': cube(faces.back, far),
  'bottomView.png': cube(faces.bottom, far),
  'isometric.png': icon(
    fill(faces.top, '#d5e5fb') +
      fill(faces.front) +
      fill(faces.right, '#6f9fe6') +
      stroke(outline + near, '#15325c', 1.5),
  ),
  'icons-new/mass.png': icon(
    fill('M7.5 9h9l3 11h-15z') + stroke('<circle cx="12" cy="6" r="2.7"/><path d="M7.5 9h9l3 11h-15z"/>'),
  ),
  'icons-new/side-line.png': icon(stroke(outline + near + far, '#15325c', 1.3)),
  'icons-new/render-color.png': cube(outline, near),
  'icons-new/render-color-noline.png': icon(
    fill(faces.top, '#d5e5fb') + fill(faces.front) + fill(faces.right, '#6f9fe6'),
  ),
  'icons-new/translucent-new.png': icon(
    `<g opacity=".55">${fill(outline)}</g>` + stroke(outline + near + far, '#6f8fbd', 1.3),
  ),
  'icons-new/render-color-hideline.png': icon(
    fill(outline) + dashed(far) + stroke(outline + near, '#15325c', 1.5),
  ),
  'icons-new/remove-hideline.png': icon(stroke(outline + near, '#15325c', 1.5)),
  'icons-new/horizontal.png': lines('M14.5 5.5 8 12l6.5 6.5'),
} satisfies Pictures;
