import { AesCipher } from '../../../common/aesCipher.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';

/** Nothing when the message is empty or, once it is deciphered, nobody wants it any more. */
export async function readMessage(
  body: Uint8Array<ArrayBuffer>,
  wanted: () => boolean,
): Promise<Message | undefined> {
  const content = await AesCipher.decrypt(body);
  return wanted() ? ModelDataReader.parse(content) : undefined;
}
