// Draws the tables of pictures beside this file into public/images/; `npm run pictures WORD` draws those whose
// path holds WORD. A table is a file whose default export is a `Pictures`.
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, extname } from 'node:path';
import { chromium } from 'playwright-core';
import { PNG } from 'pngjs';
import { runnerImport } from 'vite';
import { findChromium } from '../chromium.mjs';

const wanted = process.argv[2] ?? '';
const folder = 'scripts/pictures';
const pictures = {};
for (const file of readdirSync(folder).filter(name => name.endsWith('.ts'))) {
  const { module } = await runnerImport(`./${folder}/${file}`, { logLevel: 'error' });
  Object.assign(pictures, module.default);
}

/**
 * GL mixes neighbouring pixels without regard to their opacity: clear pixels that are black give dark rims. An opaque
 * picture has no opacity at all, because Apple refuses an icon that has.
 */
function mendOpacity(bytes) {
  const image = PNG.sync.read(bytes);
  const isOpaque = image.data.every((value, at) => at % 4 < 3 || value === 255);
  if (isOpaque) return PNG.sync.write(image, { colorType: 2 });
  const sum = [0, 0, 0, 0];
  for (let at = 0; at < image.data.length; at += 4) {
    const opacity = image.data[at + 3];
    for (let i = 0; i < 3; i += 1) sum[i] += image.data[at + i] * opacity;
    sum[3] += opacity;
  }
  for (let at = 0; at < image.data.length; at += 4)
    if (image.data[at + 3] === 0) for (let i = 0; i < 3; i += 1) image.data[at + i] = sum[i] / sum[3];
  return PNG.sync.write(image);
}

/** Runs in the page, because a screenshot can't be written as WebP. */
async function toWebP(png) {
  const picture = new Image();
  picture.src = `data:image/png;base64,${png}`;
  await picture.decode();
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: picture.width, height: picture.height });
  canvas.getContext('2d').drawImage(picture, 0, 0);
  return canvas.toDataURL('image/webp', 0.9).split(',')[1];
}

const types = {
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.jpg': 'image/jpeg',
};

/** Runs in the page. Each version of the browser rounds edges in a way of its own, which nobody sees. */
async function lookAlike(addresses) {
  const [before, now] = await Promise.all(
    addresses.map(async address => {
      const picture = new Image();
      picture.src = address;
      await picture.decode();
      const { width, height } = picture;
      const context = new OffscreenCanvas(width, height).getContext('2d');
      context.fillStyle = 'grey';
      context.fillRect(0, 0, width, height);
      context.drawImage(picture, 0, 0);
      return context.getImageData(0, 0, width, height);
    }),
  );
  return (
    before.width === now.width &&
    before.height === now.height &&
    before.data.every((value, at) => Math.abs(value - now.data[at]) < 16)
  );
}

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] });
const page = await browser.newPage();
let drawn = 0;
let changed = 0;
for (const [path, picture] of Object.entries(pictures)) {
  if (!path.includes(wanted)) continue;
  drawn += 1;
  const target = `public/images/${path}`;
  const content = await draw(path, picture);
  if (existsSync(target) && (await isAsBefore(target, content))) continue;
  mkdirSync(dirname(target), { recursive: true });
  writeFileSync(target, content);
  changed += 1;
}
await browser.close();
console.log(`${drawn} pictures drawn, ${changed} of them look different`);

async function isAsBefore(target, content) {
  const before = readFileSync(target);
  const type = types[extname(target)];
  if (!type) return before.equals(content);
  const addresses = [before, content].map(bytes => `data:${type};base64,${bytes.toString('base64')}`);
  return page.evaluate(lookAlike, addresses);
}

async function draw(path, picture) {
  const { svg = picture, width = 0, height = width } = picture;
  if (width === 0) return Buffer.from(`${svg}\n`);
  await page.setViewportSize({ width, height });
  await page.setContent(`<style>body{margin:0}svg{display:block;width:100vw;height:100vh}</style>${svg}`);
  if (path.endsWith('.png')) return mendOpacity(await page.screenshot({ omitBackground: true }));
  if (path.endsWith('.jpg')) return page.screenshot({ type: 'jpeg', quality: 88 });
  return Buffer.from(await page.evaluate(toWebP, (await page.screenshot()).toString('base64')), 'base64');
}
