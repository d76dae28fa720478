import type { Figure } from '../../../scripts/figure.ts';
import { ownTime } from '../../../scripts/ownTime.ts';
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
  // The first frames look at the shapes of bodies.
  for (let i = 0; i < 20; i++) scene.render(true);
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
  const start = ownTime();
  for (const answer of answers) {
    ModelDataParser.parseModelData(answer);
    scene.render(true);
  }
  return (ownTime() - start) / HIDDEN;
}

export default function (): Figure[] {
  hide(250);
  const [few, many] = [hide(250), hide(2000)];
  if (process.env.VERBOSE) console.log(few, many);
  return [{ name: 'hiding a body among 2,000, in hidings among 250', figure: many / few, limit: 2 }];
}
