// What the workspace asks of the modelling kernel. Parameters travel as JSON text inside the JSON.

export class KernelCommand {
  readonly Type: string;
  /** The feature or label that the command edits, 0 for none. */
  readonly Hid: number;
  readonly Config: string | null;
  readonly FeatureUUID: string;

  constructor(type: string, hid = 0, config: string | null = null, featureUuid = '') {
    this.Type = type;
    this.Hid = hid;
    this.Config = config;
    this.FeatureUUID = featureUuid || crypto.randomUUID().slice(-6);
  }
}

type Id = number | string | null;

/** Parameters without a value are left out of the text. */
const command = (type: string, config?: Record<string, unknown>, featureUuid?: string) =>
  new KernelCommand(type, 0, config ? JSON.stringify(config) : null, featureUuid);

export const KernelCommands = {
  undo: () => [command('undo')],
  redo: () => [command('redo')],
  getIdFromTopoId2: (topoId: string) => command('getIdFromTopoId2', { TopoId: topoId }),
  getTopoIdFromId: (id: Id, instanceId = '') =>
    command('getTopoIdFromId', { Id: id, InstanceId: instanceId }),
  queryAttribute: (id: Id, instanceId = '') => command('queryAttribute', { Id: id, InstanceId: instanceId }),
  getMeasureInfo: (geomIds: readonly Id[], instanceIds: readonly string[] = []) =>
    command('getMeasureInfo', { GeomIds: geomIds, InstanceIds: instanceIds }),
  /** One empty entry stands for everything. */
  queryMassAttribute: (
    entityIds: readonly Id[] = [null],
    instanceIds: readonly (string | null)[] = [null],
    includeHide?: 0 | 1,
  ) =>
    command('QueryMassProperties', {
      EntityIds: entityIds,
      InstanceIds: instanceIds,
      IncludeHide: includeHide,
    }),
};
