import { Constants } from '../../constants/index.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import { type Entry, wasSent } from './waitingWrites.ts';

interface LeftMark {
  readonly entry: Entry;
  readonly mark: 'y' | 'n';
}

/**
 * What becomes of favourite marks of which some are cancelled. `left` has the one that each of their records is left with.
 * `vain` are those marks that only took a cancelled one back, which the server never had.
 */
export function cancelMarks(waiting: readonly Entry[], cancelled: ReadonlySet<Entry>) {
  const marks = new Map<string, LeftMark>();
  const changed = new Set<string>();
  const unsure = new Set<string>();
  const vain: Entry[] = [];
  for (const entry of waiting) {
    if (entry.type !== Constants.OFFLINE_TRANSACTION_TYPE_SET_FAVORITE_METHOD) continue;
    const mark = getFavoriteFieldValueFromPayload(entry.modifiedPayload ?? {}, 'favoriteValue');
    if (!mark) continue;
    const record = `${entry.objectType} ${entry.primaryKey}`;
    // Each takes the place of its opposite.
    const before = marks.get(record)?.mark ?? (mark === 'y' ? 'n' : 'y');
    const isCancelled = cancelled.has(entry);
    if (isCancelled) changed.add(record);
    else if (mark === before && !unsure.has(record)) vain.push(entry);
    if (isCancelled && wasSent(entry)) unsure.add(record);
    marks.set(record, { entry, mark: isCancelled ? before : mark });
  }
  return { vain, left: [...marks].flatMap(([record, mark]) => (changed.has(record) ? mark : [])) };
}
