// The web client's sign-in page with its QR code, and what a phone that has scanned it says.
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';
import type { Data } from './data.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { signIn, userPaths } from './users.ts';

export function webSignInPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  server.on('GET /account/login', 'none', async () => {
    const token = randomUUID();
    data.webSignIns.set(token, {});
    // Otherwise the library would fetch this file from the internet.
    const wasmBinary = await readFile('node_modules/zxing-wasm/dist/writer/zxing_writer.wasm');
    prepareZXingModule({ overrides: { wasmBinary: wasmBinary.buffer as ArrayBuffer } });
    const { svg } = await writeBarcode(`id=volmera&str=${token}`, { format: 'QRCode', scale: 6 });
    return new Response(page(token, svg), { headers: { 'Content-Type': 'text/html' } });
  });

  // The page asks here until somebody has confirmed.
  server.on('POST /account/login/:token', 'none', call => {
    const token = call.params.token ?? '';
    const page = data.webSignIns.get(token);
    if (!page) return refuse(504, '二维码已过期');
    const user = data.users.find(({ id }) => page.confirmed && id === page.scannedBy);
    if (!user) return refuse(202, page.scannedBy ? '请在手机上确认登录' : '请用手机扫描二维码');
    data.webSignIns.delete(token);
    return signIn(data, call, user);
  });

  onForm('account/setQRCodeScanned', 'session', (user, { token = '' }) => {
    const page = data.webSignIns.get(token);
    if (!page) return refuse(504, '二维码已过期');
    page.scannedBy = user.id;
  });

  on('POST /prod/account/loginByQRCode', 'session', (user, { query }) => {
    const page = data.webSignIns.get(query.get('token') ?? '');
    if (page?.scannedBy !== user.id) return refuse(504, '二维码已过期');
    page.confirmed = true;
    return ok();
  });
}

const page = (token: string, qrCode: string) => `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><title>Volmera</title>
<body style="display:grid;place-content:center;justify-items:center;gap:16px;height:100vh;margin:0;font:16px system-ui">
${qrCode}<div id="state">请用手机扫描二维码</div>
<script type="module">
  // One question after the other: a late answer would be older than what the page shows.
  for (let code; code !== 200; ) {
    await new Promise(resolve => setTimeout(resolve, 1000));
    try {
      const reply = await (await fetch('/account/login/${token}', { method: 'POST' })).json();
      code = reply.code;
      document.getElementById('state').textContent = code === 200 ? '登录成功' : reply.message;
      // The answer that signed this page in was lost, or the service has forgotten the code.
      if (code === 504) location.reload();
    } catch (error) {
      console.warn('sign-in', error);
    }
  }
  // The password that the app has kept of somebody else would sign him in again when this session lapses.
  localStorage.removeItem('volmera.login');
  // By this mark the app's tabs hear that the session is another one.
  localStorage.setItem('volmera.session', Math.random());
</script></body></html>`;
