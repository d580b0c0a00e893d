import { type Change, type ChangeTree, isChildChange, mergeChanges } from '../../util/changes.ts';
import type { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { combineOriginals } from './joinWrites.ts';

type Entry = PendingTransactionQDescrip;

/**
 * Lets a record's waiting writes stand without those that are taken back. They may change items that these were to create.
 * And they tell the values of these as what was there before: the server never gets them, and what it has instead would pass
 * for somebody else's. Returns the entries that it changed.
 */
export function handOnChanges(cancelled: readonly Entry[], left: readonly Entry[]): readonly Entry[] {
  const changed = new Set<Entry>();
  // The oldest one comes last: it knows what the server has.
  for (const entry of [...cancelled].sort((one, other) => other.seqNo - one.seqNo)) {
    const later = left.filter(({ objId, seqNo }) => objId === entry.objId && seqNo > entry.seqNo);
    for (const [name, change] of Object.entries(entry.getChanges() ?? {})) {
      for (const part of splitItems(change)) {
        for (const heir of later) {
          const replaced = findReplaced(part, heir.getChanges()?.[name]);
          if (!replaced) continue;
          takeOver(heir, name, replaced, entry);
          changed.add(heir);
          break;
        }
      }
    }
  }
  return [...changed];
}

/** Each item may have another heir. */
const splitItems = (change: Change): readonly Change[] =>
  isChildChange(change) ? change.children.map((item) => ({ ...change, children: [item] })) : [change];

/** What a later change writes over. Of an item that is still to be created, that is all. */
function findReplaced(change: Change, later: Change | undefined): Change | undefined {
  if (!isChildChange(change)) return later && change;
  const [item] = change.children;
  const newer = isChildChange(later) && later.children.find(({ primaryKey }) => primaryKey === item?.primaryKey);
  if (!item || !newer) return undefined;
  if (item.type !== 'updated' || newer.type === 'deleted') return change;
  const changes = Object.entries(item.changes).filter(([name, each]) => name in newer.changes && !isChildChange(each));
  return changes.length > 0 ? { ...change, children: [{ ...item, changes: Object.fromEntries(changes) }] } : undefined;
}

function takeOver(heir: Entry, name: string, replaced: Change, entry: Entry): void {
  const { [name]: _, ...originals } = heir.originalPayload ?? {};
  const { [name]: original } = combineOriginals([entry, heir]);
  heir.originalPayload = original === undefined ? originals : { ...originals, [name]: original };
  const before: ChangeTree = { [name]: replaced };
  heir.modifiedPayload = mergeChanges(before, heir.getChanges() ?? {});
}
