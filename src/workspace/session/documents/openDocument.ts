import { httpClient } from '../../../common/httpClient.ts';
import { navigation } from '../../../common/navigation.ts';
import type { Routes } from '../../../common/routes.ts';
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

/** What the workspace's route takes to show a document; nothing when the project doesn't hold it. */
export async function findDocument(
  projectId: string,
  documentId: string,
): Promise<Routes['Workspace'] | undefined> {
  await loadProject(projectId);
  const document = documentController.getDocumentById(documentId);
  const projectName = appManager.projectInfo?.projectName ?? '';
  return document && { projectName, documentId, documentName: document.getName(), type: document.type };
}

/**
 * Opens a document in the 3D workspace from anywhere. Tells whether there is such a document; when the user has
 * gone elsewhere meanwhile, nothing opens.
 */
export async function openDocument(projectId: string, documentId: string): Promise<boolean> {
  const from = navigation.top.key;
  const document = await findDocument(projectId, documentId);
  if (document && navigation.top.key === from) navigation.navigate('Workspace', document);
  return document !== undefined;
}
