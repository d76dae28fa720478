// Compares the installed app with the newest published one and remembers which versions the user declined.
import { getAppVersion } from '../../platform/appInfo.ts';
import { openUrl } from '../../platform/apps.ts';
import { device } from '../../platform/device.ts';
import { getItem, setItem } from '../../platform/secureStore.ts';
import { iosAppId, storeHost, webHost } from '../../settings.ts';
import { eventBus } from '../eventBus.ts';
import { versionData } from './versionData.ts';

/** -1: nothing to offer, 0: a major update, 1: a minor one. */
type Offer = -1 | 0 | 1;
type Published = { version: string; info: string; link?: string };

/** Never fails, and gives up on a host that doesn't answer: nothing may wait long for an update. */
export async function getVersion(): Promise<Offer> {
  try {
    const installed = await getAppVersion();
    if (installed === undefined) return -1;
    versionData.setVersionData({ currentVersion: installed });
    const latest = device === 'ios' ? await latestInStore() : await latestOnWebHost();
    if (latest.version === installed) return -1;
    versionData.setVersionData({ versionUpdateCode: latest.version, versionUpdateInfo: latest.info });
    if (latest.link) versionData.setVersionData({ versionUpdateLink: latest.link });
    const versionCompare = compareVersions(installed, latest.version);
    if (!versionCompare) return -1;
    versionData.setVersionData({ versionCompare });
    return await isShowVersionModal(latest.version);
  } catch (error) {
    console.warn('update check', error);
    return -1;
  }
}

/** How far `installed` is behind: "main" by a major version, "second" by a minor one or by five patches. */
export function compareVersions(installed: string, latest: string): 'main' | 'second' | undefined {
  // A part that is missing is not a number, and every comparison with it is false.
  const [a = Number.NaN, b = Number.NaN, c = Number.NaN] = installed.split('.').map(Number);
  const [x = Number.NaN, y = Number.NaN, z = Number.NaN] = latest.split('.').map(Number);
  if (a < x) return 'main';
  if (a === x && (b < y || (b === y && c <= z - 5))) return 'second';
}

async function isShowVersionModal(version: string): Promise<Offer> {
  const declined = await getItem(version);
  versionData.setVersionData({ versionModalVisible: !declined });
  if (declined) return -1;
  return versionData.state.versionCompare === 'main' ? 0 : 1;
}

/** Declines the offered version for good. */
export async function unUpdate(): Promise<void> {
  closeVersionModal();
  await setItem(versionData.state.versionUpdateCode, 'no');
}

export function closeVersionModal(): void {
  versionData.setVersionData({ versionModalVisible: false });
  eventBus.emit('closeVersionModal');
}

export async function goAppStore(): Promise<void> {
  try {
    await openUrl(versionData.state.versionUpdateLink);
  } catch (error) {
    console.error('An error occurred', error);
  }
}

/** Answers "main" when the service says that a major update can't be put off. */
export async function getForcedUpdate(): Promise<string> {
  try {
    return textOf(await fetchJson(`${webHost}/appversion/getUpdate`), 'update');
  } catch (error) {
    console.warn('update check', error);
    return '';
  }
}

async function latestOnWebHost(): Promise<Published> {
  const reply = await fetchJson(`${webHost}/appversion/version/newversion`);
  return { version: versionOf(reply), info: textOf(reply, 'info') };
}

async function latestInStore(): Promise<Published> {
  const reply = await fetchJson(`${storeHost}/CN/lookup?id=${encodeURIComponent(iosAppId)}`);
  const results = (reply as { results?: unknown[] } | null)?.results;
  const first = Array.isArray(results) ? results[0] : undefined;
  return {
    version: versionOf(first),
    info: textOf(first, 'releaseNotes'),
    link: textOf(first, 'trackViewUrl').replace(/^(?!https:).*/, ''),
  };
}

async function fetchJson(url: string): Promise<unknown> {
  const reply = await fetch(url, { credentials: 'omit', signal: AbortSignal.timeout(10_000) });
  return reply.json();
}

/** A declined version is kept under its own text, which must not be the name of another entry of the store. */
function versionOf(record: unknown): string {
  const version = textOf(record, 'version');
  if (!/^\d[\w.+-]*$/.test(version)) throw new Error(`not a version: "${version}"`);
  return version;
}

function textOf(record: unknown, field: string): string {
  const value = (record as Record<string, unknown> | null | undefined)?.[field];
  return typeof value === 'string' ? value : '';
}
