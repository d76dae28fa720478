// The address of a document in the web workspace. This app's own browser build answers there too.
import { clientHost } from './settings.ts';

type Place = { projectId: string; documentId: string };

export const webWorkspaceAddress = ({ projectId, documentId }: Place) =>
  `${clientHost}/cad/workspace/p/${projectId}/d/${documentId}`;

/** Which document a path leads to; nothing for any other path. */
export function documentAt(path: string): Place | undefined {
  const [, projectId, documentId] = /^\/cad\/workspace\/p\/([^/]+)\/d\/([^/]+)$/.exec(path) ?? [];
  if (projectId && documentId)
    return { projectId: decodeURIComponent(projectId), documentId: decodeURIComponent(documentId) };
}
