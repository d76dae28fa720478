// Stands in for the real service on a developer's machine and in tests. Without a folder everything is in memory.
import { guard } from './access.ts';
import { accountPaths } from './account.ts';
import { accountChangePaths } from './accountChanges.ts';
import { commentPaths } from './comments.ts';
import { resumeConversions } from './conversions.ts';
import { createData } from './data.ts';
import { documentPaths } from './documents.ts';
import { drawingPaths } from './drawings.ts';
import { workspaceHub } from './hub/hub.ts';
import { importPaths } from './imports.ts';
import { openFolder } from './keeping/folder.ts';
import { openModels } from './openModels.ts';
import { projectListPaths } from './projectLists.ts';
import { projectPaths } from './projects.ts';
import { readOutdated } from './rereadImports.ts';
import { colleagueAccount, demoAccount } from './sampleUsers.ts';
import { LocalServer } from './server.ts';
import { sharingPaths } from './sharing.ts';
import { smsCode, smsPaths } from './smsCodes.ts';
import { taskPaths } from './tasks.ts';
import { thumbnailPaths } from './thumbnails.ts';
import { versionPaths } from './versions.ts';
import { webHostPaths } from './webHost.ts';
import { webSignInPaths } from './webSignIn.ts';
import { workspacePaths } from './workspace.ts';

export { colleagueAccount, demoAccount, openFolder, smsCode };

export function createService(data = createData()) {
  const server = new LocalServer(data.keeper, guard(data));
  accountPaths(server, data);
  projectPaths(server, data);
  projectListPaths(server, data);
  sharingPaths(server, data);
  thumbnailPaths(server, data);
  documentPaths(server, data);
  versionPaths(server, data);
  commentPaths(server, data);
  const opened = openModels(data);
  workspacePaths(server, data, opened);
  workspaceHub(server, data, opened);
  drawingPaths(server, data, opened);
  taskPaths(server, data);
  importPaths(server, data);
  smsPaths(server, data);
  accountChangePaths(server, data);
  webSignInPaths(server, data);
  webHostPaths(server, data);
  resumeConversions(data);
  readOutdated(data);
  return { server, data };
}

export type Service = ReturnType<typeof createService>;
