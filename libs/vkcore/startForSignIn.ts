import type { Platform } from 'platform';
import { registerConnection } from './connection/register.ts';
import { loadRecordsModules, localRecords } from './definition/hooks.ts';
import { registerDefinition } from './definition/register.ts';
import { registerDemo } from './demo/register.ts';
import { registerPriming } from './priming/register.ts';
import { createLazyHooks } from './runtime/createLazyHooks.ts';
import { Runtime } from './runtime/runtime.ts';
import { registerState } from './state/register.ts';
import { registerUsage } from './usage/register.ts';

/**
 * Starts the part of the core that a sign-in needs, and ends the previous runtime. The part that works with records is
 * loaded by the bootstrap, or earlier if the device's records have to be deleted.
 */
export function startCoreForSignIn(platform: Platform): Runtime {
  const runtime = new Runtime(platform).start();
  registerUsage(runtime);
  registerConnection(runtime);
  registerState(runtime);
  registerDefinition(runtime);
  registerPriming(runtime);
  registerDemo(runtime);

  const load = async () => {
    const { registerRecords } = await import('./registerRecords.ts');
    runtime.ended.throwIfAborted();
    registerRecords(runtime);
    return runtime.read(localRecords);
  };
  const createHook = createLazyHooks(runtime, load);
  runtime.provide(loadRecordsModules, load);
  runtime.provide(localRecords, {
    // The other functions are only called within a session.
    ...localRecords.fallback,
    claim: createHook(({ claim }) => claim),
    flush: createHook(({ flush }) => flush),
    flushTexts: createHook(({ flushTexts }) => flushTexts),
    clearTypes: createHook(({ clearTypes }) => clearTypes),
    sendPendingWrites: createHook(({ sendPendingWrites }) => sendPendingWrites),
  });
  return runtime;
}
