// What licences.txt lacks: others' native code, which the build doesn't see, and where the source is of what has to be
// shared.
import { appendFileSync, readFileSync } from 'node:fs';

const read = path => readFileSync(`node_modules/@capgo/${path}`, 'utf8');

/** The plugin's own view would end the app together with a page that needs too much memory. */
export function changedLayout() {
  const layout = read('inappbrowser/android/src/main/res/layout/content_browser.xml');
  if (!layout.includes('<WebView')) throw new Error('content_browser.xml has no <WebView');
  return layout.replace('<WebView', '<com.volmera.app.PageView');
}

const native = `
## Native code under the Apache License 2.0, whose text stands at pdfjs-dist

- ZXing-C++, inside zxing-wasm: https://github.com/zxing-cpp/zxing-cpp
- On Android: AndroidX, Material Components, AndroidSVG and Apache Cordova

## Native code under the MIT License, whose text stands at three

- On iOS: KeychainSwift, Copyright (c) 2015 Evgenii Neumerzhitckii: https://github.com/evgenyneu/keychain-swift
`;

/** `licences` is the file in which the build lists the licences of all that the app is made of. */
export function nameSources(licences) {
  const sources = ['capacitor-wechat', 'inappbrowser'].map(plugin => {
    const { name, version, repository } = JSON.parse(read(`${plugin}/package.json`));
    return `- ${name} ${version}: ${repository.url.replace('git+', '')}\n`;
  });
  appendFileSync(
    licences,
    `${native}\n## Source of what is under the Mozilla Public License\n\n${sources.join('')}\n` +
      `The Android package holds a changed content_browser.xml of @capgo/inappbrowser:\n\n${changedLayout()}`,
  );
}
