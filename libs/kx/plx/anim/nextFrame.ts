/** Something that happens with the next frame, unless it is called off before. */
export class NextFrame {
  #request: number | undefined;

  /** Takes the place of what was to happen. */
  request(action: () => void): void {
    this.cancel();
    this.#request = requestAnimationFrame(() => {
      this.#request = undefined;
      action();
    });
  }

  cancel(): void {
    if (this.#request !== undefined) cancelAnimationFrame(this.#request);
    this.#request = undefined;
  }
}
