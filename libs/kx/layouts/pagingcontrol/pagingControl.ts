/*
 * Connects paged data with a view, which is either a page navigation or a link that loads more.
 * Turns go through `page` to `#requests`, which calls back `#setPage`, and that asks the data for
 * the page; `loadNext` leads to `#load` instead. Neither path updates the view itself: data
 * events, changed options and failed turns lead to `#queueRefresh`, which runs `#show` in a
 * microtask with fresh facts from the data. `#draw` builds an empty view, so a refresh has to
 * follow it. Data events and resizes are followed between `_SetupResources` and
 * `_ReleaseResources`.
 */
import type { ElementOf } from '../../elements/element.ts';
import { Context } from '../../kernel/busy/context.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/domUtils.ts';
import { isPressedIn, whenReleased } from '../../kernel/dom/press.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { attachGestures, detachGestures, RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { LoadMore } from './loadMore.ts';
import {
  followPagedData,
  hasNext,
  hasPrevious,
  isPagedData,
  isProvider,
  type PagedData,
  type PageFacts,
  readFacts,
} from './pagedData.ts';
import { type ArrowName, PageNavigation, pageAttribute } from './pageNavigation.ts';
import { PageRequests } from './pageRequests.ts';
import { defaultValues, type PagingControlOptions, pagingControl, type Translate } from './pagingControlOptions.ts';
import '../../kernel/theme/index.css';
import './pagingControl.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-paging-control': ElementOf<typeof pagingControl, PagingControl>;
  }
}

/** Shows the current page of its data, and lets users turn to others. */
export class PagingControl extends BaseComponent<PagingControlOptions> {
  static override readonly widgetName: string = 'kxPagingControl';
  static override readonly defaults: object = pagingControl.defaults;

  readonly #pageLabel = document.createElement('span');
  readonly #content = document.createElement('div');
  /**
   * Decides when `#setPage` runs. Requests for the pages 1, 2 and 3 made at the same time end in
   * one call, for page 3.
   */
  readonly #requests = new PageRequests((page) => this.#setPage(page));
  /**
   * Replaced by `#draw`. Its class tells the other methods which mode is drawn.
   */
  #view: PageNavigation | LoadMore | undefined;
  #data: PagedData | undefined;
  /** The data whose initial page was already requested. */
  #startedData: PagedData | undefined;
  #unsubscribe: (() => void) | undefined;
  /**
   * True from the first change until the queued refresh starts.
   */
  #isRefreshDue = false;
  /**
   * Keeps a second load from starting while one is running.
   */
  #isLoading = false;
  /** Index of the first item in the last block that was loaded. */
  #blockStart = 0;

  /** Turns to a page. The first one is 0. Resolves to false if the data stays on its page. */
  page(index: number): Promise<boolean> {
    return this.#runWhileBusy('is setting page.', () => this.#requests.request(index));
  }

  firstPage(): Promise<boolean> {
    return this.page(0);
  }

