// Icons of the menu over the 3D view and of its lists.
import { type Pictures, stroke, svg } from './picture.ts';
import { dashed, fill, icon, ink } from './toolPens.ts';

const lines = (d: string) => icon(stroke(d));

// A cube, seen so that its nearest and its farthest corner fall together in the middle.
const outline = 'm12 3 8 4.5v9L12 21l-8-4.5v-9z';
const near = 'M4 7.5 12 12l8-4.5M12 12v9';
const far = 'M4 16.5 12 12l8 4.5M12 12V3';
const faces = {
  top: 'm12 3 8 4.5-8 4.5-8-4.5z',
  front: 'm4 7.5 8 4.5v9l-8-4.5z',
  right: 'm20 7.5-8 4.5v9l8-4.5z',
  bottom: 'm12 12 8 4.5-8 4.5-8-4.5z',
  back: 'm12 3 8 4.5v9L12 12z',
  left: 'm12 3-8 4.5v9l8-4.5z',
};
const cube = (filled: string, edges: string) => icon(fill(filled) + stroke(outline + edges, ink, 1.5));

const treeIcon = (d: string) => ({ svg: svg(stroke(d)) });
const eye = '<path d="M2.5 12c4.5-7.3 14.5-7.3 19 0-4.5 7.3-14.5 7.3-19 0z"/>';

export default {
  'undo.svg': { svg: svg(stroke('M8.5 4.5 4 9l4.5 4.5M4 9h10a5.5 5.5 0 0 1 0 11h-3.5')) },
  'redo.svg': { svg: svg(stroke('M15.5 4.5 20 9l-4.5 4.5M20 9H10a5.5 5.5 0 0 0 0 11h3.5')) },
  'coordination.png': lines(
    `<circle cx="9" cy="8" r="3.3"/><path d="M3 19.5c0-3.5 2.7-5.5 6-5.5s6 2 6 5.5M15.7 5.1a3.1 3.1 0 0 1 0 5.9M17.7 14.5c2 .7 3.3 2.5 3.3 5"/>`,
  ),
  'comment.png': lines(
    'M5 5h14a1.5 1.5 0 0 1 1.5 1.5v8.5a1.5 1.5 0 0 1-1.5 1.5h-6.5L8 20.5v-4H5A1.5 1.5 0 0 1 3.5 15V6.5A1.5 1.5 0 0 1 5 5zM8 9h8M8 12.5h5',
  ),
  'clip-plane.png': icon(
    fill('m12 7 8 4.5-8 4.5-8-4.5z', '#f5b73d') +
      stroke('M4 11.5v5l8 4.5 8-4.5v-5M12 16v5M4 11.5 12 7l8 4.5-8 4.5z') +
      dashed('M4 9V7.5L12 3l8 4.5V9'),
  ),
  'measure.png': lines('M15.5 3.5 20.5 8.5 8.5 20.5 3.5 15.5zM12.7 6.3l2.2 2.2M9.8 9.2l1.5 1.5M7 12l2.2 2.2'),
  'view.png': cube(faces.front, near),
  'resetView.png': icon(
    fill('M8.5 8.5h7v7h-7z') +
      stroke('M3.5 8V3.5H8M16 3.5h4.5V8M20.5 16v4.5H16M8 20.5H3.5V16M8.5 8.5h7v7h-7z'),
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
      stroke(outline + near, ink, 1.5),
  ),
  'moveFace.png': icon(
    fill('m12 8.5 8 4-8 4-8-4z', '#f5b73d') +
      stroke('M4 12.5l8-4 8 4v4.5l-8 4-8-4zM4 12.5l8 4 8-4M12 16.5v4.5') +
      stroke('M12 10.5V3M9.3 5.6 12 2.9l2.7 2.7', '#e8890c', 2),
  ),
  'drawing.png': icon(
    fill('M6.5 8h7v5h-7z') + stroke('M3 4.5h18v15H3zM21 15.5h-6.5v4') + stroke('M6.5 8h7v5h-7z', ink, 1.4),
  ),
  'icons-new/mass.png': icon(
    fill('M7.5 9h9l3 11h-15z') + stroke('<circle cx="12" cy="6" r="2.7"/><path d="M7.5 9h9l3 11h-15z"/>'),
  ),
  'icons-new/side-line.png': icon(stroke(outline + near + far, ink, 1.3)),
  'icons-new/render-color.png': cube(outline, near),
  'icons-new/render-color-noline.png': icon(
    fill(faces.top, '#d5e5fb') + fill(faces.front) + fill(faces.right, '#6f9fe6'),
  ),
  'icons-new/translucent-new.png': icon(
    `<g opacity=".55">${fill(outline)}</g>${stroke(outline + near + far, '#6f8fbd', 1.3)}`,
  ),
  'icons-new/render-color-hideline.png': icon(fill(outline) + dashed(far) + stroke(outline + near, ink, 1.5)),
  'icons-new/remove-hideline.png': icon(stroke(outline + near, ink, 1.5)),
  'icons-new/horizontal.png': lines('M14.5 5.5 8 12l6.5 6.5'),

  'tree/tree.svg': treeIcon('M4 5h5M4 5v14h5M4 12h5M12.5 5H20M12.5 12H20M12.5 19H20'),
  'tree/body.svg': treeIcon(outline + near),
  'tree/surface.svg': treeIcon(
    'M3.5 16.5c3-5 5-1.5 8-6.5 3.5-4.5 6-1 9-4.5v8c-3 3.5-5.5 0-9 4.5-3 4-5 1-8 5z',
  ),
  'tree/curve.svg': treeIcon('M4 19C5 4 13 21 20 5'),
  'tree/shown.svg': treeIcon(`${eye}<circle cx="12" cy="12" r="2.8"/>`),
  'tree/hidden.svg': treeIcon(
    '<path d="M3 9.5c4.5 6.5 13.5 6.5 18 0M5.5 12.5 4 15M18.5 12.5 20 15M9.8 14.2 9.2 17M14.2 14.200l.6 2.8"/>',
  ),
  'tree/edit.svg': treeIcon('M4 20l1-4.5L16.5 4 20 7.5 8.5 19z'),
  'tree/solid.svg': { svg: svg(fill(outline, '#8fb4ea') + stroke(outline + near, ink, 1.5)) },
  'tree/seeThrough.svg': { svg: svg(dashed(far) + stroke(outline, ink, 1.5)) },
} satisfies Pictures;
