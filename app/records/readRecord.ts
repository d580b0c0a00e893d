import { actions, type model, state } from 'vkcore';
import type { ScreenVisit } from './screenVisit.ts';

/**
 * Fetches the record that a screen edits, as nobody will answer better: the server's where there is one to ask, and else
 * the device's. Undefined when nobody has it. Another record that the screen needs has a key of its own.
 */
export async function readRecord(
  visit: ScreenVisit,
  request: actions.RouteDef,
  key = visit.stateId,
): Promise<model.Row | undefined> {
  const entry = () => state.store.getState().detail[key];
  const isSettled = () => entry()?.stage === 'final' || entry()?.stage === 'failed';
  await state.store.dispatch(actions.fetchDetail(key, request));
  if (!isSettled()) {
    await new Promise<void>((resolve) => {
      visit.follow(isSettled, () => resolve());
      visit.own(resolve);
    });
  }
  return entry()?.data?.rows[0];
}

/** What the server has of a record that a screen shows already. Undefined when it can't be asked, or doesn't answer. */
export async function readNewerRecord(
  { stateId }: ScreenVisit,
  request: actions.RouteDef,
): Promise<model.Row | undefined> {
  await state.store.dispatch(actions.fetchDetailRemote(stateId, request));
  const entry = state.store.getState().detail[stateId];
  return entry?.isFromServer ? entry.data?.rows[0] : undefined;
}
