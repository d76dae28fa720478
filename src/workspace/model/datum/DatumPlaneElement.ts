import { Group, type Material, Matrix4, type OrthographicCamera, Vector3 } from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { eventBus } from '../../../common/eventBus.ts';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, ViewState } from '../../scene/enums.ts';
import { LineGeometry } from '../../scene/LineGeometry.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element, releaseGeometries } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { DatumPlaneHelper } from './DatumPlaneHelper.ts';
import { DatumPlanePoint } from './DatumPlanePoint.ts';
import { buildAxes } from './datumAxes.ts';

export class DatumPlaneElement extends Element {
  override type: ElementType = ElementType.DATUMPLANE;
  /** "XY", "YZ" and "XZ" are the three default planes. */
  uuid?: string | null;
  /** The plane that a running command proposes. */
  preview = false;
  plane: DatumPlaneHelper | null = null;
  /** The corners, shown while the plane is selected. */
  datumPoints: DatumPlanePoint[] = [];
  readonly datumPointsObj = new Group();

  readonly origin = new Vector3();
  readonly normal = new Vector3(0, 0, 1);
  readonly xDirection = new Vector3(1, 0, 0);
  readonly yDirection = new Vector3(0, 1, 0);
  /** How far it reaches from its origin along its own directions. */
  top = 0;
  bottom = 0;
  left = 0;
  right = 0;

  private name = '';
  /** Half of the width and of the height, and the place of the middle. */
  private size: { width: number; height: number; center: Vector3 } | null = null;

  takeDefinition(definition: Node<'DefDataMessage'> | undefined, name = ''): void {
    this.name = name;
    this.size = definition ? this.readDefinition(definition) : null;
  }

  override buildObject3d(): void {
    const { size, name } = this;
    if (!size) return;
    const look = this.preview ? 'preview' : 'normal';
    this.plane = new DatumPlaneHelper(
      size.width,
      size.height,
      name,
      materialStore.getMaterial('DatumPlaneMaterials', look),
      materialStore.getMaterial('DatumPlaneEdgeMaterials', look),
    );
    this.plane.buildPlane();
    this.plane.applyMatrix4(this.placement(size.center));

    const group = new Group().add(this.plane, this.datumPointsObj);
    group.elementRef = this;
    this.display = group;
    this.buildDatumPlanePoints();
    this.hideDatumPlanePoints();
    if (name && scene) this.attenuateSize(scene.camera);
  }

  buildDatumPlanePoints(): void {
    const { top, bottom, left, right } = this;
    const corners = [
      [right, top],
      [right, bottom],
      [left, bottom],
      [left, top],
    ] as const;
    for (const [i, [x, y]] of corners.entries()) {
      const known = this.datumPoints[i];
      if (known) {
        known.setPosition(this.pointAt(x, y));
        continue;
      }
      const point = new DatumPlanePoint(this, i);
      point.setPosition(this.pointAt(x, y));
      point.buildObject3d();
      if (point.obj3d) this.datumPointsObj.add(point.obj3d);
      this.datumPoints.push(point);
    }
  }

  getCenter(): Vector3 {
    return this.pointAt((this.left + this.right) / 2, (this.top + this.bottom) / 2);
  }

  /** Not called yet. */
  updateDisplayName(name: string): void {
    this.plane?.replaceText(name);
    if (!scene) return;
    this.attenuateSize(scene.camera);
    scene.render();
  }

  override getViewObj(): Group {
    const made = this.viewObj as Group | null;
    if (made) return made;
    const view = new Group();
    this.viewObj = view;
    this.drawFrame(ViewState.Selected);
    return view;
  }

  getLineMaterial(state: ViewState): Material | undefined {
    const key = frameLooks[state];
    return key && materialStore.getMaterial('DatumPlaneEdgeMaterials', key);
  }

  override updateViewObj(state: ViewState): void {
    if (state === ViewState.Normal) {
      this.hideDatumPlanePoints();
      return;
    }
    const [frame] = this.getViewObj().children as LineSegments2[];
    const material = this.getLineMaterial(this.viewState);
    if (frame && material) frame.material = material as LineSegments2['material'];
    if (state === ViewState.Selected) this.showDatumPlanePoints();
  }

