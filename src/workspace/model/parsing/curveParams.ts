// Geometry of edges and curves, as far as picking, snapping and measuring read it.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { GeomType } from '../../scene/enums.ts';
import type { ElementParams } from '../../scene/types.ts';
import type { CurveParams } from '../elements/CurveElement.ts';
import type { SplineParams } from '../elements/Spline.ts';
import { list } from '../numbers.ts';

type Attribute = Node<'AttributeData'> | undefined;

const { INTERPOLATIONNURBSCURVE, CONTROLNURBSCURVE, CIRCLE, ARC, ELLIPSE, ELLIPSEARC } = GeomType;

export const isSpline = (type: number | undefined) =>
  type === INTERPOLATIONNURBSCURVE || type === CONTROLNURBSCURVE;

export function readGeom(params: ElementParams, attribute: Attribute): void {
  const geom = ModelDataReader.getGeom(attribute);
  if (!geom) return;
  params.startPoint = ModelDataReader.getSPTriple(geom);
  params.endPoint = ModelDataReader.getEPTriple(geom);
  params.middlePoint = ModelDataReader.getMPTriple(geom);
  params.startVector = ModelDataReader.getSVTriple(geom);
  params.endVector = ModelDataReader.getEVTriple(geom);
  params.length = ModelDataReader.getL(geom);
}

export function readSpline(params: SplineParams, attribute: Attribute, type: number | undefined): boolean {
  const curve = ModelDataReader.getCurve<'AttributeNurbsData'>(attribute);
  if (!curve) return false;
  const handles = ModelDataReader.getHD(curve);
  params.handleDatas = {
    SL: ModelDataReader.getSL(handles),
    EL: ModelDataReader.getEL(handles),
    ST: ModelDataReader.getSTTriple(handles),
    ET: ModelDataReader.getETTriple(handles),
  };
  if (type === INTERPOLATIONNURBSCURVE) params.intpPnts = list(ModelDataReader.getIntpPntsArray(curve));
  else params.ctrlPnts = list(ModelDataReader.getCPSArray(curve));
  return true;
}

export const arcOf = (attribute: Attribute, type: number | undefined) =>
  type === CIRCLE || type === ARC ? ModelDataReader.getCurve<'AttributeArcData'>(attribute) : undefined;

export function readArc(params: CurveParams, attribute: Attribute, type: number | undefined): void {
  const curve = arcOf(attribute, type);
  if (!curve) return;
  params.centerPoint = ModelDataReader.getCPTriple(curve);
  params.startAngle = ModelDataReader.getSA(curve);
  params.endAngle = ModelDataReader.getEA(curve);
  params.radius = ModelDataReader.getR(curve);
}

export function readEllipse(params: CurveParams, attribute: Attribute, type: number | undefined): void {
  if (type !== ELLIPSE && type !== ELLIPSEARC) return;
  const curve = ModelDataReader.getCurve<'AttributeEllipseData'>(attribute);
  if (!curve) return;
  params.centerPoint = ModelDataReader.getCPTriple(curve);
  params.startAngle = ModelDataReader.getSA(curve);
  params.endAngle = ModelDataReader.getEA(curve);
  params.majorRadius = ModelDataReader.getMajorRad(curve);
  params.majorAxis = ModelDataReader.getMajorVecTriple(curve);
  params.minorRadius = ModelDataReader.getMinorRad(curve);
  params.minorAxis = ModelDataReader.getMinorVecTriple(curve);
  params.splitPnts = list(ModelDataReader.getSplitPntsArray(curve));
}

/** What the sketch's solver says of a curve or point. */
export function readMessage(params: CurveParams, attribute: Attribute): void {
  const message = ModelDataReader.getMessage(attribute);
  if (!message) return;
  params.reference = ModelDataReader.getReference(message);
  params.status = ModelDataReader.getStatus(message);
  params.snapStatus = list(ModelDataReader.getSnapStatusArray(message));
  readRelations(params, attribute);
}

/** The place in the sketch, and the constraints and dimensions that act on it. */
export function readRelations(
  params: Pick<CurveParams, 'geoIndex' | 'dimensionIds' | 'logicIds'>,
  attribute: Attribute,
): void {
  const message = ModelDataReader.getMessage(attribute);
  if (!message) return;
  params.geoIndex = ModelDataReader.getIndex(message);
  const constraints = ModelDataReader.getConstraints(message);
  if (!constraints) return;
  params.dimensionIds = list(ModelDataReader.getDimensionsArray(constraints));
  params.logicIds = list(ModelDataReader.getLogicsArray(constraints));
}
