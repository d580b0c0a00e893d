export { AgentUtils } from '../kernel/agent.ts';
export * as Assert from '../kernel/assert.ts';
export * as CollectionUtils from '../kernel/collectionUtils.ts';
export * as Object from '../kernel/equality.ts';
export * as KeyUtils from '../kernel/keyUtils.ts';
export { _registerLegacyNamespaceProp, kx as default } from '../kernel/namespace.ts';
export * as StringUtils from '../kernel/stringUtils.ts';
