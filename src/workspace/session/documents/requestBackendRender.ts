import { accepted, formOf, httpClient } from '../../../common/httpClient.ts';
import { appManager } from '../appManager.ts';

/** Has the service draw a version on its side. Not called yet: for a screen that shows such pictures. */
export function requestBackendRender(documentId: string, versionId: string): Promise<unknown> {
  const form = formOf({ projectId: appManager.projectId, documentId, versionId });
  return accepted(httpClient.change('/backendRenderer/create', form));
}
