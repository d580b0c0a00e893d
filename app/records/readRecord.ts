import { actions, type model, passTime, state } from 'vkcore';
import type { ScreenVisit } from './screenVisit.ts';

/**
 * Fetches the record that a screen edits, and waits for the final answer: the server's if it can be reached, or the
 * device's. Undefined if neither has the record. Use a separate `key` for each additional record of the screen. These
 * don't count as opened by the user.
 */
export async function readRecord(
  visit: ScreenVisit,
  request: actions.RouteDef,
  key = visit.stateId,
): Promise<model.Row | undefined> {
  await state.store.dispatch(actions.fetchDetail(key, { isForApp: key !== visit.stateId, ...request }));
  await untilSettled(visit, key);
  return state.store.getState().detail[key]?.data?.rows[0];
}

/**
 * Maximum times that a form waits for the server if the device has the record, in milliseconds. The device may have only
 * the fields that lists show. `newer` is for forms that add the others later, `complete` for those that can't.
 */
const patience = { newer: 1000, complete: 5000 };

/** Resolves when the server has been silent for too long. */
export const untilSlow = (visit: ScreenVisit, needed: keyof typeof patience = 'newer'): Promise<void> =>
  passTime.current(patience[needed], visit.ended);

/** Works like `readRecord`, but returns the device's version if the server doesn't answer soon. */
export async function readRecordSoon(
  visit: ScreenVisit,
  request: actions.RouteDef,
  needed: keyof typeof patience,
  key = visit.stateId,
): Promise<model.Row | undefined> {
  const findRow = ({ detail }: state.State) => detail[key]?.data?.rows[0];
  const readDevice = async () => {
    await untilSlow(visit, needed);
    if (findRow(state.store.getState())) return;
    await new Promise<void>((resolve) => {
      visit.follow(findRow, () => resolve());
      visit.onEnd(resolve);
    });
  };
  await Promise.race([readRecord(visit, request, key), readDevice()]);
  return findRow(state.store.getState());
}

/** Resolves when the fetch of a record is finished, or when the visit is over. */
export async function untilSettled(visit: ScreenVisit, key: string): Promise<void> {
  const isSettled = ({ detail }: state.State) => state.isSettled(detail[key]);
  if (isSettled(state.store.getState())) return;
  await new Promise<void>((resolve) => {
    visit.follow(isSettled, () => resolve());
    visit.onEnd(resolve);
  });
}

/**
 * Returns the server's version of a record that the screen already shows. Undefined if the server can't be reached or
 * doesn't answer.
 */
export async function readNewerRecord(
  { stateId }: ScreenVisit,
  request: actions.RouteDef,
): Promise<model.Row | undefined> {
  await state.store.dispatch(actions.fetchDetailRemote(stateId, request));
  const entry = state.store.getState().detail[stateId];
  return entry?.isFromServer ? entry.data?.rows[0] : undefined;
}
