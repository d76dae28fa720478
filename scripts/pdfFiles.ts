// What PDF pages need besides their own file (Chinese character maps, standard fonts, picture decoders), served
// under /pdf/ in development and copied there by the build.
import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const source = 'node_modules/pdfjs-dist';
const folders = ['cmaps', 'standard_fonts', 'wasm'];

export function pdfFiles(): Plugin {
  return {
    name: 'pdf-files',
    configureServer({ middlewares }) {
      middlewares.use('/pdf', (request, response, next) => {
        const [, folder = '', file = ''] = (request.url ?? '').split('/');
        if (!folders.includes(folder) || !readdirSync(`${source}/${folder}`).includes(file)) return next();
        if (file.endsWith('.wasm')) response.setHeader('Content-Type', 'application/wasm');
        response.end(readFileSync(`${source}/${folder}/${file}`));
      });
    },
    generateBundle() {
      for (const folder of folders)
        for (const file of readdirSync(`${source}/${folder}`))
          this.emitFile({
            type: 'asset',
            fileName: `pdf/${folder}/${file}`,
            source: readFileSync(`${source}/${folder}/${file}`),
          });
    },
  };
}
