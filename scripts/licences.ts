import { existsSync, readdirSync, readFileSync, realpathSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Plugin } from 'vite';
import { root } from './install.mjs';

interface Manifest {
  readonly name: string;
  readonly version: string;
  readonly private?: boolean;
  readonly license?: string;
  readonly dependencies?: Readonly<Record<string, string>>;
}

const fileName = 'licences.txt';

/** Packages that aren't dependencies of the app, although the build output contains parts of them. */
const usedByBuild = ['bootstrap-icons', '@oxc-project/runtime'];

/** Returns the folder of a package, as found by modules in the folder `from`. */
function findPackage(name: string, from: string): string {
  for (let folder = from; folder !== dirname(folder); folder = dirname(folder)) {
    const found = join(folder, 'node_modules', name);
    if (existsSync(found)) return realpathSync(found);
  }
  throw new Error(`${name} is not installed for ${from}.`);
}

/** Data that isn't from one of the packages. */
const towns = `The names and places of the towns on the map are from GeoNames (https://www.geonames.org), licensed under
CC BY 4.0 (https://creativecommons.org/licenses/by/4.0/). Some names were replaced by English ones.
`;

const readManifest = (folder: string): Manifest => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/** Returns the folders of all packages in the app, including its own. */
function findPackages(): ReadonlySet<string> {
  const folders = new Set([join(root, 'app'), ...usedByBuild.map((name) => findPackage(name, root))]);
  for (const folder of folders) {
    const names = Object.keys(readManifest(folder).dependencies ?? {});
    // Packages with types add nothing to the app.
    for (const name of names.filter((name) => !name.startsWith('@types/'))) folders.add(findPackage(name, folder));
  }
  return folders;
}

/** Returns the license texts and notices that have to be distributed with a package. */
function readTerms(folder: string, { license }: Manifest): string {
  const files = readdirSync(folder).filter((name) => /^(licen[cs]e|copying|notice)/i.test(name));
  const texts = files.sort().map((name) => readFileSync(join(folder, name), 'utf8').replaceAll('\r\n', '\n').trim());
  return texts.length > 0 ? texts.join('\n\n') : `Licence: ${license}`;
}

/** Lists all third-party software in the app, with its licenses. Packages with the same license text share it. */
export function writeLicences(): string {
  const names = new Map<string, string[]>();
  for (const folder of findPackages()) {
    const manifest = readManifest(folder);
    if (manifest.private) continue;
    const terms = readTerms(folder, manifest);
    names.set(terms, [...(names.get(terms) ?? []), `${manifest.name} ${manifest.version}`]);
  }
  const parts = Array.from(names, ([terms, packages]) => `${packages.sort().join('\n')}\n\n${terms}\n`);
  return [...parts.sort(), towns].join(`\n${'-'.repeat(40)}\n\n`);
}

/** Adds a file with the licenses of third-party software to the site. */
export function licences(): Plugin {
  return {
    name: 'licences',
    generateBundle() {
      this.emitFile({ type: 'asset', fileName, source: writeLicences() });
    },
    configureServer({ middlewares }) {
      middlewares.use(`/${fileName}`, (_request, response) => {
        response.setHeader('content-type', 'text/plain; charset=utf-8');
        response.end(writeLicences());
      });
    },
  };
}
