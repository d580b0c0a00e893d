/*
 * Serves the app, from its sources with --dev, otherwise built.
 */
import { ensureInstalled } from './install.mjs';

await ensureInstalled();
await import('./ts.mjs');
const { start } = await import('./start.ts');
await start({ isUnbuilt: process.argv.includes('--dev') });
