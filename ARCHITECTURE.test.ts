// The examples of the guides are pieces of real files, so that they work as they stand.
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

const guides = ['ARCHITECTURE.md', 'src/workspace/sketch/README.md'].map(path => readFileSync(path, 'utf8'));
const examples = [...guides.join('\n').matchAll(/^```tsx?(?: (\S+))?\n(.*?)^```/gms)].map(
  ([, file = '', text = '']) => ({
    file,
    text,
  }),
);

const code = (text: string) =>
  text
    .split('\n')
    .map(line => line.replace(/ \/\/ .*/, '').trim())
    .filter(line => line && !line.startsWith('//'));

it.each(examples)('an example stands in $file', ({ file, text }) => {
  const lines = code(readFileSync(file, 'utf8'));
  // An example may leave lines out, and explain more than its file does.
  let at = 0;
  for (const line of code(text)) {
    const found = lines.indexOf(line, at);
    expect(found, `"${line}" in ${file}`).toBeGreaterThanOrEqual(at);
    at = found + 1;
  }
});
