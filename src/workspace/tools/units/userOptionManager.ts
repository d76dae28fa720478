import { type ApiReply, accepted, acceptedBare, httpClient } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { refuseHaste } from './refuseHaste.ts';
import {
  type AngleUnit,
  type LengthUnit,
  transferAngularUnit,
  transferLengthUnit,
  transferVolumeUnit,
  type VolumeUnit,
} from './units.ts';

interface UserOptions {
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

/** The units in which the user reads sizes. They are the same in all documents. */
class UserOptionManager extends LiveState<UserOptions> {
  constructor() {
    super({ length: 'mm', angle: '°', volume: 'mm', lengthPrecision: 3, angularPrecision: 3 });
  }

  /** When loading fails, the former units stay. */
  async getUserOption(): Promise<void> {
    try {
      await this.load();
    } catch (error) {
      console.error('the units of the user', error);
    }
  }

  /** The service stores all options as one record, so the unchanged ones are sent along. */
  async setUserOption(changed: UserRecord): Promise<void> {
    refuseHaste();
    const { lengthUnit, angularUnit, weightUnit, volumeUnit, ...others } = await this.load();
    const { lengthPrecision, angularPrecision, weightPrecision, volumPrecision } = others;
    const units = { lengthUnit, angularUnit, weightUnit, volumeUnit };
    const precisions = { lengthPrecision, angularPrecision, weightPrecision, volumPrecision };
    await acceptedBare(httpClient.change('/setunits', { ...units, ...precisions, ...changed }));
    await this.load();
  }

  private async load(): Promise<UserRecord> {
    const reply = await httpClient.get<(UserRecord & Partial<ApiReply>) | null>('/useroption');
    if (reply?.code) await accepted(reply as ApiReply);
    if (!reply) return {};
    this.set({
      length: transferLengthUnit(reply.lengthUnit),
      angle: transferAngularUnit(reply.angularUnit),
      volume: transferVolumeUnit(reply.volumeUnit),
      lengthPrecision: precisionOf(reply.lengthPrecision),
      angularPrecision: precisionOf(reply.angularPrecision),
    });
    return reply;
  }
}

export const userOptionManager = new UserOptionManager();
