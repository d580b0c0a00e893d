/*
 * Shows a widget's element as a dialog in a popup layer and closes it again. Opening and closing
 * first ask the listeners, then begin an operation and hand over to the popup service. The service
 * calls back into one table of events, where positioning, animation, focus and the open and close
 * notifications happen. The status kept for the element decides which calls go through, so it must
 * change in step with these phases. A frame object holds the DOM parts, and a place object decides
 * about position, sheet display, dragging and resizing.
 */
import { isForInputMethod } from 'vdom-components/utils';
import type { ElementOf } from '../../elements/element.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { FocusOrigin, findLauncher } from '../../popup/element/launcher.ts';
import { getEvents, getOpenPopupLayer } from '../../popup/layers.ts';
import { LAYER_LEVEL, MODALITY, type PopupEvents } from '../../popup/popupOptions.ts';
import { coerceToKestrix } from '../../popup/position/coerce.ts';
import { PopupService } from '../../popup/service.ts';
import { askListeners, getStatus, STATUS, setStatus } from '../../popup/status.ts';
import { type PopupOperation, PopupOperationMediator } from '../../popup/support/operationMediator.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { subtreeHidden } from '../../widget/subtrees.ts';
import { type DialogOptions, getDialogTheme, kxDialog } from './dialogOptions.ts';
import { DialogFrame } from './frame.ts';
import { DialogPlace, visibleHeightProperty } from './place.ts';
import './dialog.css';

const insideClass = 'kx-helper-element-in-dialog-with-accesskey';
const outsideClass = 'kx-helper-element-with-accesskey';
const savedKeyAttribute = 'data-kxaccesskey';

/**
 * Disables all access keys outside a dialog. Returns a function that restores them. If dialogs are stacked, each one
 * disables only the keys that are still enabled.
 */
function suspendAccessKeys(dialog: Element): () => void {
  // The array is a snapshot. The returned function touches exactly these elements, so keys that
  // the page adds later stay as they are.
  const elements = [...document.querySelectorAll('[accesskey]')];
  const innerElements = elements.filter((element) => dialog.contains(element));
  const outerElements = elements.filter((element) => !dialog.contains(element));
  for (const { classList } of innerElements) classList.add(insideClass);
  for (const element of outerElements) {
    element.classList.add(outsideClass);
    // The key must be copied before the attribute is removed. For example, accesskey="s" waits as
    // data-kxaccesskey="s" until it's restored.
    element.setAttribute(savedKeyAttribute, element.getAttribute('accesskey') ?? '');
    element.removeAttribute('accesskey');
  }
  return () => {
    for (const { classList } of innerElements) classList.remove(insideClass);
    for (const element of outerElements) {
      element.setAttribute('accesskey', element.getAttribute(savedKeyAttribute) ?? '');
      element.removeAttribute(savedKeyAttribute);
      element.classList.remove(outsideClass);
    }
  };
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-dialog': ElementOf<typeof kxDialog, Dialog>;
  }
}

/** The event that opened or closed a dialog, or the element that the user pressed. */
type Cause = Event | Element | null | undefined;

/**
 * A window in front of the page. On phones it's a sheet at the bottom, unless the application has set another position.
 */
export class Dialog extends BaseComponent<DialogOptions> {
  static override readonly widgetName = 'kxDialog';
  static override readonly defaults = kxDialog.defaults;

  readonly #service = PopupService.getInstance();
  readonly #frame = new DialogFrame();
  /**
   * Field initializers run in order, and the place takes the frame's header as its title bar. So
   * the frame must be created first.
   */
  readonly #place = this.#makePlace();
  /**
   * The same table serves every opening, so its callbacks read the current state from the dialog.
   */
  readonly #events = this.#makeEvents();
  #operation: PopupOperationMediator | undefined;
  /** Finds the element that gets the focus when the dialog closes. */
  #opener: FocusOrigin | undefined;
  /** True when the dialog must close immediately, and listeners can't prevent it. */
  #isForced = false;
  /**
   * Recorded when closing begins and read after it has finished, because the active element may
   * have changed by then.
   */
  #hadFocus = false;
  /** A dialog may grow while it's open, for example by an error message. It must not leave the window then. */
  readonly #sizeObserver = new ResizeObserver(() => this.isOpen() && this.#service.refresh(this.element));
  #restoreAccessKeys: (() => void) | undefined;

