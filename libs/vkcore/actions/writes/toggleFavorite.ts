import { Constants } from '../../constants/index.ts';
import { runAfterEarlierWrites } from '../../data/writes/writeOrder.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { getResourceNameToUse } from '../../definition/resourceNames.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { logObjectUsage } from '../usage.ts';
import { markOrUnmarkFavorite, type QueuedMark, queueMark, sendMark } from './favoriteMarks.ts';
import { toggleFavoriteError, toggleFavoriteLoading, toggleFavoriteSuccess } from './rowActions.ts';
import { changeShownRows, type ShownPlace, showRows } from './shownRows.ts';

/** Returns the key under which the state stores the mark of a record. It's the same for all screens. */
const keyOf = ({ objectName }: ShownPlace, row: Row) => `favorite_${objectName}_${row.getPrimaryKeyValue()}`;

const showFailure =
  (request: ShownPlace, row: Row, error: unknown): FunctionAction<void> =>
  (dispatch) => {
    VKCoreLogger.getLogger().error('_toggleFavorite action Error: ', error);
    dispatch(toggleFavoriteError(keyOf(request, row), toError(error).message));
  };

class Marks {
  /** The latest change on the device. */
  readonly latestChanges = new WeakMap<Row, Promise<void>>();
  /** Number of marks that are being sent, and the server's current state. */
  readonly pendingMarks = new WeakMap<Row, { count: number; isFavorite: boolean }>();
}

/** Changes the mark on the device and in the row. Waits for the previous change first. */
function changeMark(row: Row, change: (isFavorite: boolean) => boolean): Promise<void> {
  const { latestChanges } = Runtime.current.get(Marks);
  const turn = Promise.allSettled([latestChanges.get(row)]).then(async () => {
    const isFavorite = change(row.isFavorite());
    if (await isOfflineReadEnabled()) await markOrUnmarkFavorite(row, isFavorite);
    row.setIsFavorite(isFavorite);
  });
  latestChanges.set(row, turn);
  return turn;
}

/** The page may have a different row for the same record. */
function withMarkOf(row: Row, page: CollectionOfRows): CollectionOfRows {
  page.rows.find((each) => each.getUniqueKey() === row.getUniqueKey())?.setIsFavorite(row.isFavorite());
  return page;
}

/** Marks a record as a favorite, or removes the mark. Resolves when that has begun, and never rejects. */
export const toggleFavorite =
  (
    key: string,
    request: ShownPlace,
    row: Row,
    shown?: CollectionOfRows,
    relatedKey?: string,
  ): FunctionAction<Promise<void>> =>
  async (dispatch, getState) => {
    const listBefore = getState().list[key]?.data;
    const toggle = async () => {
      let queuedMark: QueuedMark;
      try {
        await changeMark(row, (isFavorite) => !isFavorite);
        queuedMark = await queueMark(row, row.isFavorite());
      } catch (error) {
        return dispatch(showFailure(request, row, error));
      }
      if (await isOfflineReadEnabled()) dispatch(toggleFavoriteSuccess(keyOf(request, row)));
      // Home page cards are shown as a list in places where records can be marked.
      const place = request.type === 'home' ? { ...request, type: 'list' } : request;
      // If the list has changed in the meantime, update the new one.
      const page = shown && shown === listBefore ? getState().list[key]?.data : shown;
      if (page) dispatch(showRows(key, place, withMarkOf(row, page.clone()), relatedKey));
      void dispatch(toggleFavoriteRemote(key, request, row, queuedMark));
    };
    dispatch(toggleFavoriteLoading(keyOf(request, row), true));
    dispatch(logObjectUsage(getResourceNameToUse(request.objectName), Constants.EDIT_VEIW, UsageAction.UPDATE));
    void toggle();
  };

/**
 * Sends the record's mark to the server, and reverts it if the server rejects it. Resolves when that is done, and never
 * rejects.
 */
export const toggleFavoriteRemote =
  (key: string, request: ShownPlace, row: Row, queuedMark?: QueuedMark): FunctionAction<Promise<void>> =>
  async (dispatch) => {
    const isFavorite = queuedMark ? queuedMark.mark.favoriteValue === 'y' : row.isFavorite();
    const runtime = Runtime.current;
    const { pendingMarks } = runtime.get(Marks);
    const pending = pendingMarks.get(row) ?? { count: 0, isFavorite: !isFavorite };
    pendingMarks.set(row, pending);
    pending.count++;
    const finishSending = () => {
      if (--pending.count === 0) pendingMarks.delete(row);
    };
    try {
      await runAfterEarlierWrites([row], async () =>
        sendMark(row, queuedMark ?? (await queueMark(row, isFavorite))),
      ).finally(finishSending);
      pending.isFavorite = isFavorite;
      dispatch(toggleFavoriteSuccess(keyOf(request, row)));
    } catch (error) {
      // The runtime has ended. The next start of the app continues with the queued mark.
      if (runtime.ended.aborted) return;
      // Don't revert if the user has changed the mark again since.
      if (pending.count === 0) {
        await changeMark(row, () => pending.isFavorite).catch((reason: unknown) =>
          VKCoreLogger.getLogger().error(reason),
        );
        dispatch(changeShownRows(key, request));
      }
      dispatch(showFailure(request, row, error));
    }
  };
