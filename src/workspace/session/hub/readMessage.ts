import { AesCipher } from '../../../common/aesCipher.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';

/** Gives nothing for an empty message, or when nobody wants it any more once it is deciphered. */
export async function readMessage(
  body: Uint8Array<ArrayBuffer>,
  wanted: () => boolean,
): Promise<Message | undefined> {
  const content = await AesCipher.decrypt(body);
  return wanted() ? ModelDataReader.parse(content) : undefined;
}
