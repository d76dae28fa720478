// What is kept may change its form with a new version of the service. Each change gets a step here that brings the older
// form up to date. A change of what is read from CAD files is a step that calls `renewModels`.
import { renameUser } from '../accountChanges.ts';
import { conversionOf } from '../conversions.ts';
import type { Data } from '../data.ts';
import { removeUnused } from '../deletion.ts';
import { allDocuments, findDocument, nameModel } from '../documents.ts';
import { type Assembly, InstanceTree } from '../model/assembly/state.ts';
import { nameOfFile } from '../names.ts';
import { renewPicture } from '../pictures.ts';
import type { ProjectDocument, Task } from '../records.ts';
import { renewModels } from '../rereadImports.ts';

const steps: readonly ((data: Data) => unknown)[] = [
  // Documents held their pictures, imports were counted without their times, and models had fewer figures.
  async data => {
    for (const document of allDocuments(data)) {
      const { id, thumbnail } = document;
      if (!thumbnail.startsWith('data:')) continue;
      document.thumbnail = '';
      await renewPicture(data, id, thumbnail);
    }
    data.imports.clear();
    renewModels(data);
  },
  // Sessions, tokens and shares named their users by a name, which can become somebody else's.
  data => {
    const idOf = (name = '') => data.users.find(({ username }) => username === name)?.id ?? name;
    for (const table of [data.sessions, data.webTokens])
      for (const [token, name] of table) table.set(token, idOf(name));
    for (const page of data.webSignIns.values()) if (page.scannedBy) page.scannedBy = idOf(page.scannedBy);
    for (const share of data.shares) share.userId = idOf(share.targetName);
  },
  // The model of a document was called a sample, also where it was somebody's own.
  data => {
    for (const document of allDocuments(data)) {
      const older: typeof document & { sample?: string } = document;
      if (older.sample) document.model = older.sample;
      delete older.sample;
    }
  },
  // Springs were read without their middle, and many round walls without their diameter.
  renewModels,
  // Links named only their project.
  data => {
    for (const [code, link] of data.accessCodes as Map<string, unknown>) {
      const { id = '', ownerId = '' } = data.projects.find(project => project.id === link) ?? {};
      if (typeof link === 'string') data.accessCodes.set(code, { projectId: id, userId: ownerId });
    }
  },
  // Whatever lay in a deleted folder was marked as deleted, too. Now it comes back with its folder.
  data => {
    for (const documents of data.documents.values()) {
      const deleted = documents.filter(({ inTrash }) => inTrash);
      const ids = deleted.map(({ id }) => id);
      for (const document of deleted) if (ids.includes(document.folderCode)) document.inTrash = false;
    }
  },
  // All drawings showed the sample's sheet. Only the samples keep theirs.
  data => {
    for (const documents of data.documents.values()) {
      for (const document of documents) {
        const [, sample] = /^doc_(drawing|instructions)$/.exec(document.thumbnail) ?? [];
        if (sample) document.imported ??= sample;
      }
      nameModel(documents);
    }
  },
  // A project kept the first picture of its documents, also after that document was deleted. Only the samples' own pictures
  // have names without a hyphen.
  data => {
    const pictured = data.projects.filter(({ thumbnail }) => thumbnail.includes('-'));
    const pictures = pictured.map(({ thumbnail }) => thumbnail);
    for (const project of pictured) project.thumbnail = '';
    removeUnused(data, pictures);
  },
  // Volumes and areas of free forms were up to 1 % off.
  renewModels,
  // A conversion named only the document that it was made for. The copies of one that was deleted were never read anew.
  data => {
    nameUploads(data);
    renewModels(data);
  },
  // A part with components that have no shape was an assembly.
  renewModels,
  // Comments about such a part still called its pieces by their names in the assembly.
  data => {
    for (const document of allDocuments(data)) nameInPart(data, document);
  },
  // Single planes were filled or turned over, and some parts had lost the colours of their instances.
  renewModels,
  // Some solids were inside out, some bodies had lost their colours, some planes left gaps to their neighbours, and lengths of
  // ellipses were up to 1 % off.
  renewModels,
  // Parts that are named by numbers had melted into one, instances with purely Chinese names were called like their parts,
  // bodies and the assemblies of an archive had lost their names, what a file hides was shown, faces with notches were filled,
  // archives held copies of the same part, solids with kinks in their edges were up to 5 % off, and loose triangles weighed
  // nothing.
  renewModels,
  // Documents knew who had made them only by a name, which he may change and others may have, too.
  data => {
    for (const { id, ownerId, ownerName } of data.projects)
      for (const document of data.documents.get(id) ?? []) {
        const called = data.users.filter(({ nickname }) => nickname === document.createUserName);
        const only = called.length === 1 ? called[0]?.id : undefined;
        document.createUserId ??= document.createUserName === ownerName ? ownerId : (only ?? '');
      }
  },
  // Whoever had given himself a new nickname was still called by his old one in what he had made or written before.
  data => {
    for (const user of data.users) renameUser(data, user, user.nickname);
  },
  // Circles that a file writes as splines had no diameter, parts of an archive were all called alike, copies for printing counted
  // twice, and comments in a file kept it out.
  renewModels,
  // Parts that an archive also holds in its assembly counted twice. Balls, the roundings around a boss, and circles whose spline is
  // a hair off round had no radius.
  renewModels,
  // Planes and cylinders that a file writes as splines were free forms, and bodies with a loose edge were missing.
  renewModels,
];

