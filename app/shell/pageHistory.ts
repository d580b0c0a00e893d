import type { Runtime } from 'vkcore';

const indexOf = (state: unknown): number =>
  typeof state === 'object' && state !== null && 'index' in state && typeof state.index === 'number' ? state.index : 0;

/**
 * Gives the browser's own back button a step for each step in the app. Browsers go back before they tell, and leave the page
 * from its first entry. So its history is kept as long as the way that the user came, and nothing stands in it.
 */
export class PageHistory {
  /** Also after the page was loaded anew, when the entries of the run before are still there. */
  #index = indexOf(history.state);
  #last = this.#index;
  #wanted = this.#index;
  #isMoving = false;

  constructor(
    runtime: Runtime,
    private readonly onBack: () => Promise<void>,
  ) {
    addEventListener('popstate', ({ state }) => void this.#arrive(indexOf(state)), { signal: runtime.ended });
  }

  /** How often the user can go back. */
  setDepth(depth: number): void {
    this.#wanted = depth;
    this.#follow();
  }

  async #arrive(index: number): Promise<void> {
    const isBack = !this.#isMoving && index < this.#index;
    this.#isMoving = false;
    this.#index = index;
    if (isBack) await this.onBack();
    this.#follow();
  }

  #follow(): void {
    if (this.#isMoving || this.#wanted === this.#index) return;
    if (this.#wanted <= this.#last) {
      this.#isMoving = true;
      history.go(this.#wanted - this.#index);
      return;
    }
    while (this.#index < this.#wanted) {
      this.#index += 1;
      history.pushState({ index: this.#index }, '');
    }
    this.#last = this.#index;
  }
}
