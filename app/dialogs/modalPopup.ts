import { createWidget } from 'kxs/kxcomponentcore';
import { Popup } from 'kxs/kxpopup';
import { Runtime } from 'vkcore';
import { DoubleTaps } from '../shell/doubleTaps.ts';
import { FrontLayer } from '../shell/frontLayer.ts';
import './modalPopup.css';

export interface ModalPopupOwner {
  /** Finds what gets the focus whenever the popup is shown. Without that, the popup itself gets it. */
  readonly focusSelector: string;
  /** Whether the user may leave by Escape, or by a tap beside what is shown. */
  canLeave(): boolean;
  /** The user has left, or nothing could be shown. */
  leave(): void;
  /** Nobody sees the content any more. */
  closed(): void;
}

/**
 * Keeps the user in an element for as long as its owner wants it shown. That may change at any time, also while the
 * element is still on its way in or out.
 */
export class ModalPopup {
  readonly #popup: Popup;
  readonly #ended = new AbortController();
  readonly #front = Runtime.current.get(FrontLayer);
  readonly #taps = Runtime.current.get(DoubleTaps);
  /** How many taps there had been when the content came. */
  #tapsBefore = -1;
  #isWanted = false;
  #isCounted = false;
  #movement: 'none' | 'in' | 'out' = 'none';
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly element: HTMLElement,
    private readonly owner: ModalPopupOwner,
  ) {
    element.classList.add('vkm-modal');
    const arrive = () => this.#arrive();
    this.#popup = createWidget(Popup, element, {
      modality: 'modal',
      // A question stays when the sheet or picker goes over which it came.
      layerLevel: 'topLevel',
      autoDismiss: 'none',
      initialFocus: 'popup',
      chrome: 'none',
      position: { my: 'start top', at: 'start top', of: 'window', collision: 'none' },
      // The style sheet moves it.
      animation: { open: [], close: [] },
      beforeClose: () => this.#allowClose(),
      open: arrive,
      close: arrive,
    });
    element.addEventListener('click', (event) => this.#keepSecondTap(event), {
      signal: this.#ended.signal,
      capture: true,
    });
    const leaveBeside = ({ target }: Event) => {
      if (target === element) this.#leave();
    };
    element.addEventListener('click', leaveBeside, { signal: this.#ended.signal });
  }

  get isWanted(): boolean {
    return this.#isWanted;
  }

  /** Also for new content while it is open, since what had the focus may have gone. */
  show(): void {
    this.renew();
    this.#want(true);
    // By then the content is there.
    this.#focusTimer = setTimeout(() => {
      const target = this.element.querySelector<HTMLElement>(this.owner.focusSelector) ?? this.element;
      target.focus({ preventScroll: true });
    });
  }

  /** For new content that leaves the focus where it is. */
  renew(): void {
    this.#tapsBefore = this.#taps.count;
  }

  hide(): void {
    this.#want(false);
  }

  destroy(): void {
    this.#isWanted = false;
    this.#count();
    clearTimeout(this.#focusTimer);
    this.#ended.abort();
    this.#popup.destroy();
  }

  /** It was meant for what the first tap met: two taps on "Delete" must not confirm the deletion as well. */
  #keepSecondTap(event: Event): void {
    if (!this.#taps.isSecond || this.#tapsBefore !== this.#taps.count) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Not at once: who answers one question may ask the next, and then the popup stays. */
  #want(isWanted: boolean): void {
    this.#isWanted = isWanted;
    clearTimeout(this.#focusTimer);
    queueMicrotask(() => this.#follow());
  }

  #count(): void {
    const { dialogCount } = this.#front;
    dialogCount.value = dialogCount.peek() + Number(this.#isWanted) - Number(this.#isCounted);
    this.#isCounted = this.#isWanted;
  }

  #follow(): void {
    this.#count();
    if (this.#ended.signal.aborted || this.#movement !== 'none' || this.#popup.isOpen() === this.#isWanted) return;
    this.#movement = this.#isWanted ? 'in' : 'out';
    if (this.#isWanted) this.#popup.open();
    else this.#popup.close();
  }

  #arrive(): void {
    const movement = this.#movement;
    this.#movement = 'none';
    if (!this.#popup.isOpen() && (!this.#isWanted || movement !== 'out')) {
      // It went without its owner: it could not open, or a screen reader's user closed it.
      if (this.#isWanted) this.owner.leave();
      this.owner.closed();
    }
    queueMicrotask(() => this.#follow());
  }

  /** The popup may go only when its owner wants that. Until then, anything that closes it has to ask. */
  #allowClose(): boolean {
    if (this.#isWanted) queueMicrotask(() => this.#leave());
    return !this.#isWanted;
  }

  #leave(): void {
    if (this.#isWanted && this.owner.canLeave()) this.owner.leave();
  }
}
