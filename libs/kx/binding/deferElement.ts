import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';

/**
 * Contains a hidden part of a page. Code that shows this part activates the element, and only then is its content
 * bound.
 */
export class DeferElement extends HTMLElement {
  /** Fills the element. Defined from the time the surrounding view is bound until the element is activated. */
  _activateSubtree: ((element: DeferElement) => void) | undefined;
  #isShown = false;

  /** Whether the element was activated before it could be filled. */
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
