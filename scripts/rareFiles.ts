import { createReadStream } from 'node:fs';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, extname, join, resolve } from 'node:path';
import type { Plugin } from 'vite';
import { ocrFolder } from '../app/common/tesseractConfigPathProvider.ts';
import { root } from './install.mjs';

/** Where the files of a folder come from, by their names on the site. */
type Sources = ReadonlyMap<string, string>;

const appRequire = createRequire(join(root, 'app/package.json'));
const folderOf = (name: string, require = appRequire) => dirname(require.resolve(`${name}/package.json`));

/** Flags of countries, but neither of regions nor of unions. */
async function flags(): Promise<Sources> {
  const folder = join(folderOf('flag-icons'), 'flags/4x3');
  const files = (await readdir(folder)).filter((file) => /^[a-z]{2}\.svg$/.test(file));
  return new Map(files.map((file) => [`flg-${file}`, join(folder, file)]));
}

/** The engine that reads text from pictures. Its worker loads the one core that the device runs fastest. */
function textRecognition(): Sources {
  const engine = folderOf('tesseract.js');
  const core = folderOf('tesseract.js-core', createRequire(join(engine, 'package.json')));
  const cores = ['lstm', 'simd-lstm', 'relaxedsimd-lstm'].map((kind) => `tesseract-core-${kind}.wasm.js`);
  return new Map([
    ['worker.min.js', join(engine, 'dist/worker.min.js')],
    ...cores.map((name): [string, string] => [name, join(core, name)]),
    // Packed, as the worker takes it too.
    ['eng.traineddata', join(folderOf('@tesseract.js-data/eng'), '4.0.0_best_int/eng.traineddata.gz')],
  ]);
}

const types: Readonly<Record<string, string>> = { '.js': 'text/javascript', '.svg': 'image/svg+xml' };

/**
 * Gives the site files that few users need, or few of them. They come after the list of what a release keeps on the
 * device, so that no phone loads them in advance.
 */
export function rareFiles(): Plugin {
  const findFolders = async () =>
    new Map([
      ['/images/countries', await flags()],
      [ocrFolder, textRecognition()],
    ]);
  let site = '';
  return {
    name: 'rare-files',
    configResolved(config) {
      site = resolve(config.root, config.build.outDir);
    },
    async configureServer({ middlewares }) {
      for (const [folder, sources] of await findFolders()) {
        middlewares.use(folder, ({ url = '' }, response, next) => {
          const source = sources.get(url.slice(1));
          if (!source) {
            next();
            return;
          }
          response.setHeader('content-type', types[extname(source)] ?? 'application/octet-stream');
          createReadStream(source).on('error', next).pipe(response);
        });
      }
    },
    async closeBundle() {
      for (const [folder, sources] of await findFolders()) {
        const target = join(site, folder);
        await mkdir(target, { recursive: true });
        await Promise.all([...sources].map(([name, source]) => copyFile(source, join(target, name))));
      }
    },
  };
}
