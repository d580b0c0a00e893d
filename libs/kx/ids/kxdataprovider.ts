import '../providers/namespace.ts';

export type * from '../providers/contract.ts';
export { DataCache } from '../providers/enhanced/dataCache.ts';
export * from '../providers/events.ts';
export type * from '../providers/filter/definition.ts';
export { FilterFactory } from '../providers/filter/filterFactory.ts';
export { AttributeFilterOperator } from '../providers/filter/operators.ts';
export { FetchByKeysMixin, FetchByOffsetMixin } from '../providers/lookupMixins.ts';
export { MoveJoiner } from '../providers/moveJoiner.ts';
export { SortUtils } from '../providers/sort.ts';
