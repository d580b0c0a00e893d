import { Context } from '../../kernel/busy/context.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { ContentHandler } from './content/contentHandler.ts';
import { findItemAt } from './itemAtTop.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';
import type { ScrollPosition } from './listViewOptions.ts';

const start: ScrollPosition = { x: 0, y: 0, key: null, index: 0, offsetX: 0, offsetY: 0 };

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** The only place that doesn't depend on how high the rows are. */
const isBeginning = ({ key, y }: ScrollPosition) => !isSet(key) && y === 0;

/** Keeps the option that says how far the list is scrolled in step with the page, and finds that place again. */
export class ListScroll {
  #frame = 0;
  /** Where the list is to go once enough rows are there. */
  #wanted: ScrollPosition | undefined;
  #endSearch: (() => void) | undefined;
  /** Nobody sees the list, and so it loads no more rows. */
  #isPaused = false;
  #stuck: HTMLElement | undefined;

  constructor(
    private readonly host: ListHost,
    private readonly getScroller: () => HTMLElement,
    private readonly getContent: () => ContentHandler | undefined,
  ) {}

  /** Follows the user until the signal aborts. */
  listen(signal: AbortSignal): void {
    const scroller = this.getScroller();
    const target = scroller === document.documentElement ? document : scroller;
    const update = () => {
      this.#frame ||= requestAnimationFrame(() => {
        this.#frame = 0;
        this.#tell();
      });
    };
    target.addEventListener('scroll', update, { passive: true, signal });
    for (const type of ['wheel', 'touchmove', 'keydown']) {
      target.addEventListener(type, () => this.stopSearch(), { passive: true, signal });
    }
    signal.addEventListener('abort', () => {
      cancelAnimationFrame(this.#frame);
      this.#frame = 0;
      this.stopSearch();
    });
    const wanted = this.host.read('scrollPosition');
    // Where nothing is wanted, the page around the list stays where it is.
    if (wanted && (isSet(wanted.key) || wanted.y || wanted.x || wanted.index)) this.#seek(wanted);
  }

  /** The row that has to be there for the list to find its place, if the provider still has it. */
  async getKeyToReach(): Promise<unknown> {
    const key = this.#wanted?.key;
    const provider = this.getContent()?.provider;
    if (!isSet(key) || !provider || this.host.read('scrollToKey') === 'never') return undefined;
    const isThere = await this.host.tasks.during('Checking for keys', async () => {
      try {
        return (await provider.containsKeys({ keys: new Set([key]) })).results.size > 0;
      } catch {
        return false;
      }
    });
    return isThere ? key : undefined;
  }

  /** Takes over what the page wrote into the option. */
  async follow(): Promise<void> {
    const wanted = this.host.read('scrollPosition') ?? start;
    this.#seek(wanted);
    const isKnown = !isSet(wanted.key) || this.host.items.get(wanted.key) !== undefined;
    if (!isKnown && (await this.getKeyToReach()) === undefined) {
      // The user or the page may have gone on in the meantime.
      if (this.#wanted !== wanted) return;
      this.#wanted = { ...wanted, key: null };
    }
    this.resume();
  }

  /** The same for the older option of plain widgets. */
  followTop(): void {
    const top = this.host.read('scrollTop');
    if (typeof top === 'number' && !Number.isNaN(top)) this.getScroller().scrollTop = top;
  }

  /** Called when all rows are fetched again. */
  reset(): void {
    this.stopSearch();
    if (this.getScroller() !== this.host.root) return;
    this.#wanted = start;
    this.host.write({ scrollPosition: start });
  }

  /** Goes on to the place that the page wants, as far as there are rows. */
  resume(): void {
    const wanted = this.#wanted;
    if (!wanted) return;
    const content = this.getContent();
    if (!this.#go(wanted) && content?.hasMore) {
      this.#isPaused = this.getScroller().clientHeight === 0;
      if (this.#isPaused) {
        this.#endWaiting();
        return;
      }
      this.#endSearch ??= this.host.tasks.begin('Scroll position needs to resolve further');
      // Where the list stands at its end already, no scrolling asks for more.
      queueMicrotask(() => content.checkViewport());
      return;
    }
    if (isBeginning(wanted)) {
      this.#arrive();
      return;
    }
    this.#endWaiting();
    void this.#goOnceDrawn(wanted);
  }

  /** Called when the list grows, which it also does when it can be seen again. */
  handleGrowth(): void {
    if (this.#isPaused) this.resume();
  }

  /**
   * Elsewhere than at the beginning, the list waits for its rows, apart from the page around it. Lists that needn't do that
   * have no busy context of their own, since each one takes time to settle.
   */
  #seek(wanted: ScrollPosition): void {
    this.#wanted = wanted;
    if (!isBeginning(wanted)) this.host.list.dataset.kxContext = '';
  }

  /** Rows are lower until what the page puts into them is complete, and not every browser keeps those below in their places. */
  async #goOnceDrawn(wanted: ScrollPosition): Promise<void> {
    await Context.getContext(this.host.list).getBusyContext().whenReady();
    if (this.#wanted !== wanted) return;
    this.#go(wanted);
    this.#arrive();
  }

  #arrive(): void {
    this.stopSearch();
    this.#tell();
  }

  /** Returns whether it got there. */
  #go(wanted: ScrollPosition): boolean {
    const scroller = this.getScroller();
    const y = this.#findTop(wanted);
    scroller.scrollTo({ left: wanted.x ?? scroller.scrollLeft, top: y ?? scroller.scrollHeight, behavior: 'instant' });
    return y !== undefined && Math.abs(scroller.scrollTop - y) < 1;
  }

  /** The user moves by themselves, or no more rows can be had. */
  stopSearch(): void {
    this.#wanted = undefined;
    this.#endWaiting();
  }

  /** Shows an item whole. */
  reveal({ focusElement }: ListItem): void {
    focusElement.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  }

  /** Puts a group at the top. Its header may stay there already while the group is scrolled, so the group itself counts. */
  revealGroup(group: ListItem): void {
    this.getScroller().scrollTop = this.#topOf(group);
  }

  /** Brings the user to the end of the rows, which has more of them loaded. */
  revealEnd(): void {
    const scroller = this.getScroller();
    scroller.scrollTop = scroller.scrollHeight;
  }

  #endWaiting(): void {
    this.#endSearch?.();
    this.#endSearch = undefined;
  }

  #topOf({ element }: ListItem): number {
    const scroller = this.getScroller();
    const isRoot = scroller === document.documentElement;
    const edge = isRoot ? 0 : scroller.getBoundingClientRect().top + scroller.clientTop;
    return element.getBoundingClientRect().top - edge + scroller.scrollTop;
  }

  /** Undefined as long as the row is not there. */
  #findTop({ key, index, parent, y, offsetY }: ScrollPosition): number | undefined {
    const { items, list } = this.host;
    const group = isSet(parent) ? items.get(parent)?.children : list;
    const byKey = isSet(key) && this.host.read('scrollToKey') !== 'never' ? items.get(key) : undefined;
    const item = byKey ?? (isSet(y) || !isSet(index) ? undefined : items.at(group?.children[index]));
    if (item) return this.#topOf(item) + (offsetY ?? 0);
    if (isSet(y)) return y;
    return isSet(key) || isSet(index) ? undefined : this.getScroller().scrollTop;
  }

  #tell(): void {
    if (this.#endSearch) return;
    const { scrollTop: y, scrollLeft: x } = this.getScroller();
    if (!this.host.isCustomElement) this.host.write({ scrollTop: y });
    const item = findItemAt(this.host.items.shown, (each) => this.#topOf(each), y);
    this.#showStuck(item?.children ? item : item?.parent);
    if (!item) return;
    const index = [...(item.element.parentElement?.children ?? [])].indexOf(item.element);
    const parent = item.parent && { parent: item.parent.key };
    const offsetY = y - this.#topOf(item);
    const position = { x, y, key: item.key, index, ...parent, offsetX: x, offsetY };
    if (!equals(position, this.host.read('scrollPosition'))) this.host.write({ scrollPosition: position });
  }

  /** Marks the header that stays at the top while its group is scrolled. */
  #showStuck(group: ListItem | undefined): void {
    this.#stuck?.classList.remove('kx-stuck');
    this.#stuck = this.host.read('groupHeaderPosition') === 'sticky' ? group?.focusElement : undefined;
    this.#stuck?.classList.add('kx-stuck');
  }
}
