import { disposeWorkspace, runEach } from '../../scene/workspaceLife.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { commentManager } from '../comments/commentManager.ts';
import { opening } from '../opening.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { versionController } from '../versions/versionController.ts';
import { hubConnection } from './hubConnection.ts';

/** The project's documents stay listed for the next one. */
export function closeWorkspace(): void {
  runEach([
    // Runs before the connection ends, because the tools tell co-editors that they have ended.
    disposeWorkspace,
    () => hubConnection.stop(),
    () => versionController.dispose(),
    () => coeditorManager.dispose(),
    () => commentManager.close(),
    () => projectAccessController.dispose(),
    () => opening.dispose(),
  ]);
}
