import { recallDrafts, storeDrafts } from '../../../common/storedDrafts.ts';
import { userSession } from '../../../common/userSession.ts';

export type Texts = Readonly<Record<string, string>>;

/** The texts of each project. */
let drafts: Promise<Record<string, Texts>> | undefined;
userSession.onEnd(() => {
  drafts = undefined;
});

function load(): Promise<Record<string, Texts>> {
  drafts ??= recallDrafts().then(text => (text ? JSON.parse(text) : {}));
  return drafts;
}

export const draftsOf = async (projectId: string): Promise<Texts> => (await load())[projectId] ?? {};

export async function keepDrafts(projectId: string, texts: Texts): Promise<void> {
  const all = await load();
  const written = Object.entries(texts).filter(([, text]) => text);
  if (written.length) all[projectId] = Object.fromEntries(written);
  else delete all[projectId];
  await storeDrafts(Object.keys(all).length ? JSON.stringify(all) : '');
}
