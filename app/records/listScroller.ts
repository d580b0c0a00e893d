import { Context } from 'kxs/kxcontext';
import { services } from 'vkcore';
import type { RecordList } from './recordList.ts';

/** So many pixels before the last card shows, the list gets longer. */
const lead = 400;

/** Tells a list how far the element that holds its cards is scrolled, and when the user comes near their end. */
export class ListScroller {
  readonly #ended = new AbortController();
  readonly #endWatcher: IntersectionObserver;

  /** `marker` stands behind the last card. */
  constructor(
    private readonly element: HTMLElement,
    marker: Element,
    list: RecordList,
    onScroll: (offset: number) => void,
  ) {
    const { signal } = this.#ended;
    const scrolled = () => {
      const offset = element.scrollTop;
      // A list goes back to its top while the user types.
      if (offset > 0) hideKeyboard();
      list.scrolledTo(offset);
      onScroll(offset);
    };
    element.addEventListener('scroll', scrolled, { passive: true, signal });

    this.#endWatcher = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && list.reachedEnd(), {
      root: element,
      rootMargin: `0px 0px ${lead}px`,
    });
    // The end may still be in sight after a step, and only a new observation tells of what has not changed.
    const watchEnd = () => {
      this.#endWatcher.disconnect();
      this.#endWatcher.observe(marker);
    };
    for (const changing of [list.cards.items, list.status, list.rest]) {
      signal.addEventListener('abort', changing.subscribe(watchEnd));
    }
    watchEnd();
  }

  toTop(): void {
    this.element.scrollTop = 0;
  }

  /** Once the cards have their heights. */
  async returnTo(offset: number): Promise<void> {
    await Context.getContext(this.element).getBusyContext().whenReady();
    if (!this.#ended.signal.aborted) this.element.scrollTop = offset;
  }

  end(): void {
    this.#ended.abort();
    this.#endWatcher.disconnect();
  }
}

/** Other systems have a key for that. */
function hideKeyboard(): void {
  const field = document.activeElement;
  const isIos = services.DeviceInfoProvider.getInstance().getPlatform().toLowerCase() === 'ios';
  if (isIos && field instanceof HTMLInputElement) field.blur();
}
