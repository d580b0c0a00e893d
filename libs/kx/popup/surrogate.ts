import { getUniqueId } from '../elements/uniqueId.ts';

const tag = 'kx-surrogate';

/** Keeps the place of an open popup in the page, and tells when that place is gone. */
export class Surrogate extends HTMLElement {
  /** Called when it has left the page, and was not just moved in it. */
  onremove: (() => void) | undefined;

  disconnectedCallback(): void {
    queueMicrotask(() => {
      if (!this.isConnected) this.onremove?.();
    });
  }

  static for(popup: Element): Surrogate {
    if (!customElements.get(tag)) customElements.define(tag, Surrogate);
    const surrogate = new Surrogate();
    surrogate.id = getUniqueId();
    surrogate.hidden = true;
    // In the content of a component, it must not count as anything but what it stands for.
    if (popup.slot) surrogate.slot = popup.slot;
    return surrogate;
  }
}
