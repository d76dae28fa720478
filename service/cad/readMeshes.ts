// Files of loose triangles. Each group in them becomes a body.
import { BufferAttribute, BufferGeometry, Color, type Material, Mesh, SRGBColorSpace } from 'three';
import { MTLLoader } from 'three/addons/loaders/MTLLoader.js';
import { OBJLoader } from 'three/addons/loaders/OBJLoader.js';
import { STLLoader } from 'three/addons/loaders/STLLoader.js';
import { mergeVertices, toCreasedNormals } from 'three/addons/utils/BufferGeometryUtils.js';
import type { CadBody, CadContent, CadFiles } from './CadModel.ts';
import { meshMass } from './meshMass.ts';
import { withNotches } from './notches.ts';
import { fileMeant, titleOf } from './references.ts';
import { textOf } from './textOf.ts';

/** Triangles that meet at a smaller angle belong to one round surface. */
const smooth = Math.PI / 6;
/** No part reaches a million kilometres. Where a byte is lost, most numbers behind it do. */
const farthest = 1e12;

type Look = Pick<CadBody, 'name' | 'color' | 'opacity'>;

export function readStl(files: CadFiles, name: string): CadContent {
  // The loader takes all text for UTF-8, so it gets each byte as a letter.
  const content = Buffer.from(files.get(name) ?? []).toString('latin1');
  const geometry = new STLLoader().parse(legible(content));
  const names: string[] = geometry.userData.groupNames ?? [];
  const nameOf = (group: number) => {
    const name = textOf(Buffer.from(names[group] ?? '', 'latin1')).trim();
    // Where a solid has no name, the loader reads the next line.
    return /^facet\s/.test(name) ? '' : name;
  };
  return modelOf(
    titleOf(files, name),
    bodiesOf(geometry, group => ({ name: nameOf(group) })),
  );
}

/** The content of an STL file without what the loader misreads. */
function legible(content: string): string {
  // Only binary data hold a 0 here, where the number of triangles ends. If they begin with "solid", it takes them for text.
  if (content[83] === '\0') return content.replace(/^solid/, 'SOLID');
  // It takes text in capitals for binary data. Only the names of solids keep theirs.
  const text = /^\s*SOLID/.test(content)
    ? content.replace(/^\s*SOLID|^(?!\s*SOLID).*/gm, words => words.toLowerCase())
    : content;
  // In place of a corner that isn't written in numbers it takes the next one.
  return text.replace(/^[ \t]*vertex(?!(?:\s+[-+.\deE]+){3}\s)/gm, '$& 1e999 1e999 1e999');
}

export function readObj(files: CadFiles, name: string): CadContent {
  const text = textOf(files.get(name));
  const named = Array.from(text.matchAll(/^\s*mtllib\s+(.*\S)/gm), ([, path = '']) =>
    fileMeant(files, name, path),
  );
  const looks = looksIn(files, named);
  const bodies: CadBody[] = [];
  // With one loose edge or point in it, the loader takes a whole object for such.
  const surfaces = withNotches(text).replace(/^[ \t]*[lp].*/gm, '');
  new OBJLoader().parse(surfaces).traverse(object => {
    if (!(object instanceof Mesh)) return;
    const materials: Material[] = [object.material].flat();
    bodies.push(
      ...bodiesOf(object.geometry, group => ({
        name: object.name,
        ...looks.get(materials[group]?.name ?? ''),
      })),
    );
  });
  return modelOf(titleOf(files, name), bodies);
}

/** How all materials look that came along, by name. Many use the same names, so the files that were named win. */
function looksIn(files: CadFiles, named: readonly (string | undefined)[]): Map<string, Omit<Look, 'name'>> {
  const looks = new Map<string, Omit<Look, 'name'>>();
  for (const name of [...files.keys(), ...named]) {
    if (!name || !/\.mtl$/i.test(name)) continue;
    const { materialsInfo } = new MTLLoader().parse(textOf(files.get(name)), '');
    for (const [material, { kd, d, map_kd: photo }] of Object.entries(materialsInfo)) {
      const [red = 0, green = 0, blue = 0] = kd ?? [];
      const written = kd && `#${new Color().setRGB(red, green, blue, SRGBColorSpace).getHexString()}`;
      // Many programs write black beside a photo, and parts come in without their photos.
      const color = photo && written === '#000000' ? undefined : written;
      // Some programs write 0 for what can't be seen through.
      looks.set(material, { color, opacity: Number(d) || 1 });
    }
  }
  return looks;
}

function modelOf(name: string, bodies: readonly CadBody[]): CadContent {
  if (bodies.length === 0) throw new Error('no triangles');
  const named = bodies.map(body => ({ ...body, name: body.name || name }));
  return { parts: { [name]: { name, bodies: named } }, instances: [] };
}

function bodiesOf(geometry: BufferGeometry, lookOf: (group: number) => Look): CadBody[] {
  const corners = geometry.getAttribute('position').array;
  const groups = geometry.groups.length ? geometry.groups : [{ start: 0, count: corners.length / 3 }];
  return groups.flatMap(({ start, count }, group) => {
    const mesh = meshOf(placed(corners.subarray(3 * start, 3 * (start + count))));
    return mesh ? { ...lookOf(group), faces: [], mesh, mass: meshMass(mesh) } : [];
  });
}

/** Repaired scans have a triangle here and there that lies nowhere. With more than one in a hundred, a file is damaged. */
function placed(corners: BufferAttribute['array']): Float32Array {
  const left = new Float32Array(corners.length);
  let end = 0;
  for (let at = 0; at < corners.length; at += 9) {
    const triangle = corners.subarray(at, at + 9);
    if (!triangle.every(value => Math.abs(value) < farthest)) continue;
    left.set(triangle, end);
    end += 9;
  }
  const [count, lost] = [corners.length / 9, (corners.length - end) / 9];
  if (lost > Math.ceil(count / 100)) throw new Error('points without a place');
  return left.subarray(0, end);
}

function meshOf(corners: Float32Array): CadBody['mesh'] {
  const loose = new BufferGeometry().setAttribute('position', new BufferAttribute(corners, 3));
  loose.computeBoundingSphere();
  const { radius = 0 } = loose.boundingSphere ?? {};
  // Nothing, or a single point.
  if (radius === 0) return undefined;
  // What follows takes points for one that are closer than a hundredth, however small the part is.
  const scale = 2 ** Math.ceil(Math.log2(1000 / radius));
  const joined = mergeVertices(toCreasedNormals(loose.scale(scale, scale, scale), smooth));
  joined.scale(1 / scale, 1 / scale, 1 / scale);
  const [V, N] = [joined.getAttribute('position').array, joined.getAttribute('normal').array];
  return { V, N, I: joined.getIndex()?.array ?? [] };
}
