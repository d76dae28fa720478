// The graphics context and its programs take a good part of the time until the first picture. So they are made while the
// model is on its way.
import type { WebGLRenderer } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { compileForModel, compileForSelection } from '../../scene/compilePrograms.ts';
import { createRenderer } from '../../scene/createRenderer.ts';
import { whileOpen } from '../../scene/workspaceLife.ts';
import { DocumentType } from '../documents/Document.ts';
import { opening } from '../opening.ts';

let prepared: WebGLRenderer | undefined;

eventBus.on('modelAsked', () => {
  if (prepared || opening.state.type === DocumentType.PdfDocument) return;
  try {
    prepare();
  } catch (error) {
    // The view will try again, and tells the user if that fails too.
    console.error('preparing the 3D view', error);
  }
});

function prepare(): void {
  const renderer = createRenderer();
  prepared = renderer;
  // The user may leave before anything is shown. A phone allows only a few contexts.
  whileOpen(() => {
    if (prepared !== renderer) return;
    prepared = undefined;
    renderer.dispose();
    renderer.forceContextLoss();
  });
  compileForModel(renderer, opening.state.type === DocumentType.AssemblyDocument);
}

/** The caller has to dispose of it. Throws where the device has no 3D graphics. */
export function takeRenderer(): WebGLRenderer {
  const renderer = prepared ?? createRenderer();
  prepared = undefined;
  return renderer;
}

/** What the first selection needs is made once the user has his picture and nothing else is to be done. */
export function prepareSelection(renderer: WebGLRenderer): () => void {
  const compile = () => compileForSelection(renderer);
  if ('requestIdleCallback' in window) {
    const request = requestIdleCallback(compile, { timeout: 3000 });
    return () => cancelIdleCallback(request);
  }
  const timer = setTimeout(compile, 500);
  return () => clearTimeout(timer);
}
