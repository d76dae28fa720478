import { eventBus } from '../../../common/eventBus.ts';
import { type ApiReply, accepted, acceptedBare, formOf, httpClient } from '../../../common/httpClient.ts';
import { LiveState } from '../../../common/LiveState.ts';
import { newestOnly, watch } from '../../../common/watch.ts';
import { documentController } from '../../session/documents/documentController.ts';
import { refuseHaste } from '../units/refuseHaste.ts';
import {
  type LengthUnit,
  transferLengthUnit,
  transferVolumeToEnglish,
  transferVolumeUnit,
  type VolumeUnit,
} from '../units/units.ts';
import { precisionOf, userOptionManager } from '../units/userOptionManager.ts';

export interface MassOptions {
  /** The document has units of its own. Otherwise those of the user apply. */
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

const usual: MassOptions = {
  isCustom: false,
  scienceNotation: false,
  length: 'mm',
  volume: 'mm',
  precision: 3,
};

/** How the mass properties of the open document are shown. */
class MassOptionManager extends LiveState<MassOptions> {
  private readonly begin = newestOnly();
  /** The document that these options belong to. */
  private documentId = '';
  private saving: Promise<unknown> = Promise.resolve();

  constructor() {
    super(usual);
  }

  /** The units that apply. */
  get inForce(): Pick<MassOptions, 'length' | 'volume' | 'precision'> {
    const { length, volume, lengthPrecision: precision } = userOptionManager.state;
    return this.state.isCustom ? this.state : { length, volume, precision };
  }

  async load(): Promise<void> {
    const { activeDocument } = documentController;
    if (!activeDocument) return;
    if (activeDocument.id !== this.documentId) this.set(usual);
    this.documentId = activeDocument.id;
    // Until then the service would answer with the old ones.
    await this.saving;
    const isNewest = this.begin();
    const path = `/getMassAttributeOption/${encodeURIComponent(activeDocument.id)}`;
    const reply = await httpClient.get<Partial<ApiReply<Record | null>> | null>(path);
    // The service sends them with an envelope or without.
    const isWrapped = reply && ('code' in reply || 'data' in reply);
    const record = isWrapped ? await acceptedBare(reply) : (reply as Record | null);
    if (!record || !isNewest()) return;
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
    refuseHaste();
    const isNewest = this.begin();
    const holds = watch(() => this.documentId);
    const saved = accepted(httpClient.change<ApiReply>('/setMassAttributeOption', form));
    this.saving = saved.catch(() => {});
    await saved;
    if (!isNewest() || !holds()) return;
    this.set(options);
    eventBus.emit('updateUnits');
  }
}

export const massOptionManager = new MassOptionManager();
