// Before all plays: the app is built with the player's eyes, and the browsers are started.
import { build } from 'vite';
import type { TestProject } from 'vitest/node';
import { startBrowsers } from '../../e2e/browser.ts';

const withEyes = {
  name: 'eyes',
  enforce: 'pre',
  transform: (code: string, id: string) =>
    id.endsWith('/src/main.tsx') ? `import '/haste/app/eyes.ts';\n${code}` : undefined,
} as const;

export default async function setup(project: TestProject) {
  await build({ logLevel: 'error', plugins: [withEyes] });
  return startBrowsers(project);
}
