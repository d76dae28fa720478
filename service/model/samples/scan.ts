// A scanned surface without a modelling history: a fluted vase as an OBJ file with its material.
import { Vector3 } from 'three';

const rings = 72;
const spokes = 144;

function pointAt(ring: number, spoke: number): Vector3 {
  const height = ring / rings;
  const angle = (spoke / spokes) * 2 * Math.PI;
  const radius = (38 + 22 * Math.sin(5.4 * height + 0.1)) * (1 + 0.05 * Math.cos(12 * angle + 5 * height));
  return new Vector3(radius * Math.cos(angle), 180 * height, radius * Math.sin(angle));
}

function normalAt(ring: number, spoke: number): Vector3 {
  const up = pointAt(ring + 0.1, spoke).sub(pointAt(ring - 0.1, spoke));
  const around = pointAt(ring, spoke + 0.1).sub(pointAt(ring, spoke - 0.1));
  return up.cross(around).normalize();
}

export function scanModel(): string {
  const lines = ['mtllib scan.mtl', 'usemtl glaze'];
  const write = (name: string, { x, y, z }: Vector3) =>
    lines.push(`${name} ${[x, y, z].map(value => value.toFixed(3)).join(' ')}`);
  for (let ring = 0; ring <= rings; ring += 1)
    for (let spoke = 0; spoke < spokes; spoke += 1) {
      write('v', pointAt(ring, spoke));
      write('vn', normalAt(ring, spoke));
    }
  const corner = (ring: number, spoke: number) => {
    const place = ring * spokes + (spoke % spokes) + 1;
    return `${place}//${place}`;
  };
  for (let ring = 0; ring < rings; ring += 1)
    for (let spoke = 0; spoke < spokes; spoke += 1) {
      const face = [
        corner(ring, spoke),
        corner(ring + 1, spoke),
        corner(ring + 1, spoke + 1),
        corner(ring, spoke + 1),
      ];
      lines.push(`f ${face.join(' ')}`);
    }
  return `${lines.join('\n')}\n`;
}

export const scanMaterial = 'newmtl glaze\nKd 0.45 0.62 0.72\nKs 0.25 0.25 0.25\nNs 30\nd 1\n';