  /**
   * Opens a closed dialog, or asks the listeners again and moves the focus into one that's already
   * open. The later part of opening runs in the callbacks of `#makeEvents`.
   */
  open(cause?: Cause): void {
    const { element: popup } = this;
    const retry = { open: () => this.open(cause) };
    if (this.#operation?.isOperationPending(retry, 'open', 'open', [])) return;
    const wasOpen = this.isOpen();
    const status = getStatus(popup);
    // Ignores calls in the middle of a transition. A dialog goes on only if it's open, closed or
    // of unknown status.
    if (!wasOpen && status !== STATUS.CLOSE && status !== STATUS.UNKNOWN) return;
    // An event serves the listeners, and its target serves as the source. An element is only a
    // source, so the listeners then get no event.
    const [event, source] = cause instanceof Event ? [cause, cause.target] : [undefined, cause];
    if (!askListeners(popup, STATUS.BEFORE_OPEN, () => this._trigger('beforeOpen', event))) return;
    if (wasOpen) {
      // The listeners were asked under BEFORE_OPEN, but `isOpen` accepts nothing except OPEN.
      setStatus(popup, STATUS.OPEN);
      this.#takeFocus();
      return;
    }
    this.#beginOperation('open');
    const launcher = findLauncher(popup, source instanceof Element ? source : undefined);
    // Some browsers don't focus the button that the user presses. Then the launcher gets the focus when the dialog
    // closes.
    this.#opener = new FocusOrigin(findLauncher(popup, undefined) ?? launcher);
    this.#isForced = false;
    // Must run before the service opens the dialog. The `beforeOpen` callback positions and
    // animates it according to the sheet decision made here.
    this.#place.begin();
    try {
      this.#service.open({
        popup,
        launcher,
        events: this.#events,
        modality: this.#modality,
        layerSelectors: 'kx-dialog-layer',
        layerLevel: LAYER_LEVEL.TOP_LEVEL,
        customElement: this._IsCustomElement(),
      });
    } catch (error) {
      // The operation begun above will never finish after an error, so it's ended here before the
      // caller gets the error.
      this.#operation?.destroy();
      throw error;
    }
    // Reached only if the service hasn't thrown, so that such a failure leaves the page's access
    // keys alone.
    this.#updateAccessKeys(true);
  }

  /**
   * The listeners can prevent this. An element as the cause is dropped, because only an event is
   * passed on to them.
   */
  close(cause?: Cause): void {
    this.#close(cause instanceof Event ? cause : undefined, false);
  }

  isOpen(): boolean {
    return getStatus(this.element) === STATUS.OPEN;
  }

  override refresh(): void {
    super.refresh();
    if (this.isOpen()) this.#place.update();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    const { subId } = locator ?? {};
    if (!subId) return super.getNodeBySubId(locator);
    // Only direct children match, so the handles of something resizable inside the content aren't
    // returned by mistake.
    if (subId.startsWith('kx-resizable-')) return this.element.querySelector(`:scope > .${CSS.escape(subId)}`);
    return this.#frame.findPart(subId);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (!(node instanceof Element)) return null;
    // Accepts one or two compass letters: `kx-resizable-n` and `kx-resizable-se` match, but
    // `kx-resizable-handle` doesn't.
    const handle = [...node.classList].find((name) => /^kx-resizable-[nesw]{1,2}$/.test(name));
    const subId = this.#frame.nameOf(node) ?? handle;
    return subId ? { subId } : null;
  }

  /**
   * Prefers an element with `autofocus`, then the first tab stop of the content, the footer and
   * the close button. The close button comes last so that a form starts in its first field.
   * Without any of them the dialog itself gets the focus, which its tabindex of -1 permits.
   */
  override GetFocusElement(): HTMLElement {
    const autofocused = this.element.querySelector<HTMLElement>('[autofocus]');
    if (autofocused) return autofocused;
    const { content, footer, closeButton } = this.#frame;
    for (const part of [content, footer, closeButton]) {
      const stop = part && FocusUtils.getFirstTabStop(part);
      if (stop instanceof HTMLElement) return stop;
    }
    return this.element;
  }

  /**
   * Closes by force first, while the frame and the place still work. Only then are the content,
   * classes, attributes and styles put back, and the base class ends last.
   */
  override destroy(): void {
    this.#close(undefined, true);
    this.#operation?.destroy();
    this.#place.end();
    this.#frame.removeCloseButton();
    this.#frame.dissolve();
    const { element } = this;
    element.classList.remove('kx-dialog', 'kx-component', 'kx-dialog-sheet', 'kx-dialog-full');
    for (const name of ['aria-labelledby', 'tabindex']) element.removeAttribute(name);
    for (const name of ['left', 'top', 'width', 'height', visibleHeightProperty]) element.style.removeProperty(name);
    this.removeUniqueId();
    super.destroy();
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    this._SaveAllAttributes(element);
  }

  /**
   * Only the title comes back from the saved attributes, because creation removes it from plain
   * widgets. The attributes that creation adds are removed in `destroy`.
   */
  protected override _RestoreAttributes(): void {
    if (this.#savedTitle) this.element.title = this.#savedTitle;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    this.uniqueId();
    element.hidden = true;
    // A press on the title bar or on text focuses the dialog, so that it continues to receive keys.
    element.tabIndex = -1;
    element.classList.add('kx-dialog', 'kx-component');
    // Must run before the container is appended. Otherwise the container would be among the child
    // nodes that are moved into it.
    this.#fillFrame();
    element.append(this.#frame.container);
    // There's no id if the application's own header contains no title element. Then the dialog
    // isn't labelled by it.
    if (this.#frame.titleId) element.setAttribute('aria-labelledby', this.#frame.titleId);
    // Otherwise the browser would also show the title as a tooltip of the whole dialog.
    if (!this._IsCustomElement()) element.removeAttribute('title');
    this.store.write('position', coerceToKestrix(this.option('position')));
    this.#updateRole();
    this.#updateTitle();
    // Must come after `#fillFrame`, which takes any child in the header for the application's own
    // content.
    this.#updateCloseButton();
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal: this.ended });
    subtreeHidden(element);
  }

  protected override _AfterCreateEvent(): void {
    super._AfterCreateEvent();
    if (this.option('initialVisibility') !== 'show') return;
    // The element can't move to its layer before it has been created completely.
    queueMicrotask(() => {
      // The widget may have been destroyed or its element removed before this microtask runs. Then
      // nothing opens.
      if (!this.ended.aborted && this.element.isConnected) this.open();
    });
  }

  /** Dialogs aren't initialized again when they move to their layer and back. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // Ignored completely: the value doesn't even reach the base class.
    if (name === 'disabled') return;
    // Must be read before the base class stores the new value, because the old position is passed
    // along when the new one is coerced.
    const before = coerceToKestrix(this.option('position'));
    super._setOption(name, value, flags);
    switch (name) {
      case 'position':
        this.store.write('position', coerceToKestrix(this.option('position'), before));
        this.refresh();
        break;
      case 'dragAffordance':
        this.#place.updateDragging();
        break;
      case 'resizeBehavior':
        this.#place.updateResizing(this.isOpen());
        break;
      case 'title':
      case 'dialogTitle':
        this.#updateTitle();
        break;
      case 'role':
        this.#updateRole();
        break;
      case 'modality':
        // A closed dialog needs no update, because `open` reads the modality itself.
        if (!this.isOpen()) break;
        this.#service.changeOptions({ popup: this.element, modality: this.#modality });
        this.#updateAccessKeys(true);
        break;
      case 'cancelBehavior':
      case 'translations':
        this.#updateCloseButton();
        break;
    }
  }

  get #modality(): string {
    return this.option('modality') === 'modeless' ? MODALITY.MODELESS : MODALITY.MODAL;
  }

  get #savedTitle(): string | undefined {
    return this._GetSavedAttributes(this.element)?.get('title');
  }

  /** Custom elements assign their content to parts by slots, and plain widgets by classes. */
  #fillFrame(): void {
    const { element } = this;
    // `childNodes` is live and shrinks while nodes move into the frame, so the loop needs a copy.
    const nodes = [...element.childNodes];
    if (!this._IsCustomElement()) {
      const isPart = (node: Node, part: string) =>
        node instanceof Element && node.classList.contains(`kx-dialog-${part}`);
      // The first match wins, so a node with both classes goes into the header. Text nodes give an
      // empty string and land in the body.
      this.#frame.fill(nodes, (node) => ['header', 'footer'].find((part) => isPart(node, part)) ?? '');
      return;
    }
    const isShown = (node: Node) => ['', 'body', 'header', 'footer'].includes(getSlotAssignment(node));
    // Nodes with an unknown slot are removed from the dialog. A context menu stays a direct child,
    // outside the frame.
    for (const node of nodes) if (!isShown(node) && getSlotAssignment(node) !== 'contextMenu') node.remove();
    this.#frame.fill(nodes.filter(isShown), getSlotAssignment);
  }

  /**
   * Hands the place getters instead of values, so that it sees the options as they are when it
   * reads them. Inside the getters `this` is the owner object, hence the constant `dialog`.
   */
  #makePlace(): DialogPlace {
    const dialog = this;
    return new DialogPlace({
      element: this.element,
      titleBar: this.#frame.header,
      get isDraggable() {
        return dialog.option('dragAffordance') === 'title-bar';
      },
      get isResizable() {
        return dialog.option('resizeBehavior') === 'resizable';
      },
      get position() {
        return coerceToKestrix(dialog.option('position'));
      },
      set position(position) {
        // Makes later updates keep the user's choice. After a drag to left 120 and top 80, the
        // option holds the offset { x: 120, y: 80 } from the window's top left corner.
        dialog.store.write('position', position);
      },
      fireEvent: (type, event, detail) => this._trigger(type, event, detail),
    });
  }

  #makeEvents(): PopupEvents {
    return {
      beforeOpen: () => {
        // A hidden element has no size, so it must be shown before it can be positioned.
        this.element.hidden = false;
        this.#place.update();
        getOpenPopupLayer(this.element)?.classList.add('kx-animate-open');
        return this.#animate('open');
      },
      afterOpen: () => this.#finishOpening(),
      beforeClose: () => {
        this.#place.updateResizing(false);
        // Returns the animation's promise, or undefined if there's nothing to wait for. A forced
        // close skips the animation.
        return this.#isForced ? undefined : this.#animate('close');
      },
      afterClose: ({ context }) => {
        this.#sizeObserver.disconnect();
        // Also needed here, because `#close` doesn't run when the dialog fails to open or is destroyed while opening.
        this.#updateAccessKeys(false);
        // Comes before the close event, so that a listener can still move the focus somewhere
        // else.
        this.#restoreFocus();
        this._trigger('close', context instanceof Event ? context : undefined);
      },
      // Requests from the service are forced. The listeners still hear about them but can't keep
      // the dialog open.
      close: () => this.#close(undefined, true),
      remove: () => this.#close(undefined, true),
      refresh: () => this.#place.update(),
    };
  }

  #beginOperation(operation: PopupOperation): void {
    this.#operation = new PopupOperationMediator(this.element, operation, this.widgetName, this._IsCustomElement());
  }

  #animate(action: PopupOperation): Promise<unknown> | undefined {
    const { animation = {} } = getDialogTheme();
    const { isSheet, isFullScreen } = this.#place;
    // The groups aren't mixed. If a theme has `normal` but no `sheet`, a sheet uses the top-level
    // `open` and `close`, not those of `normal`. If `sheet` has only `open`, the sheet closes
    // without animation.
    const { [action]: effects } = (isSheet && !isFullScreen ? animation.sheet : animation.normal) ?? animation;
    if (!effects) return undefined;
    return startAnimation(this.element, action, effects, {
      _trigger: (type, event, detail) => this._trigger(type, event, detail),
    });
  }

  #finishOpening(): void {
    if (this.ended.aborted) {
      // The dialog was destroyed while opening. The service must finish opening it before it can close it.
      queueMicrotask(() => this.#service.close({ popup: this.element }));
      return;
    }
    // The position may have been measured incorrectly during the animation.
    this.#place.update();
    this.#sizeObserver.observe(this.element);
    this.#place.updateResizing(true);
    // Must precede `#takeFocus`, which searches the content for tab stops.
    this.#frame.updateTabStop();
    // Fired before the focus moves. If a listener focuses a field in the dialog, the check below
    // leaves it there.
    this._trigger('open');
    if (!this.element.contains(document.activeElement)) this.#takeFocus();
  }

  #takeFocus(): void {
    this.GetFocusElement().focus({ preventScroll: true });
    this._trigger('focus');
  }

  /**
   * The common path for the user, the application, the service and `destroy`. A forced close asks
   * the listeners too, but ignores their answer.
   */
  #close(event: Event | undefined, isForced: boolean): void {
    const { element: popup } = this;
    const retry = { close: () => this.#close(event, isForced) };
    if (this.#operation?.isOperationPending(retry, 'close', 'close', []) || !this.isOpen()) return;
    const layer = getOpenPopupLayer(popup);
    if (layer && !getEvents(layer)) {
      // A listener of the open event wants to close the dialog, but the service hasn't finished opening it yet.
      queueMicrotask(retry.close);
      return;
    }
    const isAllowed = askListeners(popup, STATUS.BEFORE_CLOSE, () => this._trigger('beforeClose', event));
    if (!isAllowed && !isForced) return;
    // From here on `isOpen` returns false, so another call that arrives while the dialog is
    // closing stops at the check above.
    setStatus(popup, STATUS.BEFORE_CLOSE);
    this.#beginOperation('close');
    // Must be set before the service is called, because the `beforeClose` callback reads it.
    this.#isForced = isForced;
    this.#updateAccessKeys(false);
    const { activeElement, body } = document;
    // In a modal dialog, a focus on the body counts as the dialog's. In a modeless one, the user
    // may have pressed the page behind, so it doesn't count.
    this.#hadFocus = popup.contains(activeElement) || (activeElement === body && this.#modality === MODALITY.MODAL);
    this.#service.close({ popup, context: event });
  }

  #restoreFocus(): void {
    const opener = this.#opener;
    this.#opener = undefined;
    const { activeElement, body } = document;
    // An element outside the dialog that has received the focus in the meantime keeps it.
    const isElsewhere = activeElement !== body && !this.element.contains(activeElement);
    if (!opener || !this.#hadFocus || isElsewhere) return;
    opener.restoreFocus();
  }

  /** While a modal dialog is open, only its own access keys work. */
  #updateAccessKeys(isShown: boolean): void {
    // Undoes the dialog's own suspension first. Otherwise a second call, such as after a change of
    // modality, would no longer find the removed keys and would lose the function that restores
    // them.
    this.#restoreAccessKeys?.();
    const isModal = isShown && this.#modality === MODALITY.MODAL;
    this.#restoreAccessKeys = isModal ? suspendAccessKeys(this.element) : undefined;
  }

  #updateRole(): void {
    const { element } = this;
    const role = this.option('role');
    // A role from the options wins. Without one, the element keeps the role it has, and gets
    // `dialog` only if it has none.
    if (role) element.role = role;
    else element.role ??= 'dialog';
  }

  #updateTitle(): void {
    // Only null and undefined fall through to the next source, so an empty `dialogTitle` still
    // hides a `title`.
    this.#frame.showTitle(this.option('dialogTitle') ?? this.option('title') ?? this.#savedTitle);
  }

  #updateCloseButton(): void {
    if (this.option('cancelBehavior') !== 'icon') this.#frame.removeCloseButton();
    else this.#frame.showCloseButton(this.getTranslatedString('labelCloseIcon'), (event) => this.close(event));
  }

  #handleKey(event: KeyboardEvent): void {
    // Leaves keys alone that the content has already handled. An Escape meant for an input method
    // must not close the dialog.
    if (event.defaultPrevented || isForInputMethod(event)) return;
    if (event.key === 'Escape') {
      // Must be handled even if Escape can't close the dialog. Otherwise the key would close something behind the
      // dialog.
      event.preventDefault();
      event.stopImmediatePropagation();
      if (this.option('cancelBehavior') !== 'none') this.close(event);
    } else if (event.key === 'Tab') {
      this.#handleTab(event);
    }
  }

  /**
   * Keeps the focus in the dialog, including a modeless one. With the tab stops A, B and C, Tab on
   * C goes to A and Shift+Tab on A goes to C. Tab on A is left to the browser.
   */
  #handleTab(event: KeyboardEvent): void {
    const { element } = this;
    const isOnDialog = document.activeElement === element;
    const isAtEnd = event.shiftKey ? FocusUtils.isFirstActiveElement(element) : FocusUtils.isLastActiveElement(element);
    if (!isOnDialog && !isAtEnd) return;
    event.preventDefault();
    const next = event.shiftKey ? FocusUtils.getLastTabStop(element) : FocusUtils.getFirstTabStop(element);
    // Without any tab stop, the focus stays on the dialog itself.
    (next ?? element).focus();
  }
}

defineWidget(kxDialog, Dialog);
