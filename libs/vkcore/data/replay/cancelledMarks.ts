import { Constants } from '../../constants/index.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import { type Entry, wasSent } from './waitingWrites.ts';

interface LastMark {
  readonly entry: Entry;
  readonly mark: 'y' | 'n';
}

/**
 * Decides what happens to favorite marks if some of them are canceled. `remaining` contains the mark that each affected
 * record is left with. `obsolete` contains marks that only reverted a canceled one, so that the server doesn't need
 * them.
 */
export function cancelMarks(pendingWrites: readonly Entry[], cancelled: ReadonlySet<Entry>) {
  const marks = new Map<string, LastMark>();
  const changed = new Set<string>();
  const possiblySent = new Set<string>();
  const obsolete: Entry[] = [];
  for (const entry of pendingWrites) {
    if (entry.type !== Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD) continue;
    const mark = getFavoriteFieldValueFromPayload(entry.modifiedPayload ?? {}, 'favoriteValue');
    if (!mark) continue;
    const record = `${entry.objectType} ${entry.primaryKey}`;
    // Each mark toggles the record's state, so before the first mark in the queue, the record had the opposite one.
    const previousMark = marks.get(record)?.mark ?? (mark === 'y' ? 'n' : 'y');
    const isCancelled = cancelled.has(entry);
    if (isCancelled) changed.add(record);
    else if (mark === previousMark && !possiblySent.has(record)) obsolete.push(entry);
    if (isCancelled && wasSent(entry)) possiblySent.add(record);
    marks.set(record, { entry, mark: isCancelled ? previousMark : mark });
  }
  return { obsolete, remaining: [...marks].flatMap(([record, mark]) => (changed.has(record) ? mark : [])) };
}
