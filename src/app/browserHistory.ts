// Keeps one history entry for each thing that a back press would close, so that the browser's back button
// and the edge swipe of the system work like the header's arrow. The address only changes when the user leaves a linked
// document for his projects.
import { flushSync } from 'react-dom';
import type { Navigation } from '../common/navigation.ts';
import { documentAt } from '../common/webWorkspace.ts';

export function followBrowserHistory(navigation: Navigation): () => void {
  let travelling = false;
  const position = (): number => history.state?.depth ?? 0;

  function settle(): void {
    if (travelling) return;
    const steps = navigation.depth - position();
    for (let depth = position() + 1; depth <= navigation.depth; depth += 1) history.pushState({ depth }, '');
    // Going back ends with a "popstate" some time later; what changes until then is settled there.
    if (steps < 0) history.go(steps);
    travelling = steps < 0;
    if (!travelling) leaveDocumentBehind();
  }

  /** Otherwise the next reload or sign-in would lead back into the document. */
  function leaveDocumentBehind(): void {
    const isHome = navigation.entries[0]?.name === 'Home';
    if (isHome && documentAt(location.pathname)) history.replaceState(history.state, '', '/');
  }

  function travelled(): void {
    if (!travelling) pressBackTo(position());
    travelling = false;
    settle();
  }

  /** An entry further back stands for several presses. One that leaves everything standing is the last. */
  function pressBackTo(depth: number): void {
    travelling = true;
    let before = Number.POSITIVE_INFINITY;
    while (depth < navigation.depth && navigation.depth < before) {
      before = navigation.depth;
      // What lies open over the screen is gone only when that has been drawn.
      flushSync(() => navigation.pressBack());
    }
  }

  history.replaceState({ depth: 0 }, '');
  addEventListener('popstate', travelled);
  const unsubscribe = navigation.subscribe(settle);
  return () => {
    removeEventListener('popstate', travelled);
    unsubscribe();
  };
}
