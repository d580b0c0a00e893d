import { onFieldsetDisabled } from 'vdom-components/utils';
import { Context } from '../../kernel/busy/context.ts';
import { onHidden } from '../../kernel/dom/onHidden.ts';
import type { DismissalEvent } from '../../popup/dismissalEvent.ts';
import { getOpenPopupLayer } from '../../popup/layers.ts';
import { MODALITY } from '../../popup/popupOptions.ts';
import { findFollower } from '../../popup/position/targetFollower.ts';
import { PopupService } from '../../popup/service.ts';
import { type ListPlace, placeBeside, placeOverScreen, resetSide } from './placement.ts';
import './listbox.css';

export interface ListboxPopupOptions extends ListPlace {
  /** Whether the list fills the screen, as it does on phones. */
  readonly isFullScreen: boolean;
  /**
   * Called when the list has to close, because the user clicked elsewhere, or the field was disabled, hidden or
   * removed.
   */
  readonly dismiss: (trigger: 'clickAway' | 'popupCloseEvent') => void;
}

/** Shows the list of a field in a popup layer. A closed list is hidden in the field's element. */
export class ListboxPopup {
  readonly #service = PopupService.getInstance();
  #isClosing = false;
  #stopWatching: (() => void) | undefined;
  /** Sizes of the list and its field when the list was last placed. */
  #lastSizes = { list: 0, field: 0 };

  constructor(
    readonly element: HTMLElement,
    private readonly options: ListboxPopupOptions,
  ) {
    element.classList.add('kx-listbox-drop');
    element.classList.toggle('kx-listbox-fullscreen', options.isFullScreen);
    element.hidden = true;
    options.component.append(element);
  }

  get isOpen(): boolean {
    return getOpenPopupLayer(this.element) !== undefined;
  }

  open(): void {
    const { element: popup } = this;
    const { component: launcher, isFullScreen, dismiss } = this.options;
    const close = () => dismiss('popupCloseEvent');
    this.#stopWatching?.();
    const watches = [
      onFieldsetDisabled(launcher, () => this.#closeSoon('clickAway')),
      onHidden(launcher, () => this.#closeSoon()),
    ];
    this.#stopWatching = () => {
      for (const stop of watches) stop();
    };
    this.#service.open({
      popup,
      launcher,
      customElement: true,
      layerSelectors: 'kx-listbox-drop-layer',
      modality: isFullScreen ? MODALITY.MODAL : MODALITY.NONE,
      events: {
        beforeOpen: () => {
          popup.hidden = false;
          this.#place();
        },
        refresh: () => this.#place(),
        close,
        remove: close,
        autoDismiss: isFullScreen ? undefined : (event) => this.#handleOutside(event),
      },
    });
  }

  /** Places the list again if the list or its field has changed its size. Called on each keystroke. */
  updatePlace(): void {
    const { list, field } = this.#measure();
    if (field !== this.#lastSizes.field) {
      // A choice can make the field taller, and the list must not cover the field.
      findFollower(this.element)?.follow();
      this.#place();
    } else if (list !== this.#lastSizes.list) {
      this.#service.refresh(this.element);
    }
  }

  #place(): void {
    if (this.options.isFullScreen) placeOverScreen(this.element);
    else if (!placeBeside(this.element, this.options)) this.#closeSoon();
    this.#lastSizes = this.#measure();
  }

  #measure() {
    return { list: this.element.offsetHeight, field: this.options.field.offsetHeight };
  }

  close(): void {
    this.#stopWatching?.();
    this.#service.close({ popup: this.element });
    resetSide(this.element, this.options);
  }

  /**
   * Closes the list, because its field is disabled or isn't visible any more. Waits a moment, because a list can't be
   * closed while it is opening.
   */
  #closeSoon(trigger: 'clickAway' | 'popupCloseEvent' = 'popupCloseEvent'): void {
    if (this.#isClosing) return;
    this.#isClosing = true;
    const release = Context.getContext(this.options.component)
      .getBusyContext()
      .addBusyState({ description: 'closing popup' });
    setTimeout(() => {
      this.#isClosing = false;
      if (this.isOpen) this.options.dismiss(trigger);
      release();
    }, 1);
  }

  #handleOutside({ target, type }: DismissalEvent): void {
    if (type === 'keydown' || !(target instanceof Node)) return;
    const isInside = getOpenPopupLayer(this.element)?.contains(target) || this.options.component.contains(target);
    if (!isInside) this.options.dismiss('clickAway');
  }
}
