import { eventBus } from '../../../common/eventBus.ts';
import { type ApiReply, accepted, acceptedBare, formOf, httpClient } from '../../../common/httpClient.ts';
import { KeptRecord, oneByOne } from '../../../common/KeptRecord.ts';
import { oneForEach } from '../../../common/oneForEach.ts';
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

async function fetchOptions(documentId: string): Promise<MassOptions | undefined> {
  const path = `/getMassAttributeOption/${encodeURIComponent(documentId)}`;
  const reply = await httpClient.get<Partial<ApiReply<Record | null>> | null>(path);
  // The service sends them with an envelope or without.
  const isWrapped = reply && ('code' in reply || 'data' in reply);
  const record = isWrapped ? await acceptedBare(reply) : (reply as Record | null);
  if (!record) return undefined;
  return {
    isCustom: record.systemOrCustom === 'custom',
    scienceNotation: Boolean(record.scienceNotation),
    length: transferLengthUnit(record.docLengthUnit),
    volume: transferVolumeUnit(record.docVolumeUnit),
    precision: precisionOf(record.docLengthPrecision),
  };
}

/** How the mass properties of a document are shown. */
class DocumentMassOptions extends KeptRecord<MassOptions> {
  private readonly documentId: string;
  private readonly inTurn = oneByOne();

  constructor(documentId: string) {
    super(usual, () => fetchOptions(documentId));
    this.documentId = documentId;
  }

  /** The units that apply. */
  get inForce(): Pick<MassOptions, 'length' | 'volume' | 'precision'> {
    const { length, volume, lengthPrecision: precision } = userOptionManager.state;
    return this.state.isCustom ? this.state : { length, volume, precision };
  }

  async save(changed: Partial<MassOptions>): Promise<void> {
    refuseHaste();
    await this.change(
      options => ({ ...options, ...changed }),
      () => this.inTurn(() => save(this.documentId, changed)),
    );
    eventBus.emit('updateUnits');
  }
}

/** The service stores all options as one record, so the unchanged ones are sent along. */
async function save(documentId: string, changed: Partial<MassOptions>): Promise<void> {
  const options = { ...usual, ...(await fetchOptions(documentId)), ...changed };
  const documentMassAttribute = {
    systemOrCustom: options.isCustom ? 'custom' : 'system',
    scienceNotation: options.scienceNotation,
    docLengthUnit: options.length,
    docLengthPrecision: options.precision,
    docVolumeUnit: transferVolumeToEnglish(options.volume),
  };
  const form = formOf({ documentId, paramsJson: JSON.stringify({ documentMassAttribute }) });
  await accepted(httpClient.change<ApiReply>('/setMassAttributeOption', form));
}

const massOptionsOf = oneForEach(documentId => new DocumentMassOptions(documentId));

/** The options of the open document. */
export const massOptions = () => massOptionsOf(documentController.activeDocument?.id ?? '');
