import { resolve } from 'node:path';
import { build } from 'vite';
import { root } from './install.mjs';

/**
 * Suppresses two warnings that would be printed at every start: about slow plugins on a busy machine, and about modules
 * that are imported both statically and dynamically, which is intended.
 */
const quiet = { checks: { bundlerTimings: false, ineffectiveDynamicImport: false } };

function buildInto(outDir: string, mode: string): Promise<unknown> {
  return build({
    configFile: resolve(root, 'vite.config.ts'),
    mode,
    logLevel: 'warn',
    build: { outDir, reportCompressedSize: false, rolldownOptions: quiet },
    worker: { rolldownOptions: quiet },
  });
}

/** Builds the app and its workbench into a folder. */
export async function buildSite(folder: string): Promise<void> {
  await buildInto(folder, 'workbench');
}

/** Builds the release into `dist/`. */
export async function buildRelease(): Promise<void> {
  const folder = resolve(root, 'dist');
  await buildInto(folder, 'production');
  process.stdout.write(`The release is in ${folder}. See docs/production.md for how to serve it.\n`);
}
