// Makes both phone packages for a service of its own and reads what phones will go by.
import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { version } from '../../package.json';

const read = (path: string) => readFileSync(path, 'utf8').replace(/\s+/g, ' ');

beforeAll(() => {
  execFileSync('node', ['scripts/phone.mjs'], {
    env: { ...process.env, VITE_API_HOST: 'https://api.volmera.test' },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
}, 600_000);
// Deletes the packages, so that nobody ships them.
afterAll(() => {
  for (const folder of ['android', 'ios']) rmSync(folder, { recursive: true });
});

test('Android', () => {
  const main = 'android/app/src/main';
  const manifest = read(`${main}/AndroidManifest.xml`);
  expect(JSON.parse(read(`${main}/assets/capacitor.config.json`)).server.hostname).toBe(
    'app.api.volmera.test',
  );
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
  expect(read('android/app/build.gradle')).toContain(`versionName "${version}"`);
  expect(Number(/versionCode (\d+)/.exec(read('android/app/build.gradle'))?.[1])).toBeGreaterThan(5_000_000);
});

test("the view for pages takes the place of the plugin's own, and hands on all that this listens to", () => {
  const plugin = 'node_modules/@capgo/inappbrowser/android/src/main/java/ee/forgr/capacitor_inappbrowser';
  const [, own = ''] = read(`${plugin}/WebViewDialog.java`).split('private void setWebViewClient() {');
  const listened = [...own.matchAll(/public [\w.]+ (\w+)\( ?WebView view, /g)].map(([, name]) => name);
  expect(listened.length).toBeGreaterThan(8);
  const client = read('android/app/src/main/java/com/volmera/app/PageClient.java');
  for (const name of listened) expect(client).toContain(`plugin.${name}(view, `);
  expect(read('android/app/src/main/res/layout/content_browser.xml')).toContain('<com.volmera.app.PageView');
});

test('iOS', () => {
  const info = read('ios/App/App/Info.plist');
  const config = JSON.parse(read('ios/App/App/capacitor.config.json'));
  expect(config.ios.limitsNavigationsToAppBoundDomains).toBe(true);
  expect(info).toContain(
    '<key>WKAppBoundDomains</key> <array><string>localhost</string><string>api.volmera.test</string>',
  );
  expect(info).toContain('<key>NSCameraUsageDescription</key>');
  expect(info).toContain('<key>LSSupportsOpeningDocumentsInPlace</key><false/>');
  const project = read('ios/App/App.xcodeproj/project.pbxproj');
  expect(project).toContain(`MARKETING_VERSION = ${version};`);
  expect(project.match(/PrivacyInfo\.xcprivacy in Resources/g)).toHaveLength(2);
  expect(read('ios/App/App/PrivacyInfo.xcprivacy')).toMatch(/CategoryFileTimestamp.*C617\.1/);
  expect(read('ios/App/App/App.entitlements')).toContain('applinks:api.volmera.test');
  expect(read('ios/App/App/SceneDelegate.swift')).toMatch(
    /rootViewController = AppViewController\(\).*class AppViewController/,
  );
});
