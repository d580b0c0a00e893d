import { type Observable, observable, unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { fieldsOf } from '../../../templates/templateItem.ts';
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

const keyOf = ({ row }: ResultCard) => row.getUniqueKey();
const textOf = ({ item }: ResultCard) => JSON.stringify(fieldsOf(item).map(({ value }) => unwrap(value)));

/**
 * Takes the card from `newCards` that looks the same as a card whose record is no longer among the hits. The server
 * gives a new record another key, and lists the first appointment in place of a new series.
 */
function takeReplacement(card: ResultCard, newCards: ResultCard[]): ResultCard {
  const index = newCards.findIndex((other) => textOf(other) === textOf(card));
  return (index >= 0 && newCards.splice(index, 1)[0]) || card;
}

/**
 * Adds new results, and updates the cards of records that have changed, in their places. If the user may be about to tap a card, pass false as `mayMove`. Then only the last group grows,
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
    const shownKeys = new Set(shown.map(keyOf));
    const cardsOfHits = makeCards(rows);
    const updates = new Map(cardsOfHits.map((card) => [keyOf(card), card]));
    const newCards = cardsOfHits.filter((card) => !shownKeys.has(keyOf(card)));
    const current = shown.map((card) => {
      const update = updates.get(keyOf(card)) ?? takeReplacement(card, newCards);
      return textOf(update) === textOf(card) && keyOf(update) === keyOf(card) ? card : update;
    });
    const canGrow = mayMove || !group || group === groups.at(-1);
    const freePlaces = canGrow ? Math.max(0, limit - shown.length) : 0;
    const cards = [...current, ...newCards.slice(0, freePlaces)];
    const hasHiddenHits = hasMore || newCards.length > freePlaces;
    if (!group) return [{ type, label, cards: observable(cards), hasMore: observable(hasHiddenHits) }];
    if (cards.length > shown.length || current.some((card, index) => card !== shown[index])) group.cards.value = cards;
    group.hasMore.value = hasHiddenHits;
    return [];
  });
  return [...groups, ...added];
}
