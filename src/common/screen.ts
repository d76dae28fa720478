// What a screen asks of the stack it stands in.
import { createContext, useCallback, useContext, useEffect, useSyncExternalStore } from 'react';
import { type Entry, navigation } from './navigation.ts';
import type { RouteName, Routes } from './routes.ts';
import { slide } from './slide.ts';
import { useLatest } from './useLatest.ts';

/** What stands outside of all screens lies above them. */
export const ScreenContext = createContext<Entry | undefined>(undefined);

function useEntry(): Entry {
  const entry = useContext(ScreenContext);
  if (!entry) throw new Error('not inside a screen');
  return entry;
}

export function useParams<Name extends RouteName>(): Routes[Name] {
  return useEntry().params as Routes[Name];
}

export function useTitle(title: string | undefined): void {
  const { key } = useEntry();
  useEffect(() => {
    if (title !== undefined) navigation.setHeader(key, { title });
  }, [key, title]);
}

/** Of the form in this screen. The button in the header belongs to it, and is what Enter presses there. */
export const useFormId = () => `form${useEntry().key}`;

/** A text button at the right end of this screen's header. It waits for what `press` returns. */
export function useHeaderAction(name: string, press: () => unknown): void {
  const { key } = useEntry();
  const latest = useLatest(press);
  useEffect(() => {
    navigation.setHeader(key, { action: { name, press: () => latest.current() } });
  }, [key, name, latest]);
}

/** The result says whether the user still looks at this screen. Ask it after an await, before going elsewhere. */
export function useIsOnTop(): () => boolean {
  const { key } = useEntry();
  return () => navigation.top.key === key;
}

/**
 * Whether another screen lies above this one. What a screen draws above everything takes it as its `data-covered`, which
 * hides it meanwhile.
 */
export function useIsCovered(): boolean {
  const entry = useContext(ScreenContext);
  return useSyncExternalStore(follow, () => entry !== undefined && navigation.top.key !== entry.key);
}

/** Whether another screen or a dialog lies above this one. The phone's own web view would hide both. */
export function useIsUnderneath(): boolean {
  const isCovered = useIsCovered();
  return useSyncExternalStore(follow, () => navigation.layer !== undefined) || isCovered;
}

/**
 * For the `ScreenContext` of what is asked above all screens, though it belongs to this one. A user who has to sign in
 * again does that first.
 */
export function useAboveAll(): Entry | undefined {
  const entry = useEntry();
  return useSyncExternalStore(follow, () => navigation.isInterrupted) ? entry : undefined;
}

/** The result leads the user back here through all screens that he has opened since. */
export function useComeBack(): () => void {
  const { key } = useEntry();
  return useCallback(() => navigation.goBackTo(key), [key]);
}

const follow = (listener: () => void) => navigation.subscribe(listener);

/** Called when the user comes back to this screen, with the name of the one above it that he comes `from`. */
export function useReturn(handler: (from: RouteName) => void): void {
  const { key } = useEntry();
  const latest = useLatest(handler);
  useEffect(() => {
    let last = navigation.top;
    return navigation.subscribe(() => {
      const { top } = navigation;
      if (top.key === key && last.key !== key) latest.current(last.name);
      last = top;
    });
  }, [key, latest]);
}

/** Called when this screen is about to go; `preventDefault` keeps it. */
export function useBeforeRemove(handler: (event: { preventDefault(): void }) => void): void {
  const { key } = useEntry();
  const latest = useLatest(handler);
  useEffect(() => navigation.beforeRemove(key, event => latest.current(event)), [key, latest]);
}

/** The user is `depth` levels inside this screen. Each way back calls `goUp` so often before it leads out of the screen. */
export function useLevels(depth: number, goUp: () => void): void {
  const { key } = useEntry();
  const latest = useLatest(goUp);
  useEffect(
    () => navigation.openLevel(key, () => slide('back', () => latest.current()), depth),
    [depth, key, latest],
  );
}

/** While `open`, a back press on this screen calls `close` and leaves the screen alone. */
export function useBackPress(open: boolean, close: () => void): void {
  const key = useContext(ScreenContext)?.key;
  const latest = useLatest(close);
  useEffect(() => {
    if (open) return navigation.openLayer(() => latest.current(), key);
  }, [open, key, latest]);
}
