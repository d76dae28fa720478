// The kinds of points. They differ in where they come from and in their looks.
import type { PointsMaterial, Ray } from 'three';
import type { Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType, pointSize, ViewState } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { isEllipseSplitPoint, PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView, Triple } from '../../scene/types.ts';
import { type DisplayRecord, positionsOf } from '../body/displayRecords.ts';
import { triple } from '../numbers.ts';
import { VertexParams } from './keptParams.ts';
import { PointElementBase, type PointParams, vertexMaterial } from './PointElementBase.ts';

/** A vertex of a body. It shows only while it is highlighted or selected. */
export class VertexElement extends PointElementBase {
  override piece = true;
  override type: ElementType = ElementType.VERTEX;
  declare params: VertexParams;

  constructor(attribute?: Node<'AttributeData'>) {
    super(new VertexParams(attribute));
  }

  /** Undefined if the message doesn't tell it. */
  get point(): Triple | undefined {
    return this.params.point;
  }

  get points(): readonly Triple[] {
    return this.point ? [this.point] : [];
  }

  isNear(ray: Ray, distance: number): boolean {
    return ray.distanceSqToPoint(this.params.position) <= distance * distance;
  }

  override takeRecords(records: readonly DisplayRecord[]): void {
    this.params.point = firstPoint(records);
  }

  override buildObject3d(): void {
    if (!this.display && this.point) super.buildObject3d();
  }

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    return state === ViewState.Normal ? vertexMaterial('hidden') : super.getSpriteMaterial(state);
  }
}

/** A curve or an edge, as its points see it. */
export interface PointOwner extends Element {
  getSnapStatus?(point: PointOnCurveElement): number;
}

/** A characteristic point of a curve or an edge, its owner, with which it moves and shows. */
export class PointOnCurveElement extends PointElementBase {
  override type: ElementType = ElementType.POINTONCURVE;
  declare elementRef?: PointOwner;
  pntType: PointOnCurveType = PointOnCurveType.OnCurve;
  /** The place among the points of a spline, whose states are listed in this order. */
  index?: number;

  getRelatedElement(): ElementView[] {
    return this.pntType === PointOnCurveType.Center && this.elementRef ? [this.elementRef] : [];
  }

  getSnapStatus(): number {
    return this.elementRef?.getSnapStatus?.(this) ?? 1;
  }

  getPickPointType(): PointOnCurveType {
    return this.pntType;
  }

  /** Points that a tool can snap to say themselves whether they belong to the edited sketch. */
  override getSpriteMaterial(state: ViewState, work = this.work): PointsMaterial {
    if (state !== ViewState.Normal && state !== ViewState.Preview) return super.getSpriteMaterial(state);
    const { Start, End, Center, Middle } = PointOnCurveType;
    const { pntType } = this;
    if (!work)
      return vertexMaterial([Start, End, Center].some(type => type === pntType) ? 'outwork' : 'hidden');
    if (pntType === Middle || isEllipseSplitPoint(pntType)) return vertexMaterial('hidden');
    switch (this.getSnapStatus()) {
      case 0:
        return vertexMaterial('fix');
      case 2:
        return vertexMaterial('over');
      case 3:
        return vertexMaterial('error');
      default:
        return vertexMaterial('normal');
    }
  }
}

/** The origin of the edited sketch. */
export class SnapPointElement extends PointElementBase {
  override id = 0;
  override type: ElementType = ElementType.SNAPPOINT;
  readonly snapType = PointOnCurveType.SnapPoint;

  constructor(position: Triple) {
    super();
    this.params.position.set(...position);
    this.buildObject3d();
  }

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    return materialStore.getMaterial('SnapPointMaterials', discKeys[state] ?? 'normal');
  }
}

/** Where a pattern may leave an instance out. Shown larger while a command runs. */
export class SkipPointElement extends PointElementBase {
  override type: ElementType = ElementType.POINT;
  /** The enlarged copies of the shared looks. */
  private readonly enlarged: PointsMaterial[] = [];

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    const material = super.getSpriteMaterial(state).clone();
    material.size += pointSize.skipPoint;
    this.enlarged.push(material);
    return material;
  }

  override dispose(): void {
    super.dispose();
    for (const material of this.enlarged.splice(0)) material.dispose();
  }
}

export class InstancePointElement extends SkipPointElement {}

/** The world's origin, the first element of every part. */
export class OriginPointElement extends PointElementBase {
  override id = 0;
  override type: ElementType = ElementType.ORIGINPOINT;

  constructor() {
    super();
    this.buildObject3d();
  }

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    const key = discKeys[state] ?? 'normal';
    return materialStore.getMaterial('OriginPointMaterials', key === 'relatedHighlight' ? 'highlight' : key);
  }
}

export class SketchPointElement extends PointElementBase {
  override type: ElementType = ElementType.POINT;
  point?: Triple;
  declare params: PointParams & { geoIndex?: number; dimensionIds?: number[]; logicIds?: number[] };

  override takeRecords(records: readonly DisplayRecord[]): void {
    // The records have it in short numbers. Far from the origin those lie beside the plane of the sketch.
    const point = this.point ?? firstPoint(records);
    if (point) this.params.position.set(...point);
  }

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    switch (state) {
      case ViewState.Preview:
        return vertexMaterial('preview');
      case ViewState.RelatedHighlight:
      case ViewState.Highlight:
        return vertexMaterial('highlightSnowFlake');
      case ViewState.Selected:
        return vertexMaterial('selectedSnowFlake');
      case ViewState.RefHighlight:
        return vertexMaterial('refHighlightSnowFlake');
      case ViewState.RefSelected:
        return vertexMaterial('refSelectedSnowFlake');
      default:
        return vertexMaterial(this.work ? 'snowFlake' : 'outworkSnowFlake');
    }
  }
}

const discKeys: Partial<
  Record<
    ViewState,
    'preview' | 'relatedHighlight' | 'highlight' | 'selected' | 'refHighlight' | 'refSelected'
  >
> = {
  [ViewState.Preview]: 'preview',
  [ViewState.RelatedHighlight]: 'relatedHighlight',
  [ViewState.Highlight]: 'highlight',
  [ViewState.Selected]: 'selected',
  [ViewState.RefHighlight]: 'refHighlight',
  [ViewState.RefSelected]: 'refSelected',
};

const firstPoint = ([first]: readonly DisplayRecord[]): Triple | undefined =>
  first && triple(positionsOf(first));
