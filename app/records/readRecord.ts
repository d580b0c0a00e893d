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
  await state.store.dispatch(actions.fetchDetail(key, request));
  await untilSettled(visit, key);
  return state.store.getState().detail[key]?.data?.rows[0];
}

/** Resolves when nobody will answer a read of a record any more, or when the visit is over. */
export async function untilSettled(visit: ScreenVisit, key: string): Promise<void> {
  const isSettled = ({ detail }: state.State) => state.isSettled(detail[key]);
  if (isSettled(state.store.getState())) return;
  await new Promise<void>((resolve) => {
    visit.follow(isSettled, () => resolve());
    visit.own(resolve);
  });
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
