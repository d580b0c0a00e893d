/*
 * Splits a record's changes into those that can still be sent and the edits that are lost with
 * their deleted items. It asks the server about the items of one collection after the other, and
 * builds new objects, so the given changes stay as they are.
 */
import type { RequestHandler } from '../../../connection/requestHandler.ts';
import type { Row } from '../../../model/row.ts';
import { type ChangeTree, type ItemChange, isChildChange } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import { isMissingIn } from './presence.ts';
import { getSelfLink } from './recordLinks.ts';

interface RemainingChanges {
  readonly changes: ChangeTree;
  /** The user's changes to deleted items, in the format of conflict values. */
  readonly lost: RecordValues;
}

/** Removes changes to items that another user has deleted. Returns undefined if no item was deleted. */
export async function dropDeletedItemChanges(
  row: Row,
  changes: ChangeTree,
  handler: RequestHandler,
): Promise<RemainingChanges | undefined> {
  const [remainingChanges, lostChanges]: [ChangeTree, RecordValues] = [{}, {}];
  let hasDeletedItems = false;
  for (const [name, change] of Object.entries(changes)) {
    const items = isChildChange(change) ? change.children : [];
    // Attributes have no items, so their list is empty and they are kept unchanged below.
    const areDeleted = await Promise.all(items.map((item) => isGone(row, name, item, handler)));
    if (!areDeleted.includes(true)) {
      remainingChanges[name] = change;
      continue;
    }
    hasDeletedItems = true;
    const children = items.filter((_, index) => !areDeleted[index]);
    // A collection without remaining items is left out entirely.
    if (children.length > 0) remainingChanges[name] = { type: 'child', children };
    // Only updates count as lost. If the user deleted the item too, both users wanted the same
    // result.
    const edits = items.filter(({ type }, index) => areDeleted[index] && type === 'updated').flatMap(toConflictValues);
    if (edits.length > 0) lostChanges[name] = edits;
  }
  return hasDeletedItems ? { changes: remainingChanges, lost: lostChanges } : undefined;
}

async function isGone(row: Row, childName: string, { type, primaryKey }: ItemChange, handler: RequestHandler) {
  const itemType = row.getDefinition().typeDefinition.children.get(childName);
  if (type === 'created' || !itemType) return false;
  return isMissingIn(`${getSelfLink(row)}/child/${childName}`, itemType, primaryKey, handler);
}

function toConflictValues(item: ItemChange): readonly RecordValues[] {
  const names = item.type === 'deleted' ? [] : Object.keys(item.changes);
  // Each changed field gets its own object. Changes to `Text` and `Rank` of item 7 give `{ _id:
  // '7', Text: null }` and `{ _id: '7', Rank: null }`.
  return names.map((name) => ({ _id: String(item.primaryKey), [name]: null }));
}
