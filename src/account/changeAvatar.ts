import { globalStore, setAvatar } from '../common/globalStore.ts';
import { formOf, httpClient } from '../common/httpClient.ts';
import { session } from '../common/session.ts';
import { shrinkPhoto } from '../platform/photos.ts';

/** Makes the photo the user's picture; says whether the service took it. */
export async function changeAvatar(photo: Blob): Promise<boolean> {
  const current = session.watch();
  try {
    const avatar = await shrinkPhoto(photo, 800, 0.8);
    const reply = await httpClient.post('/setAvatar', formOf({ avatar }), true);
    if (reply.code === 200 && current()) globalStore.dispatch(setAvatar(avatar));
    return reply.code === 200;
  } catch (error) {
    console.error('setAvatar', error);
    return false;
  }
}
