import { isTouchSupported } from '../kernel/dom/recentInput.ts';
import { isChromeEvent } from '../kernel/dom/scrollBar.ts';
import { FocusUtils } from '../kernel/focus.ts';
import { copyEvent } from './dismissalEvent.ts';
import { findDefaultLayer, layerSelector } from './layerMark.ts';
import {
  callOwner,
  findTopLeavableLayer,
  getEvents,
  hasPopupsOpen,
  isKeyFor,
  leaveOnceOpen,
  visitLayers,
} from './layers.ts';
import { getPopupIn, hasModalDialogOpen, isMarkedFocus, isModal, isOverlay, markFocus } from './modality.ts';
import { TouchTapDetector } from './tap.ts';

/** How long a burst of scrolling is taken as one, in milliseconds. */
const refreshDelay = 10;

/** Those by which a user turns to another part of the page. Taps come from the detector. */
const redistributedTypes = ['mousedown', 'focus', 'keydown'];

/** Stops an event from having any effect. */
export function eatEvent(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Whether an element lies in the browser's own top layer, such as a modal `<dialog>`, and so above all popups. */
function isAbovePopups(target: Element, container: Element): boolean {
  const top = target.closest(':modal, :popover-open');
  // A page that fills the screen counts as modal, too.
  return !!top && !top.contains(container) && !container.contains(top);
}

/** Whether the user has turned away from a popup that can't hear keys yet, since it is still opening. */
function leavesOpening(event: KeyboardEvent, target: Element): boolean {
  if (event.key !== 'Escape' || event.isComposing) return false;
  const layer = findTopLeavableLayer();
  return !!layer && isKeyFor(layer, target) && leaveOnceOpen(layer);
}

/** Has a popup handle a key that no element got, since the one with the focus was disabled or removed. */
function handOver(event: KeyboardEvent, popup: HTMLElement): void {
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

/** Tells open popups what the user does in the page, and when to reposition. It listens only while there are any. */
export class EventSink {
  #listening: AbortController | undefined;
  #isHandingOver = false;

  /** Begins or ends to listen, after a popup was opened or closed. */
  update(): void {
    if (hasPopupsOpen()) this.#listening ??= this.#listen();
    else {
      this.#listening?.abort();
      this.#listening = undefined;
    }
  }

  #listen(): AbortController {
    const listening = new AbortController();
    const { signal } = listening;
    const options = { capture: true, signal };
    const refresh = makeRefresh(signal);
    for (const type of ['resize', 'scroll']) {
      window.addEventListener(type, refresh, options);
      // The keyboard on the screen takes a part of what can be seen, and the window keeps its size.
      window.visualViewport?.addEventListener(type, refresh, options);
    }
    const page = document.documentElement;
    for (const type of ['mousewheel', 'DOMMouseScroll']) {
      page.addEventListener(type, refresh, { ...options, passive: true });
    }
    const filter = (event: Event) => this.#filter(event);
    for (const type of redistributedTypes) page.addEventListener(type, filter, options);
    if (isTouchSupported()) {
      const taps = new TouchTapDetector(filter);
      signal.addEventListener('abort', () => taps.destroy(), { once: true });
    }
    return listening;
  }

  #filter(event: Event): void {
    const { target, type } = event;
    const container = findDefaultLayer();
    if (!container || !hasPopupsOpen()) {
      this.update();
      return;
    }
    if (this.#isHandingOver || !(target instanceof Element) || isChromeEvent(event)) return;
    if (isAbovePopups(target, container)) return;
    if (event instanceof KeyboardEvent && leavesOpening(event, target)) {
      eatEvent(event);
      return;
    }
    if (event instanceof KeyboardEvent && target === document.body && this.#handToTop(event)) return;
    if (type === 'focus' && !FocusUtils.isFocusable(target)) return;
    if (type === 'keydown' && hasModalDialogOpen() && !container.contains(target)) eatEvent(event);
    const layer = target.closest(layerSelector);
    if (layer || !isOverlay(target)) markFocus(layer);
    if (type === 'focus' && target.getAttribute('tabindex') === '-1') return;
    const copy = copyEvent(event);
    visitLayers(container, (each) => getEvents(each)?.autoDismiss?.(copy));
  }

  /** False when there is no popup for which the key could be meant. */
  #handToTop(event: KeyboardEvent): boolean {
    const layer = findTopLeavableLayer();
    // From elsewhere in the page, the Tab key doesn't lead into a popup that merely lies beside something.
    if (!layer || (event.key === 'Tab' && !isModal(layer) && !isMarkedFocus(layer))) return false;
    const popup = getPopupIn(layer);
    if (!(popup instanceof HTMLElement)) return false;
    this.#isHandingOver = true;
    try {
      handOver(event, popup);
    } finally {
      this.#isHandingOver = false;
    }
    return true;
  }
}

/** Has all popups placed again once for a burst of calls, when the browser draws next. */
function makeRefresh(signal: AbortSignal): () => void {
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
      frame = requestAnimationFrame(() => visitLayers(findDefaultLayer(), (layer) => callOwner(layer, 'refresh')));
    }, refreshDelay);
  };
}
