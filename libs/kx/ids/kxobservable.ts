export {
  type ArrayChange,
  batch,
  computed,
  isObservable,
  isWritable,
  Observable,
  ObservableArray,
  observable,
  observableArray,
  ReadonlyObservable,
  untracked,
  unwrap,
  type WritableObservable,
  watch,
} from '../observable/index.ts';
export { BehaviorSubject, type SubjectObserver, SubjectSubscription } from '../providers/behaviorSubject.ts';
