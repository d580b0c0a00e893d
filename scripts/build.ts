import { resolve } from 'node:path';
import { build } from 'vite';
import { root } from './install.mjs';

/** Builds the app with its workbench into a folder. */
export async function buildSite(folder: string): Promise<void> {
  await build({
    configFile: resolve(root, 'vite.config.ts'),
    mode: 'workbench',
    logLevel: 'warn',
    build: { outDir: folder, reportCompressedSize: false },
  });
}