  previousPage(): Promise<boolean> {
    return this.page(this.#facts.page - 1);
  }

  nextPage(): Promise<boolean> {
    return this.page(this.#facts.page + 1);
  }

  lastPage(): Promise<boolean> {
    // Pages count from 0, so the last of 5 pages is 4.
    return this.page(this.#facts.pageCount - 1);
  }

  /** Loads the next block of items. */
  async loadNext(): Promise<void> {
    const { start, count } = this.#facts;
    // The first item that isn't shown yet: with `start` 0 and `count` 20, the next block starts at
    // 20.
    await this.#load(start + count);
  }

  override refresh(): void {
    super.refresh();
    this.#queueRefresh();
  }

  /**
   * Takes back what `_ComponentCreate` has added to the element: both children, the classes and
   * the unique ID.
   */
  override destroy(): void {
    super.destroy();
    this.#pageLabel.remove();
    this.#content.remove();
    this.element.classList.remove('kx-pagingcontrol', 'kx-component');
    this.removeUniqueId();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    if (!locator?.subId) return super.getNodeBySubId(locator);
    if (locator.subId === 'kx-pagingcontrol-nav-page') {
      // Page links aren't listed in `#parts`, but found by their page, counted from 0. Escaping
      // keeps the selector valid for any index.
      return this.#content.querySelector(`[${pageAttribute}="${CSS.escape(String(locator.index))}"]`);
    }
    return this.#parts.find(([subId]) => subId === locator.subId)?.[1] ?? null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    // A text node has no `closest`, so the search starts at its parent.
    const element = node instanceof Element ? node : node.parentElement;
    const link = element?.closest('.kx-pagingcontrol-nav-page');
    if (link) return { subId: 'kx-pagingcontrol-nav-page', index: link.getAttribute(pageAttribute) };
    // `#parts` lists the parts of a text before the text itself, so that the innermost element is found.
    const part = this.#parts.find(([, partElement]) => partElement.contains(node));
    return part ? { subId: part[0] } : super.getSubIdByNode(node);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    this.uniqueId();
    element.classList.add('kx-pagingcontrol', 'kx-component');
    // Derived from the ID of the element, so `uniqueId` has to run first.
    this.#pageLabel.id = `${element.id}_acc_page_label`;
    this.#pageLabel.className = 'kx-helper-hidden-accessible';
    this.#pageLabel.role = 'status';
    this.#pageLabel.ariaLive = 'assertive';
    this.#reportPage(0);
    this.#content.className = 'kx-pagingcontrol-content';
    element.append(this.#pageLabel, this.#content);
    // `#draw` replaces the children of the content but keeps the element itself, so one listener
    // serves all views.
    this.#content.addEventListener('swipe', (event) => this.#handleSwipe(event));
    this.#draw();
    this.#readData();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#subscribe();
    // `#fit` is a field and not a method, so that `_ReleaseResources` can remove the very same
    // function.
    addResizeListener(this.element, this.#fit, 25, true);
    // Events were not followed until now, so the view may be out of date.
    this.#queueRefresh();
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
    removeResizeListener(this.element, this.#fit);
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // Must come first, because the methods below read the new value through `option`.
    super._setOption(name, value, flags);
    if (name === 'data') {
      // `#subscribe` follows whatever `#data` holds, so the new data has to be read before.
      this.#readData();
      this.#subscribe();
    } else if (name === 'mode' || name === 'pageOptions' || name === 'translations') {
      this.#draw();
    }
    // Changes to the appearance must not take the user back to the first page.
    if (name === 'mode' || name === 'pageSize') void this.page(0);
    // Fills a view that was just built, and applies options such as `overflow` and
    // `loadMoreOptions` that need no new view.
    this.#queueRefresh();
  }

  /**
   * Read from the data on each access. Code that needs several values of the same moment should
   * take them from one result.
   */
  get #facts(): PageFacts {
    return readFacts(this.#data, this.#pageSize ?? defaultValues.pageSize);
  }

  /** Undefined if the data has its own page size, but doesn't report it before it shows a page. */
  get #pageSize(): number | undefined {
    const ownPageSize = this.option('pageSize');
    if (ownPageSize) return ownPageSize;
    const dataPageSize = this.#data?.getPageSize?.() ?? defaultValues.pageSize;
    return dataPageSize > 0 ? dataPageSize : undefined;
  }

  /**
   * Lists the parts of the current view by sub-ID. It is built anew for each lookup, since `#draw`
   * replaces the view.
   */
  get #parts(): readonly (readonly [string, HTMLElement])[] {
    const view = this.#view;
    if (view instanceof LoadMore) {
      return [
        ['kx-pagingcontrol-load-more-link', view.link],
        ['kx-pagingcontrol-load-more-range-current', view.range.current],
        ['kx-pagingcontrol-load-more-range-max', view.range.total],
        ['kx-pagingcontrol-load-more-range', view.range.element],
        ['kx-pagingcontrol-load-more-max-rows', view.maxRows],
      ];
    }
    if (!view) return [];
    const { arrows, input, summary } = view;
    const parts = [...arrows].map(([name, arrow]) => [`kx-pagingcontrol-nav-${name}`, arrow] as const);
    if (!input) return parts;
    return [
      ...parts,
      ['kx-pagingcontrol-nav-input', input.input],
      ['kx-pagingcontrol-nav-input-max', input.maximum],
      ['kx-pagingcontrol-nav-input-summary-current', summary.current],
      ['kx-pagingcontrol-nav-input-summary-max', summary.total],
      ['kx-pagingcontrol-nav-input-summary', summary.element],
    ];
  }

  /**
   * An arrow function, so that views can keep it and call it without the control.
   */
  readonly #translate: Translate = (key, parameters = {}) => this.getTranslatedString(key, parameters);

  #draw(): void {
    const content = this.#content;
    const translate = this.#translate;
    // The content outlives its views, so gestures of the previous mode or orientation would
    // otherwise stay attached.
    detachGestures(content);
    const isPaged = this.option('mode') !== 'loadMore';
    // Null removes the attribute, so a list that loads more isn't announced as navigation.
    content.role = isPaged ? 'navigation' : null;
    content.ariaLabel = isPaged ? translate('labelAccPaging') : null;
    if (isPaged) {
      const { orientation, type, maxPageLinks } = this.option('pageOptions') ?? {};
      const isVertical = orientation === 'vertical';
      // The view gets these options just once, which is why a change to them needs another
      // `#draw`.
      this.#view = new PageNavigation({
        isVertical,
        type: type ?? 'numbers',
        maxPageLinks: maxPageLinks ?? defaultValues.maxPageLinks,
        isRtl: this._GetReadingDirection() === 'rtl',
        translate,
        turn: (page) => void this.page(page),
        move: (to) => void this.#move(to),
      });
      attachGestures(content, { swipe: isVertical ? 'vertical' : 'horizontal' });
    } else {
      this.#view = new LoadMore(translate, () => void this.loadNext());
    }
    content.replaceChildren(this.#view.element);
  }

  #move(to: ArrowName): Promise<boolean> {
    const moves = {
      first: () => this.firstPage(),
      previous: () => this.previousPage(),
      next: () => this.nextPage(),
      last: () => this.lastPage(),
    };
    return moves[to]();
  }

  #handleSwipe(event: Event): void {
    if (!(event instanceof RecognizedGestureEvent) || event.gesture.pointerType === 'mouse') return;
    event.preventDefault();
    const { direction } = event.gesture;
    // Moving the finger left or up brings in what follows: a swipe from x = 200 to x = 100 turns
    // to the next page.
    const isForward = direction === 'left' || direction === 'up';
    const facts = this.#facts;
    if (isForward ? hasNext(facts) : hasPrevious(facts)) void this.#move(isForward ? 'next' : 'previous');
  }

