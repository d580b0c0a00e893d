import { registerActions } from './actions/register.ts';
import { registerData } from './data/register.ts';
import { loadRecordsModules } from './definition/hooks.ts';
import { registerOffline } from './offline/register.ts';
import type { Runtime } from './runtime/runtime.ts';
import { registerScripting } from './scripting/register.ts';
import { registerGraphQL } from './search/graphQL/register.ts';
import { registerSearchService } from './search/service/register.ts';

/**
 * Registers the part of the core that works with records: the database, and everything that reads and writes through
 * it.
 */
export function registerRecords(runtime: Runtime): void {
  registerOffline(runtime);
  registerData(runtime);
  registerSearchService(runtime);
  registerGraphQL(runtime);
  registerActions(runtime);
  registerScripting(runtime);
  runtime.provide(loadRecordsModules, loadRecordsModules.fallback);
}
