import { httpClient } from '../../../common/httpClient.ts';
import { navigation } from '../../../common/navigation.ts';
import { watch } from '../../../common/watch.ts';
import { appManager, type ProjectInfo } from '../appManager.ts';
import type { Document } from './Document.ts';
import { documentController } from './documentController.ts';

/** Makes a project the current one, with its record and its documents: the workspace counts on them. */
export async function loadProject(projectId: string): Promise<Document[]> {
  appManager.openProject(projectId);
  const holds = watch(() => appManager.projectId);
  const project = await httpClient.insist<ProjectInfo | null>(`/project/${projectId}`);
  if (holds() && project?.projectName !== undefined) appManager.setProjectInfo(project);
  return documentController.getAllDocumentsOfProject(projectId);
}

/**
 * Opens a document in the 3D workspace from anywhere. Tells whether there is such a document; when the user has
 * gone elsewhere meanwhile, nothing opens.
 */
export async function openDocument(projectId: string, documentId: string): Promise<boolean> {
  const loading = loadProject(projectId);
  // From here on it is the current project.
  const holds = watch(
    () => navigation.top.key,
    () => appManager.projectId,
  );
  const documents = await loading;
  if (!documents.some(({ id }) => id === documentId)) return false;
  if (holds()) navigation.navigate('Workspace', { documentId });
  return true;
}
