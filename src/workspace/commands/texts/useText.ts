import { useEffect, useState } from 'react';
import { loadedText, loadTexts } from './textOf.ts';

/** The dictionary's text for a path, empty until the dictionary has loaded. */
export function useText(path: string): string {
  const [, showLoaded] = useState(false);
  useEffect(() => void loadTexts().then(() => showLoaded(true)), []);
  return loadedText(path);
}
