import { forwardTab } from 'vdom-components/utils';
import type { ElementOf } from '../../elements/element.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { clickPressedItem, type MeasuredItems, measureItems } from '../../kernel/dom/clickPressedItem.ts';
import { keepFocusInside } from '../../kernel/dom/keepFocusInside.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { DismissalEvent } from '../../popup/dismissalEvent.ts';
import { FocusOrigin, findLauncher, type Launcher } from '../../popup/element/launcher.ts';
import { getOpenPopupLayer } from '../../popup/layers.ts';
import { MODALITY, type PopupEvents } from '../../popup/popupOptions.ts';
import { coerceToEngineForm, coerceToKestrix } from '../../popup/position/coerce.ts';
import { position } from '../../popup/position/position.ts';
import { normalizeHorizontalAlignment } from '../../popup/position/readingDirection.ts';
import { PopupService } from '../../popup/service.ts';
import { getStatus, STATUS } from '../../popup/status.ts';
import { type PopupOperation, PopupOperationMediator } from '../../popup/support/operationMediator.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import { type MenuEntry, prepareEntries, showSubmenu } from './entries.ts';
import { defaultPosition, kxMenu, type MenuOpenOptions, type MenuOptions } from './menuOptions.ts';
import { nextEntry } from './nextEntry.ts';
import '../../widget/option/option.ts';
import './menu.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-menu': ElementOf<typeof kxMenu, Menu>;
  }
}

/** Animations for opening and closing a menu, by display mode. */
const effects = {
  dropDown: { open: 'fadeIn', close: 'fadeOut' },
  sheet: { open: { effect: 'slideIn', direction: 'top' }, close: { effect: 'slideOut', direction: 'bottom' } },
} as const;

const layerSelectors = 'kx-menu-layer';
const sheetClass = 'kx-menu-sheet';

/** A menu of commands: the options of a `kx-menu`, or the links of a plain list. */
export class Menu extends BaseComponent<MenuOptions> {
  static override readonly widgetName = 'kxMenu';
  static override readonly defaults = kxMenu.defaults;

  readonly #service = PopupService.getInstance();
  #entries: readonly MenuEntry[] = [];
  #options: MenuOpenOptions = {};
  #launcher: Launcher | undefined;
  #focusOrigin: FocusOrigin | undefined;
  #operation: PopupOperationMediator | undefined;
  #places: MeasuredItems | undefined;

  /** `event` is the event that requested the menu. */
  open(event?: Event | null, requestedOptions: MenuOpenOptions = {}): void {
    const { element: popup } = this;
    const retry = { open: () => this.open(event, requestedOptions) };
    if (this.#operation?.isOperationPending(retry, 'open', 'open', []) || !isClosed(popup)) return;
    const launcher = findLauncher(
      popup,
      requestedOptions.launcher ?? (event?.target instanceof Element ? event.target : null),
    );
    const openOptions = this.#complete(requestedOptions, launcher);
    if (!this._trigger('beforeOpen', event, { openOptions })) return;
    this.refresh();
    this.#expand(undefined);
    this.#options = openOptions;
    this.#launcher = launcher;
    this.#focusOrigin = new FocusOrigin(launcher);
    this.#beginOperation('open');
    const events: PopupEvents = {
      beforeOpen: () => this.#show(),
      afterOpen: () => this.#finishOpening(event),
      afterClose: () => this._trigger('close'),
      close: () => this.#close(),
      remove: () => this.#close(),
      refresh: () => this.#followTarget(),
      autoDismiss: (dismissal) => this.#handleOutsideEvent(dismissal),
    };
    const customElement = this._IsCustomElement();
    try {
      this.#service.open({ popup, launcher, events, modality: MODALITY.MODAL, layerSelectors, customElement });
    } catch (error) {
      this.#operation?.destroy();
      throw error;
    }
  }

  close(): void {
    this.#close(() => this.#animate('close'));
  }

  override refresh(): void {
    super.refresh();
    this.#updateEntries();
  }

  override destroy(): void {
    this.#close();
    this.#operation?.destroy();
    super.destroy();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    element.hidden = true;
    element.role ??= 'menu';
    element.tabIndex = -1;
    element.classList.add('kx-menu');
    const signal = this.ended;
    element.addEventListener('click', (event) => this.#handleClick(event), { signal });
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
    // The application's bindings add entries while the menu is open.
    const observer = new MutationObserver(() => {
      if (isClosed(element)) return;
      this.#places?.remember();
      this.#updateEntries();
    });
    observer.observe(element, { childList: true, characterData: true, subtree: true });
    signal.addEventListener('abort', () => observer.disconnect());
    const findTarget = (item: HTMLElement) =>
      item.checkVisibility() ? this.#entries.find((entry) => entry.item === item)?.target : undefined;
    this.#followPresses(signal);
    keepFocusInside(element, () => this.#entries.map(({ item }) => item), findTarget, signal);
    this.refresh();
  }

  /** Sends presses to the commands that the user has seen. Commands that are drawn again keep their texts. */
  #followPresses(signal: AbortSignal): void {
    const { element } = this;
    const keyOf = ({ target }: MenuEntry) => target.textContent?.trim() ?? '';
    const findKey = (target: EventTarget | null) => {
      const entry = this.#isInner ? undefined : this.#entryAt(target);
      return entry && keyOf(entry);
    };
    const findElement = (key: string) => this.#entries.find((entry) => keyOf(entry) === key)?.target;
    const getDrawn = () =>
      this.#entries
        .filter(({ target }) => target.checkVisibility())
        .map((entry) => [keyOf(entry), entry.target] as const)
        // Submenus cover the commands around them.
        .toReversed();
    clickPressedItem(element, { findKey, findElement, getDrawn }, signal);
    this.#places = measureItems(element, signal);
  }

  /** Menus aren't initialized again when they move to their layer and back. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  /** Adds the menu's own options to those that `open` was called with. */
  #complete(requestedOptions: MenuOpenOptions, launcher: Launcher | undefined): MenuOpenOptions {
    const defaults = this.option('openOptions') ?? {};
    const mergedPosition = { ...defaultPosition, ...defaults.position, ...requestedOptions.position };
    const of = mergedPosition.of === 'launcher' ? launcher : mergedPosition.of;
    return { ...defaults, ...requestedOptions, launcher, position: { ...mergedPosition, of } };
  }

  /** Entries may have been added, enabled or removed since the last use. */
  #updateEntries(): void {
    this.#entries = prepareEntries(this.element);
  }

