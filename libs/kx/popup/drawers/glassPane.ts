import { GLASSPANE_DIM_SELECTOR } from './options.ts';

/** Lies between a modal drawer and what that keeps the user from. */
export class GlassPane {
  readonly #pane = document.createElement('div');

  constructor(drawer: Element) {
    this.#pane.className = 'kx-offcanvas-glasspane';
    drawer.before(this.#pane);
  }

  set isDim(isDim: boolean) {
    // Where it starts from has to be known to the browser.
    this.#pane.getBoundingClientRect();
    this.#pane.classList.toggle(GLASSPANE_DIM_SELECTOR, isDim);
  }

  remove(): void {
    this.#pane.remove();
  }
}
