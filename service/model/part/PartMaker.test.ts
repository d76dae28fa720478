import { expect, it } from 'vitest';
import { fixture } from '../samples/fixture.ts';
import { command } from '../sketching/testClient.ts';
import { runOnPart } from './commands.ts';
import { PartDocument } from './PartDocument.ts';
import { PartMaker } from './PartMaker.ts';

it('shows after each change what a part is that was made from scratch, and which features fail in it', () => {
  const document = new PartDocument(fixture);
  const facesOf = (key: string) =>
    (document.content.entities.get(document.idOf(key))?.TopoData?.Faces ?? []).map(({ ID = 0 }) => ID);
  const faces = facesOf('washer');
  const top = faces.find(id => document.content.elements.get(id)?.A?.Geometry?.Box?.MinCorner?.[1] === 17);
  const up = (way: number) => ({ MoveFaces: [top], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, way, 0] });
  const moves = () => document.state.features.filter(({ move }) => move).map(({ id }) => id);
  const steps: [name: string, config: object, of?: number, failures?: number][] = [
    ['createMoveFace', up(5)],
    ['createMoveFace', up(-6)],
    ['assignVariable', { VariableName: 'height', Expression: 20 }],
    ['setEntityVisible', { EntityIds: ['washer'], IsVisible: 1 }],
    ['suppressFeature', {}, 0, 1],
    ['unsuppressFeature', {}, 0],
    ['editMoveFace', up(2), 0, 1],
    ['undo', {}],
    ['deleteEntity', { EntityIds: ['washer'] }],
    ['undo', {}],
    ['deleteFeature', {}, 0, 1],
    ['undo', {}],
  ];
  for (const [name, config, of = -1, failures = 0] of steps) {
    const answer = runOnPart(document, [command(name, config, moves()[of])]);
    expect([name, answer.Status]).toEqual([name, 0]);
    const { content, state } = document;
    expect(content).toEqual(new PartMaker(fixture, document.idOf).contentOf(state));
    expect([name, content.features.filter(({ Status }) => Status === 'Failed').length]).toEqual([
      name,
      failures,
    ]);
    const isDeleted = name === 'deleteEntity';
    expect(faces.filter(id => content.elements.has(id))).toHaveLength(isDeleted ? 0 : faces.length);
  }
});
