import { eventBus } from '../../common/eventBus.ts';
import { endWhatIsOpen } from '../scene/workspaceLife.ts';
import { appManager } from './appManager.ts';
import { coeditorManager } from './coeditors/coeditorManager.ts';
import { hubConnection } from './hub/hubConnection.ts';
import { projectAccessController } from './projectAccessController.ts';

/** The tools end, every registry of the workspace clears itself, then the scene goes. */
export function disposeWorkspace(): void {
  endWhatIsOpen();
  eventBus.emit('disposeWorkspace');
  eventBus.emit('disposeScene');
}

/** Leaves nothing of the open document behind. The project's documents stay listed for the next one. */
export function closeWorkspace(): void {
  hubConnection.stop();
  disposeWorkspace();
  appManager.closeDocument();
  coeditorManager.dispose();
  projectAccessController.dispose();
}
