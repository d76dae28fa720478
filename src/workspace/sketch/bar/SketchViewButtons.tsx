import { useLive } from '../../../common/LiveState.ts';
import { featureIcon } from '../../commands/featureIcon.ts';
import { QuickButton } from '../../commands/quickMenu/QuickButton.tsx';
import { toolbarController } from '../../commands/toolbarController.ts';
import { sketchMarks } from '../preview/sketchMarks.ts';
import { lookAtSketch } from '../session/lookAtSketch.ts';

const toggle = (name: 'ShowConstraint' | 'ShowDimension') => () =>
  toolbarController.handleClick(toolbarController.getTool(name));

/** How the open sketch is looked at, in the menu over the view. */
export function SketchViewButtons() {
  const { isShowConstraint, isShowDimension } = useLive(sketchMarks);
  return (
    <>
      <QuickButton name="正视草图" icon={featureIcon('Sketch')} onPress={() => lookAtSketch(null, true)} />
      <QuickButton
        name="显示约束"
        icon={featureIcon('ShowConstraint')}
        pressed={isShowConstraint}
        onPress={toggle('ShowConstraint')}
      />
      <QuickButton
        name="显示尺寸"
        icon={featureIcon('ShowDimension')}
        pressed={isShowDimension}
        onPress={toggle('ShowDimension')}
      />
    </>
  );
}
