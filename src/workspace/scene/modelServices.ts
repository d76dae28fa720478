// The managers of the rooms above, as far as the scene asks them. They connect themselves when they load; until
// then, and in a test without a model, there are no features, annotations or instances.

import type { ModelServices } from './types.ts';

const none: readonly never[] = [];

export const modelServices: ModelServices = {
  featureManager: { getFeature: () => undefined },
  mbdManager: { getElementsByEntity: () => none },
  assemblyManager: { instances: none, protos: none, getInstance: () => undefined },
  sketchService: { isShowConstraint: true, isShowDimension: true },
  renderGroupController: { modifyInstance: () => {} },
  createCapturePoint: () => {
    throw new Error('Capture points come with the model objects, which are not loaded');
  },
};

export function connectModel(services: Partial<ModelServices>): void {
  Object.assign(modelServices, services);
}
