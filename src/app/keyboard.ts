// While the phone's keyboard is open, the app stands above it. Screens that have little room then leave out what nobody
// needs for typing: their styles ask for `:root[data-typing]`.

/** In pixels. A smaller difference is a bar of the browser, which comes and goes. */
const lowest = 120;

export function followKeyboard(): () => void {
  const { documentElement: root } = document;
  const viewport = visualViewport;
  /** The greatest height of the view for each width. Whatever is missing now is covered by the keyboard. */
  const whole = new Map<number, number>();

  function follow() {
    const { height, scale } = viewport ?? { height: innerHeight, scale: 1 };
    if (scale > 1) return;
    const full = Math.max(whole.get(innerWidth) ?? 0, height);
    whole.set(innerWidth, full);
    const isTyping = isTextField(document.activeElement) && full - height > lowest;
    // Some phones shrink the page by themselves, others lay the keyboard over it and push the page up.
    root.style.setProperty('--keyboard', `${Math.max(0, innerHeight - height)}px`);
    scrollTo(0, 0);
    if (root.hasAttribute('data-typing') === isTyping) return;
    root.toggleAttribute('data-typing', isTyping);
    if (isTyping) requestAnimationFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' }));
  }

  follow();
  viewport?.addEventListener('resize', follow);
  addEventListener('focusin', follow);
  addEventListener('focusout', follow);
  return () => {
    viewport?.removeEventListener('resize', follow);
    removeEventListener('focusin', follow);
    removeEventListener('focusout', follow);
  };
}

const isTextField = (element: Element | null) => element?.matches('input, textarea') ?? false;
