import type { Figure } from '../../../scripts/figure.ts';
import { quietTimes, timeOf } from '../../../scripts/ownTime.ts';
import { blindRenderer } from '../scene/blindRenderer.ts';
import { setDrawingRenderer } from '../scene/frames.ts';
import { ModelDataParser } from './ModelDataParser.ts';
import { bodies, load, message, recordsOf } from './testBodies.ts';
import { emptyWorkspace, received } from './testPart.ts';

const [HIDDEN, TIMES] = [120, 20];

/**
 * The script of hiding one body, or of showing it again: the kernel's answer, and the frame that follows. In
 * milliseconds.
 */
function hide(count: number): number {
  setDrawingRenderer(undefined);
  const scene = emptyWorkspace();
  setDrawingRenderer(blindRenderer());
  const model = bodies(count);
  load(message(model));
  scene.render(true);
  // Were they all hidden at last, there would be less to draw among few bodies than among many.
  const answers = recordsOf(model)
    .Entities.slice(0, HIDDEN)
    .flatMap(body =>
      [false, true].map(Visible => {
        const ModEntities = [{ ...body, Visible }];
        return received({
          EntityType: 1,
          Mode: 'attribute',
          Status: 0,
          Data: { kind: 'IncrementalData', ModEntities },
        });
      }),
    );
  const hideOften = () => {
    for (let i = 0; i < TIMES; i++)
      for (const answer of answers) {
        ModelDataParser.parseModelData(answer);
        scene.render(true);
      }
  };
  hideOften();
  return timeOf(hideOften) / TIMES / answers.length;
}

export default function (): Figure[] {
  const [few = 1, many = 0] = quietTimes(4, [() => hide(250), () => hide(2000)]);
  return [{ name: 'hiding a body among 2,000, in hidings among 250', figure: many / few, limit: 2 }];
}
