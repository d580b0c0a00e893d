import type { Runtime } from 'vkcore';

const indexOf = (state: unknown): number =>
  typeof state === 'object' && state !== null && 'index' in state && typeof state.index === 'number' ? state.index : 0;

/**
 * Gives the browser's own back button a step for each step in the app. Browsers go back before they tell, and leave the page
 * from its first entry. So its history is kept as long as the way that the user came, and nothing stands in it.
 */
export class PageHistory {
  #index = indexOf(history.state);
  /**
   * Where this run began. The entries before it are those of a run before a reload, and the app never goes there by itself:
   * a reload that meets a step being added leaves them miscounted, and the way would lead out of the app.
   */
  #first = this.#index;
  #last = this.#index;
  #depth = 0;
  #isMoving = false;

  constructor(
    runtime: Runtime,
    private readonly onBack: () => Promise<void>,
  ) {
    // Screens return to their places by themselves, and a browser that does so later would take them away from there.
    history.scrollRestoration = 'manual';
    addEventListener('popstate', ({ state }) => void this.#arrive(indexOf(state)), { signal: runtime.ended });
  }

  /** How often the user can go back. */
  setDepth(depth: number): void {
    this.#depth = depth;
    this.#follow();
  }

  async #arrive(index: number): Promise<void> {
    const isBack = !this.#isMoving && index < this.#index;
    this.#isMoving = false;
    this.#index = index;
    if (index < this.#first) {
      // The user wants to leave.
      this.#first = index;
      history.back();
      return;
    }
    if (isBack) await this.onBack();
    this.#follow();
  }

  #follow(): void {
    const wanted = this.#first + this.#depth;
    if (this.#isMoving || wanted === this.#index) return;
    if (wanted <= this.#last) {
      this.#isMoving = true;
      history.go(wanted - this.#index);
      return;
    }
    while (this.#index < wanted) {
      this.#index += 1;
      history.pushState({ index: this.#index }, '');
    }
    this.#last = this.#index;
  }
}
