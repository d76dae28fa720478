// Each drawing tool sets each of its points on everything that a point can lie on. The local kernel refuses whatever the
// real one wouldn't understand, and moves whatever isn't drawn where its constraints want it.
import { Vector3 } from 'three';
import { beforeEach, expect, it } from 'vitest';
import { command, SketchClient } from '../../../../service/model/sketching/testClient.ts';
import type { CurveElement } from '../../model/elements/CurveElement.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { GeomType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import type { Sequel } from '../kernel/Change.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { SnapPointBuilder } from '../kernel/SnapPointBuilder.ts';
import { named } from '../kernel/splines.ts';
import { type Spot, spotOn } from '../pointer/Spot.ts';
import type { Shape } from '../preview/shapes.ts';
import { pointsOf } from './joinEnds.ts';
import { toolGroups } from './toolset.ts';

let client: SketchClient;

/** A slanted line, an arc, a circle, a spline and a point, away from where the tools draw. */
beforeEach(() => {
  const { camera } = emptyWorkspace();
  camera.position.set(0, 0, 500);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  client = new SketchClient();
  ModelDataParser.parseModelData(received(client.reply));
  const bow = [new Vector3(-330, -10), new Vector3(-270, 25), new Vector3(-210, -35)];
  const { names, commands } = named(bow);
  client.send(
    SketchCommands.createLine(new Vector3(-300, 100), new Vector3(-200, 330), []),
    SketchCommands.createCircle(new Vector3(300, -110), new Vector3(350, -110), []),
    SketchCommands.createArc(new Vector3(-300, -220), new Vector3(-270, -180), new Vector3(-330, -180), []),
    ...commands,
    SketchCommands.createIntpCurve({ points: names, closed: false }),
    SnapPointBuilder.pointCoords(new Vector3(260, 170), 'point'),
    SketchCommands.createAbsRelPoint('point', []),
    SketchCommands.getSketchData(2),
  );
  ModelDataParser.parseModelData(received(client.reply));
});

const free = [new Vector3(13, 21), new Vector3(94, 55), new Vector3(47, 111), new Vector3(81, 143)];

/** Every point and curve of the sketch. A finger never touches a curve exactly. */
const spots = (): Spot[] =>
  sketchManager.elementList.flatMap(element => {
    const { position, middlePoint } = element.params;
    if (position) return spotOn(element);
    if (!middlePoint) return [];
    const { curvePoints } = element as CurveElement;
    const beside = new Vector3(...middlePoint).add(new Vector3(6, 6));
    return [spotOn(element, beside), ...curvePoints.map(point => spotOn(point))];
  });

const wordOf = (words: object, code?: number) =>
  Object.entries(words).find(([, known]) => known === code)?.[0] ?? '';

/** "CIRCLE (Center)" */
const inWords = ({ element, snap }: Spot) =>
  `${wordOf(GeomType, element?.params.type) || 'point'} (${wordOf(PointOnCurveType, snap)})`;

/** What a drawing tool does with the points that a finger sets. */
interface Drawing {
  readonly steps: readonly string[];
  preview(...points: readonly Vector3[]): readonly Shape[];
  aids(...points: readonly Vector3[]): unknown;
  measures(...points: readonly Vector3[]): unknown;
  pick(spot: Spot): void;
  commands(...points: readonly Vector3[]): readonly KernelCommand[];
  bonds(commands: readonly KernelCommand[]): Sequel | undefined;
  readonly canFinish: boolean;
  finish(): void;
}

/** What a tool asks of the kernel, and the points that the user sees by then. */
interface Asked {
  commands: readonly KernelCommand[];
  shown: readonly Vector3[];
}

function asked(Tool: new () => unknown, spots: readonly Spot[]): Asked[] {
  const all: Asked[] = [];
  const tool = new Tool() as Drawing;
  const commands = tool.commands.bind(tool);
  // Nothing is sent from here. The tool then waits for another last point.
  const note: Drawing['commands'] = (...points) => {
    tool.commands = commands;
    const shown = tool.preview(...points).flatMap(({ points = [] }) => points);
    all.push({ commands: commands(...points), shown });
    tool.commands = note;
    return [];
  };
  tool.commands = note;
  for (const spot of spots) tool.pick(spot);
  if (tool.canFinish) tool.finish();
  return all.filter(({ commands }) => commands.length > 0);
}

