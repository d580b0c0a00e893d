import { KX_POPUP } from '../binding/vdomPatch.ts';
import { getUniqueId } from '../elements/uniqueId.ts';

const tag = 'kx-surrogate';

/** Keeps the place of an open popup in the page, and tells when that place is gone. */
export class Surrogate extends HTMLElement {
  #onRemove: (() => void) | undefined;
  /** For renderers that look for the popup where they made it. */
  [KX_POPUP]?: Element;

  disconnectedCallback(): void {
    queueMicrotask(() => {
      // It may just have been moved.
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
    // In the content of a component, it must not count as anything but what it stands for.
    if (popup.slot) surrogate.slot = popup.slot;
    return surrogate;
  }
}
