import { isForInputMethod } from 'vdom-components/utils';
import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { isLogicalAncestorOrSelf } from '../../kernel/dom/logicalTree.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import type { DismissalEvent } from '../dismissalEvent.ts';
import { getOpenPopupLayer } from '../layers.ts';
import type { FocusOrigin, Launcher } from './launcher.ts';
import type { InitialFocus } from './popupElementOptions.ts';
import { ScreenReaderSupport } from './screenReaderSupport.ts';
import { nextTabStop } from './tabStops.ts';

/**
 * Why a popup closes: on a request that listeners can refuse, unconditionally, or because it moves to another launcher.
 */
export type ClosingReason = 'requested' | 'forced' | 'moving';

export interface OpenPopupOwner {
  readonly popup: HTMLElement;
  readonly content: HTMLElement;
  readonly launcher: Launcher | undefined;
  readonly focusOrigin: FocusOrigin | undefined;
  readonly initialFocus: InitialFocus;
  readonly isModal: boolean;
  getTranslatedString(key: string): string;
  getSubId(name: string): string;
  updatePosition(): void;
  close(reason: ClosingReason): void;
}

/**
 * Target of the focus when the popup closes. "launcherDespitePress" is used during a press beside the popup.
 * "unchanged" leaves the focus on what the user has chosen.
 */
type FocusAfter = 'launcher' | 'launcherDespitePress' | 'unchanged';

/**
 * Focuses an element during a press elsewhere. Focuses it again if the browser removes the focus because of the press.
 */
function focusDespitePress(element: Launcher): void {
  element.focus({ preventScroll: true });
  const listener = (event: Event) => {
    if (event instanceof FocusEvent && !event.relatedTarget) setTimeout(() => element.focus({ preventScroll: true }));
  };
  element.addEventListener('blur', listener, { once: true, signal: AbortSignal.timeout(500) });
}

/** Manages the focus, the keys and the position of an open popup. */
export class OpenPopup {
  readonly #ended = new AbortController();
  readonly #screenReaderSupport: ScreenReaderSupport;
  readonly #focusOrigin: FocusOrigin | undefined;
  #focusAfter: FocusAfter = 'launcher';

  constructor(private readonly owner: OpenPopupOwner) {
    this.#focusOrigin = owner.focusOrigin;
    this.#screenReaderSupport = new ScreenReaderSupport(owner, () => this.focusElement.focus());
    // The observer also reports the initial size, which an animation may have changed.
    const observer = new ResizeObserver(() => owner.updatePosition());
    observer.observe(owner.popup);
    this.#ended.signal.addEventListener('abort', () => observer.disconnect());
  }

  /** The element that gets the focus when the focus moves into the popup. */
  get focusElement(): HTMLElement {
    const { popup, content, initialFocus } = this.owner;
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && popup.contains(activeElement)) return activeElement;
    const [first] = initialFocus === 'firstFocusable' ? getFocusableElementsInNode(content) : [];
    return first instanceof HTMLElement ? first : (this.#screenReaderSupport.closeLink ?? popup);
  }

  /** Moves the focus into the popup, unless it should stay outside, and starts handling keys. */
  begin(): void {
    const { popup, launcher, initialFocus } = this.owner;
    const { signal } = this.#ended;
    if (signal.aborted) return;
    if (initialFocus !== 'none') this.focusElement.focus();
    const listener = (event: Event) => {
      if (event instanceof KeyboardEvent && !event.defaultPrevented && !isForInputMethod(event)) this.#handleKey(event);
    };
    for (const target of [popup, launcher]) target?.addEventListener('keydown', listener, { signal });
  }

  /** Closes the popup when the user clicks or focuses something outside it. */
  handleOutside({ target, type }: DismissalEvent): void {
    const { popup, launcher } = this.owner;
    if (!(target instanceof Element) || this.#screenReaderSupport.isEnterLink(target)) return;
    if (launcher?.contains(target) || getOpenPopupLayer(popup)?.contains(target)) return;
    // An alert that was opened from the popup counts as a part of the popup, although its layer is elsewhere.
    if (isLogicalAncestorOrSelf(popup, target)) return;
    const isPress = type === 'mousedown' || type === 'touchstart';
    const takesFocus = FocusUtils.isFocusable(target) && target.getAttribute('tabindex') !== '-1';
    if (takesFocus && isPress) {
      // The focus event usually closes the popup, but some browsers don't focus buttons that are pressed.
      const { signal } = this.#ended;
      target.addEventListener('click', () => this.close('requested', 'unchanged'), {
        capture: true,
        once: true,
        signal,
      });
    } else if (takesFocus) {
      this.close('requested', 'unchanged');
    } else {
      this.close('requested', isPress ? 'launcherDespitePress' : 'launcher');
    }
  }

  close(reason: ClosingReason, focusAfter: FocusAfter): void {
    this.#focusAfter = focusAfter;
    this.owner.close(reason);
    this.#focusAfter = 'launcher';
  }

  end(): void {
    this.#ended.abort();
    this.#restoreFocus();
    this.#screenReaderSupport.destroy();
  }

  #restoreFocus(): void {
    const { popup, initialFocus } = this.owner;
    const { activeElement, body } = document;
    const isInside = getOpenPopupLayer(popup)?.contains(activeElement);
    // The focused element in the popup may have been removed.
    const isLost = activeElement === body && initialFocus !== 'none';
    if (this.#focusAfter === 'unchanged' || !(isInside || isLost)) return;
    const target = this.#focusOrigin?.focusTarget;
    if (this.#focusAfter === 'launcher') this.#focusOrigin?.restoreFocus();
    else if (target) focusDespitePress(target);
  }

  #handleKey(event: KeyboardEvent): void {
    const isInside = event.target instanceof Node && this.owner.popup.contains(event.target);
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      this.owner.close('requested');
    } else if (event.key === 'F6') {
      event.preventDefault();
      if (isInside) this.#leave();
      else this.focusElement.focus();
    } else if (event.key === 'Tab' && isInside) {
      this.#handleTab(event);
    }
  }

  #handleTab(event: KeyboardEvent): void {
    const { popup, content } = this.owner;
    const stops = getFocusableElementsInNode(content);
    if (stops.length === 0) {
      event.preventDefault();
      this.#leave();
      return;
    }
    const { activeElement } = document;
    const active = activeElement === popup ? 'popup' : stops.find((stop) => stop === activeElement);
    const next = nextTabStop(stops, active, event.shiftKey);
    if (!next) return;
    event.preventDefault();
    (next === 'popup' ? popup : next).focus();
  }

  #leave(): void {
    if (this.owner.isModal) this.owner.close('requested');
    else this.#focusOrigin?.focusTarget?.focus();
  }
}
