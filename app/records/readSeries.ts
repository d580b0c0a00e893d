import { actions, type model, state } from 'vkcore';
import { getRouteDefForPrimaryKey } from '../navigation/routeDefHelper.ts';

/** Returns the record of a series of appointments, with its participants. Undefined if it can't be loaded. */
export async function readSeries(objectName: string, seriesId: unknown): Promise<model.Row | undefined> {
  // Uses its own key for reading. If the user leaves the screen in the meantime, everything that was read under the
  // screen's ID is released.
  const readKey = `series-${crypto.randomUUID()}`;
  const request = { ...getRouteDefForPrimaryKey(objectName, seriesId, 'detail'), isForApp: true };
  const findSeries = () => state.store.getState().detail[readKey]?.data?.rows[0];
  await state.store.dispatch(actions.fetchDetail(readKey, request));
  if (!findSeries()) await state.store.dispatch(actions.fetchDetailRemote(readKey, request));
  const series = findSeries();
  state.store.dispatch(actions.releaseReads([readKey]));
  return series;
}
