export { contentPolicy, siteHeaders } from './contentPolicy.ts';
export type { Fault } from './faults.ts';
export type { GatewayOptions, Place } from './gateway.ts';
export type { LoggedRequest } from './requestLog.ts';
export { sampleHost } from './sampleHost.ts';
export { sampleSeed } from './sampleSeed.ts';
export { type CrmServer, type ServerOptions, type SiteHandler, startServer } from './server.ts';
export type { ResourceSeed, Seed, User } from './state.ts';
