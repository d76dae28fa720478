// Keeps one history entry for each thing that a back press would close, so that the browser's back button
// and the edge swipe of the system work like the header's arrow. The address never changes.
import type { Navigation } from '../common/navigation.ts';

export function followBrowserHistory(navigation: Navigation): () => void {
  let travelling = false;
  let newest = 0;
  const position = (): number => history.state?.depth ?? 0;

  function settle(): void {
    if (travelling) return;
    const steps = navigation.depth - position();
    if (steps === 0) return;
    // Entries ahead are still there after a back press that was refused: going forward again needs no new one.
    if (steps < 0 || navigation.depth <= newest) {
      travelling = true;
      history.go(steps);
      return;
    }
    for (let depth = position() + 1; depth <= navigation.depth; depth += 1) history.pushState({ depth }, '');
    newest = navigation.depth;
  }

  function travelled(): void {
    const asked = travelling;
    travelling = false;
    if (!asked && position() < navigation.depth) navigation.pressBack();
    settle();
  }

  history.replaceState({ depth: 0 }, '');
  addEventListener('popstate', travelled);
  const unsubscribe = navigation.subscribe(settle);
  return () => {
    removeEventListener('popstate', travelled);
    unsubscribe();
  };
}
