import { resolve } from 'node:path';
import { defineConfig } from 'vite';
import { iconFont } from './scripts/iconFont.ts';
import { release } from './scripts/release.ts';

const app = resolve(import.meta.dirname, 'app');

/** The release has the app alone. With `--mode workbench` the pages below /dev join it. */
export default defineConfig(({ mode }) => ({
  root: app,
  cacheDir: '../.cache/vite',
  plugins: [iconFont(), release()],
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    target: 'es2023',
    rolldownOptions: {
      input: [resolve(app, 'index.html'), ...(mode === 'workbench' ? [resolve(app, 'dev/index.html')] : [])],
    },
  },
  worker: { format: 'es' },
  optimizeDeps: {
    exclude: ['@evolu/sqlite-wasm', 'quickjs-emscripten-core', '@jitl/quickjs-wasmfile-release-asyncify'],
  },
}));