  #beginOperation(operation: PopupOperation): void {
    this.#operation = new PopupOperationMediator(this.element, operation, this.widgetName, this._IsCustomElement());
  }

  #show(): Promise<unknown> {
    const { element } = this;
    element.hidden = false;
    // The application may have hidden the menu with this style.
    element.style.display = '';
    element.classList.toggle(sheetClass, this.#options.display === 'sheet');
    this.#updatePosition();
    this.#takeFocus();
    return this.#animate('open');
  }

  /**
   * Closes the menu if its button has been hidden. If the button was removed, the menu stays open, because the button
   * may be about to be rendered again.
   */
  #followTarget(): void {
    const { of } = this.#options.position ?? {};
    if (of instanceof Element && of.isConnected && !of.checkVisibility()) this.close();
    else this.#updatePosition();
  }

  #updatePosition(): void {
    requestAnimationFrame(() => this.#places?.measure());
    if (this.#options.display === 'sheet') {
      // The style sheet positions the menu here. Styles from its use as a drop-down must be removed.
      Object.assign(this.element.style, { top: '', bottom: '', left: '', right: '' });
      return;
    }
    const alignedPosition = normalizeHorizontalAlignment(
      { ...this.#options.position },
      getReadingDirection() === 'rtl',
    );
    position(
      this.element,
      coerceToEngineForm(coerceToKestrix({ ...alignedPosition, of: alignedPosition.of ?? window })),
    );
  }

  #animate(operation: PopupOperation): Promise<unknown> {
    return startAnimation(this.element, operation, effects[this.#options.display ?? 'dropDown'][operation]);
  }

  #finishOpening(event: Event | null | undefined): void {
    if (this.ended.aborted) {
      // The menu was destroyed while opening. The service must finish opening it before it can close it.
      this.#returnFocus();
      queueMicrotask(() => this.#service.close({ popup: this.element }));
      return;
    }
    // A listener of the click may have taken the focus.
    if (!this.#operation?.isCloseQueued && !this.element.contains(document.activeElement)) this.#takeFocus();
    this.#places?.measure();
    this._trigger('open', event);
  }

  /**
   * Doesn't wait for the opening animation: until the menu has the focus, a list considers the menu's button unused,
   * and may render its row again.
   */
  #takeFocus(): void {
    const { initialFocus } = this.#options;
    if (initialFocus === 'none') return;
    const { element } = this;
    element.ariaHidden = null;
    const target = initialFocus === 'firstItem' ? this.#entries[0]?.target : element;
    target?.focus({ preventScroll: true });
  }

  /** Closes the menu, immediately if there is no closing animation. */
  #close(animateClosing?: () => Promise<unknown>): void {
    const { element: popup } = this;
    const retry = { close: () => this.#close(animateClosing) };
    if (this.#operation?.isOperationPending(retry, 'close', 'close', []) || getStatus(popup) !== STATUS.OPEN) return;
    this.#returnFocus();
    this.#beginOperation('close');
    this.#service.close({ popup, events: { beforeClose: animateClosing } });
  }

  #returnFocus(): void {
    if (!getOpenPopupLayer(this.element)?.contains(document.activeElement)) return;
    this.#focusOrigin?.restoreFocus();
  }

  #handleOutsideEvent({ target, type }: DismissalEvent): void {
    if (type === 'keydown' || !(target instanceof Node)) return;
    const isInMenu = getOpenPopupLayer(this.element)?.contains(target) || this.#launcher?.contains(target);
    if (!isInMenu) this.close();
  }

  /** Submenus leave all events to the outer menu. */
  get #isInner(): boolean {
    return this.element.classList.contains('kx-submenu');
  }

  #entryAt(target: EventTarget | null): MenuEntry | undefined {
    const isAt = ({ target: entryElement, submenu }: MenuEntry) =>
      target instanceof Node && entryElement.contains(target) && !submenu?.contains(target);
    return this.#entries.find(isAt);
  }

  /** Opens the submenu of an entry, and closes all others that don't contain the entry. */
  #expand(entry: MenuEntry | undefined): void {
    for (const each of this.#entries) {
      showSubmenu(each, entry !== undefined && (each === entry || each.submenu?.contains(entry.item) === true));
    }
    if (entry) this.#updatePosition();
  }

  #handleClick(event: MouseEvent): void {
    if (this.#isInner) return;
    event.preventDefault();
    this.#updateEntries();
    const entry = this.#entryAt(event.target);
    if (entry) this.#choose(entry, event);
  }

  #handleKey(event: KeyboardEvent): void {
    if (this.#isInner) return;
    const { key, target } = event;
    this.#updateEntries();
    const current = this.#entryAt(target);
    const visibleEntries = this.#entries.filter(({ item }) => item.checkVisibility());
    const next = nextEntry(visibleEntries, current, key);
    if (next) next.target.focus();
    else if (!current || !this.#goIntoOrOut(current, key)) {
      if (current && (key === 'Enter' || key === ' ')) this.#choose(current, event);
      else if (key === 'Escape' || key === 'Tab') this.close();
      else return;
    }
    // The Tab key continues from the launcher.
    if (key !== 'Tab') event.preventDefault();
    else if (document.activeElement && !this.element.contains(document.activeElement))
      forwardTab(event, document.activeElement);
    event.stopPropagation();
  }

  /**
   * Enters the submenu of the current entry, or leaves the submenu that contains it. Returns whether the key does
   * either.
   */
  #goIntoOrOut(current: MenuEntry, key: string): boolean {
    const isRtl = getReadingDirection() === 'rtl';
    const [into, out] = isRtl ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];
    const { submenu } = current;
    if (submenu && [into, 'Enter', ' '].includes(key)) {
      this.#expand(current);
      this.#entries.find(({ item }) => submenu.contains(item))?.target.focus();
      return true;
    }
    const parent = this.#entries.findLast((entry) => entry.submenu?.contains(current.item));
    if (!parent || (key !== out && key !== 'Escape')) return false;
    parent.target.focus();
    this.#expand(this.#entries.findLast((entry) => entry.submenu?.contains(parent.item)));
    return true;
  }

  /**
   * Runs an entry's command, or opens or closes its submenu. The launcher gets the focus back before listeners run, so
   * that a dialog that they open keeps the focus.
   */
  #choose(entry: MenuEntry, originalEvent: Event): void {
    const { item, target, submenu } = entry;
    // The second press of a double click must not repeat the command.
    if (getStatus(this.element) === STATUS.CLOSING || this.#operation?.isCloseQueued) return;
    if (submenu) {
      const isOpen = target.ariaExpanded === 'true';
      this.#expand(isOpen ? this.#entries.findLast((each) => each.submenu?.contains(item)) : entry);
      return;
    }
    this.#returnFocus();
    if (this._IsCustomElement()) {
      item.dispatchEvent(new CustomEvent('kxAction', { bubbles: true, detail: { originalEvent } }));
    } else {
      this._trigger('select', originalEvent, { item });
    }
    this.close();
  }
}

function isClosed(popup: Element): boolean {
  const status = getStatus(popup);
  return status === STATUS.UNKNOWN || status === STATUS.CLOSE;
}

defineWidget(kxMenu, Menu);
