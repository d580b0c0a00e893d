import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import { keyOf, type TemplateItem } from '../../templates/templateItem.ts';
import { setAvatarsForList } from '../../templates/values/avatars.ts';

/** Puts the pictures that the device has of records on their cards. Each card asks once, and one request runs at a time. */
export class RecordPictures {
  readonly #asked = new WeakSet<TemplateItem>();
  #isLoading = false;

  constructor(
    private readonly stateId: string,
    private readonly objectName: string,
    private readonly cards: ObservableArray<TemplateItem>,
    /** Only so many cards from the first one get a picture. */
    private readonly limit = Number.POSITIVE_INFINITY,
    /** Whose picture a card shows. Undefined for a card without one. */
    private readonly findKey: (card: TemplateItem) => string | undefined = keyOf,
  ) {}

  /** For the cards that have come since the last time, and those that come meanwhile. */
  async load(): Promise<void> {
    const { stateId, objectName } = this;
    const shown = this.cards.peek().slice(0, this.limit);
    const cards = shown.filter((card) => card.avatarItem && !this.#asked.has(card));
    if (this.#isLoading || cards.length === 0) return;
    this.#isLoading = true;
    for (const card of cards) this.#asked.add(card);
    const keys = Object.fromEntries(cards.map((card) => [keyOf(card), this.findKey(card)]));
    const wanted = Object.values(keys).filter((key) => key !== undefined);
    await state.store.dispatch(actions.fetchAvatarList(stateId, objectName, wanted));
    const pictures = state.store.getState().avatars[stateId]?.[objectName]?.data ?? {};
    await setAvatarsForList(observableArray(cards), pictures, true, keys);
    this.#isLoading = false;
    await this.load();
  }
}
