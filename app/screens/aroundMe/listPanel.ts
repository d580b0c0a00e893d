import { Context } from 'kxs/kxcontext';
import { attachGestures, detachGestures, type RecognizedGestureEvent } from 'kxs/kxgesture-extension';
import { computed, observable } from 'kxs/kxobservable';
import type { LocatedRecord } from './locatedRecords.ts';
import { type ListSize, NearbyList } from './nearbyList.ts';

/** Distance from the end of the list at which more rows are added, in pixels. */
const loadAheadDistance = 400;

/** Number of rows and scroll offset, to restore the list. */
export interface ListSnapshot {
  readonly count: number;
  readonly scrollTop: number;
}

/** The list below the map. The user can enlarge it to the height of the window. */
export class ListPanel {
  readonly list = new NearbyList();
  readonly size = observable<ListSize | undefined>(undefined);
  readonly showHalfSizedListView = computed(() => this.size.value === 'half');
  readonly showMaximizedListView = computed(() => this.size.value === 'maximised');
  /** CSS class of the scroller, which sets its size. */
  readonly containerClass = computed(
    () => `around-me-list-view-container${this.size.value === 'maximised' ? '-maximised' : ''}`,
  );

  #page: HTMLElement | undefined;
  #scrollTop = 0;

  connect(page: HTMLElement | undefined): void {
    this.#page = page;
    const bar = page?.querySelector<HTMLElement>('#around-me-list-expansion-header-bar');
    if (bar) attachGestures(bar, { swipe: 'vertical' });
  }

  disconnect(): void {
    const bar = this.#page?.querySelector<HTMLElement>('#around-me-list-expansion-header-bar');
    if (bar) detachGestures(bar);
  }

  get snapshot(): ListSnapshot {
    return { count: this.list.visibleListDataObs.peek().length, scrollTop: this.#scrollTop };
  }

  /** Restores the rows now, and the scroll offset when the list is opened. */
  restore({ count, scrollTop }: ListSnapshot): void {
    this.list.showAtLeast(count);
    this.#scrollTop = scrollTop;
  }

  show(records: readonly LocatedRecord[]): void {
    this.list.open(records);
    this.#scrollTop = 0;
  }

  readonly open = async (): Promise<void> => {
    this.size.value = 'half';
    if (!this.#page || this.#scrollTop === 0) return;
    const scrollTop = this.#scrollTop;
    await Context.getContext(this.#page).getBusyContext().whenReady();
    this.#scroller?.scrollTo({ top: scrollTop, behavior: 'instant' });
  };

  readonly maximiseListView = (): void => {
    this.size.value = 'maximised';
  };

  readonly toggleSize = (): void => {
    this.size.value = this.size.peek() === 'half' ? 'maximised' : 'half';
  };

  readonly close = (): void => {
    this.size.value = undefined;
    if (this.list.listSearchValue.peek() !== '') this.list.search('');
  };

  /** Ignores the mouse, since moving it while clicking is still a click. */
  readonly onSwipe = ({ gesture }: RecognizedGestureEvent): void => {
    if (gesture.pointerType === 'mouse') return;
    if (gesture.deltaY < 0) this.maximiseListView();
    else if (this.size.peek() === 'maximised') this.size.value = 'half';
    else this.close();
  };

  readonly onListSearch = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    const text = detail.value ?? '';
    // A new field reports its empty text, although the user hasn't typed anything.
    if (text === this.list.listSearchValue.peek()) return;
    this.list.search(text);
    this.#scroller?.scrollTo({ top: 0 });
  };

  readonly onListScroll = (): void => {
    const [size, scroller] = [this.size.peek(), this.#scroller];
    if (!size || !scroller) return;
    const { scrollTop, scrollHeight, clientHeight } = scroller;
    this.#scrollTop = scrollTop;
    this.list.scrolledTo(scrollTop, size);
    if (scrollTop + clientHeight > scrollHeight - loadAheadDistance) this.list.reachedEnd(size);
  };

  get #scroller(): Element | undefined {
    return this.#page?.querySelector('#around-me-list-view-container') ?? undefined;
  }
}
