// The pictures in the lists: drawn ones of the samples, and those that were made of imported models.
import { readFile } from 'node:fs/promises';
import { rightsIn, visitorOf } from './access.ts';
import type { Data } from './data.ts';
import { pictureOf } from './documents.ts';
import { filesOf } from './keptFiles.ts';
import type { LocalServer } from './server.ts';
import { userPaths } from './users.ts';

export function thumbnailPaths(server: LocalServer, data: Data): void {
  const { on } = userPaths(server, data);

  // Whoever knows its address may see a picture.
  server.on('GET /prod/thumbnails/:file', 'none', async ({ params }) => {
    const name = params.file?.replace(/[^\w-]/g, '') ?? '';
    const own = data.files.read(filesOf(name).picture);
    const picture = own ?? (await readFile(`service/thumbnails/${name}.jpg`).catch(() => undefined));
    if (!picture) return new Response(null, { status: 404 });
    return new Response(Buffer.from(picture), {
      headers: { 'Content-Type': own ? 'image/png' : 'image/jpeg', 'Cache-Control': 'max-age=3600' },
    });
  });
  on('POST /prod/projectsthumbnails', 'session', async (_, call) => {
    const visitor = visitorOf(data, call);
    const ids = (await call.body.form()).getAll('projectIds').flatMap(id => String(id).split(','));
    const addressOf = (picture: string) => new URL(`/prod/thumbnails/${picture}`, call.request.url).href;
    const known = data.projects.filter(
      project => ids.includes(project.id) && rightsIn(data, visitor, project).length > 0,
    );
    const pictures = known.map(project => [project.id, pictureOf(data, project)] as const);
    return Object.fromEntries(pictures.map(([id, picture]) => [id, picture && addressOf(picture)]));
  });
}
