// This build also serves the address of a document in the web workspace, and opens that document there.
import { keepSignedIn } from '../account/finishSignIn.ts';
import { httpClient } from '../common/httpClient.ts';
import { navigation } from '../common/navigation.ts';
import { appManager, type ProjectInfo } from '../workspace/session/appManager.ts';
import { documentController } from '../workspace/session/documents/documentController.ts';

type Address = { projectId: string; documentId: string };

export function webWorkspaceAddress(path = location.pathname): Address | undefined {
  const [, projectId, documentId] = /^\/cad\/workspace\/p\/([^/]+)\/d\/([^/]+)$/.exec(path) ?? [];
  if (projectId && documentId)
    return { projectId: decodeURIComponent(projectId), documentId: decodeURIComponent(documentId) };
}

/** Leaves the document's workspace as the only screen or, when it can't be found, the user's projects. */
export async function openWebWorkspace({ projectId, documentId }: Address): Promise<void> {
  keepSignedIn();
  try {
    const projectInfo = await loadProject(projectId);
    const document = documentController.getDocumentById(documentId);
    if (!document) throw new Error(`no document ${documentId} in project ${projectId}`);
    navigation.reset('Workspace', {
      projectName: projectInfo?.projectName ?? '',
      documentId,
      documentName: document.aliasName || document.name,
      type: document.type,
    });
  } catch (error) {
    console.warn('web workspace', error);
    navigation.reset('Home');
  }
}

/** What the workspace relies on: the current project and its documents. */
async function loadProject(projectId: string): Promise<ProjectInfo | undefined> {
  appManager.projectId = projectId;
  appManager.projectInfo = await httpClient.get<ProjectInfo>(`/project/${projectId}`);
  await documentController.getAllDocumentsOfProject(projectId);
  return appManager.projectInfo;
}
