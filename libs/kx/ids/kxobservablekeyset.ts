export { ObservableExpandedKeySet, ObservableKeySet } from '../providers/keys/observableKeySet.ts';
