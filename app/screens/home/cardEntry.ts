import { batch, observable } from 'kxs/kxobservable';
import type { CardSetting, HomeCardItem } from '../../kestrix-composites/kx-vkm/home-card/index.ts';

/** Why a card has no reliable content: the request failed, or the device is offline and doesn't have the answer. */
export type CardProblem = 'failed' | 'notKept';

/** The source that the card is waiting for. The device answers immediately, the server may take a while. */
export type CardWait = 'device' | 'server';

/**
 * Returns the key of a card in the user's settings. Report charts share their resource, so their key includes the id.
 */
export const personalisationKey = ({ resource, type, id }: CardSetting): string =>
  type === 'visualization' ? `${resource}.${id}` : resource;

/**
 * These cards are hidden while they have no content. They have no placeholder either, since it might have to disappear
 * again.
 */
const optionalResources = ['salesSuggestions', 'lumafact'];

interface CardHead {
  readonly header: string;
  readonly icon?: string | undefined;
}

/** A card of the home page, and its loading state. */
export class CardEntry {
  readonly resourceName: string;
  readonly key: string;
  readonly item;
  /** True only while the device is being read for the first time. */
  readonly isUnread = observable(false);
  readonly problem = observable<CardProblem | undefined>(undefined);
  readonly isLoading = observable(false);

  /** True if the company has no content for this card. */
  readonly isLeftOut = observable(false);

  /** Time at which the content was last shown. */
  shownAt = new Date();

  readonly #head;
  readonly #isOptional: boolean;
  #hasContent = false;
  #wasRead = false;

  constructor(
    readonly cardConfig: CardSetting,
    readonly defaultHead: CardHead,
    item: HomeCardItem,
    /** Set if the card opens a page outside the app. */
    readonly link?: string,
  ) {
    this.resourceName = cardConfig.resource;
    this.key = personalisationKey(cardConfig);
    this.#head = observable(defaultHead);
    this.item = observable(item);
    this.#isOptional = optionalResources.includes(this.resourceName);
  }

  /** Title and icon that are shown while the card has no content. */
  get head(): CardHead {
    return this.#head.value;
  }

  /** True when the card has reliable content. */
  get isReady(): boolean {
    return !this.problem.value && !this.isLoading.value;
  }

  rename(head: CardHead): void {
    this.#head.value = head;
  }

  show(item: HomeCardItem): void {
    batch(() => {
      this.item.value = item;
      this.shownAt = new Date();
      this.#settle(undefined);
    });
  }

  /** Shows that the card is loading. Existing content stays visible. */
  wait(source: CardWait): void {
    if (this.#hasContent) return;
    this.#wasRead ||= source === 'server';
    batch(() => {
      this.isUnread.value = !this.#wasRead;
      this.isLoading.value = !this.#isOptional;
      this.problem.value = undefined;
    });
  }

  fail(problem: CardProblem): void {
    batch(() => this.#settle(this.#isOptional ? undefined : problem));
  }

  #settle(problem: CardProblem | undefined): void {
    this.#hasContent = problem === undefined;
    this.#wasRead = true;
    this.isUnread.value = false;
    this.isLoading.value = false;
    this.problem.value = problem;
  }
}
