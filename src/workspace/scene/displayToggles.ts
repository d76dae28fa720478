// How models are built, read anew at every use. A document load sets it.

/** Faces without normals at their corners: quicker to build, seen as flat facets. */
export let FlatShadingMode = false;

export function enableLightMode(on: boolean): void {
  FlatShadingMode = on;
}

/** Many plain bodies are drawn together. The picture is the same, only sooner. */
export let BodyMerging = true;

export function enableBodyMerging(on: boolean): void {
  BodyMerging = on;
}
