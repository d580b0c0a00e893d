import type { ElementOf } from '../../elements/element.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { Context } from '../../kernel/busy/context.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { DismissalEvent } from '../dismissalEvent.ts';
import { getEvents, getOpenPopupLayer } from '../layers.ts';
import { MODALITY, type PopupEvents } from '../popupOptions.ts';
import { coerceToEngineForm, coerceToKestrix } from '../position/coerce.ts';
import { position } from '../position/position.ts';
import { normalizeHorizontalAlignment } from '../position/readingDirection.ts';
import { findFollower } from '../position/targetFollower.ts';
import {
  addTransformOriginAnimationEffectsOption,
  captureTransformOriginAnimationEffectsOption,
} from '../position/transformOrigin.ts';
import type { KestrixPosition, PositionFeedback, PositionRequest } from '../position/types.ts';
import { isAligningPositionClipped } from '../position/viewport.ts';
import { PopupService } from '../service.ts';
import { askListeners, getStatus, STATUS, setStatus } from '../status.ts';
import { type PopupOperation, PopupOperationMediator } from '../support/operationMediator.ts';
import { FocusOrigin, findLauncher, type Launcher, type LauncherRequest } from './launcher.ts';
import { type ClosingReason, OpenPopup, type OpenPopupOwner } from './openPopup.ts';
import { type InitialFocus, kxPopup, type PopupWidgetOptions } from './popupElementOptions.ts';
import { type PopupPosition, Tail } from './tail.ts';
import './popup.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-popup': ElementOf<typeof kxPopup, Popup>;
  }
}

const layerClass = 'kx-popup-layer';

/**
 * Content that opens beside a launcher, optionally with a tail that points to it. It closes when the user clicks or
 * focuses something else.
 */
export class Popup extends BaseComponent<PopupWidgetOptions> {
  static override readonly widgetName = 'kxPopup';
  static override readonly defaults = kxPopup.defaults;

  readonly #service = PopupService.getInstance();
  readonly #content = document.createElement('div');
  readonly #events = this.#makeEvents();
  readonly #owner = this.#makeOwner();
  #tail: Tail | undefined;
  /** True when the application gave the element a role, which must stay. */
  #hasOwnRole = false;
  #launcher: Launcher | undefined;
  #focusOrigin: FocusOrigin | undefined;
  /** True when the stored position has no target of its own, only the launcher from the last opening. */
  #isBesideLauncher = false;
  #operation: PopupOperationMediator | undefined;
  #openPopup: OpenPopup | undefined;
  #closingReason: ClosingReason = 'requested';
  #cancelClosure: (() => void) | undefined;

