/*
 * Turns a thin line into a selectable wide one and swaps its shared material when the view state
 * or the render mode changes. `buildObject3dFromEdge` has to run before `setViewState` has
 * anything to recolour.
 */
import type { Line } from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { RenderMode, ViewState } from '../../scene/enums.ts';
import { LineGeometry } from '../../scene/LineGeometry.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element } from '../../scene/registry/Element.ts';
import { edgeLook } from './edgeLooks.ts';

/** A wide line over a thin one, with a look for each state: how a part definition's edges are selected. */
export class Edge2Element extends Element {
  private renderMode?: RenderMode;

  buildObject3dFromEdge(line: Line, renderMode: RenderMode = RenderMode.Shaded): void {
    const { geometry } = line;
    // A geometry already in the wide form is shared with the line, not copied.
    const wide = geometry instanceof LineGeometry ? geometry : new LineGeometry().fromLine(line);
    const object = new LineSegments2(
      wide,
      materialStore.getMaterial('Edge2Materials', normalLook(renderMode)),
    );
    object.elementRef = this;
    this.display = object;
  }

  override setViewState(state: ViewState, renderMode: RenderMode = RenderMode.Shaded): void {
    // Both values are compared, because the normal look depends on the mode and has to follow a
    // change of mode alone.
    if (state === this.viewState && renderMode === this.renderMode) return;
    this.viewState = state;
    this.renderMode = renderMode;
    const look = state === ViewState.Normal ? normalLook(renderMode) : edgeLook(state);
    // A state without a look keeps the material shown before, though the state itself is stored.
    if (look && this.display instanceof LineSegments2)
      this.display.material = materialStore.getMaterial('Edge2Materials', look);
  }
}

const normalLook = (mode: RenderMode) => (mode === RenderMode.ShadedWithoutEdges ? 'hidden' : 'outwork');
