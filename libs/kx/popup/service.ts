import { setLogicalParent } from '../kernel/dom/logicalTree.ts';
import { isPromise } from '../kernel/isPromise.ts';
import { Logger } from '../kernel/logger.ts';
import { subtreeHidden, subtreeShown } from '../widget/subtrees.ts';
import { attempt } from './attempt.ts';
import { closeTopComponentLayer } from './componentLayers.ts';
import { coverPlaceOf } from './coverPlace.ts';
import { EventSink } from './eventSink.ts';
import {
  addToAncestorLayer,
  applyEvents,
  beginOpening,
  callOwner,
  closeOnceOpen,
  findTopDismissibleLayer,
  getEvents,
  getFollower,
  getOpenPopupLayer,
  onPlaceLost,
  removeFromAncestorLayer,
  shouldCloseOnceOpen,
  visitLayers,
} from './layers.ts';
import { applyModality, fadeOverlay } from './modality.ts';
import {
  EVENT,
  LAYER_LEVEL,
  MODALITY,
  OPTION,
  type OpenOptions,
  type OwnerEvent,
  type PopupOptions,
  toModality,
} from './popupOptions.ts';
import { position } from './position/position.ts';
import { isWithinViewport } from './position/viewport.ts';
import { getStatus, STATUS, setStatus } from './status.ts';

/** Opens and closes everything that floats above the page. */
export class PopupService {
  static readonly OPTION = OPTION;
  static readonly EVENT = EVENT;
  static readonly MODALITY = MODALITY;
  static readonly LAYER_LEVEL = LAYER_LEVEL;

  static readonly #instance = new PopupService();

  readonly #eventSink = new EventSink();

  private constructor() {}

  static getInstance(): PopupService {
    return PopupService.#instance;
  }

  /** Does nothing if the popup is open, opening or closing. */
  open(options: OpenOptions): void {
    const { popup, launcher, events } = options;
    const status = getStatus(popup);
    if (status !== STATUS.UNKNOWN && status !== STATUS.BEFORE_OPEN && status !== STATUS.CLOSE) return;
    setStatus(popup, STATUS.OPENING);
    // Lists may have moved the focused button out of view, together with its row.
    if (launcher && launcher === document.activeElement && !isWithinViewport(launcher))
      launcher.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    setLogicalParent(popup, launcher);
    try {
      addToAncestorLayer(popup, launcher, toModality(options.modality), options.layerSelectors, options.layerLevel);
    } catch (error) {
      setLogicalParent(popup, null);
      setStatus(popup, STATUS.CLOSE);
      throw error;
    }
    beginOpening(popup, options);
    this.#eventSink.update();
    let beforeOpenResult: unknown;
    try {
      beforeOpenResult = (events.beforeOpen ?? showAndPosition)(options);
    } catch (error) {
      Logger.error('Error before open popup:\n%o', error);
      // A popup that wasn't shown would only block the page.
      if (popup.hidden) {
        this.#undoOpening(options);
        return;
      }
    }
    const finish = () => this.#finishOpening(options);
    if (!isPromise(beforeOpenResult)) {
      finish();
      return;
    }
    beforeOpenResult.then(finish, (error: unknown) => {
      Logger.error('Error before open popup:\n%o', error);
      this.#undoOpening(options);
    });
  }

  /** Does nothing if the popup isn't open. */
  close(options: PopupOptions): void {
    const { popup } = options;
    const layer = getOpenPopupLayer(popup);
    const storedEvents = layer && getEvents(layer);
    const events = storedEvents && options.events ? Object.assign(storedEvents, options.events) : storedEvents;
    const status = getStatus(popup);
    if (!layer || !events || (status !== STATUS.OPEN && status !== STATUS.BEFORE_CLOSE)) return;
    options.events = events;
    setStatus(popup, STATUS.CLOSING);
    void coverPlaceOf(popup);
    applyEvents(layer, {});
    fadeOverlay(layer);
    popup.ariaHidden = 'true';
    // The popup may stay visible during an animation. Pressing it must not move the focus into it.
    popup.addEventListener('mousedown', preventDefault);
    const finish = () => {
      popup.removeEventListener('mousedown', preventDefault);
      this.#finishClosing(options);
    };
    const beforeCloseResult = attempt('Error before close popup:\n%o', () => events.beforeClose?.(options));
    if (!isPromise(beforeCloseResult)) {
      finish();
      return;
    }
    beforeCloseResult.then(finish, (error: unknown) => {
      Logger.error('Error before close popup:\n%o', error);
      finish();
    });
  }

