import { findBindingProviderType } from '../elements/bindingProviderType.ts';
import { movingInPage } from '../elements/moving.ts';
import { subtreeAttached, subtreeDetached } from '../widget/subtrees.ts';
import { attempt } from './attempt.ts';
import { endStandIn, standIn } from './standIns.ts';
import { Surrogate } from './surrogate.ts';

/** The place in the page that a popup left for its layer. */
export class PopupPlace {
  readonly #surrogate: Surrogate;
  readonly #wasInPage: boolean;
  readonly #observer = new MutationObserver(() => this.#tell());
  #onLost: (() => void) | undefined;

  /** Moves the popup. */
  constructor(
    private readonly popup: HTMLElement,
    private readonly layer: HTMLElement,
  ) {
    this.#wasInPage = popup.isConnected;
    // Elements that come into the popup while it is open belong to what binds its place.
    if (popup.isConnected) findBindingProviderType(popup);
    this.#surrogate = Surrogate.for(popup, () => this.#tell());
    this.#move(layer, () => {
      popup.before(this.#surrogate);
      layer.append(popup);
    });
    standIn(popup, this.#surrogate);
    this.#observer.observe(layer, { childList: true });
  }

  get id(): string {
    return this.#surrogate.id;
  }

  /** Has a callback told when the place has left the page, or someone took the popup out of its layer. */
  onLost(callback: () => void): void {
    this.#onLost = callback;
    this.#tell();
  }

  /** Brings the popup back, unless that was taken somewhere else. Without a place, it leaves the page. */
  giveBack(): void {
    this.#observer.disconnect();
    // The surrogate tells late that it went, and the popup may be open again by then.
    this.#onLost = undefined;
    endStandIn(this.popup);
    // The place may have left the page within something that comes back, and then so does the popup.
    const goBack = () => {
      if (this.#surrogate.parentNode) this.#surrogate.replaceWith(this.popup);
      else this.popup.remove();
    };
    if (this.#hasPopup) this.#move(this.#surrogate, goBack);
    this.#surrogate.remove();
  }

  get #hasPopup(): boolean {
    return this.popup.parentNode === this.layer;
  }

  #move(target: Element, move: () => void): void {
    const message = 'Error moving popup:\n%o';
    attempt(message, () => subtreeDetached(this.popup));
    if (this.popup.isConnected && target.isConnected) movingInPage(move);
    else move();
    attempt(message, () => subtreeAttached(this.popup));
  }

  #tell(): void {
    if ((this.#wasInPage && !this.#surrogate.isConnected) || !this.#hasPopup) this.#onLost?.();
  }
}
