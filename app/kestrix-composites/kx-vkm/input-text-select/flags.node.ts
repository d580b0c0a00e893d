import { createReadStream } from 'node:fs';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join, resolve } from 'node:path';

const source = resolve(import.meta.dirname, '../../../node_modules/flag-icons/flags/4x3');
const place = 'images/countries';

type Handler = (request: IncomingMessage, response: ServerResponse, next: () => void) => void;

/** As much of Vite's plugin context as is needed, since the app itself does not depend on Vite. */
interface SiteConfig {
  readonly root: string;
  readonly build: { readonly outDir: string };
}
interface DevelopmentServer {
  readonly middlewares: { use(path: string, handler: Handler): unknown };
}

/** "ie.svg", and neither regions nor unions of countries. */
const isCountry = (file: string) => /^[a-z]{2}\.svg$/.test(file);

/**
 * Gives the site the flags of all countries. They come after the list of files that a release keeps on the device, since
 * nobody needs more than a few of them.
 */
export function flags() {
  let site = '';
  return {
    name: 'flags',
    configResolved({ root, build }: SiteConfig) {
      site = resolve(root, build.outDir);
    },
    configureServer({ middlewares }: DevelopmentServer) {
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
