export type * from '../providers/contract.ts';
export * from '../providers/events.ts';
export type * from '../providers/filter/definition.ts';