  #readData(): void {
    const data = this.option('data');
    this.#data = isPagedData(data) ? data : undefined;
    // The position belongs to the previous data.
    this.#blockStart = 0;
  }

  #subscribe(): void {
    // Without this, events of the previous data would still be handled.
    this.#unsubscribe?.();
    this.#unsubscribe =
      this.#data && followPagedData(this.#data, (type, payload) => this.#handleDataEvent(type, payload));
  }

  #handleDataEvent(type: string, payload: unknown): void {
    const isHandled = (type === 'add' || type === 'remove') && this.#refetchAffectedRows(payload);
    // Even if the rows of the current page stay the same, the total or the number of pages may
    // have changed.
    if (!isHandled) this.#queueRefresh();
  }

  /**
   * Fetches the current page again if rows were added or removed on it or before it, or if the data doesn't report
   * their positions. Returns false if the current page isn't affected.
   */
  #refetchAffectedRows(payload: unknown): boolean {
    const { page, pageCount, pageSize } = this.#facts;
    const indexes = indexesIn(payload);
    if (this.option('mode') === 'loadMore') {
      // Changes before the last block cause no new load. With a block start of 20, removing row 5
      // returns false, but removing row 25 loads from 20 again.
      if (indexes && !indexes.some((index) => index >= this.#blockStart)) return false;
      void this.#load(this.#blockStart);
      return true;
    }
    // Checked first, because the page may be gone: if 9 rows shrink to 6 at 3 per page, page 2
    // gives way to page 1. Empty data has no last page and is left to the next check.
    if (pageCount > 0 && page >= pageCount) void this.lastPage();
    else if (!indexes || indexes.some((index) => Math.floor(index / pageSize) <= page)) void this.page(page);
    else return false;
    return true;
  }

  async #setPage(page: number): Promise<void> {
    const data = this.#data;
    // `#requests` chooses the moment of this call, so the data may be gone or the control may have
    // ended.
    if (!data || this.ended.aborted) return;
    try {
      await data.setPage(page, { pageSize: this.#pageSize });
      this.#reportPage(page);
    } catch (error) {
      // The field still shows the number that the user has entered.
      this.#queueRefresh();
      // Lets the caller know that the turn failed.
      throw error;
    }
  }

  async #load(start: number): Promise<void> {
    const data = this.#data;
    const { totalSize, confidence, pageSize } = this.#facts;
    // An exact total of 60 ends loading at 60. Other totals may still grow, so the data is asked.
    if (!data || this.#isLoading || (confidence === 'actual' && totalSize <= start)) return;
    this.#isLoading = true;
    this.#blockStart = start;
    try {
      // A provider shows one page, which is enlarged from 0: for `start` 20 and `pageSize` 20 it
      // gets 40 items. Other data fetches just the 20 new ones, if it has `fetch`.
      await this.#runWhileBusy('is fetching data.', () =>
        isProvider(data)
          ? data.setPage(0, { pageSize: start + pageSize })
          : Promise.resolve(data.fetch?.({ startIndex: start, pageSize })),
      );
    } catch (error) {
      // Logged and not thrown, so `loadNext` resolves even after a failure.
      Logger.error('Failed to load more items in the paging control:', error);
    } finally {
      // Also reset after a failure, or else no later load could start.
      this.#isLoading = false;
    }
  }

  /** Keeps the page busy until the promise settles. */
  async #runWhileBusy<Result>(what: string, run: () => Promise<Result>): Promise<Result> {
    const description = () => `The paging control id='${this.element.id}' ${what}`;
    const release = Context.getContext(this.element).getBusyContext().addBusyState({ description });
    try {
      // `await` is needed here: returning the bare promise would run `finally`, and so release the
      // busy state, before the work is done.
      return await run();
    } finally {
      release();
    }
  }

  /** Refreshes only once for all changes in the same task. */
  #queueRefresh(): void {
    if (this.#isRefreshDue) return;
    this.#isRefreshDue = true;
    void this.#runWhileBusy('is being refreshed.', async () => {
      // Lets the current code finish first, so that several options set in a row lead to one
      // `#show`.
      await Promise.resolve();
      // Cleared before `#show`, so that a change made during it queues another refresh.
      this.#isRefreshDue = false;
      if (this.ended.aborted) return;
      try {
        this.#show();
        this._trigger('ready');
      } catch (error) {
        // Caught here because nobody handles the promise of a queued refresh.
        Logger.error('Failed to refresh the paging control:', error);
      }
    });
  }

  #show(): void {
    const data = this.#data;
    // Compared by identity, so the initial page is requested once for newly set data and not again
    // at each refresh.
    if (data !== this.#startedData) {
      this.#startedData = data;
      // Data that already shows a page stays on it. Other data loads nothing until a page is requested.
      if (data && data.totalSize() !== 0) void this.page(Math.max(data.getPage(), 0));
    }
    // The press must hit the link that the user has aimed at.
    if (isPressedIn(this.#content)) {
      // The view stays untouched during the press, and is brought up to date after it.
      whenReleased(() => this.#queueRefresh());
      return;
    }
    const facts = this.#facts;
    if (this.#view instanceof LoadMore) {
      this.#view.show(facts, this.option('loadMoreOptions')?.maxCount ?? defaultValues.maxCount);
      return;
    }
    const { maxPageLinks } = this.option('pageOptions') ?? {};
    if (typeof maxPageLinks === 'number' && maxPageLinks < 5) {
      this.#requests.ignoreNext();
      const texts = ['errMaxPageLinksInvalidSummary', 'errMaxPageLinksInvalidDetail'];
      throw new Error(texts.map((key) => this.#translate(key)).join('\n'));
    }
    // A negative page means that none is shown yet, so the label keeps its text.
    if (facts.page >= 0) this.#reportPage(facts.page);
    this.#view?.show(facts);
    // Runs after `show`, because different links need a different width.
    this.#fit();
  }

  readonly #fit = (): void => {
    const isVertical = this.option('pageOptions')?.orientation === 'vertical';
    if (!(this.#view instanceof PageNavigation) || isVertical || this.option('overflow') !== 'fit') return;
    this.#view.fit(this.element.clientWidth);
  };

  /** Updates the text that screen readers announce when it changes. */
  #reportPage(page: number): void {
    const text = this.#translate('labelAccPageNumber', { pageNum: page + 1 });
    // Setting equal text again would still change the live region, and could repeat the
    // announcement.
    if (this.#pageLabel.textContent !== text) this.#pageLabel.textContent = text;
  }
}

/** Returns the indexes of added or removed rows. Undefined if the data doesn't report them. */
function indexesIn(payload: unknown): readonly number[] | undefined {
  if (!isPlainRecord(payload)) return undefined;
  // Accepts a list or a single position: `{ index: 4 }` gives [4]. If both are missing, undefined
  // becomes NaN, which fails the check below. An empty list passes it and means that no row is
  // affected.
  const indexes = [payload.indexes ?? payload.index].flat().map(Number);
  return indexes.every((index) => index >= 0) ? indexes : undefined;
}

defineWidget(pagingControl, PagingControl);
