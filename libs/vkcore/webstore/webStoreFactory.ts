/*
 * Looks up both web stores in the current runtime on each call, keeping no reference.
 */
import { Runtime } from '../runtime/runtime.ts';
import { LocalWebStore, SessionWebStore } from './webStore.ts';

export const WebStoreFactory = {
  getLocalStore: (): LocalWebStore => Runtime.current.get(LocalWebStore),
  getSessionStore: (): SessionWebStore => Runtime.current.get(SessionWebStore),
};
