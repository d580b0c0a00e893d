import type { ViewModelContext } from 'kxs/kxcomposite';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable, unwrap, watch } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { say } from '../../../../i18n/recordSummary.ts';
import type { CardItem } from '../../card/cardTypes.ts';
import { raise } from '../elementEvents.ts';
import headingView from './heading.html?raw';
import { Strip, shownRows } from './strip.ts';
import { putPrimaryFirst } from './stripRows.ts';
import type { StripProperties, StripTitle } from './stripTypes.ts';

/** Lists are fetched in pages of this size, so a count says no more from here on. */
const countLimit = 50;

const lackTexts = {
  waiting: 'summary.LOADING',
  failed: 'summary.LIST_FAILED',
  unknown: 'summary.LIST_OFFLINE',
} as const;

/** A child collection or related records, as the horizontal and the vertical strip have them in common. */
export abstract class RelatedStrip<Item extends CardItem, Properties extends StripProperties<Item>> extends Strip {
  readonly items = observable<readonly Item[]>([]);
  readonly showMore = observable(false);
  /** The title and the count, for `kx-bind-dom`. */
  readonly heading = { view: HtmlUtils.stringToNodeArray(headingView), data: this };
  protected readonly properties: Properties;
  #stopArranging: (() => void) | undefined;

  constructor({ element, properties }: ViewModelContext<Properties>) {
    super(element);
    this.properties = properties;
  }

  get title(): StripTitle | undefined {
    return this.properties.stripTitle;
  }

  /** Undefined where no count is shown. */
  get count(): number | undefined {
    return this.properties.hideCount || this.properties.lack ? undefined : (unwrap(this.title?.count) ?? undefined);
  }

  get countText(): string {
    const { count = 0 } = this;
    if (count >= countLimit) return `${countLimit}+`;
    return unwrap(this.title?.isCutOff) ? `${count}+` : String(count);
  }

  get lackText(): string {
    const { lack } = this.properties;
    return lack ? say(lackTexts[lack]) : '';
  }

  get canTryAgain(): boolean {
    return this.properties.lack === 'failed';
  }

  readonly idOf = ({ itemKey }: Item): string =>
    `${this.title?.name ?? ''}-${unwrap(unwrap<{ readonly value?: unknown } | undefined>(itemKey)?.value) ?? ''}`;

  /** Follows the values too: a page fills the same items again, and then another one may be the primary. */
  connected(): void {
    this.#stopArranging = watch(() => {
      try {
        this.#arrange(this.properties.items ?? []);
      } catch (error) {
        log.VKCoreLogger.getLogger().error('The cards of a strip could not be arranged: ', error);
      }
    });
  }

  disconnected(): void {
    this.#stopArranging?.();
  }

  createAction(): void {
    raise(this.element, 'cardStripCreate', this.title);
  }

  showMoreAction(): void {
    raise(this.element, 'showMore', this.title);
  }

  tryAgain(): void {
    raise(this.element, 'tryAgain', null);
  }

  /** Gets all rows, in the order in which they stand. */
  protected arranged?(rows: readonly Item[]): void;

  #arrange(given: readonly Item[]): void {
    // In the chat, users name a card by its place among the records found.
    const rows = this.properties.mode === 'bot' ? given : putPrimaryFirst(given);
    // The number that a chosen card tells is then its place in the host's list too.
    if (!Object.isFrozen(given)) Object.assign(given, rows);
    this.items.value = rows.slice(0, shownRows);
    this.showMore.value = rows.length > shownRows;
    this.arranged?.(rows);
  }
}
