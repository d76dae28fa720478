import { acceptedBare, expectRecord, httpClient } from '../../../common/httpClient.ts';
import { KeptRecord, oneByOne } from '../../../common/KeptRecord.ts';
import { userSession } from '../../../common/userSession.ts';
import { refuseHaste } from './refuseHaste.ts';
import {
  type AngleUnit,
  type LengthUnit,
  transferAngularUnit,
  transferLengthUnit,
  transferVolumeUnit,
  type VolumeUnit,
} from './units.ts';

interface UserOptions extends UserRecord {
  length: LengthUnit;
  angle: AngleUnit;
  volume: VolumeUnit;
  /** Numbers of decimals. */
  lengthPrecision: number;
  angularPrecision: number;
}

/** As the service keeps them. */
interface UserRecord {
  lengthUnit?: string;
  angularUnit?: string;
  weightUnit?: string;
  volumeUnit?: string;
  lengthPrecision?: number | '';
  angularPrecision?: number | '';
  weightPrecision?: number | '';
  volumPrecision?: number | '';
}

export const precisionOf = (value: number | string | undefined): number =>
  value === undefined || value === '' || !Number.isInteger(Number(value)) ? 3 : Number(value);

const optionsOf = (record: UserRecord): UserOptions => ({
  ...record,
  length: transferLengthUnit(record.lengthUnit),
  angle: transferAngularUnit(record.angularUnit),
  volume: transferVolumeUnit(record.volumeUnit),
  lengthPrecision: precisionOf(record.lengthPrecision),
  angularPrecision: precisionOf(record.angularPrecision),
});

async function fetchRecord(): Promise<UserRecord | null> {
  return expectRecord(await httpClient.get<UserRecord | null>('/useroption'));
}

/** The units in which the user reads sizes. They are the same in all documents. */
class UserOptionManager extends KeptRecord<UserOptions> {
  private readonly inTurn = oneByOne();

  constructor() {
    super(optionsOf({}), async () => {
      const record = await fetchRecord();
      return record ? optionsOf(record) : undefined;
    });
  }

  getUserOption(): Promise<void> {
    return this.load();
  }

  async setUserOption(changed: UserRecord): Promise<void> {
    refuseHaste();
    await this.change(
      options => optionsOf({ ...options, ...changed }),
      () => this.inTurn(() => save(changed)),
    );
  }
}

/** The service stores all options as one record, so the unchanged ones are sent along. */
async function save(changed: UserRecord): Promise<void> {
  const { lengthUnit, angularUnit, weightUnit, volumeUnit, ...others } = (await fetchRecord()) ?? {};
  const { lengthPrecision, angularPrecision, weightPrecision, volumPrecision } = others;
  const units = { lengthUnit, angularUnit, weightUnit, volumeUnit };
  const precisions = { lengthPrecision, angularPrecision, weightPrecision, volumPrecision };
  await acceptedBare(httpClient.change('/setunits', { ...units, ...precisions, ...changed }));
}

export const userOptionManager = new UserOptionManager();
userSession.onEnd(() => userOptionManager.forget());
