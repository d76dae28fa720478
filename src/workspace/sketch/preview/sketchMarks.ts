// The symbols and numbers around the sketched geometry, as the user wants to see them.
import { LiveState } from '../../../common/LiveState.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';

const { CONSTRAINT, DIMENSION } = ElementType;

const atStart = { isShowConstraint: true, isShowDimension: true, inTheWay: false };

class SketchMarks extends LiveState<typeof atStart> {
  constructor() {
    super(atStart);
  }

  get isShowConstraint(): boolean {
    return this.state.isShowConstraint && !this.state.inTheWay;
  }
  get isShowDimension(): boolean {
    return this.state.isShowDimension && !this.state.inTheWay;
  }

  reset(): void {
    this.set(atStart);
  }

  toggle(name: 'isShowConstraint' | 'isShowDimension'): void {
    this.set({ [name]: !this.state[name] });
    this.show();
  }

  /** They would jump around while the user drags. The areas between the curves go too. */
  hide(): () => void {
    const put = (inTheWay: boolean) => {
      this.set({ inTheWay });
      sketchManager.showSketchRegion(!inTheWay);
      this.show();
    };
    put(true);
    return () => put(false);
  }

  private show(): void {
    for (const element of sketchManager.elementMap.values()) {
      if (element.type === CONSTRAINT) element.setVisible(this.isShowConstraint);
      if (element.type === DIMENSION) element.setVisible(this.isShowDimension);
    }
    scene?.updateMatrixWorld();
    scene?.render();
  }
}

export const sketchMarks = new SketchMarks();
