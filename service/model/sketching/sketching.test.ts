import { expect, it } from 'vitest';
import { at, command, SketchClient } from './testClient.ts';

it('keeps a dragged rectangle one, and takes the drag back in one step', () => {
  const client = new SketchClient();
  const sides = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(30, 20) }).slice(0, 4);
  const ends = () => sides.map(id => client.ends(id));
  expect(ends()).toEqual([
    [
      [0, 0],
      [30, 0],
    ],
    [
      [30, 0],
      [30, 20],
    ],
    [
      [30, 20],
      [0, 20],
    ],
    [
      [0, 20],
      [0, 0],
    ],
  ]);

  const drag = (snap: number, id: number | undefined, from: number[], to: number[]) =>
    client.change('dragCurve', {
      CurveId: id,
      SnapType: snap,
      PickPnt: at(from[0] ?? 0, from[1] ?? 0),
      DragToPnt: at(to[0] ?? 0, to[1] ?? 0),
    });
  drag(2, sides[0], [0, 0], [-3, -1]);
  drag(2, sides[0], [-3, -1], [-10, -5]);
  client.change('dragCurveEnd');
  expect(ends()).toEqual([
    [
      [-10, -5],
      [30, -5],
    ],
    [
      [30, -5],
      [30, 20],
    ],
    [
      [30, 20],
      [-10, 20],
    ],
    [
      [-10, 20],
      [-10, -5],
    ],
  ]);
  drag(7, sides[1], [30, 5], [40, 5]);
  expect(ends()[0]).toEqual([
    [-10, -5],
    [40, -5],
  ]);

  client.send(command('undo'));
  client.send(command('undo'));
  expect(ends()[0]).toEqual([
    [0, 0],
    [30, 0],
  ]);
});

it('tells of dimensions that contradict each other until one of them goes', () => {
  const client = new SketchClient();
  const [bottom, , top] = client.change('createRectangle', { StartPnt: at(0, 0), EndPnt: at(30, 20) });
  client.dimension(bottom, 50);
  expect([client.ends(top), client.status]).toEqual([
    [
      [50, 20],
      [0, 20],
    ],
    'Normal',
  ]);

  const [second = 0] = client.dimension(top, 60);
  const shown = (id: number | undefined) => client.elements.get(id ?? 0);
  expect([client.status, shown(top)?.A?.Message?.Status, shown(second)?.DimensionData]).toMatchObject([
    'Failed',
    2,
    { Status: 2, Value: 50 },
  ]);
  // The sketch can be left and entered again like this.
  const feature = client.document.state.features.at(-1)?.id;
  expect(client.send(command('exitSketch'))).toMatchObject({ Status: 0, SketchWorkState: false });
  client.send(command('initSketch', undefined, feature));
  client.send(command('getSketchData', { Type: 0 }));
  expect(client.status).toBe('Failed');

  client.change('delElements', { ElementIds: [second] });
  expect([client.status, shown(top)?.A?.Message?.Status]).toEqual(['Normal', 1]);
});
