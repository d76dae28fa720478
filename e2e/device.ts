import type { Page } from 'playwright-core';

/**
 * Loads the page anew as the app on a phone, with a keychain of its own. `answers` says what the phone's side
 * replies to the other plugins, as in { 'App.getInfo': { version: '5.0.0' } }; a reply repeats the request's fields.
 * The method that `window.declined` names fails.
 */
export async function loadOnDevice(
  page: Page,
  name: 'android' | 'ios',
  answers: Record<string, object> = {},
): Promise<void> {
  await page.addInitScript(pretend, [name, { ...always, ...answers }] as const);
  await page.reload();
}

/** A phone with WeChat. Each test says what WeChat itself answers. */
export const weChat = { 'AppLauncher.canOpenUrl': { value: true }, 'CapacitorWechat.initialize': {} };

const always = { 'TextZoom.set': {} };

type Keychain = { prefixedKey?: string; data?: string; prefix?: string };

function pretend([name, answers]: readonly [string, Record<string, object>]): void {
  const keychain: Record<string, (request: Keychain) => object | undefined> = {
    'SecureStorage.internalGetItem': ({ prefixedKey = '' }) => ({ data: localStorage.getItem(prefixedKey) }),
    'SecureStorage.internalSetItem': ({ prefixedKey = '', data = '' }) =>
      void localStorage.setItem(prefixedKey, data),
    'SecureStorage.internalRemoveItem': ({ prefixedKey = '' }) => {
      localStorage.removeItem(prefixedKey);
      return { success: true };
    },
    'SecureStorage.internalClearItemsWithPrefix': ({ prefix = '' }) => {
      for (const key of Object.keys(localStorage)) if (key.startsWith(prefix)) localStorage.removeItem(key);
      return undefined;
    },
  };
  const methods = [...Object.keys(keychain), ...Object.keys(answers)].map(key => key.split('.'));
  const PluginHeaders = [...new Set(methods.map(([plugin]) => plugin))].map(plugin => ({
    name: plugin,
    methods: methods
      .filter(([own]) => own === plugin)
      .map(([, method]) => ({ name: method, rtype: 'promise' })),
  }));
  const nativePromise = async (plugin: string, method: string, request: object) => {
    const key = `${plugin}.${method}`;
    if (Reflect.get(window, 'declined') === key) throw new Error('declined');
    return keychain[key]?.(request) ?? { ...request, ...answers[key] };
  };
  Object.assign(window, {
    CapacitorCustomPlatform: { name, plugins: {} },
    Capacitor: { PluginHeaders, nativePromise },
  });
}
