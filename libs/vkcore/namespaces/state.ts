export type { FetchStage } from '../state/change.ts';
export { type Findings, getVerdict, isAnswered, isSettled, type SliceEntry, type Verdict } from '../state/fetching.ts';
export { follow } from '../state/follow.ts';
export type { State } from '../state/rootReducer.ts';
export type { FieldUpdate } from '../state/slices/scripts.ts';
export { store, store as default } from '../state/store.ts';
