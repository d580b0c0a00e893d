/*
 * Formats the given paths, loading format.ts only after the packages and ts.mjs.
 */
import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { format } = await import('./format.ts');
const count = format(process.argv.slice(2));
if (count > 0) process.stdout.write(`Fixed ${count} ${count === 1 ? 'file' : 'files'}\n`);
