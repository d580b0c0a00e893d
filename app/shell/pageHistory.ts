import type { Runtime } from 'vkcore';

const indexOf = (state: unknown): number =>
  typeof state === 'object' && state !== null && 'index' in state && typeof state.index === 'number' ? state.index : 0;

/**
 * Adds an entry to the browser's history for each step in the app. Without these entries, the browser's back button
 * would leave the page.
 */
export class PageHistory {
  #index = indexOf(history.state);
  /**
   * Index of the entry at which this run of the app started. Earlier entries are from before a reload. The app itself
   * never goes back to them, because going back too far would leave the page.
   */
  #firstIndex = this.#index;
  /** Index of the browser's last entry. */
  #lastIndex = this.#index;
  #depth = 0;
  /** True until the browser has followed the app's own call of `history.go`. */
  #isMoving = false;

  constructor(
    runtime: Runtime,
    private readonly onBack: () => Promise<void>,
  ) {
    // Screens restore their scroll positions themselves. The browser would override them later.
    history.scrollRestoration = 'manual';
    addEventListener('popstate', ({ state }) => void this.#handleMove(indexOf(state)), { signal: runtime.ended });
  }

  /** Sets the number of steps that the user can go back. */
  setDepth(depth: number): void {
    this.#depth = depth;
    this.#updateEntries();
  }

  async #handleMove(index: number): Promise<void> {
    const isBack = !this.#isMoving && index < this.#index;
    this.#isMoving = false;
    this.#index = index;
    if (index < this.#firstIndex) {
      // The user wants to leave.
      this.#firstIndex = index;
      history.back();
      return;
    }
    if (isBack) await this.onBack();
    this.#updateEntries();
  }

  #updateEntries(): void {
    const targetIndex = this.#firstIndex + this.#depth;
    if (this.#isMoving || targetIndex === this.#index) return;
    if (targetIndex <= this.#lastIndex) {
      this.#isMoving = true;
      history.go(targetIndex - this.#index);
      return;
    }
    while (this.#index < targetIndex) {
      this.#index += 1;
      history.pushState({ index: this.#index }, '');
    }
    this.#lastIndex = this.#index;
  }
}
