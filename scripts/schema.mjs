// Turns model.fbs into the table list that the typed reader and the local service's writer are made from.
import { readFileSync, writeFileSync } from 'node:fs';

const folder = new URL('../src/modeldata/schema/', import.meta.url);
const schema = readFileSync(new URL('model.fbs', folder), 'utf8').replace(/\/\/.*/g, '');

const tables = [];
const unions = [];
for (const [, kind, name, body] of schema.matchAll(/(table|union) (\w+) \{([^}]*)\}/g)) {
  if (kind === 'union') {
    const members = ['NONE', ...(body.match(/\w+/g) ?? [])];
    unions.push(`  ${name}: [\n${members.map(member => `    '${member}',\n`).join('')}  ],\n`);
  } else {
    const fields = [...body.matchAll(/(\w+): ([\w[\]]+);/g)];
    tables.push(
      `  ${name}: {\n${fields.map(([, field, type]) => `    ${field}: '${type}',\n`).join('')}  },\n`,
    );
  }
}

writeFileSync(
  new URL('tables.generated.ts', folder),
  `// Made from model.fbs by scripts/schema.mjs: change it there.

/** The fields of each table in the order of their slots. */
export const tables = {
${tables.join('')}} as const;

/** The member tables of each union by their tags. */
export const unions = {
${unions.join('')}} as const;
`,
);
