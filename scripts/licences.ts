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

/** No dependencies of the app, yet parts of them are in what the build makes. */
const usedByBuild = ['bootstrap-icons', '@oxc-project/runtime'];

/** The folder of a package, as the modules in another folder find it. */
function findPackage(name: string, from: string): string {
  for (let folder = from; folder !== dirname(folder); folder = dirname(folder)) {
    const found = join(folder, 'node_modules', name);
    if (existsSync(found)) return realpathSync(found);
  }
  throw new Error(`${name} is not installed for ${from}.`);
}

const readManifest = (folder: string): Manifest => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/** The folders of all packages that the app is made of, its own ones included. */
function findPackages(): ReadonlySet<string> {
  const folders = new Set([join(root, 'app'), ...usedByBuild.map((name) => findPackage(name, root))]);
  for (const folder of folders) {
    const names = Object.keys(readManifest(folder).dependencies ?? {});
    // Types leave nothing in the app.
    for (const name of names.filter((name) => !name.startsWith('@types/'))) folders.add(findPackage(name, folder));
  }
  return folders;
}

/** What the makers of a package want to be passed on with it. */
function readTerms(folder: string, { license }: Manifest): string {
  const files = readdirSync(folder).filter((name) => /^(licen[cs]e|copying|notice)/i.test(name));
  const texts = files.sort().map((name) => readFileSync(join(folder, name), 'utf8').replaceAll('\r\n', '\n').trim());
  return texts.length > 0 ? texts.join('\n\n') : `Licence: ${license}`;
}

/** Names all software of others in the app, with its licences. Packages with the same text share it. */
export function writeLicences(): string {
  const names = new Map<string, string[]>();
  for (const folder of findPackages()) {
    const manifest = readManifest(folder);
    if (manifest.private) continue;
    const terms = readTerms(folder, manifest);
    names.set(terms, [...(names.get(terms) ?? []), `${manifest.name} ${manifest.version}`]);
  }
  const parts = Array.from(names, ([terms, packages]) => `${packages.sort().join('\n')}\n\n${terms}\n`);
  return parts.sort().join(`\n${'-'.repeat(40)}\n\n`);
}

/** Gives the site the licences of the software that it is made of. */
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
