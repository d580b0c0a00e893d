import { createReadStream } from 'node:fs';
import { copyFile, mkdir } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createRequire } from 'node:module';
import { dirname, join, resolve } from 'node:path';
import { ocrFolder } from '../common/tesseractConfigPathProvider.ts';

const require = createRequire(import.meta.url);
const engine = require.resolve('tesseract.js/package.json');
const core = dirname(createRequire(engine).resolve('tesseract.js-core/package.json'));
const english = dirname(require.resolve('@tesseract.js-data/eng/package.json'));

/** Where the files of the site come from, by their names. The worker loads the one core that the device runs fastest. */
const files = new Map([
  ['worker.min.js', join(dirname(engine), 'dist/worker.min.js')],
  ...['lstm', 'simd-lstm', 'relaxedsimd-lstm'].map((kind): [string, string] => {
    const name = `tesseract-core-${kind}.wasm.js`;
    return [name, join(core, name)];
  }),
  // Packed, as the worker takes it too.
  ['eng.traineddata', join(english, '4.0.0_best_int/eng.traineddata.gz')],
]);

type Handler = (request: IncomingMessage, response: ServerResponse, next: () => void) => void;

/** As much of Vite's plugin context as is needed, since the app itself does not depend on Vite. */
interface SiteConfig {
  readonly root: string;
  readonly build: { readonly outDir: string };
}
interface DevelopmentServer {
  readonly middlewares: { use(path: string, handler: Handler): unknown };
}

export async function placeOcrFiles(site: string): Promise<void> {
  const folder = join(site, ocrFolder);
  await mkdir(folder, { recursive: true });
  await Promise.all([...files].map(([name, source]) => copyFile(source, join(folder, name))));
}

/**
 * Gives the site the engine that reads text from pictures. It comes after the list of files that a release keeps on the
 * device: few users need it, and it is larger than all the rest.
 */
export function ocrFiles() {
  let site = '';
  return {
    name: 'ocr-files',
    configResolved({ root, build }: SiteConfig) {
      site = resolve(root, build.outDir);
    },
    configureServer({ middlewares }: DevelopmentServer) {
      middlewares.use(ocrFolder, ({ url = '' }, response, next) => {
        const source = files.get(url.slice(1));
        if (!source) {
          next();
          return;
        }
        response.setHeader('content-type', source.endsWith('.js') ? 'text/javascript' : 'application/octet-stream');
        createReadStream(source).on('error', next).pipe(response);
      });
    },
    closeBundle: () => placeOcrFiles(site),
  };
}
