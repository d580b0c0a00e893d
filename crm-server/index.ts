export { contentPolicy, siteHeaders } from './contentPolicy.ts';
export type { Fault } from './faults.ts';
export type { GatewayOptions, Place } from './gateway.ts';
export type { ResourceSeed } from './records.ts';
export type { LoggedRequest } from './requestLog.ts';
export { sampleHost } from './sampleHost.ts';
export { createSeed, sampleSeed } from './sampleSeed.ts';
export { type CrmServer, type ServerOptions, type SiteHandler, startServer } from './server.ts';
export type { AppContent, Seed, User } from './state.ts';
