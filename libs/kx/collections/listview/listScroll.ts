import { Context } from '../../kernel/busy/context.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { ContentHandler } from './content/contentHandler.ts';
import { findItemAt } from './itemAtTop.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';
import type { ScrollPosition } from './listViewOptions.ts';

const start: ScrollPosition = { x: 0, y: 0, key: null, index: 0, offsetX: 0, offsetY: 0 };

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** The beginning is the only position that doesn't depend on the height of the rows. */
const isBeginning = ({ key, y }: ScrollPosition) => !isSet(key) && y === 0;

/** Keeps the option for the scroll position up to date, and restores positions. */
export class ListScroll {
  #frame = 0;
  /** Position to scroll to as soon as enough rows are loaded. */
  #requested: ScrollPosition | undefined;
  /** Set while more rows are being loaded to reach the position. */
  #endBusyState: (() => void) | undefined;
  /** Set while the list is invisible, and so can't load the rows that it needs to reach the position. */
  #visibilityObserver: ResizeObserver | undefined;
  #stuckHeader: HTMLElement | undefined;

  constructor(
    private readonly host: ListHost,
    private readonly getScroller: () => HTMLElement,
    private readonly getContent: () => ContentHandler | undefined,
  ) {}

  /** Reports scrolling until the signal aborts. */
  listen(signal: AbortSignal): void {
    const scroller = this.getScroller();
    const target = scroller === document.documentElement ? document : scroller;
    target.addEventListener('scroll', () => this.#requestReport(), { passive: true, signal });
    for (const type of ['wheel', 'touchmove', 'keydown']) {
      target.addEventListener(type, () => this.dropRequest(), { passive: true, signal });
    }
    signal.addEventListener('abort', () => {
      cancelAnimationFrame(this.#frame);
      this.#frame = 0;
      this.dropRequest();
    });
    this.keepPosition();
  }

  /** Call this before the list gets other data. If the new data has the row at the top, the list returns to it. */
  keepPosition(): void {
    const requested = this.host.read('scrollPosition');
    // Without a requested position, a scroller around the list must not move.
    if (requested && (isSet(requested.key) || requested.y || requested.x || requested.index)) this.#request(requested);
  }

  #requestReport(): void {
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      this.#reportPosition();
    });
  }

  /** Returns the key of the row that must be loaded to restore the position, if the provider still has it. */
  async getKeyToReach(): Promise<unknown> {
    const key = this.#requested?.key;
    const provider = this.getContent()?.provider;
    if (!isSet(key) || !provider || this.host.read('scrollToKey') === 'never') return undefined;
    const exists = await this.host.tasks.run('Checking for keys', async () => {
      try {
        return (await provider.containsKeys({ keys: new Set([key]) })).results.size > 0;
      } catch {
        return false;
      }
    });
    return exists ? key : undefined;
  }

  /** Applies the option after the application has set it. */
  async applyOption(): Promise<void> {
    const requested = this.host.read('scrollPosition') ?? start;
    this.#request(requested);
    const isLoaded = !isSet(requested.key) || this.host.items.get(requested.key) !== undefined;
    if (!isLoaded && (await this.getKeyToReach()) === undefined) {
      // In the meantime, the user may have scrolled, or the application may have set another position.
      if (this.#requested !== requested) return;
      this.#requested = { ...requested, key: null };
    }
    this.resume();
  }

  /** Returns to the last position after the list was moved within the page. */
  restore(): void {
    const { y } = this.host.read('scrollPosition') ?? start;
    if (!this.host.items.isEmpty && y && y !== this.getScroller().scrollTop) void this.applyOption();
  }

  /** Like `applyOption`, for the legacy option of plain widgets. */
  applyScrollTop(): void {
    const top = this.host.read('scrollTop');
    if (typeof top === 'number' && !Number.isNaN(top)) this.getScroller().scrollTop = top;
  }

  /** Call this when all rows are fetched again. Returns to the beginning, unless another element scrolls the list. */
  reset(): void {
    this.dropRequest();
    if (this.getScroller() !== this.host.root) return;
    this.#requested = start;
    this.host.write({ scrollPosition: start });
  }

  /** Scrolls towards the requested position, as far as rows are loaded. */
  resume(): void {
    const requested = this.#requested;
    if (!requested) {
      // Other rows may be at the top, even if the list hasn't scrolled. A hidden list reports nothing, because it
      // returns to its last position.
      const { key } = this.host.read('scrollPosition') ?? start;
      if (isSet(key) && this.getScroller().clientHeight > 0) this.#requestReport();
      return;
    }
    const content = this.getContent();
    if (!this.#scrollTo(requested) && content?.hasMore) {
      if (this.getScroller().clientHeight === 0) {
        this.#stopWaiting();
        this.#resumeWhenShown();
        return;
      }
      this.#endBusyState ??= this.host.tasks.begin('Scroll position needs to resolve further');
      // If the list is already at its end, it doesn't scroll, and so wouldn't load more rows.
      queueMicrotask(() => content.checkViewport());
      return;
    }
    if (isBeginning(requested)) {
      this.#finish();
      return;
    }
    this.#stopWaiting();
    void this.#scrollOnceDrawn(requested);
  }

  #resumeWhenShown(): void {
    const scroller = this.getScroller();
    this.#visibilityObserver = new ResizeObserver(() => {
      if (scroller.clientHeight === 0) return;
      this.#stopWaiting();
      this.resume();
    });
    this.#visibilityObserver.observe(scroller);
  }

  /**
   * Stores the requested position. Unless that's the beginning, the list gets its own busy context, to wait only for
   * its own rows. Other lists have none, because each context takes time to settle.
   */
  #request(requested: ScrollPosition): void {
    this.#requested = requested;
    if (!isBeginning(requested)) this.host.list.dataset.kxContext = '';
  }

  /**
   * Scrolls again when the content of the rows is complete. Rows grow until then, and not every browser keeps the
   * following ones in place.
   */
  async #scrollOnceDrawn(requested: ScrollPosition): Promise<void> {
    await Context.getContext(this.host.list).getBusyContext().whenReady();
    if (this.#requested !== requested) return;
    this.#scrollTo(requested);
    this.#finish();
  }

  #finish(): void {
    this.dropRequest();
    this.#reportPosition();
  }

  /** Returns whether the position was reached. */
  #scrollTo(requested: ScrollPosition): boolean {
    const scroller = this.getScroller();
    const y = this.#findTop(requested);
    scroller.scrollTo({
      left: requested.x ?? scroller.scrollLeft,
      top: y ?? scroller.scrollHeight,
      behavior: 'instant',
    });
    return y !== undefined && Math.abs(scroller.scrollTop - y) < 1;
  }

  /** Gives up the requested position, because the user scrolls or no more rows can be loaded. */
  dropRequest(): void {
    this.#requested = undefined;
    this.#stopWaiting();
  }

  /** Scrolls until the whole item is visible. */
  reveal({ focusElement }: ListItem): void {
    focusElement.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  }

  /** Scrolls a group to the top. Uses the position of the group itself, because its header may be sticky. */
  revealGroup(group: ListItem): void {
    this.getScroller().scrollTop = this.#topOf(group);
  }

  /** Scrolls to the end of the rows, which loads more. */
  revealEnd(): void {
    const scroller = this.getScroller();
    scroller.scrollTop = scroller.scrollHeight;
  }

  #stopWaiting(): void {
    this.#visibilityObserver?.disconnect();
    this.#visibilityObserver = undefined;
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }

  #topOf({ element }: ListItem): number {
    const scroller = this.getScroller();
    const isRoot = scroller === document.documentElement;
    const edge = isRoot ? 0 : scroller.getBoundingClientRect().top + scroller.clientTop;
    return element.getBoundingClientRect().top - edge + scroller.scrollTop;
  }

  /** Undefined while the row isn't loaded. */
  #findTop({ key, index, parent, y, offsetY }: ScrollPosition): number | undefined {
    const { items, list } = this.host;
    const group = isSet(parent) ? items.get(parent)?.children : list;
    const byKey = isSet(key) && this.host.read('scrollToKey') !== 'never' ? items.get(key) : undefined;
    const item = byKey ?? (isSet(y) || !isSet(index) ? undefined : items.at(group?.children[index]));
    if (item) return this.#topOf(item) + (offsetY ?? 0);
    if (isSet(y)) return y;
    return isSet(key) || isSet(index) ? undefined : this.getScroller().scrollTop;
  }

  #reportPosition(): void {
    if (this.#endBusyState) return;
    const { scrollTop: y, scrollLeft: x } = this.getScroller();
    if (!this.host.isCustomElement) this.host.write({ scrollTop: y });
    const item = findItemAt(this.host.items.shown, (each) => this.#topOf(each), y);
    this.#markStuckHeader(item?.children ? item : item?.parent);
    if (!item) return;
    const index = [...(item.element.parentElement?.children ?? [])].indexOf(item.element);
    const parent = item.parent && { parent: item.parent.key };
    const offsetY = y - this.#topOf(item);
    const position = { x, y, key: item.key, index, ...parent, offsetX: x, offsetY };
    if (!equals(position, this.host.read('scrollPosition'))) this.host.write({ scrollPosition: position });
  }

  /** Marks the sticky header while its group is scrolled. */
  #markStuckHeader(group: ListItem | undefined): void {
    this.#stuckHeader?.classList.remove('kx-stuck');
    this.#stuckHeader = this.host.read('groupHeaderPosition') === 'sticky' ? group?.focusElement : undefined;
    this.#stuckHeader?.classList.add('kx-stuck');
  }
}
