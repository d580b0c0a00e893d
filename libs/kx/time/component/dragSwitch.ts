/** Enables or disables one kind of drag in a chart, such as panning. */
export class DragSwitch {
  #isOn = false;
  #isHeld = false;

  /**
   * With `isByOptions`, applies the value from the options. Without it, only suspends dragging for a while, or resumes
   * it.
   */
  set(isEnabled: boolean, isByOptions: boolean): void {
    if (isByOptions) this.#isOn = isEnabled;
    this.#isHeld = !isByOptions && !isEnabled;
  }

  /** Also true while dragging is suspended. */
  isAllowed(): boolean {
    return this.#isOn;
  }

  isEnabled(): boolean {
    return this.#isOn && !this.#isHeld;
  }
}
