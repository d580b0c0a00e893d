import { batch, observable } from 'kxs/kxobservable';
import { logGesture } from '../../../shell/userActionLog.ts';
import { Constants, type UserActionId } from '../../../vocabulary/index.ts';
import { type ListName, readList, storeList, withKey } from './storedLists.ts';

interface Card {
  readonly key: string;
}

/** Storage keys for the card choices of a page, and the names of the user's actions in the usage log. */
interface CardPreferenceKeys {
  readonly hidden: ListName;
  readonly order: ListName;
  readonly hide: UserActionId;
  readonly show: UserActionId;
}

const homePageKeys: CardPreferenceKeys = {
  hidden: 'hiddenCards',
  order: 'reorderedList',
  hide: Constants.HOME_PAGE_HIDE_ACTION,
  show: Constants.HOME_PAGE_SHOW_ACTION,
};

/** The user's choice of visible cards, and their order. Changes are only permanent after `store()`. */
export class Personalisation {
  readonly hiddenCards;
  readonly reorderedList;

  constructor(private readonly preferenceKeys = homePageKeys) {
    this.hiddenCards = observable(readList(preferenceKeys.hidden));
    this.reorderedList = observable(readList(preferenceKeys.order));
  }

  /** Cards without a stored place come last. */
  reorderHomePageCards<Entry extends Card>(cards: readonly Entry[]): readonly Entry[] {
    return this.#orderWith(cards).flatMap((key) => cards.filter((card) => card.key === key));
  }

  isHidden({ key }: Card): boolean {
    return this.hiddenCards.value.includes(key);
  }

  toggle(card: Card): void {
    const shouldHide = !this.isHidden(card);
    logGesture(shouldHide ? this.preferenceKeys.hide : this.preferenceKeys.show);
    this.hiddenCards.value = withKey(this.hiddenCards.value, card.key, shouldHide);
  }

  /** Moves a card to the place of another one. Cards that aren't in `cards` right now keep their places. */
  move(card: Card, target: Card, cards: readonly Card[]): void {
    const keys = this.#orderWith(cards);
    this.reorderedList.value = withKey(keys, card.key, false).toSpliced(keys.indexOf(target.key), 0, card.key);
  }

  /**
   * Whether the user has hidden all cards. A suggestions card at the top doesn't count if there are others, since there
   * often are no suggestions.
   */
  hidesAll(cards: readonly Card[]): boolean {
    const [first, ...others] = this.reorderHomePageCards(cards);
    const relevantCards = first?.key === 'salesSuggestions' && others.length > 0 ? others : cards;
    return relevantCards.every((card) => this.isHidden(card));
  }

  store(cards: readonly Card[]): void {
    storeList(this.preferenceKeys.hidden, this.hiddenCards.value);
    storeList(this.preferenceKeys.order, this.#orderWith(cards));
  }

  /** Whether there are changes that weren't stored. */
  get isChanged(): boolean {
    const { hidden, order } = this.preferenceKeys;
    const isStored = (keys: readonly string[], name: ListName) => keys.join() === readList(name).join();
    return !isStored(this.hiddenCards.value, hidden) || !isStored(this.reorderedList.value, order);
  }

  /** Discards changes that weren't stored. */
  revert(): void {
    batch(() => {
      this.hiddenCards.value = readList(this.preferenceKeys.hidden);
      this.reorderedList.value = readList(this.preferenceKeys.order);
    });
  }

  reset(): void {
    storeList(this.preferenceKeys.hidden, []);
    storeList(this.preferenceKeys.order, []);
    this.revert();
  }

  #orderWith(cards: readonly Card[]): readonly string[] {
    return [...new Set([...this.reorderedList.value, ...cards.map(({ key }) => key)])];
  }
}
