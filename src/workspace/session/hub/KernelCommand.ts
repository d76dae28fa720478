// What the workspace asks of the modelling kernel. Parameters travel as JSON text inside the JSON.

type Parameters = Record<string, unknown>;

export class KernelCommand<Given extends Parameters = Parameters> {
  readonly Type: string;
  /** The feature or label that the command edits, 0 for none. */
  readonly Hid: number;
  readonly Config: string | null;
  readonly FeatureUUID: string;
  /** Private, so that they stay out of the JSON. */
  readonly #parameters: Given | undefined;
  #isSound = true;

  /** Parameters without a value are left out of the text. */
  constructor(type: string, hid = 0, parameters?: Given, featureUuid = '') {
    this.Type = type;
    this.Hid = hid;
    this.#parameters = parameters;
    this.Config = parameters ? JSON.stringify(parameters, (_, value) => this.check(value)) : null;
    this.FeatureUUID = featureUuid || crypto.randomUUID().slice(-6);
  }

  /** JSON turns an infinite number into null, and the kernel would build to the origin. Such a command isn't sent. */
  get isSound(): boolean {
    return this.#isSound;
  }

  get parameters(): Readonly<Given> {
    return this.#parameters ?? ({} as Given);
  }

  /** The same command with other values for some parameters. */
  with(changed: Parameters): KernelCommand {
    return new KernelCommand(this.Type, this.Hid, { ...this.#parameters, ...changed }, this.FeatureUUID);
  }

  /** The same command as a part of something larger that the user does as one. */
  within(deed: string): KernelCommand {
    return new KernelCommand(this.Type, this.Hid, this.#parameters, deed);
  }

  private check(value: unknown): unknown {
    if (typeof value === 'number' && !Number.isFinite(value)) this.#isSound = false;
    return value;
  }
}

type Id = number | string | null;

const command = (type: string, parameters?: Parameters, featureUuid?: string) =>
  new KernelCommand(type, 0, parameters, featureUuid);

/** What a builder takes: the forms of the named values, in the order of the names. */
type Taken<Forms, Names extends readonly (keyof Forms)[]> = {
  [Place in keyof Names]: Forms[Names[Place]];
};

/**
 * Builders of commands whose values travel as they are, in the order and under the names that the table gives them.
 * `Forms` tells the form of each value by its name.
 */
export const buildersOf =
  <Forms>() =>
  <const Table extends Readonly<Record<string, readonly (keyof Forms)[]>>>(table: Table) =>
    Object.fromEntries(
      Object.entries(table).map(([type, names]) => [
        type,
        (...values: readonly unknown[]) =>
          command(type, Object.fromEntries(names.map((name, i) => [name, values[i]]))),
      ]),
    ) as unknown as {
      readonly [Type in keyof Table]: (...values: Taken<Forms, Table[Type]>) => KernelCommand;
    };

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
  /** One empty entry means the whole document. */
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
