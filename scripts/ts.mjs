// Lets Node load this repository's TypeScript: `node --import ./scripts/ts.mjs file.ts`.
import { readFile } from 'node:fs/promises';
import { register } from 'node:module';
import { fileURLToPath } from 'node:url';
import { isMainThread } from 'node:worker_threads';

let transform;

export async function load(url, context, nextLoad) {
  if (!/\.tsx?$/.test(url)) return nextLoad(url, context);
  const path = fileURLToPath(url);
  // Vite is imported only when the first TypeScript file is loaded; later files reuse the
  // function.
  transform ??= (await import('vite')).transformWithOxc;
  const { code, map } = await transform(await readFile(path, 'utf8'), path, { sourcemap: true, target: 'es2023' });
  const mapUrl = `data:application/json;base64,${Buffer.from(JSON.stringify(map)).toString('base64')}`;
  return { format: 'module', source: `${code}\n//# sourceMappingURL=${mapUrl}`, shortCircuit: true };
}

// `register` loads this same module again in the thread that runs the hooks. There `isMainThread`
// is false, so the module doesn't register itself once more.
if (isMainThread) {
  process.setSourceMapsEnabled(true);
  register(import.meta.url);
}
