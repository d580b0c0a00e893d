/**
 * Calls back when an element has been left alone for some time. The time starts again after a pointer was on the
 * element, the keyboard focus was in it, or the page was hidden.
 */
export class InactivityTimer {
  readonly #ended = new AbortController();
  readonly #holds = new Set<'pointer' | 'keyboard' | 'away'>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    element: HTMLElement,
    private readonly delay: number,
    private readonly callback: () => void,
  ) {
    const { signal } = this.#ended;
    // Fingers enter when they go down, and leave when they're lifted.
    element.addEventListener('pointerenter', () => this.#hold('pointer'), { signal });
    element.addEventListener('pointerleave', () => this.#release('pointer'), { signal });
    const holdKeyboard = ({ target }: Event) => {
      // A control keeps the focus long after it was tapped.
      if (target instanceof Element && target.matches(':focus-visible')) this.#hold('keyboard');
    };
    element.addEventListener('focusin', holdKeyboard, { signal });
    element.addEventListener('focusout', () => this.#release('keyboard'), { signal });
    const followPage = () => (document.hidden ? this.#hold('away') : this.#release('away'));
    document.addEventListener('visibilitychange', followPage, { signal });
    followPage();
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#ended.abort();
  }

  #hold(reason: 'pointer' | 'keyboard' | 'away'): void {
    this.#holds.add(reason);
    clearTimeout(this.#timer);
  }

  #release(reason: 'pointer' | 'keyboard' | 'away'): void {
    this.#holds.delete(reason);
    clearTimeout(this.#timer);
    if (this.#holds.size > 0) return;
    this.#timer = setTimeout(() => {
      this.end();
      this.callback();
    }, this.delay);
  }
}
