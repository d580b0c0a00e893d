/*
 * Fills the lists of favorites, recently opened records and suggestions for a shared file. Each
 * list has a phase helper, which serves both its exported action creators and its fetching action.
 * The reads are wrapped in `orEmptyList`, so a provider that returns nothing leads to a list
 * without rows. Favorites dispatch their own loading action and then use `showAnswer`, while the
 * other two leave the whole course to `readOnce`.
 */
import { Constants } from '../../constants/index.ts';
import { SmartAccessDataProvider } from '../../data/smartLists/smartAccessDataProvider.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { FunctionAction } from '../../state/store.ts';
import { RecentItemsProvider } from '../../usage/recentItemsProvider.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { readOnce, showAnswer } from '../answers.ts';
import { phaseAt } from '../phases.ts';
import { logObjectUsage } from '../usage.ts';

/** Returns the provider of favorites and recently opened records. */
export const getSmartAccessDP = (): SmartAccessDataProvider => SmartAccessDataProvider.getInstance();

/**
 * The only place that names this action type, so the single actions and the fetch can't drift
 * apart.
 */
const favoritesPhase = (key: string) => phaseAt('FETCH_FAVORITES', { key });
export const fetchFavoritesLoading = (key: string, isLoading: boolean) => favoritesPhase(key).loading(isLoading);
export const fetchFavoritesSuccess = (key: string, data: CollectionOfRows) => favoritesPhase(key).success(data);
export const fetchFavoritesError = (key: string, message: string) => favoritesPhase(key).failure(message);

const recentsPhase = (key: string) => phaseAt('FETCH_RECENTS', { key });
export const fetchRecentsLoading = (key: string, isLoading: boolean) => recentsPhase(key).loading(isLoading);
export const fetchRecentsSuccess = (key: string, data: CollectionOfRows) => recentsPhase(key).success(data);
export const fetchRecentsError = (key: string, message: string) => recentsPhase(key).failure(message);

const shareListPhase = (key: string) => phaseAt('FETCH_SHARE_LIST', { key });
export const fetchShareListLoading = (key: string, isLoading: boolean) => shareListPhase(key).loading(isLoading);
export const fetchShareListSuccess = (key: string, data: CollectionOfRows) => shareListPhase(key).success(data);
export const fetchShareListError = (key: string, message: string) => shareListPhase(key).failure(message);

type Read = () => Promise<CollectionOfRows | undefined>;

/**
 * Replaces only null and undefined. A rejected read passes through, so a failure doesn't look like
 * an empty list.
 */
const orEmptyList = (read: Read) => async () => (await read()) ?? new CollectionOfRows();

/** If the device stores no records, the list stays in the loading state. */
const showFavorites =
  (key: string, read: Read): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    // Dispatched before the wait for the offline setting, so the list shows as loading at once.
    // The usage is logged before that wait too, and therefore counts even if nothing is read.
    dispatch(fetchFavoritesLoading(key, true));
    dispatch(logObjectUsage(undefined, Constants.LIST_VIEW, UsageAction.FAVORITES));
    if (await isOfflineReadEnabled()) await dispatch(showAnswer(favoritesPhase(key), orEmptyList(read)));
  };

/** Shows the user's favorites and frequently opened records. */
export const fetchFavorites = (key: string): FunctionAction<Promise<void>> =>
  showFavorites(key, () => getSmartAccessDP().getFavorites());

/** Shows the records that the user marked as favorites. */
export const fetchUserMarkedFavorites = (
  key: string,
  resource?: string,
  limit?: number,
): FunctionAction<Promise<void>> =>
  showFavorites(key, async () => {
    // Without a resource, the filter is undefined and not a list that contains undefined. An empty
    // name counts as no resource.
    const userFavorites = await getSmartAccessDP().getUserMarkedFavorites(resource ? [resource] : undefined);
    // Shortens the collection in place. With 5 rows and a limit of 3, the first 3 stay; without a
    // limit, `slice(0, undefined)` keeps them all. If there is no collection, the optional call
    // also skips its argument, so `rows` isn't read from undefined.
    userFavorites?.setRows(userFavorites.rows.slice(0, limit));
    return userFavorites;
  });

/** Shows the recently opened records. */
export const fetchRecents =
  (key: string): FunctionAction<Promise<void>> =>
  (dispatch) => {
    // Kept in a variable so that the usage can be logged without waiting for the records.
    const answer = dispatch(
      readOnce(
        recentsPhase(key),
        orEmptyList(() => getSmartAccessDP().getRecents()),
      ),
    );
    dispatch(logObjectUsage(undefined, Constants.LIST_VIEW, UsageAction.RECENTS));
    return answer;
  };

/** Suggests records for a file that was shared by another app. */
export const fetchShareList = (key: string): FunctionAction<Promise<void>> =>
  readOnce(
    shareListPhase(key),
    orEmptyList(async () => {
      const recentItems = await RecentItemsProvider.getInstance().fetchRecentItems();
      // A missing answer and an empty one both lead on to the recently opened records.
      if (recentItems?.rows.length) return recentItems;
      const recentRecords = await getSmartAccessDP().getRecents();
      // Without recent records, this returns undefined and asks for no suggestions. `orEmptyList`
      // then supplies the empty list.
      return recentRecords && getSmartAccessDP().getSmartList(recentRecords, true);
    }),
  );
