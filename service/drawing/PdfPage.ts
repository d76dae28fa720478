// Writes a PDF of one page, measured in millimetres from its lower left corner. Its fonts are those that every viewer has
// or has a stand-in for, so none is in the file.
import { deflateSync } from 'node:zlib';

type Point = ArrayLike<number>;

export class PdfPage {
  private readonly marks: string[] = ['2.834646 0 0 2.834646 0 0 cm 1 j 1 J'];
  private held = '';
  private readonly width: number;
  private readonly height: number;

  constructor(width: number, height: number) {
    this.width = width;
    this.height = height;
  }

  /** Without dashes the lines are solid. */
  pen(width: number, dashes: readonly number[] = []): void {
    const pen = `${short(width)} w [${dashes.map(short).join(' ')}] 0 d`;
    if (pen !== this.held) this.marks.push(pen);
    this.held = pen;
  }

  /** The first point, and three for each Bézier curve that follows, or one for each straight line. */
  path(first: Point, rest: readonly (readonly Point[])[]): void {
    const steps = rest.map(points => `${points.map(print).join(' ')} ${points.length === 3 ? 'c' : 'l'}`);
    this.marks.push(`${print(first)} m ${steps.join(' ')} S`);
  }

  line(points: readonly Point[]): void {
    this.path(
      points[0] ?? [0, 0],
      points.slice(1).map(point => [point]),
    );
  }

  rectangle(x: number, y: number, width: number, height: number): void {
    this.marks.push(`${x} ${y} ${width} ${height} re S`);
  }

  circle(x: number, y: number, radius: number): void {
    const quarter = (from: number): Point[] => {
      // So long are the handles of a curve that comes near to a quarter of a circle.
      const [along, [startX, startY], [endX, endY]] = [0.5523, turned(from), turned(from + 1)];
      const corners = [
        [startX + along * endX, startY + along * endY],
        [endX + along * startX, endY + along * startY],
        [endX, endY],
      ];
      return corners.map(([a = 0, b = 0]) => [x + radius * a, y + radius * b]);
    };
    this.path([x + radius, y], [0, 1, 2, 3].map(quarter));
  }

  text(x: number, y: number, size: number, text: string): void {
    // The Chinese font would put western letters too far apart.
    const parts = text.match(/[ -~À-ÿ]+|[^ -~À-ÿ]+/g) ?? [];
    const shows = parts.map(part =>
      /[ -~À-ÿ]/.test(part) ? `/W ${size} Tf <${latin(part)}> Tj` : `/C ${size} Tf <${utf16(part)}> Tj`,
    );
    this.marks.push(`BT ${x} ${y} Td ${shows.join(' ')} ET`);
  }

  get bytes(): Buffer {
    const content = deflateSync(this.marks.join('\n'));
    const box = `[0 0 ${[this.width, this.height].map(length => short((length * 72) / 25.4)).join(' ')}]`;
    const objects = [
      '<</Type/Catalog/Pages 2 0 R>>',
      '<</Type/Pages/Kids[3 0 R]/Count 1>>',
      `<</Type/Page/Parent 2 0 R/MediaBox${box}/Contents 8 0 R/Resources<</Font<</C 4 0 R/W 7 0 R>>>>>>`,
      '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UTF16-H/DescendantFonts[5 0 R]>>',
      '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/DW 1000/FontDescriptor 6 0 R' +
        '/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>>>',
      '<</Type/FontDescriptor/FontName/STSong-Light/Flags 4/FontBBox[-25 -254 1000 880]/ItalicAngle 0' +
        '/Ascent 880/Descent -120/CapHeight 880/StemV 93>>',
      '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      `<</Length ${content.length}/Filter/FlateDecode>>stream\n${content.toString('latin1')}\nendstream`,
    ];
    let file = '%PDF-1.5\n';
    const places = objects.map((object, i) => {
      const place = file.length;
      file += `${i + 1} 0 obj\n${object}\nendobj\n`;
      return `${String(place).padStart(10, '0')} 00000 n \n`;
    });
    const count = objects.length + 1;
    const table = `xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`;
    const end = `trailer<</Size ${count}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`;
    return Buffer.from(file + table + end, 'latin1');
  }
}

/** Where a quarter of a turn leads. */
const turned = (quarters: number): [number, number] =>
  [
    [1, 0],
    [0, 1],
    [-1, 0],
    [0, -1],
  ][quarters % 4] as [number, number];

const short = (value: number) => +value.toFixed(2);
const print = ({ 0: x = 0, 1: y = 0 }: Point) => `${short(x)} ${short(y)}`;
const latin = (text: string) => Buffer.from(text, 'latin1').toString('hex');
const utf16 = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex');
