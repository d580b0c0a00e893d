/*
 * Builds several reducers that differ only in their action types and in the type of data they
 * hold. The function `slice` prepares the three handlers for loading, success and failure once per
 * data type, and the reducers map their actions to them. To add another fetch of this form, only a
 * new map is needed.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { byKey, type Keyed } from '../change.ts';
import { phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Creates a slice that stores the status of one fetch per key. */
function slice<Data>() {
  const initial: Keyed<SliceEntry<Data>> = {};
  const phases = phasesOf<Data>();
  // The phases only say which values to store. This wrapper applies them to the entry of the
  // action's key.
  const updateEntry = byKey<SliceEntry<Data>>();
  return {
    initial,
    loading: updateEntry(phases.loading),
    success: updateEntry(phases.success),
    failure: updateEntry(phases.failure),
  };
}

export interface DownloadedFile {
  readonly localUrl: string;
  readonly size: number;
  readonly type: string;
  /** Path for native services of the device. */
  readonly nativeUrl?: string;
}

/**
 * Recents, favorites and the share list use the same handlers and the same empty object. Their
 * entries stay apart, because the handlers get the state as an argument and hold none themselves.
 */
const rows = slice<CollectionOfRows>();
const files = slice<DownloadedFile>();
/**
 * For answers whose form isn't checked here. Code that reads them must narrow the type first.
 */
const answers = slice<unknown>();

export const recentsReducer = createReducer(rows.initial, {
  FETCH_RECENTS_LOADING: rows.loading,
  FETCH_RECENTS_SUCCESS: rows.success,
  FETCH_RECENTS_ERROR: rows.failure,
});

export const favoritesReducer = createReducer(rows.initial, {
  FETCH_FAVORITES_LOADING: rows.loading,
  FETCH_FAVORITES_SUCCESS: rows.success,
  FETCH_FAVORITES_ERROR: rows.failure,
});

export const shareListReducer = createReducer(rows.initial, {
  FETCH_SHARE_LIST_LOADING: rows.loading,
  FETCH_SHARE_LIST_SUCCESS: rows.success,
  FETCH_SHARE_LIST_ERROR: rows.failure,
});

export const urlDownloadReducer = createReducer(files.initial, {
  FETCH_URL_DOWNLOAD_LOADING: files.loading,
  FETCH_URL_DOWNLOAD_SUCCESS: files.success,
  FETCH_URL_DOWNLOAD_ERROR: files.failure,
});

export const duplicateReducer = createReducer(answers.initial, {
  FETCH_DUPLICATES_REMOTE_LOADING: answers.loading,
  FETCH_DUPLICATES_REMOTE_SUCCESS: answers.success,
  FETCH_DUPLICATES_REMOTE_ERROR: answers.failure,
});

/**
 * Local and remote actions lead to the same handlers, so both write the same members of an entry.
 * If both run for one key, the later action determines what is stored.
 */
export const lumafactReducer = createReducer(answers.initial, {
  FETCH_LUMAFACT_LOADING: answers.loading,
  FETCH_LUMAFACT_SUCCESS: answers.success,
  FETCH_LUMAFACT_ERROR: answers.failure,
  FETCH_LUMAFACT_REMOTE_LOADING: answers.loading,
  FETCH_LUMAFACT_REMOTE_SUCCESS: answers.success,
  FETCH_LUMAFACT_REMOTE_ERROR: answers.failure,
});

/** Answers of reports. The key is the screen's state ID, "-" and the report's ID. */
export const biReducer = createReducer(answers.initial, {
  FETCH_BI_REPORT_LOADING: answers.loading,
  FETCH_BI_REPORT_SUCCESS: answers.success,
  FETCH_BI_REPORT_ERROR: answers.failure,
});
