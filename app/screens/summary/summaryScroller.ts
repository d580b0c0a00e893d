import type { HeaderCardElement } from '../../kestrix-composites/kx-vkm/header-card/index.ts';
import { returnTo } from '../../shell/returnTo.ts';

/**
 * Shows a record's title in the toolbar after it has scrolled away, and restores the scroll position when users return.
 */
export class SummaryScroller {
  /** Scroll position, which is still available after the page has been removed. */
  offset = 0;

  readonly #ended = new AbortController();
  readonly #head: HTMLElement | null;

  constructor(private readonly page: HTMLElement) {
    const { signal } = this.#ended;
    this.#head = page.querySelector('.summary-head');
    page.addEventListener('scroll', () => this.#handleScroll(), { passive: true, signal });
    const resizeObserver = new ResizeObserver(() => this.#measure());
    if (this.#head) resizeObserver.observe(this.#head);
    signal.addEventListener('abort', () => resizeObserver.disconnect());
  }

  returnTo(offset: number): void {
    returnTo(this.page, offset, this.#ended.signal);
  }

  /** Returns the number of parts that begin above the dock or have scrolled away. */
  countSeenParts(): number {
    const { page } = this;
    const bottom = page.getBoundingClientRect().bottom - Number.parseFloat(getComputedStyle(page).paddingBlockEnd);
    const seen = [...page.querySelectorAll<HTMLElement>('.summary-parts > [data-part]')].filter(
      (part) => part.getBoundingClientRect().top < bottom,
    );
    return Math.max(0, ...seen.map(({ dataset }) => Number(dataset.part) + 1));
  }

  end(): void {
    this.#ended.abort();
  }

  get #header(): HeaderCardElement | null | undefined {
    return this.#head?.querySelector('kx-vkm-header-card');
  }

  #measure(): void {
    if (this.#head) this.page.style.setProperty('--summary-head-height', `${this.#head.offsetHeight}px`);
  }

  #handleScroll(): void {
    this.offset = this.page.scrollTop;
    const header = this.#header;
    const title = header?.querySelector('.header-title');
    const tools = header?.querySelector('.header-tools');
    if (!header || !title || !tools) return;
    const visibleHeight = title.getBoundingClientRect().bottom - tools.getBoundingClientRect().bottom;
    // Half a line can't be read.
    const isTitleHidden = visibleHeight <= Number.parseFloat(getComputedStyle(title).lineHeight) / 2;
    if (isTitleHidden === header.isCollapsed()) return;
    if (isTitleHidden) header.collapse();
    else header.expand();
  }
}
