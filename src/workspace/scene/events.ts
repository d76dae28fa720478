import type { OrthographicCamera } from 'three';
import type { CameraControl } from './camera/CameraControl.ts';
import type { StatusTipCategory } from './enums.ts';
import type { ElementView, ViewTouchEvent } from './types.ts';

declare module '../../common/eventBus.ts' {
  interface BusEvents {
    touchStart: [touch: ViewTouchEvent];
    /** A mouse moves without a press too. */
    touchMove: [touch: ViewTouchEvent];
    touchEnd: [touch: ViewTouchEvent];
    cubeTouchStart: [touch: ViewTouchEvent];

    /** Emitted before every frame. Objects that draw many others together renew themselves then. */
    beforeFrame: [];
    /** The canvas holds the picture until this turn is over. */
    afterFrame: [];
    /** Before the frame that shows the camera's new place. */
    cameraChangeUpdate: [camera: OrthographicCamera];
    /** After that frame. */
    cameraChange: [notice: { target: CameraControl }];
    /** The zoom or the view's size has changed: what keeps its size on the screen is fitted anew. */
    attenuateSize: [camera: OrthographicCamera];
    updateColorSchema: [];
    /** The user has chosen other units or another precision. */
    updateUnits: [];

    elementRemoved: [element: ElementView];
    /** A highlighted or selected one. */
    elementHidden: [element: ElementView];
    /** `byModel`: the selection has followed the model, and the user has chosen nothing. */
    selectElementsChanged: [byModel?: true];

    /** A short text over the view. */
    setStatusTip: [text: string, category: StatusTipCategory, duration?: number];
  }
}
