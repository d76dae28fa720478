import { navigation } from '../common/navigation.ts';
import { documentAt } from '../common/webWorkspace.ts';
import { appManager } from '../workspace/session/appManager.ts';

/** Shows a signed-in user the document that the page's address names, or else his projects. */
export function enter(): void {
  const address = documentAt(location.pathname);
  if (address) {
    appManager.openProject(address.projectId);
    navigation.reset('Workspace', { documentId: address.documentId });
  } else navigation.reset('Home');
}
