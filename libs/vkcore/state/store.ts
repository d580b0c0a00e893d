import { applyMiddleware, legacy_createStore as createStore } from 'redux';
import { Runtime } from '../runtime/runtime.ts';
import type { PlainAction } from './actionTypes.ts';
import { middleware } from './middleware.ts';
import { rootReducer, type State } from './rootReducer.ts';

/**
 * A function to dispatch instead of a plain action. It can dispatch other actions, and `dispatch` returns its result.
 */
export type FunctionAction<Result> = (dispatch: Dispatch, getState: () => State) => Result;

export interface Dispatch {
  <Result>(action: FunctionAction<Result>): Result;
  (action: PlainAction): void;
}

export interface Store {
  readonly dispatch: Dispatch;
  getState(): State;
  /**
   * Calls the listener after every plain action. Stops when the returned function is called, or when the runtime ends.
   */
  subscribe(listener: () => void): () => void;
}

class StateStore {
  readonly store: Store;

  constructor(runtime: Runtime) {
    this.store = createStore(rootReducer, {}, applyMiddleware<Dispatch>(...middleware(runtime)));
  }
}

const currentStore = () => Runtime.current.get(StateStore).store;

/** The store of the current runtime. */
export const store: Store = {
  get dispatch() {
    return currentStore().dispatch;
  },
  getState: () => currentStore().getState(),
  subscribe: (listener) => currentStore().subscribe(listener),
};
