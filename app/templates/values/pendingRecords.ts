import { state, util } from 'vkcore';
import type { Values } from '../record.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = util.Constants;

type Write = NonNullable<NonNullable<state.State['ptq']['transactions']>['data']>[number];

/** Record with pending changes. `before` is missing if the server doesn't have it yet, `after` if the user deleted it. */
interface PendingRecord<Each extends Write> {
  readonly objectType: string;
  readonly before: Values | undefined;
  readonly after: Values | undefined;
  /** In the order in which the user made them. */
  readonly writes: readonly [Each, ...Each[]];
}

/** Returns the records with pending changes, before and after all of these. */
export const readPendingRecords = (): readonly PendingRecord<Write>[] =>
  toPendingRecords(state.store.getState().ptq.transactions?.data ?? []);

/** Like `readPendingRecords`, from these writes. */
export function toPendingRecords<Each extends Write>(pendingWrites: readonly Each[]): readonly PendingRecord<Each>[] {
  const groups = new Map<string, [Each, ...Each[]]>();
  for (const write of pendingWrites) {
    const key = `${write.objectType} ${write.primaryKey}`;
    const group = groups.get(key);
    if (group) group.push(write);
    else groups.set(key, [write]);
  }
  return [...groups.values()].map((writes) => {
    const [first] = writes;
    const after = first.row?.currentValues ?? {};
    // The device's version has the values that the server has calculated, such as a deal's revenue from its products.
    const stored = first.row?.snapshots[0];
    const known = writes.map(({ base }) => base?.[0]).reverse();
    return {
      objectType: first.objectType,
      before: first.type === create ? undefined : Object.assign({}, after, stored, ...known),
      after: writes.some(({ type }) => type === deletion) ? undefined : after,
      writes,
    };
  });
}
