import { useEffect, useState } from 'react';
import { textOf } from './textOf.ts';

/** The dictionary's text for a path, empty until the dictionary has loaded. */
export function useText(path: string): string {
  const [text, setText] = useState('');
  useEffect(() => {
    textOf(path).then(setText);
  }, [path]);
  return text;
}
