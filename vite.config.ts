import { defineConfig } from 'vite';

export default defineConfig({
  root: 'app',
  cacheDir: '../.cache/vite',
  build: { outDir: '../dist', emptyOutDir: true, target: 'es2023' },
  worker: { format: 'es' },
  optimizeDeps: { exclude: ['@evolu/sqlite-wasm'] },
});
