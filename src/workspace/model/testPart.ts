// Opens parts of the local service's kernel in a scene without a canvas, for tests and benches.
import { writeFlatBuffer } from '../../../service/model/flatBuffer.ts';
import { writeJson } from '../../../service/model/json.ts';
import type { PlainMessage } from '../../../service/model/records.ts';
import { DataModeType, setDataMode } from '../../common/dataMode.ts';
import { eventBus } from '../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { setScene } from '../scene/currentScene.ts';
import { setLayout } from '../scene/viewportLayout.ts';
import { WorkspaceScene } from '../scene/WorkspaceScene.ts';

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
  eventBus.emit('disposeWorkspace');
  eventBus.emit('disposeScene');
  const scene = new WorkspaceScene();
  setScene(scene);
  setLayout({ width: 1000, height: 1000 });
  return scene;
}
