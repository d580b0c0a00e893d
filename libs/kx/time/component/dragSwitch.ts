/** Enables or disables one kind of drag in a chart, such as panning. */
export class DragSwitch {
  #isAllowed = false;
  #isSuspended = false;

  /**
   * With `isFromOptions`, applies the value from the options. Without it, only suspends dragging for a while, or
   * resumes it.
   */
  set(isEnabled: boolean, isFromOptions: boolean): void {
    if (isFromOptions) this.#isAllowed = isEnabled;
    this.#isSuspended = !isFromOptions && !isEnabled;
  }

  /** Also true while dragging is suspended. */
  isAllowed(): boolean {
    return this.#isAllowed;
  }

  isEnabled(): boolean {
    return this.#isAllowed && !this.#isSuspended;
  }
}
