import type { Platform } from 'platform';
import { registerRecords } from './registerRecords.ts';
import type { Runtime } from './runtime/runtime.ts';
import { startCoreForSignIn } from './startForSignIn.ts';

/** Starts the whole core on a platform, and ends the previous runtime. */
export function startCore(platform: Platform): Runtime {
  const runtime = startCoreForSignIn(platform);
  registerRecords(runtime);
  return runtime;
}
