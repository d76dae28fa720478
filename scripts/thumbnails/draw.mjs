// Draws the pictures of the local service's sample projects and documents: `node scripts/thumbnails/draw.mjs`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findChromium } from '../chromium.mjs';

const vite = await createServer({ logLevel: 'error', server: { port: 0 } });
await vite.listen();
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--no-sandbox', '--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
});
const page = await browser.newPage();
await page.goto(`http://127.0.0.1:${vite.httpServer.address().port}/package.json`);
await page.setContent('<main></main>');
const pictures = await page.evaluate(async module => {
  const { drawAll } = await import(module);
  return drawAll();
}, '/scripts/thumbnails/render.ts');
mkdirSync('service/thumbnails', { recursive: true });
for (const [name, address] of pictures)
  writeFileSync(`service/thumbnails/${name}.jpg`, Buffer.from(address.split(',')[1], 'base64'));
await browser.close();
await vite.close();
console.log(`${pictures.length} pictures drawn`);
