import { pause } from '../../common/pause.ts';
import { userSession } from '../../common/userSession.ts';
import { projectManager } from '../records/projectManager.ts';
import { getThumbnails } from '../records/projectRequests.ts';

/** In seconds. */
const waits = [0, 2, 4, 8, 16, 32, 64, 128];

/** The service draws the picture of a project after its first import, which takes it seconds, or minutes for an archive. */
export async function awaitPicture(id: string): Promise<void> {
  const current = userSession.watch();
  for (const wait of waits) {
    await pause(wait * 1000);
    if (!current()) return;
    const { [id]: picture } = await getThumbnails([id]);
    if (picture) return projectManager.showPicture(id, picture);
  }
}
