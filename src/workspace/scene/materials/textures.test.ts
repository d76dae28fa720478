/*
 * Checks that the pictures named in the texture tables exist on disk, that surfaces are found by
 * name inside folders, and how a thread's texture is scaled to its face.
 */
import { existsSync } from 'node:fs';
import { SphereGeometry } from 'three';
import { expect, test } from 'vitest';
import { type AppearanceEntry, AppearanceTextureUrls, textureStore } from './appearanceTextures.ts';
import { TextureUrls, textureWrap } from './textures.ts';

/**
 * An entry with `docs` is a folder: it is walked to any depth and gives no path itself.
 */
const pathsIn = (entries: readonly AppearanceEntry[]): string[] =>
  entries.flatMap(entry => ('docs' in entry ? pathsIn(entry.docs) : entry.path));

test('the app ships every picture that materials name', () => {
  const paths = [...Object.values(TextureUrls), ...pathsIn(AppearanceTextureUrls)];
  // Resolved against the working directory, so the run must start in the folder that holds
  // `public`.
  expect(paths.filter(path => !existsSync(`public${path}`))).toEqual([]);
});

test('a surface is found in its folder, and a folder is no surface', () => {
  expect(textureStore.searchTextureByName('treadplate')?.path).toContain('treadplate');
  expect(textureStore.searchTextureByName('metal')).toBeNull();
  expect(textureStore.getTextureByName('no such surface')).toBeUndefined();
  expect(textureStore.getTextureByName('oak')).toBe(textureStore.getTextureByName('oak'));
});

test('a thread keeps its density on faces of any size', () => {
  expect(textureWrap(new SphereGeometry(4))).toBeCloseTo(0.5);
});
