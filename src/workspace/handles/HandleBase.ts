// What all handles share. They are drawn in pixels of the screen: whatever the camera shows, a finger finds them as
// large as ever.
import { Group, type Material, Vector3 } from 'three';
import { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import type { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import type { Handle } from '../commands/addHandle.ts';
import { scene } from '../scene/currentScene.ts';
import type { GestureEvent } from '../scene/gestures/GestureTaker.ts';
import { canMean, letThrough, nextPicture } from '../scene/picking/canMean.ts';
import { Strokes } from '../scene/Strokes.ts';
import type { ViewTouch } from '../scene/types.ts';
import { pixelSize } from '../scene/viewportLayout.ts';
import type { Grip } from './Grip.ts';

/** A grip is taken from this many pixels beside it. */
const reach = { mouse: 8, other: 22 };
/** No finger taps without moving a little. */
const slack = 4;

export abstract class HandleBase<Kind extends Grip = Grip> implements Handle {
  /** Stands where the handle is. */
  readonly obj3d = new Group();
  readonly grips: readonly Kind[];
  private readonly labels: CSS2DObject[] = [];
  private readonly materials: Material[];
  /** The first picture with the handle. */
  private picture?: ReturnType<typeof nextPicture>;
  private held?: Kind;
  private lit?: Kind;
  /** Where the finger came down, until it moves. */
  private pressed?: ViewTouch;

  constructor(grips: readonly Kind[]) {
    this.grips = grips;
    this.materials = grips.map(({ material }) => material);
    // Hidden until its owner knows where it stands.
    this.obj3d.visible = false;
    this.obj3d.add(...grips.map(({ shape }) => shape));
  }

  /** A grip has been taken. Until it is let go, `follow` hears of the finger. */
  protected grab?(grip: Kind, finger: ViewTouch): void;
  protected abstract follow(grip: Kind, finger: ViewTouch): void;

  /** Lines in pixels, like all that belongs to the handle's group. */
  protected addLines(color: number): Strokes {
    const material = new LineMaterial({ color, linewidth: 2, depthTest: false, transparent: true });
    this.materials.push(material);
    const lines = new Strokes(material);
    this.obj3d.add(lines);
    return lines;
  }

  /** Adds a label that shows and disappears with the handle. */
  protected addLabel<Label extends CSS2DObject>(label: Label): Label {
    label.visible = false;
    this.labels.push(label);
    return label;
  }

  protected get isHeld(): boolean {
    return this.held !== undefined;
  }

  setVisible(visible: boolean): void {
    if (visible && !this.obj3d.visible) {
      this.picture = nextPicture();
      for (const { element } of this.labels) letThrough(element);
    }
    this.obj3d.visible = visible;
    for (const label of this.labels) label.visible = visible;
    scene?.render();
  }

  press(event: GestureEvent): boolean {
    const grip = canMean(this.picture?.since, event.time) && this.gripUnder(event);
    if (!grip) return false;
    this.held = grip;
    this.pressed = { locationX: event.locationX, locationY: event.locationY };
    this.light(grip);
    return true;
  }

  move(event: GestureEvent): void {
    const { held, pressed } = this;
    if (!held) return;
    if (pressed) {
      const way = [event.locationX - pressed.locationX, event.locationY - pressed.locationY];
      if (Math.hypot(...way) < slack) return;
      this.pressed = undefined;
      this.grab?.(held, pressed);
    }
    this.follow(held, event);
  }

  /** Handles are only dragged. A tap on one does nothing, also to what lies behind it. */
  lift(): void {
    this.lost();
  }

  lost(): void {
    this.held = undefined;
    this.pressed = undefined;
    this.light();
  }

  hover(event: GestureEvent): boolean {
    const grip = this.gripUnder(event);
    this.light(grip);
    return grip !== undefined;
  }

  leave(): void {
    this.light();
  }

  update(): void {
    if (!scene) return;
    this.obj3d.scale.setScalar(pixelSize(scene.camera));
    this.obj3d.updateMatrixWorld();
  }

  dispose(): void {
    for (const material of this.materials) material.dispose();
    for (const label of this.labels) label.removeFromParent();
  }

  /** The nearest grip, if the finger is near enough. */
  private gripUnder(event: GestureEvent): Kind | undefined {
    if (!this.obj3d.visible) return undefined;
    let nearest = event.pointerType === 'mouse' ? reach.mouse : reach.other;
    let found: Kind | undefined;
    const finger = new Vector3(event.locationX, event.locationY);
    for (const grip of this.grips) {
      if (!grip.shape.visible) continue;
      grip.locate();
      const distance = grip.distanceTo(finger);
      if (distance >= nearest) continue;
      nearest = distance;
      found = grip;
    }
    return found;
  }

  private light(lit?: Kind): void {
    if (lit === this.lit) return;
    this.lit = lit;
    for (const grip of this.grips) grip.light(grip === lit);
    scene?.render();
  }
}
