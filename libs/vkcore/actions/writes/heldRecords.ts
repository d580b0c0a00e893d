import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import type { FunctionAction } from '../../state/store.ts';
import { fetchDetailSuccess } from '../records/detailActions.ts';

/**
 * A page that the user can go back to holds the record as it was read for it. It shows at once what was saved, however long
 * it takes to read the record again. `keys` are the unique keys that the record has had.
 */
export const renewHeldRecord =
  (saved: Row, keys: ReadonlySet<string>): FunctionAction<void> =>
  (dispatch, getState) => {
    const { viewType } = saved.getDefinition();
    for (const [stateId, entry] of Object.entries(getState().detail)) {
      const page = entry?.data;
      const held = page?.rows.find((row) => keys.has(row.getUniqueKey()));
      if (!page || !held || held === saved || held.getDefinition().viewType !== viewType) continue;
      // What is being changed on its page has a save of its own.
      if (Object.keys(held.getChanges()).length > 0) continue;
      const renewed = saved.copy();
      // The form may have been changed further while the save was on its way.
      renewed.setCurrentValues(copyValues(saved.getSnapshot() ?? {}));
      renewed.setIsFavorite(held.isFavorite());
      const next = page.clone();
      next.setRows(page.rows.map((row) => (row === held ? renewed : row)));
      dispatch(fetchDetailSuccess(stateId, next));
    }
  };
