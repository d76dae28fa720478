import { Vector3 } from 'three';
import { type Node, ModelDataReader as Reader } from '../../../modeldata/reader/ModelDataReader.ts';
import type { ElementType } from '../../scene/enums.ts';
import { triple } from '../numbers.ts';
import { DimensionElement } from './DimensionElement.ts';

export function parseDimension(data: Node<'ElementData'>): DimensionElement {
  const element = new DimensionElement();
  element.hi = Reader.getFID(data);
  element.id = Reader.getID(data) ?? 0;
  element.type = Reader.getT(data) as ElementType;
  element.topoId = Reader.getTID(data as never);

  const dimension = Reader.getDimensionData(data);
  element.status = Reader.getStatus(dimension) ?? null;
  element.dimensionType = Reader.getType(dimension) ?? '';
  element.featureIndex = Reader.getFeatureIndex(dimension);
  element.paramName = Reader.getParamName(dimension);
  element.paramIndex = Reader.getParamIndex(dimension);
  element.relViewId = Reader.getRelView(dimension);
  element.geometries = (Reader.getGeometriesObjGeometriesDataArray(dimension) ?? []).map(
    ({ GeomId = 0, SnapType, PickPnt, InstanceId }) => ({
      GeomId,
      SnapType,
      PickPnt: Array.from(PickPnt ?? []),
      InstanceId: InstanceId || undefined,
    }),
  );
  const variable = Reader.getDimVariable(dimension);
  if (variable)
    element.variable = {
      variableName: Reader.getVariableName(variable),
      expression: Reader.getVariableExpression(variable),
      variableDescription: Reader.getVariableDescription(variable),
      variablevalue: Reader.getVariableValue(variable),
      systemValue: Reader.getSystemValue(variable),
      variableType: Reader.getVariableType(variable),
      variableUnit: Reader.getVariableUnit(variable),
    };
  element.params = {
    systemValue: variable ? Reader.getSystemValue(variable) : Reader.getValue(dimension),
    text: Reader.getText(dimension),
    centerPnt: triple(Reader.getCenterPntArray(dimension)),
    direction: triple(Reader.getDirectionArray(dimension)),
    // Copied, because a view would keep the whole message in memory.
    geomPnts: Array.from(Reader.getGeomPntsArray(dimension) ?? []),
    position: new Vector3(...(Reader.getPositionTriple(dimension) ?? [])),
    refPlane: Array.from(Reader.getRefPlaneArray(dimension) ?? []),
    angle: Reader.getAngle(dimension),
    arrowPos: Reader.getArrowPos(dimension),
    dimColor: Reader.getDimColor(dimension),
    leftArrowType: Reader.getLeftArrowType(dimension),
    rightArrowType: Reader.getRightArrowType(dimension),
    lineType: Reader.getDimLineType(dimension),
    lineWidth: Reader.getDimLineWidth(dimension),
    leadType: Reader.getLeadType(dimension),
    tolType: Reader.getTolType(dimension),
    tolPrecision: usable(Reader.getTolPrecision(dimension), 0, 10),
    frameType: Reader.getFrameType(dimension),
    fontName: Reader.getFontName(dimension),
    fontSize: usable(Reader.getFontSize(dimension), 1, 200),
    isBold: Reader.getIsBold(dimension),
    isItalic: Reader.getIsItalic(dimension),
    isAllSurfaces: Reader.getIsAllSurfaces(dimension),
  };
  return element;
}

/**
 * One odd number would keep the whole document from being shown: a text can't have fewer than no decimals, and no
 * browser draws letters as large as a house. Too small a number is replaced by the usual one.
 */
const usable = (value: number | undefined, least: number, most: number) =>
  value !== undefined && value >= least ? Math.min(value, most) : undefined;
