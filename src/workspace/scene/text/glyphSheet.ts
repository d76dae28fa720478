// Every character that a label has ever shown is drawn once, on one sheet that all labels share. A new number in a
// label costs no picture, and all labels are drawn without changing textures.
import { CanvasTexture, LinearMipmapLinearFilter, NoColorSpace } from 'three';
import { symbolOf } from './symbols.ts';

export interface Font {
  fontStyle?: string;
  fontWeight?: string;
  fontFamily?: string;
}

/** Lengths are multiples of the font size, measured from the pen. */
export interface Glyph {
  advance: number;
  left: number;
  bottom: number;
  right: number;
  top: number;
  /** Its place on the sheet in pixels: left, top, right, bottom. */
  spot: readonly [number, number, number, number];
}

/** A label's unit on the screen, in pixels. */
export const unitInPixels = 0.85;

const width = 1024;
const firstHeight = 512;
/** How wide the rim around a character is, as a share of the font size. A wider one would cover the next character. */
const rimShare = 1 / 10;
/** In pixels. Otherwise neighbours would show when the sheet is drawn smaller. */
const gap = 4;

class GlyphSheet {
  private readonly glyphs = new Map<string, Glyph>();
  private pen?: CanvasRenderingContext2D;
  private sheet?: CanvasTexture;
  private x = 2 * gap;
  private y = gap;
  private rowHeight = 0;

  /** Undefined where there is no page to draw on. */
  get texture(): CanvasTexture | undefined {
    if (!this.sheet && typeof document !== 'undefined') this.open();
    return this.sheet;
  }

  /** The character, drawn as sharp as the screen shows it at that font size. */
  glyph(character: string, font: Font, fontSize: number): Glyph {
    const { fontStyle = 'normal', fontWeight = 'normal', fontFamily = 'sans-serif' } = font;
    const { devicePixelRatio = 1 } = globalThis;
    const size = Math.ceil(fontSize * unitInPixels * Math.max(2, devicePixelRatio));
    const key = `${fontStyle} ${fontWeight} ${size}px ${fontFamily}`;
    const known = this.glyphs.get(character + key);
    if (known) return known;
    const glyph = this.texture ? this.draw(character, key, size) : unseen;
    this.glyphs.set(character + key, glyph);
    return glyph;
  }

  /** The sheet outlives the renderer and would keep it in memory. */
  release(): void {
    this.sheet?.dispose();
  }

  private open(): void {
    const canvas = Object.assign(document.createElement('canvas'), { width, height: firstHeight });
    this.pen = canvas.getContext('2d') ?? undefined;
    this.blacken(0, firstHeight);
    const sheet = new CanvasTexture(canvas);
    Object.assign(sheet, { anisotropy: 4, minFilter: LinearMipmapLinearFilter, colorSpace: NoColorSpace });
    // Places on the sheet are counted from the top, so they stay valid when it grows.
    sheet.flipY = false;
    sheet.repeat.set(1 / width, 1 / firstHeight);
    this.sheet = sheet;
  }

  private draw(character: string, font: string, size: number): Glyph {
    const { pen, sheet } = this;
    if (!pen || !sheet) return unseen;
    pen.font = font;
    const symbol = symbolOf(character);
    const measured = pen.measureText(character);
    const box = symbol
      ? { left: 0, right: size, top: 0.84 * size, bottom: 0.14 * size }
      : {
          left: -measured.actualBoundingBoxLeft,
          right: measured.actualBoundingBoxRight,
          top: measured.actualBoundingBoxAscent,
          bottom: measured.actualBoundingBoxDescent,
        };
    const rim = rimShare * size;
    const [left, right] = [Math.floor(box.left - rim) - 1, Math.ceil(box.right + rim) + 1];
    const [top, bottom] = [Math.ceil(box.top + rim) + 1, Math.ceil(box.bottom + rim) + 1];
    const [x, y] = this.takePlace(right - left, top + bottom);
    pen.setTransform(1, 0, 0, 1, x - left, y + top);
    Object.assign(pen, { strokeStyle: '#f00', lineWidth: 2 * rim, lineJoin: 'round' });
    if (symbol) drawSymbol(pen, size, symbol);
    else {
      pen.strokeText(character, 0, 0);
      pen.fillText(character, 0, 0);
    }
    sheet.needsUpdate = true;
    return {
      advance: (symbol ? size : measured.width) / size,
      left: left / size,
      right: right / size,
      top: top / size,
      bottom: -bottom / size,
      spot: [x, y, x + right - left, y + top + bottom],
    };
  }

  private takePlace(wide: number, high: number): [number, number] {
    if (this.x + wide + gap > width) {
      this.x = gap;
      this.y += this.rowHeight + gap;
      this.rowHeight = 0;
    }
    const place: [number, number] = [this.x, this.y];
    while (this.y + high + gap > (this.pen?.canvas.height ?? 0)) this.grow();
    this.x += wide + gap;
    this.rowHeight = Math.max(this.rowHeight, high);
    return place;
  }

  private grow(): void {
    const { pen, sheet } = this;
    if (!pen || !sheet) return;
    const { canvas } = pen;
    const before = pen.getImageData(0, 0, width, canvas.height);
    const { font } = pen;
    canvas.height *= 2;
    this.blacken(before.height, canvas.height);
    pen.putImageData(before, 0, 0);
    pen.font = font;
    sheet.repeat.y = 1 / canvas.height;
    // A texture keeps the size of its first upload, so it has to be made anew.
    sheet.dispose();
  }

  /** White is the character, and red the rim around it. Black means nothing. */
  private blacken(from: number, to: number): void {
    const { pen } = this;
    if (!pen) return;
    pen.setTransform(1, 0, 0, 1, 0, 0);
    pen.fillStyle = '#000';
    pen.fillRect(0, from, width, to - from);
    // One corner is white: filled areas take their colour from there.
    pen.fillStyle = '#fff';
    if (from === 0) pen.fillRect(0, 0, gap - 1, gap - 1);
  }
}

/** The place on the sheet for areas that are filled with plain colour. */
export const filled = 1;

const unseen: Glyph = { advance: 0.6, left: 0, bottom: 0, right: 0.6, top: 0.72, spot: [0, 0, 0, 0] };

function drawSymbol(pen: CanvasRenderingContext2D, size: number, symbol: { path: string; letter?: string }) {
  pen.scale(size / 100, size / 100);
  const path = new Path2D(symbol.path);
  const rim = 200 * rimShare;
  for (const [strokeStyle, lineWidth] of [
    ['#f00', 7 + rim],
    ['#fff', 7],
  ] as const) {
    // biome-ignore format: one line
    Object.assign(pen, { strokeStyle, lineWidth });
    pen.stroke(path);
  }
  if (!symbol.letter) return;
  Object.assign(pen, { font: '62px sans-serif', textAlign: 'center' });
  pen.fillText(symbol.letter, 50, -14);
  pen.textAlign = 'start';
}

export const glyphSheet = new GlyphSheet();
