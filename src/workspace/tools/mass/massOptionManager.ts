import { eventBus } from '../../../common/eventBus.ts';
import { type ApiReply, accepted, formOf, httpClient } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { documentController } from '../../session/documents/documentController.ts';
import {
  type LengthUnit,
  transferLengthUnit,
  transferVolumeToEnglish,
  transferVolumeUnit,
  type VolumeUnit,
} from '../units/units.ts';
import { precisionOf, userOptionManager } from '../units/userOptionManager.ts';

export interface MassOptions {
  /** The document has units of its own. Otherwise those of the user count. */
  isCustom: boolean;
  scienceNotation: boolean;
  length: LengthUnit;
  volume: VolumeUnit;
  precision: number;
}

/** As the service keeps them with the document. */
type Record = {
  systemOrCustom?: string;
  scienceNotation?: boolean;
  docLengthUnit?: string;
  docLengthPrecision?: number | string;
  docVolumeUnit?: string;
};

/** How the mass properties of the open document are shown. */
class MassOptionManager extends LiveState<MassOptions> {
  constructor() {
    super({ isCustom: false, scienceNotation: false, length: 'mm', volume: 'mm', precision: 3 });
  }

  /** The units in force. */
  get inForce(): Pick<MassOptions, 'length' | 'volume' | 'precision'> {
    const { length, volume, lengthPrecision: precision } = userOptionManager.state;
    return this.state.isCustom ? this.state : { length, volume, precision };
  }

  async load(): Promise<void> {
    const { activeDocument } = documentController;
    if (!activeDocument) return;
    const path = `/getMassAttributeOption/${encodeURIComponent(activeDocument.id)}`;
    const reply = await httpClient.get<ApiReply<Record | null> | Record | null>(path);
    if (!reply || activeDocument !== documentController.activeDocument) return;
    const record = 'data' in reply ? reply.data : (reply as Record);
    if (!record) return;
    this.set({
      isCustom: record.systemOrCustom === 'custom',
      scienceNotation: Boolean(record.scienceNotation),
      length: transferLengthUnit(record.docLengthUnit),
      volume: transferVolumeUnit(record.docVolumeUnit),
      precision: precisionOf(record.docLengthPrecision),
    });
  }

  /** What the service refuses changes nothing. */
  async save(options: MassOptions): Promise<void> {
    const documentMassAttribute = {
      systemOrCustom: options.isCustom ? 'custom' : 'system',
      scienceNotation: options.scienceNotation,
      docLengthUnit: options.length,
      docLengthPrecision: options.precision,
      docVolumeUnit: transferVolumeToEnglish(options.volume),
    };
    const form = formOf({
      documentId: documentController.activeDocument?.id ?? '',
      paramsJson: JSON.stringify({ documentMassAttribute }),
    });
    await accepted(httpClient.post<ApiReply>('/setMassAttributeOption', form));
    this.set(options);
    eventBus.emit('updateUnits');
  }
}

export const massOptionManager = new MassOptionManager();
