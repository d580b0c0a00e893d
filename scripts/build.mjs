/*
 * Loads `build.ts` only after the installation and `ts.mjs` are done.
 */
import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { buildRelease } = await import('./build.ts');
await buildRelease();
