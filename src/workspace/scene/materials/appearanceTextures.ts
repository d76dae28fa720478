// The surfaces that an appearance can name. The images are light and grey: the body's colour tints them.
import { RepeatWrapping, type Texture } from 'three';
import { loadTexture } from './textures.ts';

interface AppearanceTexture {
  name: string;
  path: string;
}
interface AppearanceFolder {
  name: string;
  docs: readonly AppearanceEntry[];
}
export type AppearanceEntry = AppearanceTexture | AppearanceFolder;
type Catalogue = readonly AppearanceEntry[];

const image = (folder: string, name: string) => ({ name, path: `/images/appearance/${folder}/${name}.jpg` });

export const AppearanceTextureUrls: Catalogue = [
  { name: 'metal', docs: ['brushed', 'knurled', 'treadplate'].map(name => image('metal', name)) },
  { name: 'plastic', docs: ['grained', 'carbon'].map(name => image('plastic', name)) },
  { name: 'wood', docs: ['oak'].map(name => image('wood', name)) },
];

/** In the order of the catalogue, a folder's name before its contents. */
function find(
  name: string,
  catalogue: Catalogue,
  wanted: (entry: AppearanceEntry) => boolean,
): AppearanceEntry | null {
  for (const entry of catalogue) {
    if (entry.name === name && wanted(entry)) return entry;
    const inside = 'docs' in entry ? find(name, entry.docs, wanted) : null;
    if (inside) return inside;
  }
  return null;
}

export class TextureStore {
  private readonly textureMap = new Map<string, Texture>();

  searchTextureByName(name: string, catalogue: Catalogue = AppearanceTextureUrls): AppearanceTexture | null {
    return find(name, catalogue, entry => 'path' in entry) as AppearanceTexture | null;
  }

  /** Not called yet. */
  getFolder(name: string, catalogue: Catalogue = AppearanceTextureUrls): AppearanceEntry | null {
    return find(name, catalogue, () => true);
  }

  getTextureByName(name: string): Texture | undefined {
    const path = this.textureMap.has(name) ? undefined : this.searchTextureByName(name)?.path;
    if (path) {
      const texture = loadTexture(path);
      texture.wrapS = RepeatWrapping;
      texture.wrapT = RepeatWrapping;
      this.textureMap.set(name, texture);
    }
    return this.textureMap.get(name);
  }

  /** Loads the textures at the top of a catalogue ahead of their first use. Not called yet. */
  initTextures(catalogue: Catalogue = AppearanceTextureUrls): void {
    for (const entry of catalogue) if ('path' in entry) this.getTextureByName(entry.name);
  }
}

export const textureStore = new TextureStore();
