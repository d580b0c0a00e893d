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
  // Screens also read under keys that have more around their id: "list-3-news", "contacts-edit-2", "notifyPicker-4_contacts".
  const isReleased = (key: string) => {
    const gaps = [-1, ...Array.from(key.matchAll(/[-_]/g), ({ index }) => index), key.length];
    return gaps.some((start, place) => gaps.slice(place + 1).some((end) => released.has(key.slice(start + 1, end))));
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
