import type { ViewModelContext } from 'kxs/kxcomposite';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable, unwrap, watch } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { say } from '../../../../i18n/recordSummary.ts';
import { toMidSentence } from '../../../../i18n/toMidSentence.ts';
import type { CardItem } from '../../card/cardTypes.ts';
import { emitEvent } from '../elementEvents.ts';
import headingView from './heading.html?raw';
import { maxShownCards, Strip } from './strip.ts';
import { putPrimaryFirst } from './stripRows.ts';
import type { StripProperties, StripTitle } from './stripTypes.ts';

/** Page size of fetched lists. A list with this many records may have more on the server, so its count gets a "+". */
const pageSize = 50;

const missingReasonTexts = {
  waiting: 'summary.LOADING',
  failed: 'summary.LIST_FAILED',
  unknown: 'summary.LIST_OFFLINE',
} as const;

/**
 * Base class of the horizontal and the vertical strip. They show the items of a child collection, or related records.
 */
export abstract class RelatedStrip<Item extends CardItem, Properties extends StripProperties<Item>> extends Strip {
  readonly items = observable<readonly Item[]>([]);
  readonly showMore = observable(false);
  /** Title and count, for `kx-bind-dom`. */
  readonly heading = { view: HtmlUtils.stringToNodeArray(headingView), data: this };
  protected readonly properties: Properties;
  #stopWatching: (() => void) | undefined;

  constructor({ element, properties }: ViewModelContext<Properties>) {
    super(element);
    this.properties = properties;
  }

  get title(): StripTitle | undefined {
    return this.properties.stripTitle;
  }

  /** Undefined if no count is shown, for example because only the server knows whether there are records. */
  get count(): number | undefined {
    const count = unwrap(this.title?.count) ?? undefined;
    const isUnknown = this.properties.lack || (count === 0 && unwrap(this.title?.isCutOff));
    return this.properties.hideCount || isUnknown ? undefined : count;
  }

  get hasMoreCards(): boolean {
    return (this.count ?? 0) > maxShownCards;
  }

  get countText(): string {
    const { count = 0 } = this;
    if (count >= pageSize) return `${pageSize}+`;
    return unwrap(this.title?.isCutOff) ? `${count}+` : String(count);
  }

  /** Text of the button in a form that adds several existing records, or opens a form for a single new one. */
  get addText(): string {
    const { label = '', labelSingular = label, props } = this.title ?? {};
    return say('labels.ADD_OBJECT_LABEL', toMidSentence(props?.relationship === 'M2M' ? label : labelSingular));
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
   * Arranges the cards again when the items or their values change. Pages reuse the items for other records, so a
   * change of values can make another record the primary one.
   */
  connected(): void {
    this.#stopWatching = watch(() => {
      try {
        this.#arrange(this.properties.items ?? []);
      } catch (error) {
        log.VKCoreLogger.getLogger().error('Failed to arrange the cards of a strip: ', error);
      }
    });
  }

  disconnected(): void {
    this.#stopWatching?.();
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
  protected onArranged?(rows: readonly Item[]): void;

  #arrange(hostRows: readonly Item[]): void {
    // In the assistant's chat, users refer to a card by its position among the found records, so the order stays.
    const rows = this.properties.mode === 'bot' ? hostRows : putPrimaryFirst(hostRows);
    // Sorts the host's own array, too, so that the index that a chosen card reports is valid there.
    if (!Object.isFrozen(hostRows)) Object.assign(hostRows, rows);
    this.items.value = rows.slice(0, maxShownCards);
    this.showMore.value = rows.length > maxShownCards;
    this.onArranged?.(rows);
  }
}
