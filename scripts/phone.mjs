// `npm run phone`: makes the android/ and ios/ folders anew from the built app, for the phone makers' tools.
import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { installPackages } from './packages.mjs';

const cli = '@capacitor/cli@8.6.2';
// The command line needs a newer Node.js than the app does: npx brings one where this one is older.
const platform = { win32: 'win' }[process.platform] ?? process.platform;
const node =
  Number.parseInt(process.versions.node, 10) >= 22 ? [] : ['-p', `node-${platform}-${process.arch}@24.21.0`];

installPackages();
run('npx', 'vite', 'build', '--mode', 'phone', '--logLevel', 'warn');
for (const folder of ['android', 'ios']) {
  rmSync(folder, { recursive: true, force: true });
  run('npx', '-y', ...node, '-p', cli, 'cap', 'add', folder);
}

// Scanning the code of the web client's sign-in page needs the camera; iOS shows the reason when it asks the user.
declare(
  'android/app/src/main/AndroidManifest.xml',
  '</manifest>',
  '    <uses-permission android:name="android.permission.CAMERA" />\n' +
    '    <uses-feature android:name="android.hardware.camera" android:required="false" />\n',
);
declare(
  'ios/App/App/Info.plist',
  '</dict>\n</plist>',
  '\t<key>NSCameraUsageDescription</key>\n\t<string>扫描网页端的登录二维码</string>\n',
);

function declare(file, end, lines) {
  const text = readFileSync(file, 'utf8');
  const place = text.lastIndexOf(end);
  if (place < 0) throw new Error(`${file} has no ${end}`);
  writeFileSync(file, text.slice(0, place) + lines + text.slice(place));
}

function run(command, ...options) {
  const shell = process.platform === 'win32';
  const { status } = spawnSync(command, options, { stdio: 'inherit', shell });
  if (status !== 0) process.exit(status ?? 1);
}
