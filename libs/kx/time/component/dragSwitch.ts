/** Whether the user can drag in one of the ways that a chart knows. */
export class DragSwitch {
  #isOn = false;
  #isHeld = false;

  /** What the options allow is told with `isByOptions`. Without it a drag is only held off for a while, or let go on. */
  set(isEnabled: boolean, isByOptions: boolean): void {
    if (isByOptions) this.#isOn = isEnabled;
    this.#isHeld = !isByOptions && !isEnabled;
  }

  /** Also while it is held off. */
  isAllowed(): boolean {
    return this.#isOn;
  }

  isEnabled(): boolean {
    return this.#isOn && !this.#isHeld;
  }
}
