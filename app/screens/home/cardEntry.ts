import { batch, observable } from 'kxs/kxobservable';
import type { CardSetting, HomeCardItem } from '../../kestrix-composites/kx-vkm/home-card/index.ts';

/** Why a card has nothing true to show. */
export type CardProblem = 'failed' | 'notKept';

/** Who is waited for: the device answers at once, the server may take its time. */
export type CardWait = 'device' | 'server';

/** By which the user's choices know a card. Report charts share their resource. */
export const personalisationKey = ({ resource, type, id }: CardSetting): string =>
  type === 'visualization' ? `${resource}.${id}` : resource;

/** Cards that take no room without content. Nothing stands in for them, since that might have to go again. */
const optionalResources = ['salesSuggestions', 'lumafact'];

interface CardHead {
  readonly header: string;
  readonly icon?: string | undefined;
}

/** One card of the page, and how far its content has come. */
export class CardEntry {
  readonly resourceName: string;
  readonly key: string;
  readonly item;
  /** Only while the device is asked for the first time. */
  readonly isUnread = observable(false);
  readonly problem = observable<CardProblem | undefined>(undefined);
  readonly isLoading = observable(false);

  /** The company has nothing for it. */
  readonly isLeftOut = observable(false);

  readonly #head;
  readonly #isOptional: boolean;
  #hasContent = false;
  #wasRead = false;

  constructor(
    readonly cardConfig: CardSetting,
    readonly offeredHead: CardHead,
    item: HomeCardItem,
    /** Of an entry that leads out of the app. */
    readonly link?: string,
  ) {
    this.resourceName = cardConfig.resource;
    this.key = personalisationKey(cardConfig);
    this.#head = observable(offeredHead);
    this.item = observable(item);
    this.#isOptional = optionalResources.includes(this.resourceName);
  }

  /** What the card is called where its content does not show. */
  get head(): CardHead {
    return this.#head.value;
  }

  /** Whether it has something true to show. */
  get isReady(): boolean {
    return !this.problem.value && !this.isLoading.value;
  }

  rename(head: CardHead): void {
    this.#head.value = head;
  }

  show(item: HomeCardItem): void {
    batch(() => {
      this.item.value = item;
      this.#settle(undefined);
    });
  }

  /** What a card has shown stays while it is read again. */
  wait(source: CardWait): void {
    if (this.#hasContent) return;
    this.#wasRead ||= source === 'server';
    batch(() => {
      this.isUnread.value = !this.#wasRead;
      this.isLoading.value = !this.#isOptional;
      this.problem.value = undefined;
    });
  }

  fail(trouble: CardProblem): void {
    batch(() => this.#settle(this.#isOptional ? undefined : trouble));
  }

  #settle(trouble: CardProblem | undefined): void {
    this.#hasContent = trouble === undefined;
    this.#wasRead = true;
    this.isUnread.value = false;
    this.isLoading.value = false;
    this.problem.value = trouble;
  }
}
