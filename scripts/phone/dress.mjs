// What the folders that Capacitor makes lack: the app's own icon and launch picture, and what its plugins ask of
// the two systems.
import {
  appendFileSync,
  copyFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { loadEnv } from 'vite';
import { changedLayout } from './sources.mjs';

const settings = loadEnv('phone', process.cwd(), ['VITE_', 'SIGNING_']);
const { version } = JSON.parse(readFileSync('package.json', 'utf8'));
/** Grows with the version: 5.7.0 becomes 5007000. The stores take no package whose number is not higher than the last. */
const build = version.split('.').reduce((number, part) => 1000 * number + Number(part), 0);
/** Tests make packages of their own beside those that are signed and shipped. */
const folder = process.env.PHONE_FOLDER ?? '.';
export const android = `${folder}/android`;
export const ios = `${folder}/ios`;
const main = `${android}/app/src/main`;
const app = `${ios}/App/App`;
const plistHead =
  '<?xml version="1.0" encoding="UTF-8"?>\n' +
  '<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">\n' +
  '<plist version="1.0">\n';

export function dressAndroid() {
  const markets =
    readFileSync('src/common/update/appMarkets.ts', 'utf8').match(/(?<=packageName: ')[\w.]+/g) ?? [];
  const visible = ['com.tencent.mm', ...markets].map(name => `        <package android:name="${name}" />\n`);
  insert(
    `${main}/AndroidManifest.xml`,
    '</manifest>',
    '    <uses-permission android:name="android.permission.CAMERA" />\n' +
      // The app updates itself: the phone's installer asks the user.
      '    <uses-permission android:name="android.permission.REQUEST_INSTALL_PACKAGES" />\n' +
      '    <uses-feature android:name="android.hardware.camera" android:required="false" />\n' +
      `    <queries>\n${visible.join('')}    </queries>\n`,
  );

  // A backup would take the session and the keys to another phone.
  replace(
    `${main}/AndroidManifest.xml`,
    'android:allowBackup="true"',
    'android:allowBackup="false" android:dataExtractionRules="@xml/no_backup"',
  );
  const domains = ['root', 'file', 'database', 'sharedpref', 'external'];
  const nothing = domains.map(domain => `<exclude domain="${domain}" />`).join('');
  write(
    `${main}/res/xml/no_backup.xml`,
    '<?xml version="1.0" encoding="utf-8"?>\n<data-extraction-rules>\n' +
      `    <cloud-backup>${nothing}</cloud-backup>\n    <device-transfer>${nothing}</device-transfer>\n` +
      '</data-extraction-rules>\n',
  );

  // WeChat hands its answers to an activity of this name.
  insert(
    `${main}/AndroidManifest.xml`,
    '    </application>',
    '        <activity android:name=".wxapi.WXEntryActivity" android:exported="true"\n' +
      '            android:launchMode="singleTask" android:theme="@android:style/Theme.Translucent.NoTitleBar" />\n',
  );
  write(
    `${main}/java/com/volmera/app/wxapi/WXEntryActivity.java`,
    'package com.volmera.app.wxapi;\n\n' +
      'public class WXEntryActivity extends ee.forgr.plugin.capacitor_wechat.WechatResponseActivity {}\n',
  );

  // CAD files can be opened with this app, or shared with it, from a mail or a chat. Phones know hardly any of their
  // types by name.
  const types = ['application/*', 'model/*', 'image/vnd.dwg'];
  const receiving = (action, ...data) =>
    '    <intent-filter>\n' +
    `                <action android:name="android.intent.action.${action}" />\n` +
    '                <category android:name="android.intent.category.DEFAULT" />\n' +
    [...data, ...types.map(type => `android:mimeType="${type}"`)]
      .map(part => `                <data ${part} />\n`)
      .join('') +
    '            </intent-filter>\n        ';
  insert(
    `${main}/AndroidManifest.xml`,
    '</activity>',
    receiving('VIEW', 'android:scheme="content"') + receiving('SEND'),
  );

  for (const name of readdirSync('scripts/phone/android'))
    copy(`android/${name}`, `${main}/java/com/volmera/app/${name}`);

  write(`${main}/res/layout/content_browser.xml`, changedLayout());

  // Phones whose web view is too old for the app get this page. iOS would show it after each navigation that is broken
  // off, so the settings that both share don't name it.
  const errorPath = 'oldWebView.html';
  copy(errorPath, `${main}/assets/public/${errorPath}`);
  const config = `${main}/assets/capacitor.config.json`;
  const { server, ...others } = JSON.parse(readFileSync(config, 'utf8'));
  writeFileSync(config, JSON.stringify({ ...others, server: { ...server, errorPath } }));

  const gradle = `${android}/app/build.gradle`;
  replace(gradle, 'versionCode 1\n', `versionCode ${build}\n`);
  replace(gradle, 'versionName "1.0"', `versionName "${version}"`);
  // The plugin keeps WeChat's library to itself, and the activity above is made of it too.
  const plugin = readFileSync('node_modules/@capgo/capacitor-wechat/android/build.gradle', 'utf8');
  const [library] = /^.*:wechat-sdk-.*\n/m.exec(plugin) ?? [];
  if (!library) throw new Error("the WeChat plugin names no version of WeChat's library");
  replace(gradle, '\ndependencies {\n', `\ndependencies {\n${library}`);
  copy('signing.gradle', `${android}/app/signing.gradle`);
  appendFileSync(gradle, "\napply from: 'signing.gradle'\n");

  const sizes = ['mdpi', 'hdpi', 'xhdpi', 'xxhdpi', 'xxxhdpi'];
  for (const size of sizes)
    for (const folder of [`mipmap-${size}`, `drawable-land-${size}`, `drawable-port-${size}`])
      rmSync(`${main}/res/${folder}`, { recursive: true });
  copy('iconSmall.png', `${main}/res/mipmap-xxxhdpi/ic_launcher.png`);
  copy('iconSmall.png', `${main}/res/mipmap-xxxhdpi/ic_launcher_round.png`);
  copy('iconLayer.png', `${main}/res/mipmap-xxxhdpi/ic_launcher_foreground.png`);
  replace(`${main}/res/values/ic_launcher_background.xml`, '#FFFFFF', '#15325C');
  rmSync(`${main}/res/drawable/splash.png`);
  write(
    `${main}/res/drawable/splash.xml`,
    '<layer-list xmlns:android="http://schemas.android.com/apk/res/android">\n' +
      '    <item android:drawable="@android:color/white" />\n' +
      '    <item android:drawable="@mipmap/ic_launcher" android:gravity="center" />\n' +
      '</layer-list>\n',
  );
}

export function dressIos() {
  const { host } = new URL(settings.VITE_API_HOST);
  // The language of what iOS itself shows in the app: its file picker, its menu over a text.
  replace(`${app}/Info.plist`, '<string>en</string>', '<string>zh-Hans</string>');
  insert(
    `${app}/Info.plist`,
    '</dict>\n</plist>',
    // Who picks a file may take a photo or a film instead, and iOS ends an app that doesn't say why it films.
    '\t<key>NSCameraUsageDescription</key>\n\t<string>扫描网页端的登录二维码，拍摄要上传的照片和视频</string>\n' +
      '\t<key>NSMicrophoneUsageDescription</key>\n\t<string>为要上传的视频录音</string>\n' +
      '\t<key>LSApplicationQueriesSchemes</key>\n' +
      '\t<array><string>weixin</string><string>weixinULAPI</string></array>\n' +
      '\t<key>CFBundleURLTypes</key>\n\t<array><dict>\n' +
      '\t\t<key>CFBundleURLName</key><string>weixin</string>\n' +
      `\t\t<key>CFBundleURLSchemes</key><array><string>${settings.VITE_WECHAT_APP_ID}</string></array>\n` +
      '\t</dict></array>\n' +
      '\t<key>CFBundleDocumentTypes</key>\n\t<array><dict>\n' +
      '\t\t<key>CFBundleTypeName</key><string>CAD</string>\n' +
      '\t\t<key>LSHandlerRank</key><string>Alternate</string>\n' +
      '\t\t<key>LSItemContentTypes</key><array><string>public.data</string></array>\n' +
      '\t</dict></array>\n' +
      '\t<key>LSSupportsOpeningDocumentsInPlace</key><false/>\n' +
      // Among these the web view sends cookies. To others it sends none from the app's own page.
      `\t<key>WKAppBoundDomains</key>\n\t<array><string>localhost</string><string>${host}</string></array>\n`,
  );

  write(
    `${app}/App.entitlements`,
    `${plistHead}<dict>\n` +
      '\t<key>com.apple.developer.applesignin</key>\n\t<array><string>Default</string></array>\n' +
      // WeChat answers by an address of the API host, which iOS opens in the app.
      `\t<key>com.apple.developer.associated-domains</key>\n\t<array><string>applinks:${host}</string></array>\n` +
      '</dict>\n</plist>\n',
  );
  const project = `${ios}/App/App.xcodeproj/project.pbxproj`;
  // The web view of older systems can't inflate model messages: no document would open.
  replace(project, 'IPHONEOS_DEPLOYMENT_TARGET = 15.0;', 'IPHONEOS_DEPLOYMENT_TARGET = 16.4;');
  const signing = 'CODE_SIGN_STYLE = Automatic;';
  const team = settings.SIGNING_TEAM ? `\n\t\t\t\tDEVELOPMENT_TEAM = ${settings.SIGNING_TEAM};` : '';
  replace(project, signing, `CODE_SIGN_ENTITLEMENTS = App/App.entitlements;\n\t\t\t\t${signing}${team}`);

  replace(project, 'MARKETING_VERSION = 1.0;', `MARKETING_VERSION = ${version};`);
  replace(project, 'CURRENT_PROJECT_VERSION = 1;', `CURRENT_PROJECT_VERSION = ${build};`);
  explainPrivacy(project);

  const scene = `${app}/SceneDelegate.swift`;
  replace(scene, 'CAPBridgeViewController()', 'AppViewController()');
  // The WeChat plugin waits for its answers under a name by which Capacitor doesn't announce them.
  const link = 'SceneDelegateProxy.shared.scene(scene, continue: userActivity)';
  const announce = `NotificationCenter.default.post(name: weChatAnswer, object: ["userActivity": userActivity])`;
  replace(scene, link, `${announce}\n        ${link}`);
  write(
    scene,
    readFileSync(scene, 'utf8') + readFileSync('scripts/phone/ios/AppViewController.swift', 'utf8'),
  );

  copy('icon.png', `${app}/Assets.xcassets/AppIcon.appiconset/AppIcon-512@2x.png`);
  for (const end of ['', '-1', '-2'])
    copy('launch.png', `${app}/Assets.xcassets/Splash.imageset/splash-2732x2732${end}.png`);
}

/** Apple asks why an app uses certain functions of the system. These are the plugins', for files and for settings. */
function explainPrivacy(project) {
  const reasons = { FileTimestamp: 'C617.1', UserDefaults: 'CA92.1' };
  const types = Object.entries(reasons).map(
    ([kind, reason]) =>
      `\t\t<dict>\n\t\t\t<key>NSPrivacyAccessedAPIType</key><string>NSPrivacyAccessedAPICategory${kind}</string>\n` +
      `\t\t\t<key>NSPrivacyAccessedAPITypeReasons</key><array><string>${reason}</string></array>\n\t\t</dict>\n`,
  );
  const name = 'PrivacyInfo.xcprivacy';
  write(
    `${app}/${name}`,
    `${plistHead}<dict>\n\t<key>NSPrivacyTracking</key><false/>\n` +
      `\t<key>NSPrivacyAccessedAPITypes</key>\n\t<array>\n${types.join('')}\t</array>\n</dict>\n</plist>\n`,
  );
  // The project lists each of its files in four places. This one stands beside another plain file, under ids of its own.
  const text = readFileSync(project, 'utf8');
  const beside = /^.*config\.xml.*\n/gm;
  if (text.match(beside)?.length !== 4) throw new Error(`${project} lists config.xml in another way`);
  const added = line => line + line.replaceAll('config.xml', name).replaceAll('2FAD976', '2FAD977');
  writeFileSync(project, text.replace(beside, added));
}

function insert(file, before, lines) {
  const text = readFileSync(file, 'utf8');
  const place = text.lastIndexOf(before);
  if (place < 0) throw new Error(`${file} has no ${before}`);
  writeFileSync(file, text.slice(0, place) + lines + text.slice(place));
}

function replace(file, old, next) {
  const text = readFileSync(file, 'utf8');
  if (!text.includes(old)) throw new Error(`${file} has no ${old}`);
  writeFileSync(
    file,
    text.replaceAll(old, () => next),
  );
}

function write(file, text) {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

function copy(picture, file) {
  mkdirSync(dirname(file), { recursive: true });
  copyFileSync(`scripts/phone/${picture}`, file);
}
