import { timeOfStyles } from '../../kernel/animation/times.ts';
import type { StripPages, Turn } from './stripPages.ts';

const transition = 'kx-filmstrip-transition';

/**
 * Delay before a slide, in milliseconds. It lets the application react to the new page first, which could otherwise
 * make the animation stutter.
 */
const delay = 25;

/** Animates the pages of a strip, one movement at a time. */
export class PageSlide {
  #movement: AbortController | undefined;

  constructor(
    private readonly pages: StripPages,
    /** Called at the end of each movement, even if it's cut short. */
    private readonly onEnd: () => void,
  ) {}

  get isMoving(): boolean {
    return this.#movement !== undefined;
  }

  /** Slides one page out and another one in, starting from where a drag may have left them. */
  turn(turn: Turn): void {
    this.finish();
    const { pages } = this;
    const direction = turn.isForward ? 'next' : 'prev';
    const parts = [
      [pages.pages[turn.from], `${transition}-${direction}-oldpage`],
      [pages.pages[turn.to], `${transition}-${direction}-newpage`],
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

  /** Slides dragged pages back into place. */
  goBack(): void {
    this.finish();
    void this.#move(() => {
      for (const page of this.pages.pages) if (!page.hidden) page.classList.add(transition);
      this.pages.shift(0);
    });
  }

  /** Completes the current movement immediately. */
  finish(): void {
    if (!this.#movement) return;
    this.#movement.abort();
    this.#movement = undefined;
    this.onEnd();
  }

  async #move(begin: () => void): Promise<void> {
    const movement = new AbortController();
    this.#movement = movement;
    await pause(delay, movement.signal);
    if (movement.signal.aborted) return;
    // Forces a layout. Otherwise the browser would skip the transition.
    void this.pages.root.offsetWidth;
    begin();
    await this.#waitForArrival(movement.signal);
    if (!movement.signal.aborted) this.finish();
  }

  async #waitForArrival(signal: AbortSignal): Promise<void> {
    const [page] = this.pages.pages.filter(({ hidden }) => !hidden);
    if (!page) return;
    const arrived = new AbortController();
    const stop = () => arrived.abort();
    signal.addEventListener('abort', stop, { once: true });
    // Ignores transitions inside the items, whose events bubble up to the page.
    const listener = ({ target }: Event) => target === page && stop();
    page.addEventListener('transitionend', listener, { signal: arrived.signal });
    // Browsers don't fire `transitionend` if the page isn't rendered or doesn't move.
    await pause(timeOfStyles(getComputedStyle(page)) + 100, arrived.signal);
    stop();
  }
}

/** Resolves after this time, or as soon as the signal is aborted. */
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
