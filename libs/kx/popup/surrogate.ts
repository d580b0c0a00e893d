import { KX_POPUP } from '../binding/vdomPatch.ts';
import { getUniqueId } from '../elements/uniqueId.ts';

const tag = 'kx-surrogate';

/** Keeps the place of an open popup in the page, and reports when that place is removed. */
export class Surrogate extends HTMLElement {
  #onRemove: (() => void) | undefined;
  /** Lets renderers find the popup where they created it. */
  [KX_POPUP]?: Element;

  disconnectedCallback(): void {
    queueMicrotask(() => {
      // The surrogate may only have been moved.
      if (!this.isConnected) this.#onRemove?.();
    });
  }

  static for(popup: Element, onRemove: () => void): Surrogate {
    if (!customElements.get(tag)) customElements.define(tag, Surrogate);
    const surrogate = new Surrogate();
    surrogate.#onRemove = onRemove;
    surrogate.id = getUniqueId();
    surrogate.hidden = true;
    surrogate[KX_POPUP] = popup;
    // Must be in the same slot of a component as the popup.
    if (popup.slot) surrogate.slot = popup.slot;
    return surrogate;
  }
}
