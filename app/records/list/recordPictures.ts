import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import { keyOf, type TemplateItem } from '../../templates/templateItem.ts';
import { setAvatarsForList } from '../../templates/values/avatars.ts';

/**
 * Shows pictures of records on their cards, if the device has them. Each card requests its picture once, with one
 * request at a time.
 */
export class RecordPictures {
  readonly #requested = new WeakSet<TemplateItem>();
  #isLoading = false;

  constructor(
    private readonly stateId: string,
    private readonly objectName: string,
    private readonly cards: ObservableArray<TemplateItem>,
    /** Number of cards, from the first one, that get a picture. */
    private readonly limit = Number.POSITIVE_INFINITY,
    /** Returns the key of the record whose picture a card shows. Undefined for a card without a picture. */
    private readonly findKey: (card: TemplateItem) => string | undefined = keyOf,
  ) {}

  /**
   * Loads pictures for the cards that are new since the last call. Also includes cards that are added while pictures
   * are loading.
   */
  async load(): Promise<void> {
    const { stateId, objectName } = this;
    const shown = this.cards.peek().slice(0, this.limit);
    const cards = shown.filter((card) => card.avatarItem && !this.#requested.has(card));
    if (this.#isLoading || cards.length === 0) return;
    this.#isLoading = true;
    for (const card of cards) this.#requested.add(card);
    const keys = Object.fromEntries(cards.map((card) => [keyOf(card), this.findKey(card)]));
    const pictureKeys = Object.values(keys).filter((key) => key !== undefined);
    await state.store.dispatch(actions.fetchAvatarList(stateId, objectName, pictureKeys));
    const pictures = state.store.getState().avatars[stateId]?.[objectName]?.data ?? {};
    await setAvatarsForList(observableArray(cards), pictures, true, keys);
    this.#isLoading = false;
    await this.load();
  }
}