  /** Changes the callbacks, the modality or the layer's classes of an open popup. */
  changeOptions(options: PopupOptions): void {
    const { popup, events, modality, layerSelectors } = options;
    const layer = getOpenPopupLayer(popup);
    if (!layer || getStatus(popup) !== STATUS.OPEN) return;
    if (events) applyEvents(layer, events);
    if (modality) applyModality(layer, toModality(modality));
    if (layerSelectors) layer.className = layerSelectors;
  }

  /** Repositions an open popup whose size has changed. Waits while the user is pressing something in it. */
  refresh(popup: Element): void {
    const layer = getOpenPopupLayer(popup);
    if (layer) this.#eventSink.refresh(layer);
  }

  /** Sends an event such as `EVENT.POPUP_REFRESH` to all popups that were opened from inside a popup. */
  triggerOnDescendents(popup: Element, event: OwnerEvent): void {
    const layer = getOpenPopupLayer(popup);
    if (!layer) return;
    visitLayers(layer, (inner) => {
      if (event === 'refresh') getFollower(inner)?.follow();
      callOwner(inner, event);
    });
  }

  /**
   * Handles a phone's back button. It has the same effect as Escape on the topmost popup that the user can close. If
   * that popup is still opening, it closes as soon as it's open. Returns false if there is nothing to close.
   */
  goBack(): boolean {
    if (closeTopComponentLayer()) return true;
    const layer = findTopDismissibleLayer();
    if (!layer) return false;
    if (!closeOnceOpen(layer)) this.#closeLikeEscape(layer);
    return true;
  }

  #closeLikeEscape(layer: Element): void {
    const { activeElement } = document;
    const target = layer.contains(activeElement) ? activeElement : layer.firstElementChild;
    const keys = { key: 'Escape', code: 'Escape', keyCode: 27 };
    const isUnhandled = target?.dispatchEvent(
      new KeyboardEvent('keydown', { ...keys, bubbles: true, cancelable: true }),
    );
    if (isUnhandled) callOwner(layer, 'close');
  }

  #finishOpening(options: OpenOptions): void {
    const { popup, events } = options;
    attempt('Error opening popup:\n%o', () => {
      popup.ariaHidden = null;
      subtreeShown(popup);
    });
    setStatus(popup, STATUS.OPEN);
    attempt('Error opening popup:\n%o', () => events.afterOpen?.(options));
    const layer = getOpenPopupLayer(popup);
    if (!layer) return;
    applyEvents(layer, events, options);
    getFollower(layer)?.start(() => this.#eventSink.refresh(layer));
    onPlaceLost(layer, () => this.#dismiss(layer, popup, 'remove'));
    // The parent popup may have closed in the meantime.
    if (!layer.isConnected) this.#dismiss(layer, popup, 'close');
    else if (shouldCloseOnceOpen(layer)) this.#closeLikeEscape(layer);
  }

  /** Asks the owner to close its popup. If the owner has no callback for that, the service closes it. */
  #dismiss(layer: Element, popup: HTMLElement, event: 'close' | 'remove'): void {
    if (!callOwner(layer, event)) this.close({ popup });
  }

  /** Closes a popup that failed to open. */
  #undoOpening(options: OpenOptions): void {
    const { popup, launcher } = options;
    const hadFocus = popup.contains(document.activeElement);
    popup.ariaHidden = 'true';
    this.#finishClosing(options);
    if (hadFocus && launcher instanceof HTMLElement) launcher.focus({ preventScroll: true });
  }

  #finishClosing(options: PopupOptions): void {
    const { popup, events } = options;
    attempt('Error closing popup:\n%o', () => {
      popup.hidden = true;
      Object.assign(popup.style, { top: 'auto', bottom: 'auto', left: 'auto', right: 'auto' });
      removeFromAncestorLayer(popup);
      setLogicalParent(popup, null);
      this.#eventSink.update();
      subtreeHidden(popup);
    });
    setStatus(popup, STATUS.CLOSE);
    attempt('Error closing popup:\n%o', () => events?.afterClose?.(options));
  }
}

const preventDefault = (event: Event) => event.preventDefault();

function showAndPosition({ popup, position: requestedPosition }: PopupOptions): void {
  popup.hidden = false;
  if (requestedPosition) position(popup, requestedPosition);
}
