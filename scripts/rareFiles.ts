import { createReadStream } from 'node:fs';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, extname, join, resolve } from 'node:path';
import type { Plugin } from 'vite';
import { ocrFolder } from '../app/common/tesseractConfigPathProvider.ts';
import { townFolder } from '../app/kestrix-composites/kx-vkm/spatial-map/utils/townCells.ts';
import { findTowns } from './basemaps/towns.ts';
import { root } from './install.mjs';

/** Paths of the original files of a folder, by their names on the site. */
type Sources = ReadonlyMap<string, string>;

const appRequire = createRequire(join(root, 'app/package.json'));
const folderOf = (name: string, require = appRequire) => dirname(require.resolve(`${name}/package.json`));

/** Flags of countries, without those of regions and unions. */
async function flags(): Promise<Sources> {
  const folder = join(folderOf('flag-icons'), 'flags/4x3');
  const files = (await readdir(folder)).filter((file) => /^[a-z]{2}\.svg$/.test(file));
  return new Map(files.map((file) => [`flg-${file}`, join(folder, file)]));
}

/** Engine that recognizes text in pictures. Its worker loads only the core that is fastest on the device. */
function textRecognition(): Sources {
  const engine = folderOf('tesseract.js');
  const core = folderOf('tesseract.js-core', createRequire(join(engine, 'package.json')));
  const cores = ['lstm', 'simd-lstm', 'relaxedsimd-lstm'].map((kind) => `tesseract-core-${kind}.wasm.js`);
  return new Map([
    ['worker.min.js', join(engine, 'dist/worker.min.js')],
    ...cores.map((name): [string, string] => [name, join(core, name)]),
    // Compressed, which the worker also accepts.
    ...['gle', 'eng', 'deu'].map((language): [string, string] => [
      `${language}.traineddata`,
      join(folderOf(`@tesseract.js-data/${language}`), `4.0.0_best_int/${language}.traineddata.gz`),
    ]),
  ]);
}

const types: Readonly<Record<string, string>> = {
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
};

/**
 * Adds files to the site that are rarely needed. They are added after the service worker's list of files is written, so
 * that no phone loads them in advance.
 */
export function rareFiles(): Plugin {
  const findFolders = async () =>
    new Map([
      ['/images/countries', await flags()],
      [ocrFolder, textRecognition()],
      [townFolder, await findTowns()],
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
