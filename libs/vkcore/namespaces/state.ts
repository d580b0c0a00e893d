export { store, store as default } from '../state/store.ts';
