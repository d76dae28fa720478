// Makes both phone packages for a service of its own and reads what phones will go by.
import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { version } from '../../package.json';

/** The packages beside `src/` may be signed and on their way to a store. */
const folder = 'node_modules/.phone';
const android = `${folder}/android/app`;
const ios = `${folder}/ios/App`;
const read = (path: string) => readFileSync(path, 'utf8').replace(/\s+/g, ' ');

beforeAll(() => {
  const host = 'https://api.volmera.test';
  execFileSync('node', ['scripts/phone.mjs'], {
    env: {
      ...process.env,
      PHONE_FOLDER: folder,
      ...{ VITE_API_HOST: host, VITE_WEB_HOST: host, VITE_CLIENT_HOST: host, VITE_STORE_HOST: host },
      SIGNING_TEAM: 'TEAM123456',
    },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
}, 600_000);
afterAll(() => rmSync(folder, { recursive: true }));

test('Android', () => {
  const main = `${android}/src/main`;
  const manifest = read(`${main}/AndroidManifest.xml`);
  const { server } = JSON.parse(read(`${main}/assets/capacitor.config.json`));
  expect(server.hostname).toBe('app.api.volmera.test');
  expect(read(`${main}/assets/public/${server.errorPath}`)).toContain('WebView');
  expect([...manifest.matchAll(/uses-permission android:name="([^"]+)"/g)].map(([, name]) => name)).toEqual([
    'android.permission.INTERNET',
    'android.permission.CAMERA',
    'android.permission.REQUEST_INSTALL_PACKAGES',
  ]);
  for (const action of ['VIEW', 'SEND']) expect(manifest).toContain(`android.intent.action.${action}`);
  expect(manifest).toContain('android:allowBackup="false"');
  // For Android, moving to a new phone by cable isn't a backup, so both have to be excluded.
  const kept = read(`${main}/res/xml/no_backup.xml`);
  for (const road of ['cloud-backup', 'device-transfer'])
    for (const domain of ['root', 'file', 'database', 'sharedpref', 'external'])
      expect(kept).toMatch(new RegExp(`<${road}>[^/]*(/>[^/]*)*<exclude domain="${domain}"`));
  expect(read(`${main}/java/com/volmera/app/MainActivity.java`)).toContain('PhoneModule.class');
  expect(read(`${android}/build.gradle`)).toContain(`versionName "${version}"`);
  expect(Number(/versionCode (\d+)/.exec(read(`${android}/build.gradle`))?.[1])).toBeGreaterThan(5_000_000);
});

test('Gradle has what it compiles and signs the app with', () => {
  const gradle = read(`${android}/build.gradle`);
  // The app's own class extends one of the plugin's, which is made of WeChat's.
  const plugin = read('node_modules/@capgo/capacitor-wechat/android/build.gradle');
  expect(gradle).toContain(/"com\.tencent[^"]*"/.exec(plugin)?.[0]);
  const [, signing] = /apply from: '(signing[^']+)'/.exec(gradle) ?? [];
  expect(read(`${android}/${signing}`)).toContain('signing.properties');
});

test('both packages name the source of what has to be shared', () => {
  for (const page of [`${android}/src/main/assets/public`, `${ios}/App/public`])
    expect(read(`${page}/licences.txt`)).toMatch(
      /capacitor-wechat\.git.*inappbrowser\.git.*volmera\.app\.PageView/,
    );
});

test("the view for pages takes the place of the plugin's own, and hands on all that this listens to", () => {
  const plugin = 'node_modules/@capgo/inappbrowser/android/src/main/java/ee/forgr/capacitor_inappbrowser';
  const [, own = ''] = read(`${plugin}/WebViewDialog.java`).split('private void setWebViewClient() {');
  const listened = [...own.matchAll(/public [\w.]+ (\w+)\( ?WebView view, /g)].map(([, name]) => name);
  expect(listened.length).toBeGreaterThan(8);
  const client = read(`${android}/src/main/java/com/volmera/app/PageClient.java`);
  for (const name of listened) expect(client).toContain(`plugin.${name}(view, `);
  expect(read(`${android}/src/main/res/layout/content_browser.xml`)).toContain('<com.volmera.app.PageView');
});

test('iOS', () => {
  const info = read(`${ios}/App/Info.plist`);
  const config = JSON.parse(read(`${ios}/App/capacitor.config.json`));
  expect(config.ios.limitsNavigationsToAppBoundDomains).toBe(true);
  expect(info).toContain(
    '<key>WKAppBoundDomains</key> <array><string>localhost</string><string>api.volmera.test</string>',
  );
  for (const device of ['Camera', 'Microphone'])
    expect(info).toContain(`<key>NS${device}UsageDescription</key>`);
  expect(info).toContain('<key>LSSupportsOpeningDocumentsInPlace</key><false/>');
  const project = read(`${ios}/App.xcodeproj/project.pbxproj`);
  expect(project).toContain(`MARKETING_VERSION = ${version};`);
  expect(project.match(/DEVELOPMENT_TEAM = TEAM123456;/g)).toHaveLength(2);
  expect(project.match(/PrivacyInfo\.xcprivacy in Resources/g)).toHaveLength(2);
  expect(read(`${ios}/App/PrivacyInfo.xcprivacy`)).toMatch(/CategoryFileTimestamp.*C617\.1/);
  expect(read(`${ios}/App/App.entitlements`)).toContain('applinks:api.volmera.test');
  expect(read(`${ios}/App/SceneDelegate.swift`)).toMatch(
    /rootViewController = AppViewController\(\).*class AppViewController/,
  );
  // The store refuses an icon that could be transparent. Here a PNG tells how it keeps its colours.
  const icon = readFileSync(`${ios}/App/Assets.xcassets/AppIcon.appiconset/AppIcon-512@2x.png`);
  expect(icon[25]).toBe(2);
});

test("WeChat's answer reaches its plugin on iOS", () => {
  const plugin = 'node_modules/@capgo/capacitor-wechat/ios/Sources/CapacitorWechatPlugin';
  const [awaited] = /Notification\.Name\("\w+"\)/.exec(read(`${plugin}/CapacitorWechatPlugin.swift`)) ?? [];
  const scene = read(`${ios}/App/SceneDelegate.swift`);
  expect(scene).toContain(`let weChatAnswer = ${awaited}`);
  expect(scene).toContain('post(name: weChatAnswer, object: ["userActivity": userActivity])');
});

test('Swift takes each plugin into an app of this iOS', () => {
  const own = `${ios}/CapApp-SPM`;
  const packages = read(`${own}/Package.swift`);
  const oldest = (text: string) => Number(/\.iOS\(\.v(\d+)/.exec(text)?.[1]);
  const plugins = [...packages.matchAll(/ path: "([^"]+)"/g)].map(([, path]) => `${own}/${path}`);
  expect(plugins.length).toBeGreaterThan(5);
  for (const path of plugins)
    expect(oldest(read(`${path}/Package.swift`)), path).toBeGreaterThanOrEqual(oldest(packages));
});
