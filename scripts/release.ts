import { createHash } from 'node:crypto';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { minify, type Plugin, type Rolldown, transformWithOxc } from 'vite';
import { root } from './install.mjs';

const workerName = 'serviceWorker.js';
const workerSource = join(root, 'app/release/serviceWorker.ts');

/** Replaces a service worker that the browser has stored from a build at the same address, then removes itself. */
const cleanupWorker = `addEventListener('install', () => skipWaiting());
addEventListener('activate', (event) => event.waitUntil(registration.unregister()));`;

const digest = (content: string | Uint8Array) => createHash('sha256').update(content).digest('base64');

/** Returns the scripts and style sheets that the start page never loads. They belong to the workbench. */
function findUnreached(bundle: Rolldown.OutputBundle): ReadonlySet<string> {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const filesOf = (chunk: Rolldown.OutputChunk) => [chunk.fileName, ...(chunk.viteMetadata?.importedCss ?? [])];
  const reached = new Set(chunks.filter(({ facadeModuleId }) => facadeModuleId === join(root, 'app/index.html')));
  for (const { imports, dynamicImports } of reached) {
    for (const name of [...imports, ...dynamicImports]) {
      const file = bundle[name];
      if (file?.type === 'chunk') reached.add(file);
    }
  }
  const needed = new Set([...reached].flatMap(filesOf));
  return new Set(chunks.flatMap(filesOf).filter((name) => !needed.has(name)));
}

/** Writes the service worker that stores the files of a built site. */
async function writeServiceWorker(site: string, excludedFiles: ReadonlySet<string>): Promise<void> {
  const names = (await readdir(site, { recursive: true, withFileTypes: true }))
    .filter((entry) => entry.isFile())
    .map((entry) => relative(site, join(entry.parentPath, entry.name)).replaceAll(sep, '/'))
    .filter((name) => name !== workerName && !name.startsWith('dev/') && !excludedFiles.has(name))
    .sort();
  const files: Record<string, string> = {};
  for (const name of names) {
    files[name === 'index.html' ? '/' : `/${name}`] = `sha256-${digest(await readFile(join(site, name)))}`;
  }
  const release = { version: digest(JSON.stringify(files)), files };
  const { code } = await transformWithOxc(await readFile(workerSource, 'utf8'), workerSource);
  await writeFile(join(site, workerName), `const worker = self;\nconst release = ${JSON.stringify(release)};\n${code}`);
}

/** Minifies a script of `app/public`, which isn't part of the bundle. */
async function minifyScript(file: string): Promise<void> {
  const { code } = await minify(file, await readFile(file, 'utf8'), { module: false });
  await writeFile(file, code);
}

/** Last rule of each style sheet. `app/public/repair.js` recognizes truncated ones by its absence. */
const endOfStyles = '#end-of-styles{top:0}';

/**
 * Hash of that rule, as a part of the names of style sheets, since the bundler's own hash doesn't include it.
 * Otherwise, cached copies with an older rule would seem truncated.
 */
const ruleHash = createHash('sha256').update(endOfStyles).digest('hex').slice(0, 4);

/** Adds a service worker to each build. There is none when the sources are served. */
export function release(): Plugin {
  return {
    name: 'release',
    config: () => ({
      build: {
        rolldownOptions: {
          output: {
            assetFileNames: ({ names }) =>
              `assets/[name]${names.some((name) => name.endsWith('.css')) ? `-${ruleHash}` : ''}-[hash][extname]`,
          },
        },
      },
    }),
    generateBundle(_options, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'asset' && file.fileName.endsWith('.css')) file.source += endOfStyles;
      }
    },
    async writeBundle({ dir }, bundle) {
      if (!dir) return;
      await minifyScript(join(dir, 'repair.js'));
      await writeServiceWorker(dir, findUnreached(bundle));
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${workerName}`, (_request, response) => {
        response.writeHead(200, { 'content-type': 'text/javascript' }).end(cleanupWorker);
      });
    },
  };
}
