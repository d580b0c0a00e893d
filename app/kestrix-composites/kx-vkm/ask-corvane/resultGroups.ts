import { type Observable, observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import type { ResultCard } from './resultCards.ts';

/** Cards under one heading. */
export interface ResultGroup {
  /** Type of the records. Empty if the group contains several types. */
  readonly type: string;
  readonly label: string;
  readonly cards: Observable<readonly ResultCard[]>;
  /** Whether there are more hits than cards. */
  readonly hasMore: Observable<boolean>;
}

export interface Hits {
  readonly type: string;
  readonly label: string;
  readonly rows: readonly model.Row[];
  /** Whether the server found more records than it sent. */
  readonly hasMore: boolean;
}

type MakeCards = (rows: readonly model.Row[]) => readonly ResultCard[];

/**
 * Adds new results. If the user may be about to tap a card, pass false as `mayMove`. Then only the last group grows,
 * and the user sees the remaining hits after tapping "Show all". New groups are always added after the others.
 */
export function addHits(
  groups: readonly ResultGroup[],
  hits: readonly Hits[],
  limit: number,
  makeCards: MakeCards,
  mayMove: boolean,
): readonly ResultGroup[] {
  const added = hits.flatMap(({ type, label, rows, hasMore }) => {
    const group = groups.find((other) => other.type === type);
    const shown = group?.cards.peek() ?? [];
    const keys = new Set(shown.map(({ row }) => row.getUniqueKey()));
    const newRows = rows.filter((row) => !keys.has(row.getUniqueKey()));
    const canGrow = mayMove || !group || group === groups.at(-1);
    const freePlaces = canGrow ? Math.max(0, limit - shown.length) : 0;
    const cards = [...shown, ...makeCards(newRows.slice(0, freePlaces))];
    const hasHiddenHits = hasMore || newRows.length > freePlaces;
    if (!group) return [{ type, label, cards: observable(cards), hasMore: observable(hasHiddenHits) }];
    if (cards.length > shown.length) group.cards.value = cards;
    group.hasMore.value = hasHiddenHits;
    return [];
  });
  return [...groups, ...added];
}
