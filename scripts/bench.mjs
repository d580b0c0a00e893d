import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { bench } = await import('./bench.ts');
// The measured code may have left a worker or a connection open.
process.exit((await bench(process.argv.slice(2))) ? 0 : 1);
