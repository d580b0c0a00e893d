import { type Action, combineReducers } from 'redux';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import type { Row } from '../model/row.ts';
import type { Keyed } from './change.ts';
import { slices } from './slices/index.ts';

/** Everything that screens show. Read-only: change it by dispatching actions. */
export type State = { readonly [Name in keyof typeof slices]: ReturnType<(typeof slices)[Name]> };

/** Removes all records from the state when the user signs out. */
export const RESET_OBJECT_STATE = 'RESET_OBJECT_STATE';

/** Removes everything that was read under the keys of screens that the user can't return to. */
export const RELEASE_READS = 'RELEASE_READS';

export interface Release {
  readonly type: typeof RELEASE_READS;
  readonly keys: readonly string[];
}

const isRelease = (action: Action): action is Release => action.type === RELEASE_READS;

/** Replaces records in all lists, after they were read again in the background. */
export const RENEW_RECORDS = 'RENEW_RECORDS';

export interface Renewal {
  readonly type: typeof RENEW_RECORDS;
  readonly rows: readonly Row[];
}

const isRenewal = (action: Action): action is Renewal => action.type === RENEW_RECORDS;

/**
 * Removes what was read under these keys. Keeps the results of writes, because failures are reported even after their
 * screen was closed.
 */
function release(state: State, { keys }: Release): State {
  const released = new Set(keys);
  // Screens also use keys that contain their ID between separators: "list-3-news", "contacts-edit-2",
  // "notifyPicker-4_contacts".
  const isReleased = (key: string) => {
    const separators = [-1, ...Array.from(key.matchAll(/[-_]/g), ({ index }) => index), key.length];
    return separators.some((start, position) =>
      separators.slice(position + 1).some((end) => released.has(key.slice(start + 1, end))),
    );
  };
  const withoutReleased = <Entry>(slice: Keyed<Entry>): Keyed<Entry> => {
    const entries = Object.entries(slice);
    const remaining = entries.filter(([key]) => !isReleased(key));
    return remaining.length < entries.length ? Object.fromEntries(remaining) : slice;
  };
  return {
    ...state,
    list: withoutReleased(state.list),
    detail: withoutReleased(state.detail),
    search: withoutReleased(state.search),
    savedSearch: withoutReleased(state.savedSearch),
    avatars: withoutReleased(state.avatars),
    lumafact: withoutReleased(state.lumafact),
    duplicates: withoutReleased(state.duplicates),
    simpleFetch: withoutReleased(state.simpleFetch),
    bi: withoutReleased(state.bi),
    feeds: withoutReleased(state.feeds),
  };
}

/**
 * Replaces these records in all lists. Leaves the records of detail pages and forms as they are: users may be editing
 * them.
 */
function renew(state: State, { rows }: Renewal): State {
  const renewed = new Map(rows.map((row) => [row.getUniqueKey(), row]));
  const renewPage = (page: CollectionOfRows) =>
    Object.assign(page.clone(), { rows: page.rows.map((row) => renewed.get(row.getUniqueKey()) ?? row) });
  const containsRenewed = (page: CollectionOfRows | undefined): page is CollectionOfRows =>
    page?.rows.some((row) => renewed.has(row.getUniqueKey())) === true;
  const mapEntries = <Entry>(entries: Keyed<Entry>, change: (entry: Entry) => Entry): Keyed<Entry> => {
    const changed = Object.entries(entries).map(([key, entry]) => [key, change(entry)] as const);
    return changed.every(([key, entry]) => entry === entries[key]) ? entries : Object.fromEntries(changed);
  };
  const renewEntry = <Entry extends { readonly data?: CollectionOfRows | undefined }>(entry: Entry): Entry =>
    containsRenewed(entry.data) ? { ...entry, data: renewPage(entry.data) } : entry;
  return {
    ...state,
    list: mapEntries(state.list, renewEntry),
    search: mapEntries(state.search, renewEntry),
    home: mapEntries(state.home, (card) =>
      card.data && containsRenewed(card.data.rows)
        ? { ...card, data: { ...card.data, rows: renewPage(card.data.rows) } }
        : card,
    ),
    detail: mapEntries(state.detail, (entry) => {
      const related = mapEntries(entry.related ?? {}, renewEntry);
      return related === (entry.related ?? related) ? entry : { ...entry, related };
    }),
  };
}

const reduceSlices = combineReducers(slices);

export const rootReducer: typeof reduceSlices = (state, action) => {
  const next = reduceSlices(action.type === RESET_OBJECT_STATE ? { common: state?.common } : state, action);
  if (isRenewal(action)) return renew(next, action);
  return isRelease(action) ? release(next, action) : next;
};
