import { state, util } from 'vkcore';
import type { SectionProps } from '../../layout/definition.ts';
import type { Values } from '../record.ts';

/**
 * Returns the items of a child collection with the pending changes of the records to which they refer. For example, the
 * contacts of an appointment contain copies of phone numbers, which the server updates only after it has received the new
 * ones. Only for displaying: a record must not be saved with them.
 */
export function showPendingCopies(
  items: readonly Values[],
  { targetEntity, fieldMapping: [link, ...copies] = [] }: Pick<SectionProps, 'targetEntity' | 'fieldMapping'>,
): readonly Values[] {
  const writes = state.store.getState().ptq.transactions?.data ?? [];
  const rows = writes.flatMap(({ objectType, row }) => (objectType === targetEntity && row ? row : []));
  const { sourceKey, targetKey } = link ?? {};
  if (!sourceKey || !targetKey || rows.length === 0) return items;
  return items.map((item) => {
    const values = rows.findLast((row) => util.isSameKey(row.get(targetKey), item[sourceKey]))?.currentValues;
    const changed = copies.flatMap(({ sourceKey: here, targetKey: there }) =>
      values && here && there && there in values ? [[here, values[there]]] : [],
    );
    return changed.length > 0 ? { ...item, ...Object.fromEntries(changed) } : item;
  });
}
