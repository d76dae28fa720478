import type { Figure } from '../../../../scripts/figure.ts';
import { ownTime } from '../../../../scripts/ownTime.ts';
import { writeFlatBuffer } from '../../../../service/model/messages/flatBuffer.ts';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { housing } from '../../../../service/model/samples/housing.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { scene } from '../../scene/currentScene.ts';
import { DocumentLoader } from '../DocumentLoader.ts';
import { emptyWorkspace } from '../testPart.ts';

const PARTS = 20;

/** Parts of some thousand triangles, each placed equally often. */
function message(placements: number): Uint8Array {
  const { Elements, Entities } = new PartDocument(housing).load().Data as Plain<'AssemblyPartData'>;
  const ProtoDatas = Array.from({ length: PARTS }, (_, i) => ({ Id: `part${i}`, Elements, Entities }));
  const Instances = Array.from({ length: placements }, (_, i) => ({
    Id: String(i + 1),
    Name: `零件-${i + 1}`,
    ProtoId: `part${i % PARTS}`,
    Mat: [1, 0, 0, 0, 1, 0, 0, 0, 1, 300 * (i % 100), 300 * Math.floor(i / 100), 0],
    Visible: true,
    Status: 'Normal',
    IsValid: 1,
  }));
  const InstanceTree = Instances.map(({ Id, Name }) => ({ Id, Name }));
  const Data = { kind: 'AssemblyPartData' as const, ProtoDatas, Instances, InstanceTree };
  return writeFlatBuffer({ EntityType: 2, Mode: 'loadDoc', Status: 0, Data }).slice();
}

let objects = 0;

function open(bytes: Uint8Array): void {
  DocumentLoader.parseModelData(ModelDataReader.parse(bytes));
  objects = 0;
  scene?.entityGroup.traverse(() => {
    objects += 1;
  });
}

function timeOf(bytes: Uint8Array): number {
  emptyWorkspace();
  globalThis.gc?.();
  const start = ownTime();
  open(bytes);
  return ownTime() - start;
}

const middle = (numbers: number[]) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? 0;

export default async function (): Promise<Figure[]> {
  const messages = [PARTS, 10_000, 20_000].map(message);
  const counts = messages.map(bytes => {
    timeOf(bytes);
    return objects;
  });
  const times = Array.from({ length: 10 }, () => messages.map(timeOf));
  if (process.env.VERBOSE) console.log(times, counts);
  const [once = 1, often = 0] = counts;
  return [
    {
      name: 'opening 10,000 placements of 20 parts, in openings of one each',
      figure: middle(times.map(([one = 0, many = 0]) => many / one)),
      limit: 4,
    },
    { name: 'objects in the scene for them, in those of one each', figure: often / once, limit: 3 },
    {
      name: 'opening 20,000 placements, in openings of 10,000',
      figure: middle(times.map(([, many = 0, twice = 0]) => twice / many)),
      limit: 2.2,
    },
  ];
}
