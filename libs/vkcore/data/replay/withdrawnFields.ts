import { Constants } from '../../constants/index.ts';
import { readPreviousDefinition } from '../../definition/definitionDocuments.ts';
import { createType } from '../../model/buildType.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { PendingTransactionQDescrip } from '../../offline/descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { type ChangeTree, type FieldLabels, type ItemChange, isChildChange } from '../../util/changes.ts';
import { labelChanges, unlessDefault } from '../remote/writes/editableFields.ts';
import { writeReasons } from '../updaters/writeReasons.ts';
import { findShape } from './recordRows.ts';
import { canBeSent, type Entry, isSave } from './waitingWrites.ts';

/**
 * Moves changes into separate, failed writes if the company has since removed their fields or made them read-only. The
 * rest can then be sent. Returns whether there are any.
 */
export async function separateWithdrawnFields(
  manager: PersistenceManager,
  entries: readonly Entry[],
): Promise<boolean> {
  let isChanged = false;
  for (const entry of entries) {
    if (!isSave(entry) || !canBeSent(entry) || entry.delivery === 'confirmed') continue;
    // Sending the write reports that its type is missing.
    const shape = await findShape(entry).catch(() => undefined);
    if (!shape) continue;
    const { typeDefinition: type } = shape;
    const changes = entry.getChanges() ?? {};
    const labels = entry.editableFields ?? (await findFormerLabels(entry, changes, shape));
    if (entry.editableFields && splitChanges(changes, type, labels).reasons.size === 0) continue;
    await manager.splitWrite(entry, (current) => separate(current, type, labels));
    isChanged = true;
  }
  return isChanged;
}

/**
 * Returns the fields that the user could edit. For writes from an earlier release, which didn't store them, they follow
 * from the current and the previous definition.
 */
async function findFormerLabels(
  { objectType, type }: Entry,
  changes: ChangeTree,
  shape: ShapedTypeDefinition,
): Promise<FieldLabels> {
  const library = (await readPreviousDefinition())?.typeLib;
  const types = [shape.typeDefinition, library && createType(objectType, library)];
  const isChanged = unlessDefault(shape, type === Constants.OFFLINE_TRANSACTION_TYPE_CREATE);
  const findLabels = (each: ResourceTypeDefinition | undefined) =>
    labelChanges(changes, each, (attribute, ...change) => attribute.getUpdatable() && isChanged(attribute, ...change));
  return Object.assign({}, ...types.map(findLabels));
}

/** Removes the changes from the entry, and returns a failed write with them. */
function separate(entry: Entry, type: ResourceTypeDefinition, labels: FieldLabels): Entry | undefined {
  entry.editableFields ??= labels;
  const { remaining, withdrawn, reasons } = splitChanges(entry.getChanges() ?? {}, type, entry.editableFields);
  if (reasons.size === 0) return undefined;
  entry.modifiedPayload = remaining;
  return Object.assign(new PendingTransactionQDescrip(), entry, {
    seqNo: 0,
    type: Constants.OFFLINE_TRANSACTION_TYPE_UPDATE,
    modifiedPayload: withdrawn,
    transactionStatus: Constants.OFFLINE_TRANSACTION_STATE_FAILED,
    exception: writeReasons.current.withdrawnFields([...reasons].join(', ')),
    // Discarding it must not try to restore the server's values.
    delivery: 'not sent',
    tryCount: 0,
    groupNumber: 0,
  });
}

interface SplitChanges {
  readonly remaining: ChangeTree;
  readonly withdrawn: ChangeTree;
  /** Labels of the fields that can't be written any more. */
  readonly reasons: ReadonlySet<string>;
}

function splitChanges(
  changes: ChangeTree,
  type: ResourceTypeDefinition,
  labels: FieldLabels,
  prefix = '',
): SplitChanges {
  const [remaining, withdrawn, reasons]: [ChangeTree, ChangeTree, Set<string>] = [{}, {}, new Set()];
  for (const [name, change] of Object.entries(changes)) {
    const label = labels[prefix + name];
    const itemType = type.children.get(name);
    const isWithdrawn = isChildChange(change) ? !itemType : !type.attributes.get(name)?.getUpdatable();
    if (label !== undefined && isWithdrawn) {
      withdrawn[name] = change;
      reasons.add(label);
    } else if (isChildChange(change) && itemType) {
      const items = change.children.map((item) => splitItem(item, itemType, labels, `${name}.`));
      const remainingItems = items.flatMap((item) => item.remaining ?? []);
      const withdrawnItems = items.flatMap((item) => item.withdrawn ?? []);
      if (remainingItems.length > 0) remaining[name] = { ...change, children: remainingItems };
      if (withdrawnItems.length > 0) withdrawn[name] = { ...change, children: withdrawnItems };
      for (const reason of items.flatMap((item) => [...item.reasons])) reasons.add(reason);
    } else {
      remaining[name] = change;
    }
  }
  return { remaining, withdrawn, reasons };
}

function splitItem(item: ItemChange, type: ResourceTypeDefinition, labels: FieldLabels, prefix: string) {
  if (item.type === 'deleted') return { remaining: item, reasons: [] };
  const { remaining, withdrawn, reasons } = splitChanges(item.changes, type, labels, prefix);
  if (reasons.size === 0) return { remaining: item, reasons };
  // A new item without one of its values could be wrong or useless, such as a note without its text.
  if (item.type === 'created') return { withdrawn: item, reasons };
  return {
    ...(Object.keys(remaining).length > 0 && { remaining: { ...item, changes: remaining } }),
    withdrawn: { ...item, changes: withdrawn },
    reasons,
  };
}
