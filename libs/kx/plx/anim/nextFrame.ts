/** Runs an action in the next frame, unless it's canceled first. */
export class NextFrame {
  #request: number | undefined;

  /** Replaces an action that is still pending. */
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
