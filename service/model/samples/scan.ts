// A scanned surface without a modelling history: a fluted vase as an OBJ file with its material.
const rings = 72;
const spokes = 144;

export function scanModel(): string {
  const lines = ['mtllib scan.mtl', 'usemtl glaze'];
  for (let ring = 0; ring <= rings; ring += 1) {
    const height = ring / rings;
    const waist = 46 + 26 * Math.sin(height * 4.2 + 0.4) - 14 * height;
    for (let spoke = 0; spoke < spokes; spoke += 1) {
      const angle = (spoke / spokes) * 2 * Math.PI;
      const radius = waist + 3 * Math.cos(12 * angle + 5 * height);
      const at = [radius * Math.cos(angle), 180 * height, radius * Math.sin(angle)];
      lines.push(`v ${at.map(value => value.toFixed(3)).join(' ')}`);
    }
  }
  const corner = (ring: number, spoke: number) => ring * spokes + (spoke % spokes) + 1;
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
  return `s 1\n${lines.join('\n')}\n`;
}

export const scanMaterial = 'newmtl glaze\nKd 0.45 0.62 0.72\nKs 0.5 0.5 0.5\nNs 60\nd 1\n';
