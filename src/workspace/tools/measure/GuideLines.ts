// Shows in the model between which points the kernel has measured.
import { Vector3 } from 'three';
import { showActions } from '../../../common/widgets/actionSheet.ts';
import { addHandle } from '../../commands/addHandle.ts';
import { HandleFactory } from '../../handles/HandleFactory.ts';
import type { Row } from '../../handles/PointHandle.ts';
import { scene } from '../../scene/currentScene.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Strokes } from '../../scene/Strokes.ts';
import type { End } from '../../scene/workspaceLife.ts';
import { type Measures, textOf } from './quantities.ts';

/** The distance to a round element can be measured in three ways, and the user chooses one. */
const distances = [
  ['CenDistance', '中心距离', 'Cen'],
  ['MaxDistance', '最大距离', 'Max'],
  ['MinDistance', '最小距离', 'Min'],
] as const;
type Distance = (typeof distances)[number][0];

type Look = 'measureLine' | 'verticalLine' | 'extendedLine' | 'rim';

export class GuideLines {
  private ends: End[] = [];
  private measures: Measures = {};

  show(measures: Measures): void {
    this.measures = measures;
    this.draw('CenDistance' in measures ? 'CenDistance' : undefined);
  }

  clear(): void {
    for (const end of this.ends.splice(0)) end();
    scene?.render();
  }

  private draw(chosen?: Distance): void {
    this.clear();
    const [point1, point2] = [this.point('Point1'), this.point('Point2')];
    const foot = this.point('VerticalPoint');
    if (chosen) {
      const kind = distances.find(([name]) => name === chosen)?.[2] ?? '';
      const [from, to] = [this.point(`Point1${kind}`) ?? point1, this.point(`Point2${kind}`) ?? point2];
      this.tell([this.choice(chosen), this.textOf(chosen)], from, to, foot);
    } else if ('Distance' in this.measures)
      this.tell(['距离', this.textOf('Distance')], point1, point2, foot);
    if (Number(this.measures.VerticalDistance) > 0) {
      this.tell(['垂直距离', this.textOf('VerticalDistance')], point1, foot, point2, 'verticalLine');
      this.line('extendedLine', point2, foot);
    }
    scene?.render();
  }

  private textOf = (name: string) => textOf(name, this.measures[name]);

  private point(name: string): Vector3 | undefined {
    const numbers = ['X', 'Y', 'Z'].map(axis => Number(this.measures[name + axis] ?? Number.NaN));
    return numbers.every(Number.isFinite) ? new Vector3().fromArray(numbers) : undefined;
  }

  /** A line with its size beside it, on the side away from a third point. */
  private tell(row: Row, from?: Vector3, to?: Vector3, third?: Vector3, look: Look = 'measureLine'): void {
    if (!from || !to) return;
    this.line(look, from, to);
    const handle = HandleFactory.point([row]);
    this.ends.push(addHandle(handle));
    handle.place(from.clone().add(to).divideScalar(2), awayFrom(third, from, to));
  }

  private line(look: Look, from?: Vector3, to?: Vector3): void {
    if (!from || !to) return;
    this.stroke('rim', from, to).renderOrder = -1;
    this.stroke(look, from, to);
  }

  private stroke(look: Look, from: Vector3, to: Vector3): Strokes {
    const line = new Strokes(materialStore.getMaterial('Edge2Materials', look));
    line.draw([[from, to]]);
    line.computeLineDistances();
    scene?.tempGroup.add(line);
    this.ends.push(() => {
      line.removeFromParent();
      line.geometry.dispose();
    });
    return line;
  }

  private choice(chosen: Distance): HTMLElement {
    const button = document.createElement('button');
    const offered = distances.filter(([name]) => name in this.measures);
    button.textContent = offered.find(([name]) => name === chosen)?.[1] ?? '';
    // By the time of the choice something else may be measured.
    const choose = (name: Distance) => button.isConnected && this.draw(name);
    button.onclick = () =>
      showActions(offered.map(([name, label]) => ({ name: label, handle: () => choose(name) })));
    return button;
  }
}

/** Gives no direction when there is no third point. The size then stands where there is room. */
function awayFrom(third: Vector3 | undefined, from: Vector3, to: Vector3): Vector3 {
  const along = to.clone().sub(from);
  if (!third || along.lengthSq() === 0) return new Vector3();
  const foot = third.clone().sub(from).projectOnVector(along).add(from);
  return foot.sub(third);
}
