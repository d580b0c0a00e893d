import type { SqlTransaction } from 'platform';
import { calculateChanges } from '../../model/changeTree.ts';
import { type ChangeTree, type ItemChange, isChildChange, isEditOfNewItem, mergeChanges } from '../../util/changes.ts';
import { isChildCollection } from '../../util/values.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { combineChanges } from './joinWrites.ts';
import type { LocalKeys } from './localKeys.ts';

/**
 * Makes a write create the items that it edits, if the user has discarded the earlier write that would have created them.
 * `earlier` are the record's other writes. Returns whether the write has changed.
 */
export async function recreateItems(
  tx: SqlTransaction,
  keys: LocalKeys,
  entry: PendingTransactionQDescrip,
  earlier: readonly PendingTransactionQDescrip[],
): Promise<boolean> {
  const changes = entry.getChanges() ?? {};
  const edits = Object.entries(changes).flatMap(([name, change]) =>
    isChildChange(change) ? change.children.filter(isEditOfNewItem).map((item) => ({ name, item })) : [],
  );
  if (edits.length === 0) return false;
  const pending = combineChanges(earlier);
  const created = await keys._getCreatedItems(tx, entry.primaryKey);
  const creations: ChangeTree = {};
  for (const { name, item } of edits) {
    const others = pending[name];
    const isPending =
      isChildChange(others) &&
      others.children.some(({ type, primaryKey }) => type !== 'deleted' && primaryKey === item.primaryKey);
    if (isPending || created.has(String(item.primaryKey))) continue;
    const states = entry.base.flatMap((state) => (isChildCollection(state[name]) ? state[name].items : []));
    // States from edits contain only the edited values.
    const values = Object.assign({}, ...states.filter((state) => Object.values(state).includes(item.primaryKey)));
    const creation: ItemChange = { ...item, type: 'created', changes: calculateChanges(values, {}, undefined) };
    const known = creations[name];
    creations[name] = { type: 'child', children: [...(isChildChange(known) ? known.children : []), creation] };
  }
  entry.modifiedPayload = mergeChanges(creations, changes);
  return Object.keys(creations).length > 0;
}
