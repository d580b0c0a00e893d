import { relative, resolve } from 'node:path';
import { defineConfig, loadEnv, normalizePath } from 'vite';
import { baseMaps } from './scripts/baseMaps.ts';
import { iconFont } from './scripts/iconFont.ts';
import { licences } from './scripts/licences.ts';
import { rareFiles } from './scripts/rareFiles.ts';
import { release } from './scripts/release.ts';

const app = resolve(import.meta.dirname, 'app');

const pathOf = (id: string) => normalizePath(relative(import.meta.dirname, id));

/** The pages that users open most, in the order in which they come to them, with the modules that load for each. */
const pages = {
  login: ['app/screens/login/viewModel.ts'],
  messages: ['app/start/pageParts.ts'],
  home: [
    'app/screens/home/viewModel.ts',
    'app/kestrix-composites/signedInParts.ts',
    'libs/vkcore/registerRecords.ts',
    'libs/vkcore/security/startSession.ts',
  ],
  records: ['app/screens/list/viewModel.ts', 'app/screens/summary/viewModel.ts'],
  forms: ['app/screens/edit/viewModel.ts'],
};

/**
 * What a page needs comes in one file. Left alone, it is cut wherever another page shares a piece of it: home came in 250.
 * The modules named bring along all that they import, except what an earlier chunk has. A page that suddenly loads a later
 * one's chunk wants another module named here.
 */
const chunks = [
  {
    name: 'start',
    // The pages' own scripts must stay out, since the workbench loads this file too.
    tags: ['$initial' as const],
    test: (id: string) =>
      /^(app\/(?!dev\/)\w+\/|platform\/|libs\/kx\/|libs\/vkcore\/startForSignIn).*\.ts$/.test(pathOf(id)),
  },
  ...Object.entries(pages).map(([name, modules]) => ({ name, test: (id: string) => modules.includes(pathOf(id)) })),
];

/** The company's licence agreement in place of the sample's, which `app/auth/licence/` has. */
function licence(mode: string): Record<string, string> {
  const { VITE_LICENCE: file } = loadEnv(mode, app);
  return file ? { './eula.html?raw': `${resolve(import.meta.dirname, file)}?raw` } : {};
}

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
      output: { codeSplitting: { groups: chunks } },
      input: [resolve(app, 'index.html'), ...(mode === 'workbench' ? [resolve(app, 'dev/index.html')] : [])],
    },
  },
  resolve: {
    alias: {
      // The document database expects it from Node.
      events: resolve(import.meta.dirname, 'libs/persist/node_modules/events/events.js'),
      ...licence(mode),
    },
  },
  worker: { format: 'es' },
  optimizeDeps: {
    exclude: ['@evolu/sqlite-wasm', 'quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-asyncify'],
  },
}));
