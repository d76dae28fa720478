import type { Figure } from '../../../scripts/figure.ts';
import { bestTimes, timeOf } from '../../../scripts/ownTime.ts';
import { blindRenderer } from '../scene/blindRenderer.ts';
import { setDrawingRenderer } from '../scene/frames.ts';
import { ModelDataParser } from './ModelDataParser.ts';
import { bodies, load, message, recordsOf } from './testBodies.ts';
import { emptyWorkspace, received } from './testPart.ts';

const HIDDEN = 240;

/** The script of hiding one body: the kernel's answer, and the frame that follows. In milliseconds. */
function hide(count: number): number {
  setDrawingRenderer(undefined);
  const scene = emptyWorkspace();
  setDrawingRenderer(blindRenderer());
  const model = bodies(count);
  load(message(model));
  scene.render(true);
  const answers = recordsOf(model)
    .Entities.slice(0, HIDDEN)
    .map(body => {
      const ModEntities = [{ ...body, Visible: false }];
      return received({
        EntityType: 1,
        Mode: 'attribute',
        Status: 0,
        Data: { kind: 'IncrementalData', ModEntities },
      });
    });
  const hideAll = () => {
    for (const answer of answers) {
      ModelDataParser.parseModelData(answer);
      scene.render(true);
    }
  };
  return timeOf(hideAll) / HIDDEN;
}

export default function (): Figure[] {
  const [few = 1, many = 0] = bestTimes(6, [() => hide(250), () => hide(2000)]);
  return [{ name: 'hiding a body among 2,000, in hidings among 250', figure: many / few, limit: 2 }];
}
