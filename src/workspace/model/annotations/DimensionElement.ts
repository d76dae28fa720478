import { Color, Group } from 'three';
import { Colors } from '../../scene/colors.ts';
import { ElementType, ViewState } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';
import { elementNow } from '../../scene/registry/elementNow.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementParams, ElementView } from '../../scene/types.ts';
import type { GeometryReference } from '../elements/geometryReference.ts';
import type { PointOnCurveElement } from '../elements/pointElements.ts';
import { AnnotationObj } from './AnnotationObj.ts';
import { getColorRGB } from './annotationColors.ts';
import { ArrowKind } from './arrows.ts';
import type { DimensionParams, DrawingRecord } from './DimensionParams.ts';
import { isLabel } from './drawings/index.ts';

/** The variable of the document that drives a dimension. */
export interface DrivingVariable {
  variableName?: string;
  expression?: string;
  variableDescription?: string;
  variablevalue?: number;
  systemValue?: number;
  variableType?: string;
  variableUnit?: string;
}

/** How the solver marks a dimension. */
const [overDefined, inError] = [2, 3];

const { SnapPoint, Point, OnCurve } = PointOnCurveType;
const wholeElement: ReadonlySet<number> = new Set([0, Point, OnCurve, SnapPoint]);

/** A dimension of a sketch or of the model, or a label: a tolerance, a datum, a note. */
export class DimensionElement extends Element {
  override type: ElementType = ElementType.DIMENSION;
  declare params: ElementParams & DimensionParams;
  /** The service's name for its kind, such as "Radius" or "Label_geotol". */
  dimensionType = '';
  variable: DrivingVariable = {};
  status: number | null = null;
  geometries: GeometryReference[] = [];
  /** Lines below the text of a note, the latest at the end. */
  private readonly furtherLines: string[] = [];
  featureIndex?: string;
  paramName?: string;
  paramIndex?: number;
  /** The view that it belongs to. */
  relViewId?: number;

  get drawing(): AnnotationObj | null {
    return this.display as AnnotationObj | null;
  }

  /** The instance that it refers to, if there is just one. */
  get instanceId(): string | undefined {
    const [id, ...others] = new Set(this.geometries.map(({ InstanceId }) => InstanceId));
    return others.length === 0 ? id : undefined;
  }

  /** Others in the sketch decide its value. */
  get isRedundant(): boolean {
    return this.status === overDefined;
  }

  override buildObject3d(): void {
    this.drawing?.dispose();
    this.display = this.draw(this.viewState);
  }

  /** Makes another drawing of it. Each instance of a part has its own, which turns to the reader. */
  draw(state: ViewState = ViewState.Normal): AnnotationObj {
    const drawing = new AnnotationObj(this.record());
    drawing.elementRef = this;
    drawing.visible = this.visible && this.active;
    drawing.setColor(this.getColorByViewState(state));
    return drawing;
  }

  override copyView(): Group {
    const drawing = this.draw(this.viewState);
    const view = new Group().add(drawing);
    view.addEventListener('removed', () => drawing.dispose());
    return view;
  }

  getColorByViewState(state: ViewState): Color {
    const { GENERAL, DIMENSION, SKETCH } = Colors;
    if (state === ViewState.Preview) return new Color(DIMENSION.PREVIEW);
    if (state === ViewState.Highlight) return new Color(GENERAL.HIGHLIGHT);
    if (state === ViewState.Selected) return new Color(GENERAL.SELECT);
    if (state === ViewState.Normal && this.isRedundant) return new Color(SKETCH.OVER);
    if (state === ViewState.Normal && this.status === inError) return new Color(SKETCH.ERROR);
    const { DIMENSION: sketched, DRIVEDIMENSION } = ElementType;
    const isPlain = state !== ViewState.Normal || this.type === sketched || this.type === DRIVEDIMENSION;
    return new Color(isPlain ? DIMENSION.NORMAL : getColorRGB(this.params.dimColor));
  }

  /** Its drawing is recoloured, because it has no copy to show. */
  override updateViewObj(): void {
    this.drawing?.setColor(this.getColorByViewState(this.viewState));
    if (!isLabel(this.dimensionType)) return;
    const { Highlight, Selected } = ViewState;
    this.drawing?.setDragPointVisible(this.viewState === Highlight || this.viewState === Selected);
  }

  /** What it measures: whole elements, or the points of curves that are meant. */
  override getRefElements(): ElementView[] {
    return this.geometries.flatMap(({ GeomId, SnapType = 0 }) => {
      const element = elementNow(GeomId);
      if (!element) return [];
      if (wholeElement.has(SnapType)) return [element];
      const { curvePoints = [] } = element as { curvePoints?: readonly PointOnCurveElement[] };
      return curvePoints.find(({ pntType }) => pntType === SnapType) ?? [];
    });
  }

  override attenuateSize(): void {
    this.drawing?.follow();
  }

  override setVisible(visible: boolean): void {
    super.setVisible(visible);
    this.attenuateSize();
  }

  override activate(): void {
    super.activate();
    this.attenuateSize();
  }

  /** Adds a line to a note, or moves it to the end. Its drawings show it with their next update. */
  parseText(text: string): void {
    const { furtherLines } = this;
    if (furtherLines.includes(text)) furtherLines.splice(furtherLines.indexOf(text), 1);
    furtherLines.push(text);
  }

  getVisible(): boolean | undefined {
    return this.display?.visible;
  }

  override dispose(): void {
    this.drawing?.dispose();
    this.display = null;
  }

  private record(): DrawingRecord {
    const { dimensionType, furtherLines, geometries, params, variable } = this;
    const { frameType = 0, leftArrowType = 0, rightArrowType = 0 } = params;
    const label = isLabel(dimensionType);
    return {
      ...params,
      dimensionType,
      geometries,
      furtherLines,
      isVariable: Boolean(variable.variableName),
      // The heads of dimensions are counted from 0.
      leftArrowType: leftArrowType + 1,
      rightArrowType: label ? labelHead(dimensionType, frameType, rightArrowType) : rightArrowType + 1,
    };
  }
}

/** Datums stand on the surface with a triangle or a bar. */
const datumHeads = [ArrowKind.SolidTriangle, ArrowKind.OpenTriangle, ArrowKind.SolidRectangle];

const labelHead = (dimensionType: string, frameType: number, head: number) =>
  (dimensionType === 'Label_refer' && datumHeads[frameType - 1]) || head;
