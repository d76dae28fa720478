// This build also serves the address of a document in the web workspace, and opens that document there.
import { keepSignedIn } from '../account/finishSignIn.ts';
import { navigation } from '../common/navigation.ts';
import { findDocument } from '../workspace/session/documents/openDocument.ts';

type Address = { projectId: string; documentId: string };

export function webWorkspaceAddress(path = location.pathname): Address | undefined {
  const [, projectId, documentId] = /^\/cad\/workspace\/p\/([^/]+)\/d\/([^/]+)$/.exec(path) ?? [];
  if (projectId && documentId)
    return { projectId: decodeURIComponent(projectId), documentId: decodeURIComponent(documentId) };
}

/** Leaves the document's workspace as the only screen or, when it can't be found, the user's projects. */
export async function openWebWorkspace({ projectId, documentId }: Address): Promise<void> {
  keepSignedIn();
  const document = await findDocument(projectId, documentId).catch(error => {
    console.warn('web workspace', error);
    return undefined;
  });
  if (document) navigation.reset('Workspace', document);
  else navigation.reset('Home');
}
