import { batch, observable } from 'kxs/kxobservable';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';
import { readList, storeList, withKey } from './storedLists.ts';

type Card = Pick<CardEntry, 'key'>;

/** Which cards the user wants, and in which order. Changes count for good once they are stored. */
export class Personalisation {
  readonly hiddenCards = observable(readList('hiddenCards'));
  readonly reorderedList = observable(readList('reorderedList'));

  /** Cards that the user has never placed follow the others. */
  reorderHomePageCards<Entry extends Card>(cards: readonly Entry[]): readonly Entry[] {
    return this.#orderWith(cards).flatMap((key) => cards.filter((card) => card.key === key));
  }

  isHidden({ key }: Card): boolean {
    return this.hiddenCards.value.includes(key);
  }

  toggle(card: Card): void {
    const isToHide = !this.isHidden(card);
    logGesture(isToHide ? Constants.HOME_PAGE_HIDE_ACTION : Constants.HOME_PAGE_SHOW_ACTION);
    this.hiddenCards.value = withKey(this.hiddenCards.value, card.key, isToHide);
  }

  /** To the place of another card. Those that are not offered just now keep theirs. */
  move(card: Card, target: Card, cards: readonly Card[]): void {
    const keys = this.#orderWith(cards);
    this.reorderedList.value = withKey(keys, card.key, false).toSpliced(keys.indexOf(target.key), 0, card.key);
  }

  /** A recommendation at the top does not count beside other cards: often there is none. */
  hidesAll(cards: readonly Card[]): boolean {
    const [first, ...others] = this.reorderHomePageCards(cards);
    const counted = first?.key === 'salesSuggestions' && others.length > 0 ? others : cards;
    return counted.every((card) => this.isHidden(card));
  }

  store(cards: readonly Card[]): void {
    storeList('hiddenCards', this.hiddenCards.value);
    storeList('reorderedList', this.#orderWith(cards));
  }

  /** Back to what is stored. */
  revert(): void {
    batch(() => {
      this.hiddenCards.value = readList('hiddenCards');
      this.reorderedList.value = readList('reorderedList');
    });
  }

  reset(): void {
    storeList('hiddenCards', []);
    storeList('reorderedList', []);
    this.revert();
  }

  #orderWith(cards: readonly Card[]): readonly string[] {
    return [...new Set([...this.reorderedList.value, ...cards.map(({ key }) => key)])];
  }
}
