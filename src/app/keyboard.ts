// While the phone's keyboard is open, the app stands above it. Screens that have little room then leave out what nobody
// needs for typing: their styles ask for `:root[data-typing]`.

/** In pixels. A smaller difference is a bar of the browser, which comes and goes. */
const lowest = 120;

/**
 * In milliseconds. A tap on a button takes the focus from the field before it clicks. If the screen moved at once, the
 * click would miss the button.
 */
const click = 100;

export function followKeyboard(): () => void {
  const { documentElement: root } = document;
  const viewport = visualViewport;
  /** The size of the view without a keyboard. Whatever is missing now is covered by one. */
  let whole = { width: innerWidth, height: 0 };

  function follow(resize?: Event) {
    const { height, scale } = viewport ?? { height: innerHeight, scale: 1 };
    if (scale > 1) return;
    const isInField = isTextField(document.activeElement);
    // Turned while the keyboard is open, a phone is about as high as it was wide.
    const turned = root.hasAttribute('data-typing') ? whole.width : 0;
    const known = whole.width === innerWidth ? whole.height : turned;
    // When the focus has just left the field, the keyboard is still open. As it closes, the size changes.
    whole = { width: innerWidth, height: resize && !isInField ? height : Math.max(known, height) };
    const isTyping = isInField && whole.height - height > lowest;
    // Some phones shrink the page by themselves, others lay the keyboard over it and push the page up.
    root.style.setProperty('--keyboard', `${Math.max(0, innerHeight - height)}px`);
    scrollTo(0, 0);
    root.toggleAttribute('data-typing', isTyping);
    // Every time, because the next field may bring a higher keyboard.
    if (isTyping) requestAnimationFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' }));
  }

  const followLater = () => setTimeout(follow, click);

  follow();
  viewport?.addEventListener('resize', follow);
  addEventListener('focusin', followLater);
  addEventListener('focusout', followLater);
  return () => {
    viewport?.removeEventListener('resize', follow);
    removeEventListener('focusin', followLater);
    removeEventListener('focusout', followLater);
  };
}

const isTextField = (element: Element | null) => element?.matches('input, textarea') ?? false;
