export { type ApplicationDefinition, applicationDefinition } from './applicationDefinition.ts';
export { appSettings } from './appSettings.ts';
export { createDemoData, type DemoOptions } from './demo/demoData.ts';
export { demoUser } from './demo/demoUser.ts';
export type { DemoRecord } from './demo/ledger.ts';
export { Random } from './demo/random.ts';
export { savedSearches } from './savedSearches.ts';
export { searchEntities } from './searchEntities.ts';
