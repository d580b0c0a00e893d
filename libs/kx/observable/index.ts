export { computed, isWritable } from './computed.ts';
export { batch, failures, untracked, Watcher } from './graph.ts';
export { Observable, observable } from './observable.ts';
export { type ArrayChange, ObservableArray, observableArray } from './observableArray.ts';
export { isObservable, ReadonlyObservable, unwrap, type WritableObservable, watch } from './readable.ts';
