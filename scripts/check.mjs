/*
 * Checks the paths given as arguments, and exits with 1 on findings.
 */
import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { check } = await import('./check.ts');
if (await check(process.argv.slice(2))) process.stdout.write('No faults found.\n');
else process.exitCode = 1;
