/** How long a press counts as the reason for a focus, and how long a lost focus may take to come back, in milliseconds. */
const moment = 100;

/**
 * Decides whether the current item of a collection shows that it has the focus: for users of a keyboard, and not under a
 * finger or mouse. Its owner hands on what happens in the collection.
 */
export class FocusRing {
  #isShown = false;
  #press: ReturnType<typeof setTimeout> | undefined;
  #loss: ReturnType<typeof setTimeout> | undefined;
  #isKept = false;

  constructor(
    private readonly show: (isShown: boolean) => void,
    /** Keys that show the ring also after a press, such as the arrows. */
    private readonly revealingKeys: readonly string[] = [],
  ) {}

  get isShown(): boolean {
    return this.#isShown;
  }

  handleFocus(comesFromInside: boolean): void {
    clearTimeout(this.#loss);
    if (!comesFromInside && this.#press === undefined && !this.#isKept) this.#set(true);
  }

  /** Gives the focus back without the user, which changes nothing about the ring. */
  keep(focus: () => void): void {
    this.#isKept = true;
    focus();
    this.#isKept = false;
  }

  /** The focus may only be on its way to another item. */
  handleBlur(): void {
    clearTimeout(this.#loss);
    this.#loss = setTimeout(() => this.#set(false), moment);
  }

  handlePointerDown(): void {
    this.#set(false);
    clearTimeout(this.#press);
    this.#press = setTimeout(() => {
      this.#press = undefined;
    }, moment);
  }

  handleKeyDown(key: string): void {
    if (this.revealingKeys.includes(key)) this.#set(true);
  }

  /** Ends the timers. */
  destroy(): void {
    clearTimeout(this.#press);
    clearTimeout(this.#loss);
  }

  #set(isShown: boolean): void {
    if (isShown === this.#isShown) return;
    this.#isShown = isShown;
    this.show(isShown);
  }
}