  open(launcher?: LauncherRequest, requestedPosition?: PositionRequest | string | null): void {
    const { element: popup } = this;
    const repeatedCall = { open: () => this.open(launcher, requestedPosition) };
    if (this.#operation?.isOperationPending(repeatedCall, 'open', 'open', [])) return;
    if (this.isOpen()) this.#close('moving');
    const status = getStatus(popup);
    if (status !== STATUS.CLOSE && status !== STATUS.UNKNOWN) return;
    if (!askListeners(popup, STATUS.BEFORE_OPEN, () => this._trigger('beforeOpen'))) return;
    this.#trackOperation('open');
    try {
      this.#launcher = findLauncher(popup, launcher);
      // The user may already press something inside while the popup is opening.
      this.#focusOrigin = new FocusOrigin(this.#launcher);
      this.#choosePosition(requestedPosition);
      this.uniqueId();
      if (this.#initialFocus === 'none') this.#describeLauncher(addIdReference);
      const role = this.option('role');
      if (role && !this.#hasOwnRole) popup.setAttribute('role', role);
      this.#service.open({
        popup,
        launcher: this.#launcher,
        events: this.#events,
        layerSelectors: this.#layerClasses,
        layerLevel: this.option('layerLevel') ?? undefined,
        modality: this.#modality,
        customElement: this._IsCustomElement(),
      });
    } catch (error) {
      this.#operation?.destroy();
      setStatus(popup, STATUS.CLOSE);
      throw error;
    }
  }

  close(): void {
    this.#close('requested');
  }

  isOpen(): boolean {
    return getStatus(this.element) === STATUS.OPEN;
  }

  override refresh(): void {
    super.refresh();
    if (!this.isOpen()) return;
    findFollower(this.element)?.follow();
    this.#updatePosition();
  }

  override destroy(): void {
    this.#close('forced');
    this.#operation?.destroy();
    this.#cancelClosure?.();
    this.#tail?.remove();
    const { element } = this;
    element.hidden = true;
    element.ariaHidden = 'true';
    element.removeAttribute('tabindex');
    element.classList.remove('kx-popup', 'kx-component');
    this.removeUniqueId();
    this.#content.replaceWith(...this.#content.childNodes);
    super.destroy();
  }

  override GetFocusElement(): HTMLElement {
    return this.#openPopup?.focusElement ?? this.element;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    this.#hasOwnRole = this._IsCustomElement() && element.hasAttribute('role');
    element.hidden = true;
    element.ariaHidden = 'true';
    // A press inside the popup keeps the focus there, so that the popup continues to receive keys.
    element.tabIndex = -1;
    element.classList.add('kx-popup', 'kx-component');
    this.#content.className = 'kx-popup-content';
    this.#content.role = 'presentation';
    this.#content.append(...[...element.childNodes].filter((node) => getSlotAssignment(node) !== 'contextMenu'));
    element.append(this.#content);
    this.#applyChrome(this.option('chrome'));
    this.#applyTail(this.option('tail'));
    this._focusable({ element, applyHighlight: true });
    this.store.write('position', this.#position);
  }

  /** Popups move to their layer and back, which must not initialize them again. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    if (name === 'position') {
      const previousPosition = this.#position;
      this.store.write('position', value);
      const { of } = coerceToKestrix(this.option('position'));
      this.store.write('position', coerceToKestrix(this.option('position'), previousPosition));
      this.#isBesideLauncher &&= !of || of === previousPosition.of;
      this.refresh();
      return;
    }
    super._setOption(name, value, flags);
    const { element: popup } = this;
    if (name === 'tail') {
      this.#applyTail(this.option('tail'));
      this.#service.changeOptions({ popup, layerSelectors: this.#layerClasses });
      this.refresh();
    } else if (name === 'chrome') {
      this.#applyChrome(this.option('chrome'));
    } else if (name === 'modality') {
      this.#service.changeOptions({ popup, modality: this.#modality });
    }
  }

  get #position(): KestrixPosition {
    return coerceToKestrix(this.option('position'));
  }

  get #modality(): string {
    return this.option('modality') === 'modal' ? MODALITY.MODAL : MODALITY.MODELESS;
  }

  /** A modal popup always gets the focus, because the user can't reach the page. */
  get #initialFocus(): InitialFocus {
    const initialFocus = this.option('initialFocus') ?? 'none';
    return initialFocus === 'none' && this.#modality === MODALITY.MODAL ? 'popup' : initialFocus;
  }

  get #layerClasses(): string {
    return this.#tail ? `${layerClass} ${this.#tail.nameClass}` : layerClass;
  }

  #makeEvents(): PopupEvents {
    const widget = this;
    return {
      beforeOpen: () => this.#show(),
      afterOpen: () => this.#finishOpening(),
      beforeClose: () => (this.#closingReason === 'requested' ? this.#animate('close') : undefined),
      afterClose: () => {
        this.#describeLauncher(removeIdReference);
        this._trigger('close');
      },
      close: () => this.#close('forced'),
      remove: () => this.#close('forced'),
      refresh: () => this.#updatePosition(),
      // If this callback exists, the service assumes that users can close the popup.
      get autoDismiss() {
        if (widget.option('autoDismiss') !== 'focusLoss') return undefined;
        return (event: DismissalEvent) => widget.#openPopup?.handleOutside(event);
      },
    };
  }

  #makeOwner(): OpenPopupOwner {
    const widget = this;
    return {
      popup: this.element,
      content: this.#content,
      get launcher() {
        return widget.#launcher;
      },
      get focusOrigin() {
        return widget.#focusOrigin;
      },
      get initialFocus() {
        return widget.#initialFocus;
      },
      get isModal() {
        return widget.#modality === MODALITY.MODAL;
      },
      getTranslatedString: (key) => this.getTranslatedString(key),
      getSubId: (name) => this._GetSubId(name),
      updatePosition: () => this.#updatePosition(),
      close: (reason) => this.#close(reason),
    };
  }

