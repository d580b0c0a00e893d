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

interface Display {
  /** Maximum number of cards in a group. */
  readonly limit: number;
  /** False if the user may be about to tap a card. */
  readonly mayMove: boolean;
  /** Whether the record is still among the results. `hits` can omit some of them. */
  isFound(row: model.Row): boolean;
  makeCards(rows: readonly model.Row[]): readonly ResultCard[];
}

const keyOf = ({ row }: ResultCard) => row.getUniqueKey();
const textOf = ({ item }: ResultCard) => JSON.stringify(fieldsOf(item).map(({ value }) => unwrap(value)));

/**
 * Takes the card from `newCards` that looks the same as a card whose record is no longer among the hits. The server
 * gives a new record another key, and lists the first appointment in place of a new series.
 */
function takeReplacement(card: ResultCard, newCards: ResultCard[]): ResultCard | undefined {
  const index = newCards.findIndex((other) => textOf(other) === textOf(card));
  return index >= 0 ? newCards.splice(index, 1)[0] : undefined;
}

/**
 * Updates the results: changed records keep their places, missing ones are removed, and new ones are added. If cards
 * shouldn't move, only the last group grows, and the user sees the remaining hits after tapping "Show all". New groups
 * are always added after the others.
 */
export function updateGroups(
  groups: readonly ResultGroup[],
  hits: readonly Hits[],
  { limit, mayMove, isFound, makeCards }: Display,
): readonly ResultGroup[] {
  for (const group of groups) {
    const { rows, hasMore } = hits.find(({ type }) => type === group.type) ?? { rows: [], hasMore: false };
    const shown = group.cards.peek();
    const shownKeys = new Set(shown.map(keyOf));
    const cardsOfHits = makeCards(rows);
    const updates = new Map(cardsOfHits.map((card) => [keyOf(card), card]));
    const newCards = cardsOfHits.filter((card) => !shownKeys.has(keyOf(card)));
    const current = shown.flatMap((card) => {
      const update = updates.get(keyOf(card)) ?? takeReplacement(card, newCards);
      if (!update) return isFound(card.row) ? card : [];
      return textOf(update) === textOf(card) && keyOf(update) === keyOf(card) ? card : update;
    });
    const canGrow = mayMove || group === groups.at(-1);
    const freePlaces = Math.max(0, (canGrow ? limit : shown.length) - current.length);
    const cards = [...current, ...newCards.slice(0, freePlaces)];
    if (cards.length !== shown.length || cards.some((card, index) => card !== shown[index])) group.cards.value = cards;
    group.hasMore.value = hasMore || newCards.length > freePlaces;
  }
  const newGroups = hits
    .filter(({ type }) => !groups.some((group) => group.type === type))
    .map(({ type, label, rows, hasMore }) => {
      const cards = observable(makeCards(rows.slice(0, limit)));
      return { type, label, cards, hasMore: observable(hasMore || rows.length > limit) };
    });
  return [...groups.filter(({ cards }) => cards.peek().length > 0), ...newGroups];
}
