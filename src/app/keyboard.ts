// While the phone's keyboard is open, the app stands above it. Screens that have little room then leave out what nobody
// needs for typing: their styles ask for `:root[data-typing]`.
//
// The screen follows the size of the view, not the focus. A tap on a button takes the focus from the field before it clicks,
// and would miss the button if the screen moved at once. The keyboard closes only after that.

/** In pixels. A smaller difference is a bar of the browser, which comes and goes. */
const lowest = 120;
/** In milliseconds. Any keyboard has closed by then. */
const closing = 1000;

export function followKeyboard(): () => void {
  // At a desk the window is made lower, or enlarged by its zoom, and no keyboard covers anything.
  if (!matchMedia('(any-pointer: coarse)').matches) return () => {};
  const { documentElement: root } = document;
  const viewport = visualViewport;
  /** The size of the view without a keyboard. Whatever is missing now is covered by one. */
  let whole = { width: innerWidth, height: 0, screen: screenHeight() };
  let timer: ReturnType<typeof setTimeout> | undefined;

  function follow() {
    const { height, scale } = viewport ?? { height: innerHeight, scale: 1 };
    if (scale > 1) return;
    const isInField = isTextField(document.activeElement);
    const known = whole.width === innerWidth ? whole.height : heightAfter();
    whole = {
      width: innerWidth,
      height: isInField ? Math.max(known, innerHeight) : height,
      screen: screenHeight(),
    };
    const isTyping = whole.height - height > lowest;
    // Some phones shrink the page by themselves, others lay the keyboard over it and push the page up.
    root.style.setProperty('--keyboard', `${Math.max(0, innerHeight - height)}px`);
    scrollTo(0, 0);
    root.toggleAttribute('data-typing', isTyping);
    // Every time, because the next field may bring a higher keyboard.
    if (isTyping) requestAnimationFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' }));
  }

  /** Turned, unfolded or beside another app, the view with an open keyboard lacks as much of the screen as before. */
  function heightAfter(): number {
    return root.hasAttribute('data-typing') ? whole.height + screenHeight() - whole.screen : 0;
  }

  // If the window itself was made lower while somebody typed, no keyboard closes, and no new size tells that he is done.
  function leave() {
    clearTimeout(timer);
    timer = setTimeout(() => isTextField(document.activeElement) || follow(), closing);
  }

  follow();
  viewport?.addEventListener('resize', follow);
  addEventListener('focusout', leave);
  return () => {
    clearTimeout(timer);
    viewport?.removeEventListener('resize', follow);
    removeEventListener('focusout', leave);
  };
}

const isTextField = (element: Element | null) => element?.matches('input, textarea') ?? false;

/** As the phone is held now. An iPhone always tells the size that it has upright. */
function screenHeight(): number {
  const { width, height, orientation } = screen;
  return orientation.type.startsWith('landscape') ? Math.min(width, height) : Math.max(width, height);
}
