// Keeps the models of saved versions on the device, as the service has sent them. They never change, but the parts of other
// documents in them may: the service tells the state of those by a digest.
import type { DataModeType } from '../../../common/dataMode.ts';
import { accepted, httpClient } from '../../../common/httpClient.ts';
import { deleteModels, findModel, type KeptModel, keepModel } from '../../../platform/keptModels.ts';
import { appManager } from '../appManager.ts';
import { versionController } from '../versions/versionController.ts';

export type Key = Omit<KeptModel, 'data'>;

class DocumentCache {
  /** The key of a model. Gives nothing when the service can't tell the state of its parts. */
  async keyOf(documentId: string, versionId: string, mode: DataModeType): Promise<Key | undefined> {
    const mvId = versionController.getActiveNode()?.id ?? '';
    const path = `/hashOfExtRef/p/${appManager.projectId}/d/${documentId}/v/${versionId}`;
    const digest = await accepted(httpClient.get(path)).catch(warn);
    // The same model has another form in each mode.
    return digest ? { id: `${documentId} & ${versionId}`, mvId, refMd5: `${digest} ${mode}` } : undefined;
  }

  async getDocFromCache({ id, mvId, refMd5 }: Key): Promise<KeptModel['data'] | undefined> {
    const row = await findModel(id).catch(warn);
    return row?.mvId === mvId && row.refMd5 === refMd5 ? row.data : undefined;
  }

  async putDocToCache(key: Key, data: KeptModel['data']): Promise<void> {
    // The message is a view into its frame, which would be stored whole.
    await keepModel({ ...key, data: data.slice() }).catch(warn);
  }

  clear(): void {
    deleteModels().catch(warn);
  }
}

/** Documents open without it, only slower. */
const warn = (error: unknown) => void console.warn('kept models', error);

export const documentCache = new DocumentCache();