  hideDatumPlanePoints(): void {
    this.datumPointsObj.removeFromParent();
    this.datumPointsObj.traverse(object => {
      object.visible = false;
    });
  }

  showDatumPlanePoints(): void {
    this.display?.add(this.datumPointsObj);
    this.datumPointsObj.traverse(object => {
      object.visible = true;
    });
    this.datumPointsObj.updateMatrixWorld();
  }

  makeEdge2(): LineSegments2 {
    return new LineSegments2(this.plane ? new LineGeometry().fromLine(this.plane.frame) : undefined);
  }

  /** To be called when the plane has got another size. Not called yet. */
  rebuildViewEffect(): void {
    if (!this.viewObj) return;
    releaseGeometries(this.viewObj);
    this.viewObj.clear();
    this.drawFrame(this.viewState);
  }

  override attenuateSize(camera?: OrthographicCamera): void {
    if (!this.plane?.textObject || !camera) return;
    this.plane.textOffset(camera);
    this.plane.updateMatrixWorld();
  }

  /** The axes reach as far as the visible planes, so they change too. */
  override activate(): void {
    super.activate();
    buildAxes();
  }

  override deactivate(): void {
    super.deactivate();
    buildAxes();
  }

  override dispose(): void {
    this.plane?.dispose();
    super.dispose();
  }

  private readDefinition(definition: Node<'DefDataMessage'>): NonNullable<DatumPlaneElement['size']> {
    const { getOTriple, getNTriple, getXTriple, getTop, getBottom, getLeft, getRight, getW, getH } =
      ModelDataReader;
    this.origin.set(...(getOTriple(definition) ?? nowhere));
    this.normal.set(...(getNTriple(definition) ?? nowhere));
    this.xDirection.set(...(getXTriple(definition) ?? nowhere));
    this.yDirection.crossVectors(this.normal, this.xDirection).normalize();
    const top = getTop(definition);
    if (top === undefined) {
      const [width, height] = [getW(definition) ?? 0, getH(definition) ?? 0];
      Object.assign(this, { top: height, bottom: -height, left: -width, right: width });
      return { width, height, center: this.origin };
    }
    const [bottom, left, right] = [getBottom(definition), getLeft(definition), getRight(definition)];
    Object.assign(this, { top, bottom: bottom ?? 0, left: left ?? 0, right: right ?? 0 });
    return {
      width: Math.abs(this.right - this.left) / 2,
      height: Math.abs(this.top - this.bottom) / 2,
      center: this.getCenter(),
    };
  }

  private pointAt(x: number, y: number): Vector3 {
    return this.origin.clone().addScaledVector(this.xDirection, x).addScaledVector(this.yDirection, y);
  }

  private placement(center: Vector3): Matrix4 {
    return new Matrix4().makeBasis(this.xDirection, this.yDirection, this.normal).setPosition(center);
  }

  private drawFrame(state: ViewState): void {
    const frame = this.makeEdge2();
    const material = this.getLineMaterial(state);
    if (material) frame.material = material as LineSegments2['material'];
    if (this.plane) frame.applyMatrix4(this.plane.matrix);
    this.viewObj?.add(frame);
    frame.updateMatrixWorld();
  }
}

/** Draws the names of all planes anew. */
export function updateDatumPlaneText(): void {
  for (const element of elementManager.attenuateSizeElements.values()) {
    if (!(element instanceof DatumPlaneElement) || !element.plane) continue;
    element.plane.replaceText(element.plane.text);
    element.attenuateSize(scene?.camera);
  }
}
eventBus.on('updateColorSchema', updateDatumPlaneText);

const nowhere = [0, 0, 0] as const;

const frameLooks: Partial<Record<ViewState, 'preview' | 'normal' | 'highlight' | 'select'>> = {
  [ViewState.Preview]: 'preview',
  [ViewState.Normal]: 'normal',
  [ViewState.Highlight]: 'highlight',
  [ViewState.Selected]: 'select',
};
