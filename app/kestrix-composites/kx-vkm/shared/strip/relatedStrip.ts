import type { ViewModelContext } from 'kxs/kxcomposite';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable, unwrap, watch } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { say } from '../../../../i18n/recordSummary.ts';
import type { CardItem } from '../../card/cardTypes.ts';
import { emitEvent } from '../elementEvents.ts';
import headingView from './heading.html?raw';
import { Strip, shownRows } from './strip.ts';
import { putPrimaryFirst } from './stripRows.ts';
import type { StripProperties, StripTitle } from './stripTypes.ts';

/** Page size of fetched lists. A list that reaches it may contain more records, so its count gets a "+". */
const countLimit = 50;

const missingReasonTexts = {
  waiting: 'summary.LOADING',
  failed: 'summary.LIST_FAILED',
  unknown: 'summary.LIST_OFFLINE',
} as const;

/** Common base of the horizontal and the vertical strip, for a child collection or related records. */
export abstract class RelatedStrip<Item extends CardItem, Properties extends StripProperties<Item>> extends Strip {
  readonly items = observable<readonly Item[]>([]);
  readonly showMore = observable(false);
  /** Title and count, for `kx-bind-dom`. */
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

  /** Undefined if no count is shown. */
  get count(): number | undefined {
    return this.properties.hideCount || this.properties.lack ? undefined : (unwrap(this.title?.count) ?? undefined);
  }

  get countText(): string {
    const { count = 0 } = this;
    if (count >= countLimit) return `${countLimit}+`;
    return unwrap(this.title?.isCutOff) ? `${count}+` : String(count);
  }

  get missingReason(): string {
    const { lack } = this.properties;
    return lack ? say(missingReasonTexts[lack]) : '';
  }

  get canTryAgain(): boolean {
    return this.properties.lack === 'failed';
  }

  readonly idOf = ({ itemKey }: Item): string =>
    `${this.title?.name ?? ''}-${unwrap(unwrap<{ readonly value?: unknown } | undefined>(itemKey)?.value) ?? ''}`;

  /**
   * Also watches the values, since pages reuse their items for other records, and another one may then be the primary.
   */
  connected(): void {
    this.#stopArranging = watch(() => {
      try {
        this.#arrange(this.properties.items ?? []);
      } catch (error) {
        log.VKCoreLogger.getLogger().error('Failed to arrange the cards of a strip: ', error);
      }
    });
  }

  disconnected(): void {
    this.#stopArranging?.();
  }

  createAction(): void {
    emitEvent(this.element, 'cardStripCreate', this.title);
  }

  showMoreAction(): void {
    emitEvent(this.element, 'showMore', this.title);
  }

  tryAgain(): void {
    emitEvent(this.element, 'tryAgain', null);
  }

  /** Called with all rows, in display order. */
  protected arranged?(rows: readonly Item[]): void;

  #arrange(given: readonly Item[]): void {
    // In the chat, users refer to a card by its position among the found records.
    const rows = this.properties.mode === 'bot' ? given : putPrimaryFirst(given);
    // The index that a chosen card reports is then also its position in the host's list.
    if (!Object.isFrozen(given)) Object.assign(given, rows);
    this.items.value = rows.slice(0, shownRows);
    this.showMore.value = rows.length > shownRows;
    this.arranged?.(rows);
  }
}
