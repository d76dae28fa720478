import { httpClient } from '../../../common/httpClient.ts';
import { navigation } from '../../../common/navigation.ts';
import { appManager, type ProjectInfo } from '../appManager.ts';
import { documentController } from './documentController.ts';

/** Makes a project the current one, with its record and its documents: the workspace counts on them. */
export async function loadProject(projectId: string): Promise<void> {
  appManager.openProject(projectId);
  const project = await httpClient.get<ProjectInfo | null>(`/project/${projectId}`);
  if (appManager.projectId !== projectId) return;
  if (project?.projectName !== undefined) appManager.setProjectInfo(project);
  await documentController.getAllDocumentsOfProject(projectId);
}

/**
 * Opens a document in the 3D workspace from anywhere. Tells whether there is such a document; when the user has
 * gone elsewhere meanwhile, nothing opens.
 */
export async function openDocument(projectId: string, documentId: string): Promise<boolean> {
  const from = navigation.top.key;
  await loadProject(projectId);
  if (!documentController.getDocumentById(documentId)) return false;
  if (navigation.top.key === from) navigation.navigate('Workspace', { documentId });
  return true;
}
