// How models are built. The values are read at every use, and loading a document sets them.

/** Builds faces without normals at their corners. That is quicker, and round faces then look faceted. */
export let FlatShadingMode = false;

export function enableLightMode(on: boolean): void {
  FlatShadingMode = on;
}

/** Draws many plain bodies together. The picture is the same, but comes sooner. */
export let BodyMerging = true;

export function enableBodyMerging(on: boolean): void {
  BodyMerging = on;
}
