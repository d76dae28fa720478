import { useLive } from '../../../common/LiveState.ts';
import { featureIcon } from '../../commands/featureIcon.ts';
import { QuickButton } from '../../commands/quickMenu/QuickButton.tsx';
import { lookAtSketch } from '../session/lookAtSketch.ts';
import { sketchMarks } from '../session/sketchMarks.ts';

/** How the open sketch is looked at, in the menu over the view. */
export function SketchViewButtons() {
  const { isShowConstraint, isShowDimension } = useLive(sketchMarks);
  return (
    <>
      <QuickButton name="正视草图" icon={featureIcon('Sketch')} onPress={() => lookAtSketch()} />
      <QuickButton
        name="约束"
        icon={featureIcon('ShowConstraint')}
        pressed={isShowConstraint}
        onPress={() => sketchMarks.toggle('isShowConstraint')}
      />
      <QuickButton
        name="尺寸"
        icon={featureIcon('ShowDimension')}
        pressed={isShowDimension}
        onPress={() => sketchMarks.toggle('isShowDimension')}
      />
    </>
  );
}
