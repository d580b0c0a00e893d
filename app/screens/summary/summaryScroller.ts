import type { HeaderCardElement } from '../../kestrix-composites/kx-vkm/header-card/index.ts';
import { returnTo } from '../../shell/returnTo.ts';

/** Room that the head keeps when the rest of it has gone out of sight. */
const collapsedHeight = 48;

/** Makes the head of a page low while the user is further down, and brings them back to where they were. */
export class SummaryScroller {
  /** It stays when the page has gone. */
  offset = 0;

  readonly #ended = new AbortController();
  readonly #head: HTMLElement | null;

  constructor(private readonly page: HTMLElement) {
    const { signal } = this.#ended;
    this.#head = page.querySelector('.summary-head');
    page.addEventListener('scroll', () => this.#scrolled(), { passive: true, signal });
    const sizes = new ResizeObserver(() => this.#measure());
    if (this.#head) sizes.observe(this.#head);
    signal.addEventListener('abort', () => sizes.disconnect());
  }

  returnTo(offset: number): void {
    returnTo(this.page, offset, this.#ended.signal);
  }

  end(): void {
    this.#ended.abort();
  }

  get #header(): HeaderCardElement | null | undefined {
    return this.#head?.querySelector('kx-vkm-header-card');
  }

  #measure(): void {
    const header = this.#header;
    if (!this.#head || !header?.isCollapsed || header.isCollapsed()) return;
    this.page.style.setProperty('--summary-head-height', `${header.offsetHeight}px`);
  }

  #scrolled(): void {
    this.offset = this.page.scrollTop;
    const header = this.#header;
    if (!this.#head || !header?.isCollapsed) return;
    const height = header.isCollapsed() ? this.#head.offsetHeight : header.offsetHeight;
    const isPast = this.offset > height - collapsedHeight * 2;
    if (isPast === header.isCollapsed()) return;
    this.#head.style.blockSize = isPast ? `${height}px` : '';
    if (isPast) header.collapse();
    else header.expand();
  }
}
