/**
 * Calls back when an element has been left alone for some time. The time starts again after a pointer was on the
 * element, the keyboard focus was in it, or the page was hidden.
 */
export class InactivityTimer {
  readonly #endController = new AbortController();
  readonly #pauseReasons = new Set<'pointer' | 'keyboard' | 'away'>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    element: HTMLElement,
    private readonly delay: number,
    private readonly callback: () => void,
  ) {
    const { signal } = this.#endController;
    // Not `pointerenter`: after a tap, browsers report that a mouse enters what appears there, and it never leaves.
    for (const type of ['pointerdown', 'pointermove'])
      element.addEventListener(type, () => this.#pause('pointer'), { signal });
    element.addEventListener('pointerleave', () => this.#resume('pointer'), { signal });
    const pauseForKeyboard = ({ target }: Event) => {
      // Ignores the focus from a tap, because a control keeps it long afterwards.
      if (target instanceof Element && target.matches(':focus-visible')) this.#pause('keyboard');
    };
    element.addEventListener('focusin', pauseForKeyboard, { signal });
    element.addEventListener('focusout', () => this.#resume('keyboard'), { signal });
    const handleVisibility = () => (document.hidden ? this.#pause('away') : this.#resume('away'));
    document.addEventListener('visibilitychange', handleVisibility, { signal });
    handleVisibility();
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#endController.abort();
  }

  #pause(reason: 'pointer' | 'keyboard' | 'away'): void {
    this.#pauseReasons.add(reason);
    clearTimeout(this.#timer);
  }

  #resume(reason: 'pointer' | 'keyboard' | 'away'): void {
    this.#pauseReasons.delete(reason);
    clearTimeout(this.#timer);
    if (this.#pauseReasons.size > 0) return;
    this.#timer = setTimeout(() => {
      this.end();
      this.callback();
    }, this.delay);
  }
}
