import { resolve } from 'node:path';
import { build } from 'vite';
import { root } from './install.mjs';

/** Else a busy machine is told at each start which plugins took long. */
const quiet = { checks: { bundlerTimings: false } };

/** Builds the app with its workbench into a folder. */
export async function buildSite(folder: string): Promise<void> {
  await build({
    configFile: resolve(root, 'vite.config.ts'),
    mode: 'workbench',
    logLevel: 'warn',
    build: { outDir: folder, reportCompressedSize: false, rolldownOptions: quiet },
    worker: { rolldownOptions: quiet },
  });
}

/** Builds the release into `dist/`. */
export async function buildRelease(): Promise<void> {
  await build({ configFile: resolve(root, 'vite.config.ts'), logLevel: 'warn' });
  process.stdout.write(`The release is in ${resolve(root, 'dist')}. docs/production.md says how to serve it.\n`);
}
