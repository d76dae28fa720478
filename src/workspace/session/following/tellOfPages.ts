// What this user does on the pages of a drawing, for followers whose client shows it.
import { followers } from './followers.ts';

const mouse = {
  pointerdown: '/syncMouseDown',
  pointermove: '/syncMouseMove',
  pointerup: '/syncMouseUp',
  // The browser takes the finger over for scrolling, and no `pointerup` follows.
  pointercancel: '/syncMouseUp',
} as const;

/** Tells it until the result is called. Places are counted from the view's corner. */
export function tellOfPages(view: HTMLElement): () => void {
  const placeOf = ({ clientX, clientY }: MouseEvent) => {
    const { left, top } = view.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  const leaving = new AbortController();
  const options = { signal: leaving.signal, passive: true };
  for (const [name, destination] of Object.entries(mouse) as [keyof typeof mouse, string][])
    view.addEventListener(name, event => followers.tellOfPages(destination, placeOf(event)), options);
  view.addEventListener(
    'wheel',
    event => {
      const { deltaX, deltaY } = event;
      const wheelDataStr = JSON.stringify({ ...placeOf(event), deltaX, deltaY });
      followers.tellOfPages('/syncMouseWheel', { wheelDataStr });
    },
    options,
  );
  return () => leaving.abort();
}

/** The pages fill the view again. */
export const tellOfWholePages = () => followers.tellOfPages('/syncZoomExtents', { a: '' });
