import { relative, resolve } from 'node:path';
import { defineConfig, loadEnv, normalizePath } from 'vite';
import { baseMaps } from './scripts/baseMaps.ts';
import { iconFont } from './scripts/iconFont.ts';
import { licences } from './scripts/licences.ts';
import { rareFiles } from './scripts/rareFiles.ts';
import { release } from './scripts/release.ts';

const app = resolve(import.meta.dirname, 'app');

const pathOf = (id: string) => normalizePath(relative(import.meta.dirname, id));

/** The most used pages in the order in which users reach them, with the main modules of each. */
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
 * Puts the code of each page into one file. By default, the bundler splits it wherever pages share modules, which gave
 * the home page 250 files. A chunk contains the listed modules and everything that they import, except modules of
 * earlier chunks. If a page starts to load the chunk of a later page, add the module that it needs from there to its
 * list.
 */
const chunks = [
  {
    name: 'start',
    // Leaves out the pages' own scripts, because the workbench also loads this file.
    tags: ['$initial' as const],
    test: (id: string) =>
      /^(app\/(?!dev\/)\w+\/|platform\/|libs\/kx\/|libs\/vkcore\/startForSignIn).*\.ts$/.test(pathOf(id)),
  },
  ...Object.entries(pages).map(([name, modules]) => ({ name, test: (id: string) => modules.includes(pathOf(id)) })),
];

/** Replaces the sample license agreement in `app/auth/licence/` with the company's. */
function licence(mode: string): Record<string, string> {
  const { VITE_LICENCE: file } = loadEnv(mode, app);
  return file ? { './eula.html?raw': `${resolve(import.meta.dirname, file)}?raw` } : {};
}

/** The release contains only the app. `--mode workbench` adds the pages in /dev. */
export default defineConfig(({ mode }) => ({
  root: app,
  cacheDir: '../.cache/vite',
  plugins: [iconFont(), licences(), release(), rareFiles(), baseMaps()],
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2023',
    // In kilobytes. The map renderer is this large, but only loads with the first map.
    chunkSizeWarningLimit: 1100,
    rolldownOptions: {
      output: { codeSplitting: { groups: chunks } },
      input: [resolve(app, 'index.html'), ...(mode === 'workbench' ? [resolve(app, 'dev/index.html')] : [])],
    },
  },
  resolve: {
    alias: {
      // The document database imports this module of Node.
      events: resolve(import.meta.dirname, 'libs/persist/node_modules/events/events.js'),
      ...licence(mode),
    },
  },
  worker: { format: 'es' },
  optimizeDeps: {
    exclude: ['@evolu/sqlite-wasm', 'quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-asyncify'],
  },
}));