  #applyChrome(chrome: string | null): void {
    const { classList } = this.element;
    classList.remove(...[...classList].filter((name) => name.startsWith('kx-popup-chrome-')));
    if (chrome && chrome !== 'default') classList.add(`kx-popup-chrome-${chrome}`);
  }

  #applyTail(name: string | null): void {
    this.#tail?.remove();
    this.#tail = name && name !== 'none' ? new Tail(this.element, name, this._GetSubId('tail')) : undefined;
  }

  /** Adds the popup to the descriptions of its launcher, or removes it. */
  #describeLauncher(change: typeof addIdReference): void {
    if (this.#launcher) change(this.#launcher, 'aria-describedby', this.element.id);
  }

  #trackOperation(operation: PopupOperation): void {
    this.#operation = new PopupOperationMediator(this.element, operation, this.widgetName, this._IsCustomElement());
  }

  /** Without a target, the popup is positioned at its current launcher. */
  #choosePosition(requestedPosition: PositionRequest | string | null | undefined): void {
    const current = this.#position;
    const chosen = requestedPosition ? coerceToKestrix(requestedPosition, current) : current;
    const target = requestedPosition ? coerceToKestrix(requestedPosition).of : !this.#isBesideLauncher && current.of;
    this.#isBesideLauncher = !target;
    const { of } = target ? { of: target } : coerceToKestrix({ of: this.#launcher ?? window });
    this.store.write('position', { ...chosen, of });
  }

  /** Returns a promise if the rest of the opening must wait for it. */
  #show(): Promise<unknown> | undefined {
    this.element.hidden = false;
    this.#updatePosition();
    return this.#animate('open');
  }

  #animate(action: PopupOperation): Promise<unknown> | undefined {
    const { actionPrefix, [action]: effects } = this.option('animation') ?? {};
    if (!effects) return undefined;
    const { element } = this;
    const name = actionPrefix ? `${actionPrefix}-${action}` : action;
    return startAnimation(element, name, addTransformOriginAnimationEffectsOption(element, effects), {
      _trigger: (type, event, detail) => this._trigger(type, event, detail),
    });
  }

  #finishOpening(): void {
    if (this.ended.aborted) {
      // The popup was destroyed while it opened. The service can close it only when the opening is finished.
      queueMicrotask(() => this.#service.close({ popup: this.element }));
      return;
    }
    const openPopup = new OpenPopup(this.#owner);
    this.#openPopup = openPopup;
    this._trigger('open');
    openPopup.begin();
  }

  #close(reason: ClosingReason): void {
    const { element: popup } = this;
    const repeatedCall = { close: () => this.#close(reason) };
    if (this.#operation?.isOperationPending(repeatedCall, 'close', 'close', []) || !this.isOpen()) return;
    const layer = getOpenPopupLayer(popup);
    if (layer && !getEvents(layer)) {
      // A listener of the open event wants to close the popup, but the service hasn't finished opening it yet.
      queueMicrotask(repeatedCall.close);
      return;
    }
    const fireBeforeClose = () => this._trigger('beforeClose');
    const isAllowed = reason === 'moving' || askListeners(popup, STATUS.BEFORE_CLOSE, fireBeforeClose);
    if (!isAllowed && reason === 'requested') return;
    setStatus(popup, STATUS.BEFORE_CLOSE);
    this.#trackOperation('close');
    this.#openPopup?.end();
    this.#openPopup = undefined;
    this.#closingReason = reason;
    this.#service.close({ popup });
  }

  #updatePosition(): void {
    const kestrixPosition = normalizeHorizontalAlignment(this.#position, getReadingDirection() === 'rtl');
    position(this.element, {
      ...coerceToEngineForm(kestrixPosition),
      using: (newPosition, feedback) => this.#moveTo(newPosition, feedback, kestrixPosition),
    });
  }

  #moveTo(positionWithoutTail: PopupPosition, feedback: PositionFeedback, { my, using }: KestrixPosition): void {
    const { element: popup } = this;
    const newPosition = this.#tail?.align(positionWithoutTail, feedback, my) ?? positionWithoutTail;
    Object.assign(popup.style, { left: `${newPosition.left}px`, top: `${newPosition.top}px` });
    captureTransformOriginAnimationEffectsOption(popup, feedback);
    using?.(newPosition, feedback);
    if (this.option('autoDismiss') === 'focusLoss' && isAligningPositionClipped(feedback)) this.#closeSoon();
  }

  /** Closes the popup because its target is no longer visible. */
  #closeSoon(): void {
    if (this.#cancelClosure) return;
    const description = () => `kxPopup identified by '${this.element.id}' is pending implicit closure.`;
    const endBusyState = Context.getContext(this.element).getBusyContext().addBusyState({ description });
    const timer = setTimeout(() => {
      this.#cancelClosure?.();
      if (this.#openPopup) this.#openPopup.close('forced', 'launcher');
      else this.#close('forced');
    });
    this.#cancelClosure = () => {
      this.#cancelClosure = undefined;
      clearTimeout(timer);
      endBusyState();
    };
  }
}

defineWidget(kxPopup, Popup);
