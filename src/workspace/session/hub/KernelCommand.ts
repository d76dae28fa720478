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
  setFeatureState: (featureUuid: string, state: unknown) =>
    command('setFeatureState', { FeatureState: state }, featureUuid),
  importFile: (fileId: string, fileName: string) => [
    command('importFile', { FileId: fileId, FileName: fileName }),
  ],
  saveDoc: () => [command('saveDoc')],
  loadDoc: () => [command('loadDoc')],
  getAllData: () => [command('getAllData')],
  undo: () => [command('undo')],
  redo: () => [command('redo')],
  getIdFromTopoId: (param: unknown, varRef: unknown) =>
    command('getIdFromTopoId', { Param: param, VarRef: varRef }),
  getIdFromTopoId2: (topoId: string) => command('getIdFromTopoId2', { TopoId: topoId }),
  getIdFromTopoId3: (topoIds: readonly string[]) => command('getIdFromTopoId3', { TopoIds: topoIds }),
  getTopoIdFromId: (id: Id, instanceId = '') =>
    command('getTopoIdFromId', { Id: id, InstanceId: instanceId }),
  /** 0 for a sketch just entered, 2 for what a change has made of it. */
  getSketchData: (type: 0 | 2) => command('getSketchData', { Type: type }),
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
  evaluateCurvature: (
    ids: readonly Id[],
    instanceIds: readonly string[] = [],
    density?: number,
    isAutoScale?: boolean,
    scale?: number,
  ) =>
    command('evaluateCurvature', {
      Ids: ids,
      InstanceIds: instanceIds,
      Density: density,
      IsAutoScale: isAutoScale,
      Scale: scale,
    }),
  evaluateSurfaceCurvature: (surfaceIds: readonly Id[], instanceIds: readonly string[] = []) =>
    command('evaluateSurfaceCurvature', { SurfaceIds: surfaceIds, InstanceIds: instanceIds }),
};
