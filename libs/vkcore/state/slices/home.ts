/*
 * Keeps one entry for each home page card, under the action's `key`, and moves it through the
 * local and remote phases of its fetch. A separate action exchanges the rows alone and keeps the
 * card's other settings and its loading flags.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { atKey, byKey, type Keyed } from '../change.ts';
import { type Answer, phasesOf, type SliceEntry } from '../fetching.ts';
import { createReducer } from '../reducer.ts';

/** Content of a card on the home page. */
export interface HomeCardData {
  readonly rows: CollectionOfRows;
  /**
   * Comes with the card when it is fetched. When only the rows are replaced, it is set to their
   * number: 5 new rows give 5, whatever it was before.
   */
  readonly totalCount: number;
  readonly cardSetting?: unknown;
  readonly savedSearchRun?: boolean;
}

type HomeCardEntry = SliceEntry<HomeCardData>;

const initial: Keyed<HomeCardEntry> = {};
const phases = phasesOf<HomeCardData>();
const updateEntry = byKey<HomeCardEntry>();

export const homePageReducer = createReducer(initial, {
  FETCH_HOME_PAGE_CARD_LOADING: updateEntry(phases.loading),
  FETCH_HOME_PAGE_CARD_SUCCESS: updateEntry(phases.success),
  FETCH_HOME_PAGE_CARD_ERROR: updateEntry(phases.failure),
  FETCH_HOME_PAGE_CARD_REMOTE_LOADING: updateEntry(phases.remoteLoading),
  FETCH_HOME_PAGE_CARD_REMOTE_SUCCESS: updateEntry(phases.remoteSuccess),
  FETCH_HOME_PAGE_CARD_REMOTE_ERROR: updateEntry(phases.remoteFailure),
  // Replaces only the rows, after one of them was written.
  FETCH_HOME_PAGE_CARD_DATA_SUCCESS: atKey(
    'key',
    (current: HomeCardEntry | undefined, { data: rows }: Answer<CollectionOfRows>): HomeCardEntry => ({
      ...current,
      data: { ...current?.data, rows, totalCount: rows.rows.length },
    }),
  ),
});
