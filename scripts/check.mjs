import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { check } = await import('./check.ts');
process.exitCode = (await check(process.argv.slice(2))) ? 0 : 1;
