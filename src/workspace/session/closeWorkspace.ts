import { disposeWorkspace, runEach } from '../scene/workspaceLife.ts';
import { appManager } from './appManager.ts';
import { coeditorManager } from './coeditors/coeditorManager.ts';
import { hubConnection } from './hub/hubConnection.ts';
import { projectAccessController } from './projectAccessController.ts';

/** The project's documents stay listed for the next one. */
export function closeWorkspace(): void {
  runEach([
    () => hubConnection.stop(),
    disposeWorkspace,
    () => appManager.closeDocument(),
    () => coeditorManager.dispose(),
    () => projectAccessController.dispose(),
  ]);
}
