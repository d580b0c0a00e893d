import { state, util } from 'vkcore';
import type { Values } from '../record.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_DELETE: deletion } = util.Constants;

type Write = NonNullable<NonNullable<state.State['ptq']['transactions']>['data']>[number];

/** Record with pending changes. `before` is missing if the server doesn't have it yet, `after` if the user deleted it. */
interface PendingRecord {
  readonly objectType: string;
  readonly before: Values | undefined;
  readonly after: Values | undefined;
}

/** Returns the records with pending changes, before and after all of these. */
export function readPendingRecords(): readonly PendingRecord[] {
  const groups = new Map<string, Write[]>();
  for (const write of state.store.getState().ptq.transactions?.data ?? []) {
    const key = `${write.objectType} ${write.primaryKey}`;
    groups.set(key, [...(groups.get(key) ?? []), write]);
  }
  return [...groups.values()].map((writes) => {
    const [first] = writes;
    const after = first?.row?.currentValues ?? {};
    return {
      objectType: first?.objectType ?? '',
      before:
        first?.type === create ? undefined : Object.assign({}, after, ...writes.map(({ base }) => base?.[0]).reverse()),
      after: writes.some(({ type }) => type === deletion) ? undefined : after,
    };
  });
}
