import { httpClient } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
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

type Reply = {
  lengthUnit?: string;
  angularUnit?: string;
  volumeUnit?: string;
  lengthPrecision?: number | '';
  angularPrecision?: number | '';
};

export const precisionOf = (value: number | string | undefined): number =>
  value === undefined || value === '' || !Number.isInteger(Number(value)) ? 3 : Number(value);

/** The units in which the user reads sizes. They are the same in all documents. */
class UserOptionManager extends LiveState<UserOptions> {
  constructor() {
    super({ length: 'mm', angle: '°', volume: 'mm', lengthPrecision: 3, angularPrecision: 3 });
  }

  /** When they can't be loaded, the former ones stay: figures are converted at the moment when they show. */
  async getUserOption(): Promise<void> {
    try {
      const reply = await httpClient.get<Reply | null>('/useroption');
      if (!reply) return;
      this.set({
        length: transferLengthUnit(reply.lengthUnit),
        angle: transferAngularUnit(reply.angularUnit),
        volume: transferVolumeUnit(reply.volumeUnit),
        lengthPrecision: precisionOf(reply.lengthPrecision),
        angularPrecision: precisionOf(reply.angularPrecision),
      });
    } catch (error) {
      console.error('the units of the user', error);
    }
  }
}

export const userOptionManager = new UserOptionManager();
