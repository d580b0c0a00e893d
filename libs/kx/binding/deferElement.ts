import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';

/** Holds what a hidden part of a page shows later. Code that shows that part activates it, and only then is it bound. */
export class DeferElement extends HTMLElement {
  /** Fills the element. There once its surroundings are bound, and until it ran. */
  _activateSubtree: ((element: DeferElement) => void) | undefined;
  #isShown = false;

  /** Whether it was activated while there was nothing to fill it with yet. */
  get _shown(): boolean {
    return this.#isShown;
  }

  _activate(): void {
    const activate = this._activateSubtree;
    this._activateSubtree = undefined;
    if (activate) activate(this);
    else this.#isShown = true;
  }
}

customElements.define('kx-defer', DeferElement);
_registerLegacyNamespaceProp('DeferElement', DeferElement);
