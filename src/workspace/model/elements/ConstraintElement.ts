import { Group, type Points, type PointsMaterial, Vector3 } from 'three';
import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { Colors } from '../../scene/colors.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, ViewState } from '../../scene/enums.ts';
import type { ConstraintKey, PlateMaterial } from '../../scene/materials/constraintMaterials.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { ConstraintView } from '../../scene/registry/constraintArrangement.ts';
import { Element } from '../../scene/registry/Element.ts';
import { elementNow } from '../../scene/registry/elementNow.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView, Triple } from '../../scene/types.ts';
import { ConstraintDescriptionMap, ConstraintType, constraintSymbol } from './constraintTypes.ts';
import type { PointOnCurveElement } from './pointElements.ts';
import { sprite } from './points.ts';

export interface ConstrainedGeometry {
  geoId: ElementId;
  /** Which point of the geometry is meant, or the whole of it. */
  snapType: number;
  pickPnt?: Triple;
}

/** The icon of a constraint beside the geometry that it binds. The sketch registry builds and places it. */
export class ConstraintElement extends Element implements ConstraintView {
  override type: ElementType = ElementType.CONSTRAINT;
  subType: ConstraintType | null = null;
  /** 2 over-constrained, 3 an error. */
  status: number | null = null;
  geometries: ConstrainedGeometry[] = [];
  position: Triple = [0, 0, 0];
  offsetVector: Triple = [0, 0, 0];
  private symbol: Points | null = null;
  private back: Points | null = null;
  private note: CSS2DObject | null = null;

  override buildObject3d(): void {
    const group = new Group();
    group.elementRef = this;
    group.visible = this.visible;
    this.display = group;
    this.createConstraint();
  }

  createConstraint(): void {
    const [symbol, back] = [this.getSymbolMaterial(), this.getBackMaterial(ViewState.Normal)];
    if (!symbol || !back) return;
    this.back = sprite(back);
    this.symbol = sprite(symbol);
    // The symbols of all constraints are drawn together, after all plates.
    this.symbol.renderOrder += 0.01;
    this.display?.add(this.symbol, this.back);
  }

  getSymbolMaterial(): PointsMaterial | undefined {
    return this.look(1);
  }

  getBackMaterial(state: ViewState): PointsMaterial | undefined {
    const back = this.look(2);
    if (back && state === ViewState.Highlight) return this.getHighlightMaterial(back);
    return back && state === ViewState.Selected ? this.getSelectMaterial(back) : back;
  }

  getHighlightMaterial(back: PlateMaterial): PointsMaterial {
    back.highlightMaterial ??= recolored(back, Colors.CONSTRAINT.HIGHLIGHT_BACK);
    return back.highlightMaterial;
  }

  getSelectMaterial(back: PlateMaterial): PointsMaterial {
    back.selectMaterial ??= recolored(back, Colors.CONSTRAINT.SELECT_BACK);
    return back.selectMaterial;
  }

  override updateViewObj(state: ViewState): void {
    const material = this.back && this.getBackMaterial(state);
    if (this.back && material) this.back.material = material;
    if (state !== ViewState.Highlight) this.note?.removeFromParent();
    else if (scene) {
      this.note ??= this.createConstraintNotes();
      if (!this.note) return;
      // The side of its place that the icon leaves free.
      const icon = new Vector3(...this.offsetVector).transformDirection(scene.camera.matrixWorldInverse);
      this.note.center.set(0.5, icon.y > 0 ? -0.4 : 1.4);
      scene.css2DGroup.add(this.note);
    }
  }

  /** What it binds: whole elements, or the points of curves that are meant. */
  override getRefElements(): ElementView[] {
    return this.geometries.flatMap(({ geoId, snapType }) => {
      const element = elementNow(geoId);
      if (!element) return [];
      if (wholeElement.has(snapType)) return [element];
      const { curvePoints = [] } = element as { curvePoints?: readonly PointOnCurveElement[] };
      const point = curvePoints.find(({ pntType }) => pntType === snapType);
      const whole = this.subType === ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE ? [element] : [];
      return point ? [...whole, point] : whole;
    });
  }

  /** It contradicts others. */
  get isUnmet(): boolean {
    return this.status === 2 || this.status === 3;
  }

  setPosition(position: Vector3): void {
    this.symbol?.position.copy(position);
    this.back?.position.copy(position);
    this.display?.updateMatrixWorld();
  }

  /** Where its sign stands. */
  get place(): Vector3 | undefined {
    return this.symbol?.position;
  }

  getVisible(): boolean {
    return this.display?.visible ?? this.visible;
  }

  override dispose(): void {
    super.dispose();
    this.note?.removeFromParent();
  }

  /**
   * Its name in words, beside the geometry. It is made at the first highlight, because a sketch has hundreds of
   * constraints.
   */
  createConstraintNotes(): CSS2DObject | null {
    const text = ConstraintDescriptionMap.get(this.subType ?? -1);
    if (!text || typeof document === 'undefined') return null;
    const label = document.createElement('div');
    label.textContent = text;
    Object.assign(label.style, {
      padding: '1px 6px',
      background: '#fff',
      border: '1px solid #c9d5e4',
      borderRadius: '3px',
      fontSize: '12px',
    });
    const note = new CSS2DObject(label);
    note.position.set(...this.position);
    return note;
  }

  /** 1 is the symbol, 2 the plate behind it. */
  private look(layer: 1 | 2): PlateMaterial | undefined {
    const symbol = constraintSymbol(this.subType);
    if (!symbol) return undefined;
    const verdict = this.status === 2 ? 'Over' : this.status === 3 ? 'Error' : 'Normal';
    return materialStore.getMaterial('ConstraintMaterials', `${symbol}${verdict}${layer}` as ConstraintKey);
  }
}

const { SnapPoint, Point, OnCurve } = PointOnCurveType;
const wholeElement: ReadonlySet<number> = new Set([0, Point, OnCurve, SnapPoint]);

function recolored(back: PlateMaterial, color: number): PointsMaterial {
  const copy = back.clone();
  copy.opacity = 1;
  copy.color.set(color);
  return copy;
}
