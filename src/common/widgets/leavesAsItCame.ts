import { stillness } from '../motion.ts';

/**
 * The `ref` of what slides or fades in above a screen, by an animation of its style. When it closes it is gone at once.
 * Only a picture of it, which takes no taps and follows nothing any more, leaves as it came.
 */
export function leavesAsItCame(element: HTMLDivElement): () => void {
  const siblings = Array.from(element.parentElement?.children ?? []);
  const picture = siblings.find(
    other => other.hasAttribute('data-leaving') && other.className === element.className,
  );
  // Opened again, or in another tool's place: it comes from where the picture is by now.
  if (picture && element.offsetParent) {
    for (const { effect } of motionsOf(element)) effect.setKeyframes([placeOf(picture), {}]);
    picture.remove();
  }
  if (stillness.matches) for (const { motion } of motionsOf(element)) motion.finish();
  return () => {
    if (!stillness.matches) leave(element);
  };
}

function leave(element: HTMLElement): void {
  const picture = element.cloneNode(true) as HTMLElement;
  picture.inert = true;
  picture.dataset.leaving = '';
  const { offsetParent, offsetLeft, offsetTop, offsetWidth, offsetHeight } = element;
  // What stood beside it takes its room at once.
  if (offsetParent) {
    const sizes = { left: offsetLeft, top: offsetTop, width: offsetWidth, height: offsetHeight };
    Object.assign(picture.style, { position: 'absolute', inset: 'auto' });
    for (const [name, size] of Object.entries(sizes)) picture.style.setProperty(name, `${size}px`);
  }
  element.after(picture);

  const originals = withAll(element);
  const copies = withAll(picture);
  for (const [place, { scrollLeft, scrollTop }] of originals.entries())
    if (scrollLeft || scrollTop) copies[place]?.scrollTo(scrollLeft, scrollTop);
  const motions = motionsOf(picture);
  for (const { effect } of motions) {
    const [start] = effect.getKeyframes();
    const original = effect.target && originals[copies.indexOf(effect.target)];
    if (original)
      effect.setKeyframes([
        { ...placeOf(original), easing: start?.easing },
        { ...start, offset: 1 },
      ]);
    effect.updateTiming({ fill: 'forwards' });
  }
  Promise.allSettled(motions.map(({ motion }) => motion.finished)).then(() => picture.remove());
}

const withAll = (element: Element) => [element, ...element.querySelectorAll('*')];

function placeOf(element: Element): Keyframe {
  const { transform, opacity } = getComputedStyle(element);
  return { transform, opacity };
}

/** All but the spinners, which turn without an end and appear only after a while. */
function motionsOf(element: Element): { motion: Animation; effect: KeyframeEffect }[] {
  return element.getAnimations({ subtree: true }).flatMap(motion => {
    const { effect } = motion;
    if (!(effect instanceof KeyframeEffect)) return [];
    const { delay, endTime } = effect.getComputedTiming();
    return delay === 0 && endTime !== Number.POSITIVE_INFINITY ? [{ motion, effect }] : [];
  });
}
