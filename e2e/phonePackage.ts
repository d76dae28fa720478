// The phone package as a phone runs it: the built app under the address that the package gives it, Capacitor's own script
// between app and phone, and a phone's own HTTP, which shares its cookies with the web view.
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { demoAccount } from '../service/main.ts';
import { type App, button, onScreen, types } from './app.ts';

const bridge = 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js';
const proxy = '/_capacitor_http_interceptor_';

type Request = { url: string; method?: string; headers?: Record<string, string>; data?: unknown };
type FormEntry = { type: 'string' | 'base64File'; key: string; value: string; fileName?: string };
/** What the phone's side answers to the methods of each plugin. */
type Plugins = Record<string, Record<string, (request: never) => unknown>>;

type Phone = {
  page: Page;
  /** Lets a plugin tell its listeners something. */
  emit(plugin: string, event: string, data: object): Promise<void>;
};

/** How Capacitor's script finds out on which system it runs, and how it is answered there. */
const systems = {
  android: `
    window.androidBridge = {
      postMessage: message => askPhone(message).then(data => data && window.androidBridge.onmessage({ data })),
    };
    window.CapacitorHttpAndroidInterface = { isEnabled: () => true };`,
  ios: `
    const postMessage = message =>
      askPhone(JSON.stringify(message)).then(data => data && window.Capacitor.fromNative(JSON.parse(data)));
    window.webkit = { messageHandlers: { bridge: { postMessage } } };
    window.CapacitorNativeConfig = { httpEnabled: true };`,
};

/** The service has a host of its own here, as the real one has. `extra` answers to more plugins. */
export async function openOnPhone(
  app: App,
  system: keyof typeof systems,
  extra: Plugins = {},
): Promise<Phone> {
  for (const host of ['VITE_API_HOST', 'VITE_WEB_HOST', 'VITE_CLIENT_HOST', 'VITE_STORE_HOST'])
    process.env[host] = `http://${anyHost}`;
  const { default: config } = await import('../capacitor.config.ts');
  const origin = `http://${system === 'ios' ? 'localhost' : config.server.hostname}`;
  const page = await app.open();
  const context = page.context();
  // The page comes from the package and the service runs on this machine, which a browser would ask the user about. The
  // oldest web view doesn't know the question.
  await context.grantPermissions(['local-network-access']).catch(() => {});
  const plugins: Plugins = {
    CapacitorHttp: { request: (request: Request) => ask(app, context, request) },
    SecureStorage: keychain(),
    SystemBars: { hide() {}, show() {}, setStyle() {} },
    TextZoom: { set() {} },
    App: { getInfo: () => ({ version: '5.7.0', id: 'com.volmera.app' }) },
    CapacitorCookies: { clearAllCookies: () => context.clearCookies() },
    ...extra,
  };
  const listeners: { of: string; callbackId: string }[] = [];

  packageFiles ??= buildPackage();
  const files = await packageFiles;
  const read = async (path: string) => {
    const file = files.get(path);
    if (file === undefined) return readFile(`public${path}`);
    // Only now it is known where the service of this test listens.
    return typeof file === 'string'
      ? file.replaceAll(anyHost, `api.volmera.localhost:${new URL(app.address).port}`)
      : Buffer.from(file);
  };
  await page.route(`${origin}/**`, async route => {
    const { pathname, searchParams } = new URL(route.request().url());
    const file = pathname === '/' ? '/index.html' : pathname;
    const answer =
      pathname === proxy
        ? send(app, context, { url: searchParams.get('u') ?? '' })
        : read(file).then(body => ({ body, contentType: types[extname(file)] }));
    await answer.then(reply => route.fulfill(reply)).catch(() => route.abort());
  });
  await page.exposeFunction('askPhone', async (message: string) => {
    const { callbackId, pluginId, methodName, options } = JSON.parse(message);
    if (methodName === 'addListener') listeners.push({ of: `${pluginId}.${options.eventName}`, callbackId });
    const method = plugins[pluginId]?.[methodName];
    if (!method) return undefined;
    const answer = { callbackId, pluginId, methodName, save: false };
    try {
      return JSON.stringify({ ...answer, success: true, data: await method(options as never) });
    } catch (error) {
      return JSON.stringify({ ...answer, success: false, error: { message: String(error) } });
    }
  });
  await page.addInitScript(`if (location.origin === '${origin}') {
    ${systems[system]}
    window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
    window.WEBVIEW_SERVER_URL = '${origin}';
    ${await readFile(bridge, 'utf8')}
    window.Capacitor.PluginHeaders = ${JSON.stringify(headersOf(plugins))};
  }`);

  await page.goto(origin);
  const emit = async (pluginId: string, event: string, data: object) => {
    for (const { of, callbackId } of listeners)
      if (of === `${pluginId}.${event}`)
        await page.evaluate(message => Reflect.get(window, 'Capacitor').fromNative(message), {
          callbackId,
          pluginId,
          methodName: 'addListener',
          success: true,
          data,
          save: true,
        });
  };
  return { page, emit };
}

