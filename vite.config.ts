import { relative, resolve } from 'node:path';
import { defineConfig, normalizePath } from 'vite';
import { baseMaps } from './scripts/baseMaps.ts';
import { iconFont } from './scripts/iconFont.ts';
import { licences } from './scripts/licences.ts';
import { rareFiles } from './scripts/rareFiles.ts';
import { release } from './scripts/release.ts';

const app = resolve(import.meta.dirname, 'app');

/**
 * What the start page needs comes in one file. Left alone, it is cut wherever a later screen shares a piece of it, into
 * some eighty. The modules that match bring along what they use; the pages' own scripts must stay out, since the workbench
 * loads this file too.
 */
const startChunk = {
  name: 'start',
  tags: ['$initial' as const],
  test: (id: string) =>
    /^(app\/(?!dev\/)\w+\/|platform\/|libs\/kx\/|libs\/vkcore\/startForSignIn).*\.ts$/.test(
      normalizePath(relative(import.meta.dirname, id)),
    ),
};

/** The release has the app alone. With `--mode workbench` the pages below /dev join it. */
export default defineConfig(({ mode }) => ({
  root: app,
  cacheDir: '../.cache/vite',
  plugins: [iconFont(), licences(), release(), rareFiles(), baseMaps()],
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2023',
    // In kilobytes. The map's renderer is that large, and loads with the first map.
    chunkSizeWarningLimit: 1100,
    rolldownOptions: {
      output: { codeSplitting: { groups: [startChunk] } },
      input: [resolve(app, 'index.html'), ...(mode === 'workbench' ? [resolve(app, 'dev/index.html')] : [])],
    },
  },
  // The document database expects it from Node.
  resolve: { alias: { events: resolve(import.meta.dirname, 'libs/persist/node_modules/events/events.js') } },
  worker: { format: 'es' },
  optimizeDeps: {
    exclude: ['@evolu/sqlite-wasm', 'quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-asyncify'],
  },
}));
