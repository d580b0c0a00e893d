import type { Platform } from 'platform';
import { registerConnection } from './connection/register.ts';
import { registerData } from './data/register.ts';
import { registerDefinition } from './definition/register.ts';
import { registerDemo } from './demo/register.ts';
import { registerInsights } from './insights/register.ts';
import { registerOffline } from './offline/register.ts';
import { registerPriming } from './priming/register.ts';
import { Runtime } from './runtime/runtime.ts';
import { registerScripting } from './scripting/register.ts';
import { registerGraphQL } from './search/graphQL/register.ts';
import { registerSearchService } from './search/service/register.ts';
import { registerState } from './state/register.ts';
import { registerUsage } from './usage/register.ts';

/** What each folder does to a new runtime: filling the hooks of lower folders. */
const registrations: readonly ((runtime: Runtime) => void)[] = [
  registerUsage,
  registerConnection,
  registerState,
  registerDefinition,
  registerOffline,
  registerData,
  registerSearchService,
  registerGraphQL,
  registerInsights,
  registerPriming,
  registerScripting,
  registerDemo,
];

/** Begins a run of the core on a platform and ends the one before. */
export function startCore(platform: Platform): Runtime {
  const runtime = new Runtime(platform).start();
  for (const register of registrations) register(runtime);
  return runtime;
}
