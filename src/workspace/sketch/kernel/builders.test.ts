// The commands that no screen sends yet, beside a few that go out every day.
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import { VariableCommands } from '../../commands/variables/VariableCommands.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands, typed } from './SketchCommands.ts';
import { SnapPointBuilder } from './SnapPointBuilder.ts';

const [a, b] = [new Vector3(1, 2, 3), new Vector3(4, 5, 6)];
const [first, second] = ['{"x":1,"y":2,"z":3}', '{"x":4,"y":5,"z":6}'];
const noMore = [
  undefined,
  undefined,
  undefined,
  undefined,
  undefined,
  undefined,
  undefined,
  undefined,
] as const;
const transform = { EntityIds: [7], TrsfType: 2, Angle: 30 };

it.each<[KernelCommand | readonly KernelCommand[], type: string, config: string | null, hid?: number]>([
  [SnapPointBuilder.snapPointEmpty(), 'point', null],
  [SnapPointBuilder.pointElement(7, 3, 'end'), 'pointElement', '{"niId":7,"niSnapType":3,"varRef":"end"}'],
  [
    SnapPointBuilder.parAxisTwoPnts('p1', 'p2', 'p3', 'axis'),
    'parAxisTwoPnts',
    '{"pnt1Ref":"p1","pnt2Ref":"p2","pointRef":"p3","varRef":"axis"}',
  ],
  [
    SketchCommands.setWorkPlane3Points(a, b, a),
    'setWorkPlane',
    `{"PlaneType":"ThreePnts","WP3Points":1,"WPPoint0":${first},"WPPoint1":${second},"WPPoint2":${first}}`,
  ],
  [
    SketchCommands.modifyConstraintPostion([7], a, b),
    'modifyConstraintPostion',
    `{"ConstraintIds":[7],"OldPositon":${first},"NewPositon":${second}}`,
  ],
  [
    SketchCommands.previewTransformEntity2d(9, transform),
    'previewTransformEntity2d',
    '{"EntityIds":[7],"TrsfType":2,"CopyFlag":1,"CopyNum":0,"StartPnt":"","EndPnt":"","Angle":30,"Distance":0,"Axis":"","StartMatrix":[],"EndMatrix":[],"AssociateCopyFlag":1,"KeepAtrFlag":1,"AssociateTrsfFlag":1}',
    9,
  ],
  [SketchCommands.getUndoDataForTransform(9), 'getUndoDataForTransform', null, 9],
  [
    SketchCommands.offsetCurve('preview', [7], typed(2)),
    'previewOffsetCurve',
    '{"OffsetOnPlane":1,"OffsetCurveIds":[7],"OffsetType":0,"OffsetDis":{"variableValue":2,"variableName":null}}',
  ],
  [VariableCommands.getVariable('D1'), 'getVariable', '{"VariableName":"D1"}'],
  [VariableCommands.getAllVariables(), 'getAllVariables', ''],
  [EntityCommandBuilder.renameEntity('T7', 'Lid'), 'renameEntity', '{"EntityId":"T7","Name":"Lid"}'],
  [
    EntityCommandBuilder.derivedPart('p', 'd', 'v'),
    'DerivedPart',
    '{"ProjectId":"p","DocumentId":"d","VersionId":"v"}',
  ],
  [
    EntityCommandBuilder.createMeasuredDimension({ topoId: 'T7' }, 3, a, undefined, 0, b, ...noMore),
    'createMeasuredDimension',
    `{"FirstSnapId":"T7","FirstSnapType":3,"FirstPickPnt":${first},"SecondSnapId":"","SecondSnapType":0,"SecondPickPnt":${second}}`,
  ],
  [EntityCommandBuilder.editLabel({ id: 9, uuid: 'abc123' }, 'M8'), 'editLabel', '{"LabelContent":"M8"}', 9],
])('%# is written as the kernel reads it', (built, Type, Config, Hid = 0) => {
  expect([built].flat()).toMatchObject([{ Type, Hid, Config }]);
});

it('finds the feature of a dimension by the record', () => {
  const uuidOf = (index: number | string) =>
    EntityCommandBuilder.modifyDimensionPostion(index, 'd', 0, a).FeatureUUID;
  expect(uuidOf('f00d42')).toBe('f00d42');
  expect(uuidOf(0)).toMatch(/^[0-9a-f]{6}$/);
});
