import { type Action, combineReducers } from 'redux';
import type { Keyed } from './change.ts';
import { slices } from './slices/index.ts';

/** Everything that screens show. Read it, never change it. */
export type State = { readonly [Name in keyof typeof slices]: ReturnType<(typeof slices)[Name]> };

/** Forgets all records that screens have seen, as the user signs out. */
export const RESET_OBJECT_STATE = 'RESET_OBJECT_STATE';

/** Forgets what was read under the keys of screens that nobody can come back to. */
export const RELEASE_READS = 'RELEASE_READS';

export interface Release {
  readonly type: typeof RELEASE_READS;
  readonly keys: readonly string[];
}

const isRelease = (action: Action): action is Release => action.type === RELEASE_READS;

/** What came of writes stays: a failure is told also after its screen has gone. */
function release(state: State, { keys }: Release): State {
  const released = new Set(keys);
  // Screens also read under keys that go on behind their id, such as "list-3-news".
  const isReleased = (key: string) => {
    for (let end = key.length; end > 0; end = key.lastIndexOf('-', end - 1)) {
      if (released.has(key.slice(0, end))) return true;
    }
    return false;
  };
  const kept = <Entry>(slice: Keyed<Entry>): Keyed<Entry> => {
    const entries = Object.entries(slice);
    const rest = entries.filter(([key]) => !isReleased(key));
    return rest.length < entries.length ? Object.fromEntries(rest) : slice;
  };
  return {
    ...state,
    list: kept(state.list),
    detail: kept(state.detail),
    search: kept(state.search),
    savedSearch: kept(state.savedSearch),
    avatars: kept(state.avatars),
    lumafact: kept(state.lumafact),
    duplicates: kept(state.duplicates),
    simpleFetch: kept(state.simpleFetch),
    bi: kept(state.bi),
    feeds: kept(state.feeds),
  };
}

const reduceSlices = combineReducers(slices);

export const rootReducer: typeof reduceSlices = (state, action) => {
  const next = reduceSlices(action.type === RESET_OBJECT_STATE ? { common: state?.common } : state, action);
  return isRelease(action) ? release(next, action) : next;
};