function nameUploads(data: Data): void {
  const conversions = data.tasks.filter(({ type }) => type === 'CONVERTING');
  for (const task of conversions) task.imported = findDocument(data, task.documentId ?? '')?.imported;
  const left = conversions.filter(({ documentId = '' }) => !findDocument(data, documentId));
  for (const document of allDocuments(data)) {
    const { id, documentName, documentType, imported, createTime } = document;
    if (!imported || !/Part|Assembly/.test(documentType) || conversionOf(data, id)) continue;
    // A copy has the name and the time of its original. One of a version has a later time, and more behind the name.
    const isOwn = (task: Task) => `${documentName} `.startsWith(`${nameOfFile(task.name)} `);
    const distance = (task: Task) => Math.abs(task.createTime - createTime);
    const [task] = left
      .filter(other => !other.imported && isOwn(other))
      .sort((one, other) => distance(one) - distance(other));
    if (task) task.imported = imported;
  }
}

/** In an assembly, the name of a piece begins with its instance. */
function nameInPart(data: Data, { id, projectId, documentType }: ProjectDocument): void {
  if (documentType !== 'PartDocument') return;
  for (const comment of data.comments.get(projectId) ?? [])
    if (comment.documentId === id) comment.elementTopoId = comment.elementTopoId.replace(/^\d+\//, '');
}

export const newestForm = steps.length + 1;

/**
 * The same for what the kernel remembers of a document. Whoever gives it another form adds a step, which gets everything
 * that an older document holds, the smallest things first: each feature, each curve, each list. It gives back what has
 * taken its place, mostly the thing itself.
 */
export const documentSteps: readonly ((thing: object) => object)[] = [
  // Whoever hid everything also marked what sits in sub-assemblies, which then came back empty.
  thing => ('instances' in thing ? withoutInnerMarks(thing as Assembly) : thing),
  // Sketches had only a plane, and no face with which they go along.
  thing => ('sketch' in thing && 'key' in thing && !('base' in thing) ? { ...thing, base: 0 } : thing),
];

/** Shows again what sits in a sub-assembly of which nothing is left to be seen. */
function withoutInnerMarks(assembly: Assembly): Assembly {
  const tree = new InstanceTree(assembly);
  const shown = assembly.instances.filter(({ hidden }) => !hidden);
  const holders = new Set(shown.flatMap(({ parent }) => tree.path(parent)));
  const instances = assembly.instances.map(instance =>
    tree.path(instance.parent).every(outer => holders.has(outer)) ? instance : { ...instance, hidden: false },
  );
  return { ...assembly, instances };
}

export async function bringUpToDate(data: Data, form: number): Promise<void> {
  for (const step of steps.slice(form - 1)) await step(data);
  data.keeper.keep();
}
