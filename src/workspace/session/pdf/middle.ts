/** Which page lies in the middle of the view, and the place in it, as shares of its width and height. */
type Middle = { page: HTMLElement; x: number; y: number; isAtStart: boolean } | undefined;

export function middleOf(view: HTMLElement): Middle {
  const middle = centre(view);
  const pages = [...view.querySelectorAll('canvas')];
  const page = pages.find(other => other.getBoundingClientRect().bottom >= middle.y) ?? pages.at(-1);
  if (!page) return undefined;
  const { left, top, width, height } = page.getBoundingClientRect();
  return { page, x: (middle.x - left) / width, y: (middle.y - top) / height, isAtStart: view.scrollTop < 1 };
}

/** Scrolls until the place lies in the middle again. Who has the beginning of a document before him keeps that. */
export function moveToMiddle(view: HTMLElement, place: Middle): void {
  if (!place) return;
  const { left, top, width, height } = place.page.getBoundingClientRect();
  const middle = centre(view);
  view.scrollBy({
    left: left + place.x * width - middle.x,
    top: place.isAtStart ? -view.scrollTop : top + place.y * height - middle.y,
    behavior: 'instant',
  });
}

function centre(view: HTMLElement) {
  const { left, top, width, height } = view.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
