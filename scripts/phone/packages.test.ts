// Makes both phone packages for a service of its own and reads what phones will go by.
import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';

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
  expect(read('ios/App/App/App.entitlements')).toContain('applinks:api.volmera.test');
  expect(read('ios/App/App/SceneDelegate.swift')).toMatch(
    /rootViewController = AppViewController\(\).*class AppViewController/,
  );
});
