import { DocumentType, hasPages } from '../documents/Document.ts';
import { opening } from '../opening.ts';
import { projectAccessController } from '../projectAccessController.ts';

/** Whether the user looks at something that is there already, and that he can't change: he needs no connection. */
export function isReading(): boolean {
  const { phase, type } = opening.state;
  if (phase !== 'shown') return false;
  if (hasPages(type) || type === DocumentType.MeshDocument) return true;
  return projectAccessController.isKnown && !projectAccessController.isWritable();
}
