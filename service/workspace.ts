// What the workspace asks for besides its model: units, mass properties, views and pictures.
import { createHash, randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import type { OpenModels } from './openModels.ts';
import { renewPicture } from './pictures.ts';
import { fieldsIn, numbersIn, objectIn } from './requestBody.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

const units = {
  lengthUnit: 'millimeter',
  angularUnit: 'degree',
  weightUnit: 'kilogram',
  volumeUnit: 'cubicMilliMeter',
  lengthPrecision: 3,
  angularPrecision: 3,
  weightPrecision: 3,
  volumPrecision: 3,
  theme: { theme: 0 },
};

/** A count of decimals may be "", for none. */
const unitFields = {
  lengthUnit: 'text',
  angularUnit: 'text',
  weightUnit: 'text',
  volumeUnit: 'text',
  lengthPrecision: 'plain',
  angularPrecision: 'plain',
  weightPrecision: 'plain',
  volumPrecision: 'plain',
} as const;

const massOptions = {
  systemOrCustom: 'system',
  scienceNotation: false,
  docLengthUnit: 'millimeter',
  docLengthPrecision: 3,
  docVolumeUnit: 'cubicMilliMeter',
};

export function workspacePaths(server: LocalServer, data: Data, opened: OpenModels): void {
  const { on, onForm } = userPaths(server, data);

  on('GET /prod/useroption', 'session', ({ id }) => data.units.get(id) ?? units);
  on('POST /prod/setunits', 'session', async ({ id }, { body }) => {
    data.units.set(id, { ...units, ...data.units.get(id), ...fieldsIn(await body.json(), unitFields) });
    return ok();
  });

  on('GET /prod/getMassAttributeOption/:document', 'Read', (_, { params }) =>
    ok(data.massOptions.get(params.document ?? '') ?? massOptions),
  );
  onForm('setMassAttributeOption', 'Write', (_, { documentId = '', paramsJson = '{}' }) => {
    const { documentMassAttribute } = fieldsIn(objectIn(paramsJson), { documentMassAttribute: 'object' });
    data.massOptions.set(documentId, { ...massOptions, ...documentMassAttribute });
  });

  /** The views that come with the model are in the list, too. */
  const firstViews = (id: string): readonly object[] => {
    const { Data } = opened(id).whole;
    const views = Data?.kind === 'AssemblyPartData' ? (Data.ViewDatas ?? []) : [];
    return views.filter(({ CategoryName }) => CategoryName !== 'BaseView');
  };
  on('GET /prod/customView/:document/:node', 'Read', (_, { params }) =>
    ok(data.views.get(params.document ?? '') ?? []),
  );
  onForm(
    'createCustomView',
    'Write',
    (_, { documentId = '', customViewName = '', matrixElements = '', zoom = '' }) => {
      const columns = numbersIn(matrixElements, 16);
      const [Zoom] = numbersIn(zoom, 1);
      // Each column of the matrix has four numbers, of which a view keeps three.
      const Matrix = columns.filter((_value, place) => place % 4 !== 3);
      const views = data.views.get(documentId) ?? firstViews(documentId);
      const ID = views.length + 1;
      const Name = freeName(customViewName, views);
      const view = {
        ID,
        Name,
        CategoryName: 'CustomView',
        Matrix,
        RelPMI: [],
        Zoom,
      };
      data.views.set(documentId, [...views, view]);
      return ok({ Name });
    },
  );

  onForm('saveThumbnailImage', 'Write', async (_, { documentId = '', thumbnail = '' }) => {
    if (!thumbnail.startsWith('data:image/')) return refuse(400, '图片无效');
    await renewPicture(data, documentId, thumbnail);
  });
  onForm('backendRenderer/create', 'Read', () => ok(randomUUID()));
  on('GET /prod/hashOfExtRef/p/:project/d/:document/v/:version', 'Read', (_, { params }) =>
    ok(createHash('md5').update(`${params.document}/${params.version}`).digest('hex')),
  );
}

/**
 * Two people who save a view in the same moment ask for the same name. The next number is the second one's, however long it
 * is.
 */
function freeName(wanted: string, views: readonly { Name?: unknown }[]): string {
  if (views.every(({ Name }) => Name !== wanted)) return wanted;
  const next = wanted.replace(/\d*$/, number => String(BigInt(number || 1) + 1n));
  return freeName(next, views);
}