const placesOf = (id: number) =>
  [...client.shown(id).matchAll(/(\S+),(\S+)/g)].map(([, x, y]) => new Vector3(Number(x), Number(y)));

/** Whether all of these points are in the sketch. */
const areThere = (points: readonly Vector3[]) => {
  const places = [...client.elements.keys()].flatMap(placesOf);
  return points.every(point => places.some(place => place.distanceTo(point) < 0.5));
};

it.each(Object.entries(toolGroups.绘制 ?? {}))('%s', (_, Tool) => {
  const refusals = new Map<string, Set<string>>();
  const moved = new Set<string>();
  const before = [...client.elements.keys()].flatMap(placesOf);
  let sent = 0;
  for (const i of free.keys())
    for (const spot of spots()) {
      const points = free.map((at): Spot => ({ at, snap: 0 })).with(i, spot);
      for (const { commands, shown } of asked(Tool, points)) {
        sent += 1;
        const reply = client.send(...commands, SketchCommands.getSketchData(2));
        const why = `${reply.Error?.Description}: point ${i + 1}`;
        if (reply.Status) refusals.set(why, (refusals.get(why) ?? new Set()).add(inWords(spot)));
        else {
          if (!areThere([...before, ...shown])) moved.add(`point ${i + 1} on ${inWords(spot)}`);
          client.send(command('undo'));
        }
      }
    }
  expect(sent).toBeGreaterThan(0);
  expect(
    [...refusals].map(([why, spots]) => `${why} on ${[...spots].join(', ')}`),
    'The kernel refuses these. If it names constraints, look at `purpose`, `drawn` and `constraints` of the tool',
  ).toEqual([]);
  expect([...moved], 'With these the kernel moves the shape or what it is bound to').toEqual([]);
});

it.each(Object.entries(toolGroups.绘制 ?? {}))('%s shows something from the second point on', (_, Tool) => {
  const tool = new Tool() as unknown as Drawing;
  const { length } = tool.steps;
  for (let count = 2; count <= length; count += 1)
    for (const part of ['preview', 'aids', 'measures'] as const) {
      const show = () => tool[part](...free.slice(0, count));
      expect(show, `${part}() with ${count} of ${length} points`).not.toThrow();
    }
});

/** How many ends of curves lie on another one's end. */
function joints(): number {
  const ends = sketchManager.elementList
    .flatMap(({ id }) => pointsOf(id))
    .filter(({ snap }) => snap === PointOnCurveType.Start || snap === PointOnCurveType.End);
  return ends.filter(({ at }, i) => ends.slice(0, i).some(other => other.at.distanceTo(at) < 1e-3)).length;
}

it.each(Object.entries(toolGroups.绘制 ?? {}))('%s stays whole when it is pulled', (_, Tool) => {
  const send = (...commands: readonly KernelCommand[]) => {
    const known = new Set(sketchManager.elementList.map(({ id }) => id));
    ModelDataParser.parseModelData(received(client.send(...commands, SketchCommands.getSketchData(2))));
    return sketchManager.elementList.flatMap(({ id }) => (known.has(id) ? [] : id));
  };
  const spots = free.map((at): Spot => ({ at, snap: 0 }));
  for (const { commands } of asked(Tool, spots).slice(0, 1)) {
    const created = send(...commands);
    const binding = (new Tool() as unknown as Drawing).bonds(commands)?.(created) ?? [];
    if (binding.length > 0) send(...binding);
    const before = joints();
    const end = created.flatMap(pointsOf).findLast(({ snap }) => snap === PointOnCurveType.End);
    if (end) send(SketchCommands.dragCurve(end.id, end.snap, end.at, end.at.clone().add(new Vector3(4, 3))));
    expect(joints()).toBe(before);
  }
});
