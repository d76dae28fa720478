import { recallDrafts, storeDrafts } from '../../../common/storedDrafts.ts';
import { userSession } from '../../../common/userSession.ts';
import type { Subject } from './subject.ts';

export type Texts = Readonly<Record<string, string>>;
export type Subjects = Readonly<Record<string, Subject | undefined>>;

/** What is written at one place, and the piece of the model that it is about, if any. */
type Kept = string | [text: string, documentId: string, name: string];

/** The texts of each project. */
let drafts: Promise<Record<string, Record<string, Kept>>> | undefined;
userSession.onEnd(() => {
  drafts = undefined;
});

function load() {
  drafts ??= recallDrafts().then(text => (text ? JSON.parse(text) : {}));
  return drafts;
}

export async function draftsOf(projectId: string): Promise<{ texts: Texts; subjects: Subjects }> {
  const texts: Record<string, string> = {};
  const subjects: Record<string, Subject> = {};
  for (const [place, kept] of Object.entries((await load())[projectId] ?? {})) {
    const [text = '', documentId, name] = [kept].flat();
    texts[place] = text;
    if (documentId) subjects[place] = { documentId, name };
  }
  return { texts, subjects };
}

export async function keepDrafts(projectId: string, texts: Texts, subjects: Subjects = {}): Promise<void> {
  const all = await load();
  const written = Object.entries(texts).flatMap(([place, text]): [string, Kept][] => {
    const { documentId, name } = subjects[place] ?? {};
    return text ? [[place, documentId && name ? [text, documentId, name] : text]] : [];
  });
  if (written.length) all[projectId] = Object.fromEntries(written);
  else delete all[projectId];
  await storeDrafts(Object.keys(all).length ? JSON.stringify(all) : '');
}
