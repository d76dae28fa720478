// Switches of how models are built, read anew at every use. A document load sets them.

/** Faces without normals at their corners: quicker to build, seen as flat facets. */
export let FlatShadingMode = false;
/** A part definition drops its element map once its display object is built. */
export let RmElementMode = true;
export let ChunkedStreaming = false;

export function enableLightMode(on: boolean): void {
  FlatShadingMode = on;
  RmElementMode = on;
}

export function enableChunkedStreaming(on: boolean): void {
  ChunkedStreaming = on;
}
