/** The text that a path such as "ExtrudeCmd.extrude" names. A path that names none is a text itself. */
export async function textOf(path = ''): Promise<string> {
  // The dictionary is large and seldom needed, so it is loaded at the first question.
  const { messageTexts } = await import('./messageTexts.ts');
  let found: unknown = messageTexts;
  for (const key of path.split('.')) found = (found as Record<string, unknown> | undefined)?.[key];
  return typeof found === 'string' ? found : path;
}
