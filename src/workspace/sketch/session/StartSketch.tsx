// The way into a sketch: the user selects what it stands on, before or after he asks for it.
import { useLive } from '../../../common/LiveState.ts';
import { showActions } from '../../../common/widgets/actionSheet.ts';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { PlaneButtons } from '../../commands/panel/PlaneButtons.tsx';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { FaceElement } from '../../model/elements/FaceElement.ts';
import { featureManager, viewDatumPlaneUUIds } from '../../model/features/featureManager.ts';
import { pickElement, pickedId } from '../../model/pickElement.ts';
import { ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementView } from '../../scene/types.ts';
import styles from './StartSketch.module.css';
import { type SketchBase, sketchService } from './sketchService.ts';

const { FACE, DATUMPLANE, CURVE, SKETCHREGION } = ElementType;
const bases = [CURVE, FACE, SKETCHREGION, DATUMPLANE];

export class StartSketch {
  constructor() {
    const { selectedElements } = selectionManager;
    const [selected] = selectedElements;
    // A selected body is all its faces, and nobody has chosen one of them.
    if (selected && new Set(selectedElements.map(wholeOf)).size === 1) this.startOn(selected);
    runningCommand.whileRunning(
      claimGestures('tool', {
        tap: event => {
          const picked = pickElement(event, bases);
          if (picked) this.startOn(picked.element);
          return true;
        },
        target: event => pickedId(event, bases),
      }),
    );
  }

  /** Does nothing with what no sketch can stand on. */
  startOn(element: ElementView): void {
    const { id, type, entityRef } = element;
    // A datum plane reaches beyond the model and would leave that small.
    if (type === DATUMPLANE) sketchService.newSketch({ kind: 'plane', id });
    // The view frames the whole body: around the face alone it could miss it.
    else if ((element as FaceElement).surfaceType === GeomType.PLANE)
      sketchService.newSketch({ kind: 'plane', id, obj3d: entityRef?.obj3d });
    else if (entityRef?.type === EntityType.SKETCH) {
      const base: SketchBase = { kind: 'sketch', id: entityRef.id, obj3d: entityRef.obj3d };
      showActions([
        { name: '编辑草图', handle: () => sketchService.editSketch(entityRef.featureId) },
        { name: '在此平面新建草图', handle: () => sketchService.newSketch(base) },
      ]);
    }
  }
}

/** All curves of a sketch mean that sketch. */
const wholeOf = (element: ElementView) =>
  element.entityRef?.type === EntityType.SKETCH ? element.entityRef : element;

const standardPlanes = () =>
  viewDatumPlaneUUIds.flatMap(uuid => {
    const feature = featureManager.getFeatureFromInitByUUId(uuid);
    const plane =
      feature && elementManager.getElementsByFeature(feature).find(({ type }) => type === DATUMPLANE);
    return plane ? { name: feature.name, plane } : [];
  });

export function StartSketchPanel({ command }: { command: StartSketch }) {
  const { isOpening } = useLive(sketchService);
  return (
    <CommandSheet title="草图">
      <p className={styles.hint} role="status">
        {isOpening ? '正在打开草图…' : '在模型中点选平面、基准面或草图，或选择：'}
      </p>
      <PlaneButtons
        planes={standardPlanes()}
        isBusy={isOpening}
        onChoose={({ plane }) => command.startOn(plane)}
      />
    </CommandSheet>
  );
}
