/**
 * How long a press counts as the cause of a focus change, and how long the focus may take to reach another item, in
 * milliseconds.
 */
const focusDelay = 100;

/**
 * Decides whether the current item of a collection is marked as focused: for keyboard users, but not for users of a
 * finger or mouse. The owner has to forward the events of the collection.
 */
export class FocusRing {
  #isShown = false;
  #pressTimer: ReturnType<typeof setTimeout> | undefined;
  #blurTimer: ReturnType<typeof setTimeout> | undefined;
  #isRestoringFocus = false;

  constructor(
    private readonly show: (isShown: boolean) => void,
    /** Keys that show the ring even after a press, such as the arrow keys. */
    private readonly revealingKeys: readonly string[] = [],
  ) {}

  get isShown(): boolean {
    return this.#isShown;
  }

  handleFocus(comesFromInside: boolean): void {
    clearTimeout(this.#blurTimer);
    if (!comesFromInside && this.#pressTimer === undefined && !this.#isRestoringFocus) this.#set(true);
  }

  /** Restores the focus without affecting the ring. */
  restoreFocus(focus: () => void): void {
    this.#isRestoringFocus = true;
    focus();
    this.#isRestoringFocus = false;
  }

  /** Hides the ring only after a moment, since the focus may be moving to another item. */
  handleBlur(): void {
    clearTimeout(this.#blurTimer);
    this.#blurTimer = setTimeout(() => this.#set(false), focusDelay);
  }

  handlePointerDown(): void {
    this.#set(false);
    clearTimeout(this.#pressTimer);
    this.#pressTimer = setTimeout(() => {
      this.#pressTimer = undefined;
    }, focusDelay);
  }

  handleKeyDown(key: string): void {
    if (this.revealingKeys.includes(key)) this.reveal();
  }

  reveal(): void {
    this.#set(true);
  }

  /** Stops the timers. */
  destroy(): void {
    clearTimeout(this.#pressTimer);
    clearTimeout(this.#blurTimer);
  }

  #set(isShown: boolean): void {
    if (isShown === this.#isShown) return;
    this.#isShown = isShown;
    this.show(isShown);
  }
}
