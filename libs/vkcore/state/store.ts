import { applyMiddleware, legacy_createStore as createStore } from 'redux';
import { Runtime } from '../runtime/runtime.ts';
import type { PlainAction } from './actionTypes.ts';
import { middleware } from './middleware.ts';
import { rootReducer, type State } from './rootReducer.ts';

/** Work that dispatches as it goes. Its result is that of its dispatch. */
export type FunctionAction<Result> = (dispatch: Dispatch, getState: () => State) => Result;

export interface Dispatch {
  <Result>(action: FunctionAction<Result>): Result;
  (action: PlainAction): void;
}

export interface Store {
  readonly dispatch: Dispatch;
  getState(): State;
  /** Calls the listener after every plain action. The returned function ends that, and so does the runtime's end. */
  subscribe(listener: () => void): () => void;
}

class StateStore {
  readonly store: Store;

  constructor(runtime: Runtime) {
    this.store = createStore(rootReducer, {}, applyMiddleware<Dispatch>(...middleware(runtime)));
  }
}

const current = () => Runtime.current.get(StateStore).store;

/** The state of the current run of the app. */
export const store: Store = {
  get dispatch() {
    return current().dispatch;
  },
  getState: () => current().getState(),
  subscribe: (listener) => current().subscribe(listener),
};
