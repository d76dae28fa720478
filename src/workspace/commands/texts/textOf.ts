let texts: object | undefined;

/** The dictionary is large and seldom needed, so it is loaded at the first question. */
export async function loadTexts(): Promise<void> {
  texts ??= (await import('./messageTexts.ts')).messageTexts;
}

/** As `textOf`, but empty until the dictionary has loaded. */
export function loadedText(path: string): string {
  if (!texts) return '';
  let found: unknown = texts;
  for (const key of path.split('.')) found = (found as Record<string, unknown> | undefined)?.[key];
  return typeof found === 'string' ? found : path;
}

/** The text that a path such as "ExtrudeCmd.extrude" names. A path that names none is a text itself. */
export async function textOf(path = ''): Promise<string> {
  await loadTexts();
  return loadedText(path);
}
