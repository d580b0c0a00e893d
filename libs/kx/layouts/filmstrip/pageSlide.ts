import { timeOfStyles } from '../../kernel/animation/times.ts';
import type { StripPages, Turn } from './stripPages.ts';

const transition = 'kx-filmstrip-transition';

/** In milliseconds: what the page does about its new content is over by then, and can't make the slide stutter. */
const delay = 25;

/** Slides the pages of a strip, one movement at a time. */
export class PageSlide {
  #movement: AbortController | undefined;

  constructor(
    private readonly pages: StripPages,
    /** Called at the end of each movement, also of one that is cut short. */
    private readonly settle: () => void,
  ) {}

  get isMoving(): boolean {
    return this.#movement !== undefined;
  }

  /** Slides one page out and another one in, from where a finger may have left them. */
  turn(turn: Turn): void {
    this.finish();
    const { pages } = this;
    const way = turn.isForward ? 'next' : 'prev';
    const parts = [
      [pages.pages[turn.from], `${transition}-${way}-oldpage`],
      [pages.pages[turn.to], `${transition}-${way}-newpage`],
    ] as const;
    pages.showBoth(turn);
    for (const [page, name] of parts) page?.classList.add(`${name}-from`);
    void this.#move(() => {
      for (const [page, name] of parts) {
        if (!page) continue;
        page.classList.add(transition);
        page.classList.replace(`${name}-from`, `${name}-to`);
        page.style.transform = '';
      }
    });
  }

  /** Lets pages that a finger has moved glide back. */
  goBack(): void {
    this.finish();
    void this.#move(() => {
      for (const page of this.pages.pages) if (!page.hidden) page.classList.add(transition);
      this.pages.shift(0);
    });
  }

  /** Whatever moves is at its end at once. */
  finish(): void {
    if (!this.#movement) return;
    this.#movement.abort();
    this.#movement = undefined;
    this.settle();
  }

  async #move(begin: () => void): Promise<void> {
    const movement = new AbortController();
    this.#movement = movement;
    await pause(delay, movement.signal);
    if (movement.signal.aborted) return;
    // Pages that were never drawn where they begin would not move.
    void this.pages.root.offsetWidth;
    begin();
    await this.#arrival(movement.signal);
    if (!movement.signal.aborted) this.finish();
  }

  async #arrival(signal: AbortSignal): Promise<void> {
    const [page] = this.pages.pages.filter(({ hidden }) => !hidden);
    if (!page) return;
    const arrived = new AbortController();
    const stop = () => arrived.abort();
    signal.addEventListener('abort', stop, { once: true });
    // Transitions inside the items bubble up to here.
    const listener = ({ target }: Event) => target === page && stop();
    page.addEventListener('transitionend', listener, { signal: arrived.signal });
    // Of a page that is not drawn, or has nowhere to go, the browser tells no end.
    await pause(timeOfStyles(getComputedStyle(page)) + 100, arrived.signal);
    stop();
  }
}

/** Ends early when the signal is aborted. */
function pause(milliseconds: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', finish);
      resolve();
    };
    const timer = setTimeout(finish, milliseconds);
    signal.addEventListener('abort', finish);
  });
}
