/** Runs an action in the next frame, unless it's canceled first. */
export class NextFrame {
  #requestId: number | undefined;

  /** Replaces an action that is still pending. */
  request(action: () => void): void {
    this.cancel();
    this.#requestId = requestAnimationFrame(() => {
      this.#requestId = undefined;
      action();
    });
  }

  cancel(): void {
    if (this.#requestId !== undefined) cancelAnimationFrame(this.#requestId);
    this.#requestId = undefined;
  }
}
