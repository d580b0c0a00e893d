import { actions, type model, state } from 'vkcore';
import type { ScreenVisit } from './screenVisit.ts';

/**
 * Fetches the record that a screen edits, and waits for the final answer: the server's if it can be reached, or the
 * device's. Undefined if neither has the record. Use a separate `key` for each additional record of the screen.
 */
export async function readRecord(
  visit: ScreenVisit,
  request: actions.RouteDef,
  key = visit.stateId,
): Promise<model.Row | undefined> {
  await state.store.dispatch(actions.fetchDetail(key, request));
  await untilSettled(visit, key);
  return state.store.getState().detail[key]?.data?.rows[0];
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
