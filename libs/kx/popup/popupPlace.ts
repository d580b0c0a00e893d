import { findBindingProviderType } from '../elements/bindingProviderType.ts';
import { moveWithinPage } from '../elements/moving.ts';
import { subtreeAttached, subtreeDetached } from '../widget/subtrees.ts';
import { attempt } from './attempt.ts';
import { Surrogate } from './surrogate.ts';
import { endRedirect, redirectToSurrogate } from './surrogateRedirect.ts';

/** The original place of a popup in the page, while it's in its layer. */
export class PopupPlace {
  readonly #surrogate: Surrogate;
  readonly #wasInPage: boolean;
  readonly #observer = new MutationObserver(() => this.#checkPlace());
  #onLost: (() => void) | undefined;

  /** Moves the popup into the layer. */
  constructor(
    private readonly popup: HTMLElement,
    private readonly layer: HTMLElement,
  ) {
    this.#wasInPage = popup.isConnected;
    // Stores the binding provider type of the original place, which elements that are added to the open popup must use.
    if (popup.isConnected) findBindingProviderType(popup);
    this.#surrogate = Surrogate.for(popup, () => this.#checkPlace());
    this.#move(layer, () => {
      popup.before(this.#surrogate);
      layer.append(popup);
    });
    redirectToSurrogate(popup, this.#surrogate);
    this.#observer.observe(layer, { childList: true });
  }

  get id(): string {
    return this.#surrogate.id;
  }

  /** Calls back when the original place has left the page, or the popup was taken out of its layer. */
  onLost(callback: () => void): void {
    this.#onLost = callback;
    this.#checkPlace();
  }

  /**
   * Moves the popup back, unless it has been moved elsewhere. If its original place no longer exists, it leaves the
   * page.
   */
  restorePopup(): void {
    this.#observer.disconnect();
    // The surrogate reports its removal late, when the popup may already be open again.
    this.#onLost = undefined;
    endRedirect(this.popup);
    // The place may be in a removed part of the page. If that part is added again, the popup returns with it.
    const restore = () => {
      if (this.#surrogate.parentNode) this.#surrogate.replaceWith(this.popup);
      else this.popup.remove();
    };
    if (this.#hasPopup) this.#move(this.#surrogate, restore);
    this.#surrogate.remove();
  }

  get #hasPopup(): boolean {
    return this.popup.parentNode === this.layer;
  }

  #move(target: Element, move: () => void): void {
    const message = 'Error moving popup:\n%o';
    attempt(message, () => subtreeDetached(this.popup));
    if (this.popup.isConnected && target.isConnected) moveWithinPage(move);
    else move();
    attempt(message, () => subtreeAttached(this.popup));
  }

  #checkPlace(): void {
    if ((this.#wasInPage && !this.#surrogate.isConnected) || !this.#hasPopup) this.#onLost?.();
  }
}
