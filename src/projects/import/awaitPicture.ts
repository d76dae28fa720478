import { pause } from '../../common/pause.ts';
import { userSession } from '../../common/userSession.ts';
import { projectManager } from '../records/projectManager.ts';
import { getThumbnails } from '../records/projectRequests.ts';

/** The service draws the picture of a project after its first import, which takes it some seconds. */
export async function awaitPicture(id: string): Promise<void> {
  const current = userSession.watch();
  for (const wait of [0, 2000, 4000, 8000]) {
    await pause(wait);
    if (!current()) return;
    const { [id]: picture } = await getThumbnails([id]);
    if (picture && current()) return projectManager.showPicture(id, picture);
  }
}
