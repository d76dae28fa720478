import { pause } from '../../common/pause.ts';
import { userSession } from '../../common/userSession.ts';
import type { ProjectRecord } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { getThumbnails } from '../records/projectRequests.ts';

/** The service draws the picture of a new project once it knows what came in, which takes it some seconds. */
export async function awaitPicture({ id }: ProjectRecord): Promise<void> {
  const current = userSession.watch();
  for (const wait of [0, 2000, 4000, 8000]) {
    await pause(wait);
    if (!current()) return;
    const { [id]: picture } = await getThumbnails([id]);
    if (picture && current()) return projectManager.showPicture(id, picture);
  }
}
