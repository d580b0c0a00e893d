import { createWidget } from 'kxs/kxcomponentcore';
import { Popup } from 'kxs/kxpopup';
import { Runtime } from 'vkcore';
import { DoubleTaps } from '../shell/doubleTaps.ts';
import { FrontLayer } from '../shell/frontLayer.ts';
import './modalPopup.css';

export interface ModalPopupOwner {
  /**
   * Selector of the element that gets the focus when the popup is shown. If there is none, the popup itself gets it.
   */
  readonly focusSelector: string;
  /** Whether the user can close the popup with Escape, or with a tap beside its content. */
  canLeave(): boolean;
  /** Called when the user closes the popup, or if it can't be shown. */
  leave(): void;
  /** Called when the content is no longer visible. */
  closed(): void;
}

/**
 * Shows an element as a modal popup. `show` and `hide` can be called at any time, even while the popup is opening or
 * closing.
 */
export class ModalPopup {
  readonly #popup: Popup;
  readonly #ended = new AbortController();
  readonly #frontLayer = Runtime.current.get(FrontLayer);
  readonly #taps = Runtime.current.get(DoubleTaps);
  /** Number of taps when the current content was shown. */
  #tapsAtLastChange = -1;
  #isWanted = false;
  #isCounted = false;
  #transition: 'none' | 'in' | 'out' = 'none';
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly element: HTMLElement,
    private readonly owner: ModalPopupOwner,
  ) {
    element.classList.add('vkm-modal');
    const endTransition = () => this.#endTransition();
    this.#popup = createWidget(Popup, element, {
      modality: 'modal',
      // A question stays open when the sheet or picker below it closes.
      layerLevel: 'topLevel',
      autoDismiss: 'none',
      initialFocus: 'popup',
      chrome: 'none',
      position: { my: 'start top', at: 'start top', of: 'window', collision: 'none' },
      // The style sheet animates the popup.
      animation: { open: [], close: [] },
      beforeClose: () => this.#allowClose(),
      open: endTransition,
      close: endTransition,
    });
    element.addEventListener('click', (event) => this.#filterTap(event), {
      signal: this.#ended.signal,
      capture: true,
    });
    const leaveOnTapBeside = ({ target }: Event) => {
      if (target === element) this.#leave();
    };
    element.addEventListener('click', leaveOnTapBeside, { signal: this.#ended.signal });
  }

  get isWanted(): boolean {
    return this.#isWanted;
  }

  /** Also call this for new content in an open popup, since the focused element may have been removed. */
  show(): void {
    this.markContentChanged();
    this.#setWanted(true);
    // Waits until the content is rendered.
    this.#focusTimer = setTimeout(() => {
      const target = this.element.querySelector<HTMLElement>(this.owner.focusSelector) ?? this.element;
      target.focus({ preventScroll: true });
    });
  }

  /** Call this for new content that doesn't affect the focus. */
  markContentChanged(): void {
    this.#tapsAtLastChange = this.#taps.count;
  }

  hide(): void {
    this.#setWanted(false);
  }

  destroy(): void {
    this.#isWanted = false;
    this.#updateDialogCount();
    clearTimeout(this.#focusTimer);
    this.#ended.abort();
    this.#popup.destroy();
  }

  /**
   * Stops taps while the popup closes, and the second tap of a double tap if the first one has changed the content: two
   * taps on "Delete" must not confirm the deletion, too.
   */
  #filterTap(event: Event): void {
    const isSecondAfterChange = this.#taps.isSecond && this.#tapsAtLastChange === this.#taps.count;
    if (this.#isWanted && !isSecondAfterChange) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Opens or closes in a microtask, so that the popup stays open if an answer leads to another question. */
  #setWanted(isWanted: boolean): void {
    this.#isWanted = isWanted;
    clearTimeout(this.#focusTimer);
    queueMicrotask(() => this.#openOrClose());
  }

  #updateDialogCount(): void {
    const { dialogCount } = this.#frontLayer;
    dialogCount.value = dialogCount.peek() + Number(this.#isWanted) - Number(this.#isCounted);
    this.#isCounted = this.#isWanted;
  }

  #openOrClose(): void {
    this.#updateDialogCount();
    if (this.#ended.signal.aborted || this.#transition !== 'none' || this.#popup.isOpen() === this.#isWanted) return;
    this.#transition = this.#isWanted ? 'in' : 'out';
    if (this.#isWanted) this.#popup.open();
    else this.#popup.close();
  }

  #endTransition(): void {
    const transition = this.#transition;
    this.#transition = 'none';
    if (!this.#popup.isOpen() && (!this.#isWanted || transition !== 'out')) {
      // The popup couldn't open, or the user of a screen reader closed it.
      if (this.#isWanted) this.owner.leave();
      this.owner.closed();
    }
    queueMicrotask(() => this.#openOrClose());
  }

  /** Allows the popup to close only after `hide`. If the user closes it in another way, the owner decides. */
  #allowClose(): boolean {
    if (this.#isWanted) queueMicrotask(() => this.#leave());
    return !this.#isWanted;
  }

  #leave(): void {
    if (this.#isWanted && this.owner.canLeave()) this.owner.leave();
  }
}
