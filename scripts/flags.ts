import { createReadStream } from 'node:fs';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

const source = resolve(import.meta.dirname, '../app/node_modules/flag-icons/flags/4x3');
const place = 'images/countries';

/** "ie.svg", and neither regions nor unions of countries. */
const isCountry = (file: string) => /^[a-z]{2}\.svg$/.test(file);

/**
 * Gives the site the flags of all countries. They come after the list of files that a release keeps on the device, since
 * nobody needs more than a few of them.
 */
export function flags(): Plugin {
  let site = '';
  return {
    name: 'flags',
    configResolved({ root, build }) {
      site = resolve(root, build.outDir);
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${place}`, ({ url = '' }, response, next) => {
        const file = url.replace(/^\/flg-/, '');
        if (!isCountry(file)) {
          next();
          return;
        }
        response.setHeader('content-type', 'image/svg+xml');
        createReadStream(join(source, file)).on('error', next).pipe(response);
      });
    },
    async closeBundle() {
      const folder = join(site, place);
      await mkdir(folder, { recursive: true });
      const files = (await readdir(source)).filter(isCountry);
      await Promise.all(files.map((file) => copyFile(join(source, file), join(folder, `flg-${file}`))));
    },
  };
}
