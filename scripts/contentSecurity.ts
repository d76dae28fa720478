// Says in the built page what it may load and talk to: a script that slips into it can't run or send drawings elsewhere.
import { loadEnv, type Plugin } from 'vite';

export function contentSecurity(mode: string): Plugin {
  const {
    VITE_API_HOST = '',
    VITE_WEB_HOST,
    VITE_CLIENT_HOST,
    VITE_STORE_HOST,
  } = loadEnv(mode, process.cwd(), 'VITE_');
  // On iOS the page's own address has a scheme of its own.
  const page = mode === 'phone' ? ["'self'", 'capacitor:'] : ["'self'"];
  const service = [VITE_API_HOST, VITE_WEB_HOST, VITE_CLIENT_HOST];
  const socket = VITE_API_HOST.replace(/^http/, 'ws');
  const policy = {
    'default-src': page,
    'script-src': [...page, "'wasm-unsafe-eval'"],
    'style-src': [...page, "'unsafe-inline'"],
    // The service may keep thumbnails elsewhere.
    'img-src': [...page, 'data:', 'blob:', 'https:', ...service],
    'connect-src': [...page, 'data:', 'blob:', ...service, socket, VITE_STORE_HOST],
    'worker-src': [...page, 'blob:'],
    'frame-src': [...page, ...service],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
  };
  const content = Object.entries(policy)
    .map(([kind, sources]) => [kind, ...sources].filter(Boolean).join(' '))
    .join('; ');
  return {
    name: 'content-security',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: (_, { path }) =>
        path === '/index.html'
          ? [
              {
                tag: 'meta',
                attrs: { 'http-equiv': 'Content-Security-Policy', content },
                injectTo: 'head-prepend',
              },
            ]
          : [],
    },
  };
}
