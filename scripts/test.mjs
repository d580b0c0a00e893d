/*
 * Registers the TypeScript loader before importing test.ts, which Node loads through it.
 */
import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { test } = await import('./test.ts');
await test(process.argv.slice(2));
