import { batch, observable } from 'kxs/kxobservable';
import { logGesture } from '../../../shell/userActionLog.ts';
import { Constants, type UserActionId } from '../../../vocabulary/index.ts';
import { type ListName, readList, storeList, withKey } from './storedLists.ts';

interface Card {
  readonly key: string;
}

/** Where the choices for the cards of a page are kept, and what the log of usage calls them. */
interface Keeping {
  readonly hidden: ListName;
  readonly order: ListName;
  readonly hide: UserActionId;
  readonly show: UserActionId;
}

const ofHomePage: Keeping = {
  hidden: 'hiddenCards',
  order: 'reorderedList',
  hide: Constants.HOME_PAGE_HIDE_ACTION,
  show: Constants.HOME_PAGE_SHOW_ACTION,
};

/** Which cards the user wants, and in which order. Changes count for good once they are stored. */
export class Personalisation {
  readonly hiddenCards;
  readonly reorderedList;

  constructor(private readonly keeping = ofHomePage) {
    this.hiddenCards = observable(readList(keeping.hidden));
    this.reorderedList = observable(readList(keeping.order));
  }

  /** Cards that the user has never placed follow the others. */
  reorderHomePageCards<Entry extends Card>(cards: readonly Entry[]): readonly Entry[] {
    return this.#orderWith(cards).flatMap((key) => cards.filter((card) => card.key === key));
  }

  isHidden({ key }: Card): boolean {
    return this.hiddenCards.value.includes(key);
  }

  toggle(card: Card): void {
    const isToHide = !this.isHidden(card);
    logGesture(isToHide ? this.keeping.hide : this.keeping.show);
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
    storeList(this.keeping.hidden, this.hiddenCards.value);
    storeList(this.keeping.order, this.#orderWith(cards));
  }

  /** Back to what is stored. */
  revert(): void {
    batch(() => {
      this.hiddenCards.value = readList(this.keeping.hidden);
      this.reorderedList.value = readList(this.keeping.order);
    });
  }

  reset(): void {
    storeList(this.keeping.hidden, []);
    storeList(this.keeping.order, []);
    this.revert();
  }

  #orderWith(cards: readonly Card[]): readonly string[] {
    return [...new Set([...this.reorderedList.value, ...cards.map(({ key }) => key)])];
  }
}
