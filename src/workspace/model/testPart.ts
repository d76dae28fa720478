// Opens parts of the local service's kernel in a scene without a canvas, for tests and benches.
import type { BufferGeometry, Material, Mesh, Object3D } from 'three';
import { writeFlatBuffer } from '../../../service/model/messages/flatBuffer.ts';
import { writeJson } from '../../../service/model/messages/json.ts';
import type { Plain, PlainMessage } from '../../../service/model/messages/records.ts';
import { DataModeType, setDataMode } from '../../common/dataMode.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { setScene } from '../scene/currentScene.ts';
import type { Element } from '../scene/registry/Element.ts';
import { setLayout } from '../scene/viewportLayout.ts';
import { disposeWorkspace } from '../scene/workspaceLife.ts';
import '../screen/joinRooms.ts';
import { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { build, setWorkMode } from './parsing/addModel.ts';
import { ElementParser } from './parsing/ElementParser.ts';

/** The message as the app reads it, in either form. */
export function received(message: PlainMessage, mode: DataModeType = DataModeType.FlatBuffer): Message {
  setDataMode(mode);
  const read = ModelDataReader.parse(
    mode === DataModeType.JSON ? writeJson(message) : writeFlatBuffer(message).slice(),
  );
  if (!read) throw new Error('The message is empty');
  return read;
}

/** An empty workspace, as it is before a document is opened. */
export function emptyWorkspace(): WorkspaceScene {
  disposeWorkspace();
  const scene = new WorkspaceScene();
  setScene(scene);
  setLayout({ width: 1000, height: 1000 });
  return scene;
}

/** What an element or an entity has drawn, in order. */
export const drawn = ({ obj3d }: { obj3d: Object3D | null } = { obj3d: null }) =>
  (obj3d?.children ?? []) as Mesh<BufferGeometry, Material>[];

/** The view of one element as a message brings it, in the finished model or in the edited sketch. */
export function elementOf(record: Plain<'ElementData'>, work = false, mode?: DataModeType): Element {
  const [data] = elementsOf(received({ Data: { kind: 'AssemblyPartData', Elements: [record] } }, mode));
  if (!data) throw new Error('The message holds no element');
  const element = ElementParser.parseElement(data);
  setWorkMode(element, work);
  build(element, data);
  return element;
}

const elementsOf = (message: Message) =>
  ModelDataReader.getElementsObjArray(ModelDataReader.getData<'AssemblyPartData'>(message)) ?? [];
