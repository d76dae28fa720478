// The address of a document in the web workspace. This app's own browser build answers there too.
import { clientHost } from '../settings.ts';

export type Place = { projectId: string; documentId: string };

export const webWorkspaceAddress = ({ projectId, documentId }: Place) =>
  `${clientHost}/cad/workspace/p/${projectId}/d/${documentId}`;

/**
 * Which document a path leads to, undefined for any other path. Anybody can send the user an address, and its ids
 * become part of the service's paths. With other characters they could lead to another path there.
 */
export function documentAt(path: string): Place | undefined {
  const [, projectId, documentId] = /^\/cad\/workspace\/p\/([\w-]+)\/d\/([\w-]+)$/.exec(path) ?? [];
  if (projectId && documentId) return { projectId, documentId };
}
