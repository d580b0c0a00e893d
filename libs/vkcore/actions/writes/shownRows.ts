import { DataManager } from '../../data/manager/dataManager.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { State } from '../../state/rootReducer.ts';
import type { FunctionAction } from '../../state/store.ts';
import { fetchHomePageCardDataSuccess } from '../lists/fetchHomePageCard.ts';
import { fetchObjectsSuccess } from '../lists/listActions.ts';
import { fetchDetailSuccess } from '../records/detailActions.ts';
import { fetchRelatedObjectsSuccess } from '../records/relatedActions.ts';
import { searchObjectsSuccess } from '../search/searchActions.ts';

/** The place where a screen shows the record that it writes. */
export interface ShownPlace {
  readonly objectName: string;
  /** "list", "detail", "home" or "recents". */
  readonly type?: string | undefined;
  /** True if the record is one of the related records on the screen. If there are none, `type` is used. */
  readonly isRelated?: boolean | undefined;
}

/** Passes the rows to the screen again, because rows are changed in place. A list keeps its request number. */
export const showRows =
  (key: string, { objectName, type }: ShownPlace, page: CollectionOfRows, relatedKey?: string): FunctionAction<void> =>
  (dispatch, getState) => {
    if (relatedKey) return dispatch(fetchRelatedObjectsSuccess(key, relatedKey, page));
    switch (type) {
      case 'detail':
        return dispatch(fetchDetailSuccess(key, page));
      case 'home':
        return dispatch(fetchHomePageCardDataSuccess(objectName, page));
      case 'recents': {
        const manager = new DataManager();
        return dispatch(searchObjectsSuccess(key, page, manager.getRecentAction(), manager.getRecentSavedSearch()));
      }
      default: {
        const { searchText } = getState().list[key] ?? {};
        return dispatch(fetchObjectsSuccess(key, page, { objectName, elastic: { searchText } }));
      }
    }
  };

/** Changes the rows in a place, if it shows any. `writtenKey` is the unique key of a saved record. */
export const changeShownRows =
  (
    key: string,
    place: ShownPlace,
    change: (rows: readonly Row[]) => Row[] = (rows) => [...rows],
    writtenKey?: string,
  ): FunctionAction<void> =>
  (dispatch, getState) => {
    const state = getState();
    const relatedKey = `${key}-${place.objectName}`;
    const related = place.isRelated ? state.detail[key]?.related?.[relatedKey]?.data : undefined;
    const shown = related ?? findPage(state, key, place);
    if (!shown) return;
    const page = shown.clone();
    page.setRows(change(page.rows));
    if (writtenKey && shown.rows.some((row) => row.getUniqueKey() === writtenKey)) {
      page.savedKeys = [...new Set([...page.savedKeys, writtenKey])];
    }
    dispatch(showRows(key, place, page, related && relatedKey));
  };

function findPage(state: State, key: string, { objectName, type }: ShownPlace): CollectionOfRows | undefined {
  switch (type) {
    case 'list':
      return state.list[key]?.data;
    case 'detail':
      return state.detail[key]?.data;
    case 'home':
      return state.home[objectName]?.data?.rows;
    case 'recents':
      return state.search[key]?.data;
    default:
      return undefined;
  }
}
