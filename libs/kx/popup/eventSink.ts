import { isForInputMethod } from 'vdom-components/utils';
import { getPressedElement, whenReleased } from '../kernel/dom/press.ts';
import { isTouchSupported } from '../kernel/dom/recentInput.ts';
import { redirectPress } from '../kernel/dom/redirectedPress.ts';
import { isChromeEvent } from '../kernel/dom/scrollBar.ts';
import { FocusUtils } from '../kernel/focus.ts';
import { copyEvent } from './dismissalEvent.ts';
import { findDefaultLayer, layerSelector } from './layerMark.ts';
import {
  callOwner,
  closeOnceOpen,
  findTopDismissibleLayer,
  getEvents,
  getFollower,
  hasPopupsOpen,
  isKeyFor,
  visitLayers,
} from './layers.ts';
import { getPopupIn, hasModalDialogOpen, isMarkedFocus, isModal, isOverlay, markFocus } from './modality.ts';
import { getStatus, STATUS } from './status.ts';
import { TouchTapDetector } from './tap.ts';

/** Time during which scroll events are combined into one update, in milliseconds. */
const refreshDelay = 10;

/** Types of the events that are reported to open popups. `TouchTapDetector` adds taps. */
const redistributedTypes = ['mousedown', 'focus', 'keydown'];

/** Prevents an event from having any effect. */
export function eatEvent(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Whether an element is in the browser's own top layer, and so above all popups. An example is a modal `<dialog>`. */
function isAbovePopups(target: Element, container: Element): boolean {
  const top = target.closest(':modal, :popover-open');
  // A page in full-screen mode also matches `:modal`.
  return !!top && !top.contains(container) && !container.contains(top);
}

/** Whether a key closes a popup that is still opening, and can't handle keys yet. */
function closesOpeningPopup(event: KeyboardEvent, target: Element): boolean {
  if (event.key !== 'Escape' || isForInputMethod(event)) return false;
  const layer = findTopDismissibleLayer();
  return !!layer && isKeyFor(layer, target) && closeOnceOpen(layer);
}

/** Lets a popup handle a key that no element received, because the focused element was disabled or removed. */
function forwardKey(event: KeyboardEvent, popup: HTMLElement): void {
  event.stopPropagation();
  if (event.key === 'Tab') {
    popup.focus({ preventScroll: true });
    if (document.activeElement !== popup) {
      event.preventDefault();
      FocusUtils.focusFirstTabStop(popup);
      return;
    }
  }
  if (!popup.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
}

/** Lets popups that were held in place follow their targets after the user has scrolled, typed or resized the window. */
function followAfter({ type, target }: Event): void {
  visitLayers(findDefaultLayer(), (layer) => {
    const follower = getFollower(layer);
    if (type === 'scroll') follower?.handleScroll(target);
    else follower?.follow();
  });
}

/** Sends a press to what the user has seen under the pointer before a popup moved. */
function correctPress(event: PointerEvent): void {
  let seen: Element | undefined;
  if (event.isTrusted)
    visitLayers(findDefaultLayer(), (layer) => (seen ??= getFollower(layer)?.seenPlace.findSeen(event)));
  if (seen) redirectPress(event, seen);
}

/**
 * Notifies open popups of user input anywhere on the page, and when they must be repositioned. Listens only while
 * popups are open.
 */
export class EventSink {
  #listening: AbortController | undefined;
  #isForwardingKey = false;
  /** Popups to reposition when the user has finished pressing something in them. */
  readonly #postponed = new Set<Element>();

  /** Repositions a popup. Waits while the user is pressing something in it, because the release would miss it. */
  refresh(layer: Element): void {
    if (!layer.contains(getPressedElement() ?? null)) {
      callOwner(layer, 'refresh');
      return;
    }
    this.#postponed.add(layer);
    whenReleased(this.#refreshPostponed);
  }

  readonly #refreshPostponed = () => {
    const layers = [...this.#postponed];
    this.#postponed.clear();
    for (const layer of layers) if (layer.isConnected) this.refresh(layer);
  };

  /** Starts or stops listening. Call this after a popup was opened or closed. */
  update(): void {
    if (hasPopupsOpen()) this.#listening ??= this.#listen();
    else {
      this.#listening?.abort();
      this.#listening = undefined;
      this.#postponed.clear();
    }
  }

  #listen(): AbortController {
    const listening = new AbortController();
    const { signal } = listening;
    const options = { capture: true, signal };
    const refresh = makeRefresh(signal, (layer) => this.refresh(layer));
    window.addEventListener('pointerdown', correctPress, options);
    for (const type of ['keydown', 'resize', 'scroll']) window.addEventListener(type, followAfter, options);
    for (const type of ['resize', 'scroll']) {
      window.addEventListener(type, refresh, options);
      // The on-screen keyboard covers a part of the page without resizing the window.
      window.visualViewport?.addEventListener(type, refresh, options);
    }
    const page = document.documentElement;
    for (const type of ['mousewheel', 'DOMMouseScroll']) {
      page.addEventListener(type, refresh, { ...options, passive: true });
    }
    const filter = (event: Event) => this.#handleInput(event);
    for (const type of redistributedTypes) page.addEventListener(type, filter, options);
    if (isTouchSupported()) {
      const taps = new TouchTapDetector(filter);
      signal.addEventListener('abort', () => taps.destroy(), { once: true });
    }
    return listening;
  }

  #handleInput(event: Event): void {
    const { target, type } = event;
    const container = findDefaultLayer();
    if (!container || !hasPopupsOpen()) {
      this.update();
      return;
    }
    if (this.#isForwardingKey || !(target instanceof Element) || isChromeEvent(event)) return;
    if (isAbovePopups(target, container)) return;
    if (event instanceof KeyboardEvent && closesOpeningPopup(event, target)) {
      eatEvent(event);
      return;
    }
    if (event instanceof KeyboardEvent && target === document.body && this.#forwardToTopPopup(event)) return;
    if (type === 'focus' && !FocusUtils.isFocusable(target)) return;
    if (type === 'keydown' && hasModalDialogOpen() && !container.contains(target)) eatEvent(event);
    const layer = target.closest(layerSelector);
    if (layer || !isOverlay(target)) markFocus(layer);
    if (type === 'focus' && target.getAttribute('tabindex') === '-1') return;
    const copy = copyEvent(event);
    visitLayers(container, (each) => getEvents(each)?.autoDismiss?.(copy));
  }

  /** Returns false if the key can't be meant for any popup. */
  #forwardToTopPopup(event: KeyboardEvent): boolean {
    const layer = findTopDismissibleLayer();
    // The Tab key must not move the focus from elsewhere on the page into a modeless popup.
    if (!layer || (event.key === 'Tab' && !isModal(layer) && !isMarkedFocus(layer))) return false;
    const popup = getPopupIn(layer);
    if (!(popup instanceof HTMLElement)) return false;
    // A popup that is closing would take the focus, and then lose it.
    if (getStatus(popup) === STATUS.CLOSING) {
      eatEvent(event);
      return true;
    }
    this.#isForwardingKey = true;
    try {
      forwardKey(event, popup);
    } finally {
      this.#isForwardingKey = false;
    }
    return true;
  }
}

/** Returns a function that repositions all popups in the next frame, once for a burst of calls. */
function makeRefresh(signal: AbortSignal, refreshLayer: (layer: Element) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;
  signal.addEventListener('abort', () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
  });
  return () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => visitLayers(findDefaultLayer(), refreshLayer));
    }, refreshDelay);
  };
}