export async function signIn(page: Page) {
  await onScreen(page, 'Login');
  await page.getByPlaceholder('用户名/手机号').fill(demoAccount.username);
  await page.getByPlaceholder('密码').fill(demoAccount.password);
  await page.getByText('已阅读并同意我们的').click();
  await button(page, '登录').click();
  await onScreen(page, 'Home');
}

/** Stands in the built package for the service of each test. */
const anyHost = 'api.volmera.localhost:1';

/** The app as the package holds it, built once for all tests of a file. */
let packageFiles: ReturnType<typeof buildPackage> | undefined;

/** Several test files make one at the same time, so it stays in memory. */
async function buildPackage(): Promise<Map<string, string | Uint8Array>> {
  const built = await build({ mode: 'phone', logLevel: 'error', build: { write: false } });
  const files = new Map<string, string | Uint8Array>();
  for (const { output } of [built].flat() as Rolldown.RolldownOutput[])
    for (const file of output)
      files.set(`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source);
  return files;
}

function headersOf(plugins: Plugins) {
  return Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [
      { name: 'addListener', rtype: 'callback' },
      { name: 'removeListener', rtype: 'callback' },
      ...Object.keys(methods).map(method => ({ name: method, rtype: 'promise' })),
    ],
  }));
}

function keychain() {
  const texts = new Map<string, string>();
  type Entry = { prefixedKey: string; data: string };
  return {
    internalGetItem: ({ prefixedKey }: Entry) => ({ data: texts.get(prefixedKey) ?? null }),
    internalSetItem: ({ prefixedKey, data }: Entry) => void texts.set(prefixedKey, data),
    internalRemoveItem: ({ prefixedKey }: Entry) => ({ success: texts.delete(prefixedKey) }),
    internalClearItemsWithPrefix: () => texts.clear(),
  };
}

/** A request of the app, which goes through the phone's own HTTP. */
async function ask(app: App, context: BrowserContext, request: Request) {
  const { status, headers, body } = await send(app, context, request);
  const text = body.toString();
  const data = headers['content-type']?.startsWith('application/json') ? JSON.parse(text) : text;
  return { status, headers, data, url: request.url };
}

async function send({ address }: App, context: BrowserContext, { url, method, headers, data }: Request) {
  const { pathname, search } = new URL(url);
  const jar = await context.cookies(url);
  const reply = await fetch(address + pathname + search, {
    method,
    headers: {
      Accept: headers?.accept ?? '*/*',
      Cookie: jar.map(({ name, value }) => `${name}=${value}`).join('; '),
      ...(typeof data === 'string' && { 'Content-Type': 'application/json' }),
    },
    body: Array.isArray(data) ? formOf(data) : (data as string | undefined),
  });
  for (const cookie of reply.headers.getSetCookie()) {
    const [, name = '', value = ''] = /^([^=]+)=([^;]*)/.exec(cookie) ?? [];
    const sameSite = /samesite=lax/i.test(cookie) ? 'Lax' : 'None';
    const { origin } = new URL(url);
    await context.addCookies([{ name, value, url: origin, httpOnly: /httponly/i.test(cookie), sameSite }]);
  }
  const body = Buffer.from(await reply.arrayBuffer());
  return { status: reply.status, headers: Object.fromEntries(reply.headers), body };
}

function formOf(entries: FormEntry[]): FormData {
  const form = new FormData();
  const names = entries.flatMap(({ key, fileName = '' }) => [key, fileName]).join('');
  // The phone cuts the letters of these to one byte.
  if (/[^\x20-\x7e]/.test(names)) throw new Error(`a header with ${names}`);
  for (const { type, key, value, fileName } of entries)
    if (type === 'string') form.append(key, value);
    else form.append(key, new Blob([Buffer.from(value, 'base64')]), fileName);
  return form;
}
