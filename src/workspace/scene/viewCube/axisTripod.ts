import {
  BufferGeometry,
  CanvasTexture,
  Color,
  Group,
  Line,
  LineBasicMaterial,
  Sprite,
  SpriteMaterial,
  Vector3,
} from 'three';
import { onTop } from '../materials/pens.ts';

const length = 51;
const textSize = 30;

class AxisMaterial extends LineBasicMaterial {
  private readonly own = new Color();

  constructor(color: number) {
    super({ color, ...onTop });
    this.own.copy(this.color);
  }

  highlight(on: boolean): void {
    this.color.copy(on ? new Color(1, 1, 0) : this.own);
  }
}

/** Three lines with their letters, drawn over the cube. */
export function createAxisTripod(): Group {
  const tripod = new Group();
  const axes = [
    { name: 'X', color: 0xff0000, direction: new Vector3(1, 0, 0) },
    { name: 'Y', color: 0x00ff00, direction: new Vector3(0, 1, 0) },
    { name: 'Z', color: 0x0000ff, direction: new Vector3(0, 0, 1) },
  ];
  for (const { name, color, direction } of axes) {
    const end = direction.clone().multiplyScalar(length);
    const line = new Line(new BufferGeometry().setFromPoints([new Vector3(), end]), new AxisMaterial(color));
    line.name = name;
    const letter = textSprite(name, color);
    letter.position.copy(direction).multiplyScalar(length + 15);
    tripod.add(line, letter);
  }
  return tripod;
}

function textSprite(text: string, color: number): Sprite {
  const canvas = document.createElement('canvas');
  // Twice the size, so that the letter stays sharp on a fine screen.
  canvas.width = 2 * textSize;
  canvas.height = 2 * textSize * 1.15;
  const context = canvas.getContext('2d');
  if (context) {
    context.font = `${2 * textSize}px sans-serif`;
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.fillStyle = new Color(color).getStyle();
    context.fillText(text, canvas.width / 2, canvas.height / 2);
  }
  const sprite = new Sprite(new SpriteMaterial({ map: new CanvasTexture(canvas), ...onTop }));
  sprite.scale.set(textSize, textSize * 1.15, 1);
  return sprite;
}
