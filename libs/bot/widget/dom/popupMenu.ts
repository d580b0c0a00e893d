import { KeyCode } from '../../core/keyCode.ts';
import type { DOMUtil } from './domUtil.ts';

export interface MenuItemOptions {
  readonly id: string;
  readonly text: string;
  /** Identifies the item in `PopupMenu.select`. */
  readonly value?: string;
  readonly icon?: string;
  readonly cssClass: string;
  readonly onClick?: () => void;
  /** Whether the item opens a submenu. The menu that contains the item then stays open. */
  readonly withSubMenu?: boolean;
}

export function createListItem(util: DOMUtil, options: MenuItemOptions): HTMLLIElement {
  const { id, text, value, icon, cssClass, onClick, withSubMenu = false } = options;
  const item = util.createElement('li', [cssClass, ...(withSubMenu ? ['with-sub-menu'] : [])]);
  item.id = id;
  item.tabIndex = -1;
  item.role = 'menuitem';
  item.title = text;
  if (value !== undefined) item.dataset.value = value;
  if (icon) item.append(util.createImageIcon({ icon, iconCss: ['icon', `${cssClass}-icon`] }));
  item.append(util.createElement('span', ['text', `${cssClass}-text`, 'ellipsis'], text));
  if (onClick) item.addEventListener('click', onClick);
  return item;
}

/** Disables or enables a button or a menu item. */
export function setDisabled(util: DOMUtil, control: HTMLElement, isDisabled: boolean): void {
  if (control instanceof HTMLButtonElement) control.disabled = isDisabled;
  else {
    control.classList.toggle(util.cssClass('disable'), isDisabled);
    control.ariaDisabled = `${isDisabled}`;
  }
}

export interface PopupMenuOptions {
  readonly id: string;
  readonly css: readonly string[];
  /** The button that opens this menu, or the item of another menu. */
  readonly button: HTMLElement;
  readonly items: readonly HTMLElement[];
}

/** Offset of a submenu, in pixels. */
const subMenuOffset = { top: 60, end: 48 };

const hasModifier = ({ ctrlKey, altKey, metaKey }: KeyboardEvent) => ctrlKey || altKey || metaKey;

function consumeKey(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** A menu and the button that opens it. The caller adds `element` to the page. */
export class PopupMenu {
  readonly element: HTMLUListElement;
  readonly #util: DOMUtil;
  readonly #button: HTMLElement;
  readonly #isSubMenu: boolean;
  /** Removes the listener for clicks outside the menu. Undefined while the menu is closed. */
  #clickListenerAbort: AbortController | undefined;

  constructor(util: DOMUtil, { id, css, button, items }: PopupMenuOptions) {
    this.#util = util;
    this.#button = button;
    this.#isSubMenu = button.classList.contains(util.cssClass('with-sub-menu'));
    this.element = util.createElement('ul', ['popup', ...css]);
    this.element.id = id;
    this.element.tabIndex = -1;
    this.element.role = 'menu';
    this.element.setAttribute('aria-labelledby', button.id);
    this.element.append(...items);
    this.element.addEventListener('keydown', (event) => this.#handleKey(event));
    if (!this.#isSubMenu) button.role = 'button';
    button.setAttribute('aria-haspopup', 'true');
    button.setAttribute('aria-controls', id);
    button.addEventListener('click', () => (this.isOpen ? this.close() : this.open()));
    button.addEventListener('keydown', (event) => this.#handleButtonKey(event));
  }

  get isOpen(): boolean {
    return this.#clickListenerAbort !== undefined;
  }

  /** Marks the item with this value as the current one. */
  select(value: string | undefined): void {
    for (const item of this.#items) {
      const isCurrent = value !== undefined && item.dataset.value === value;
      item.classList.toggle(this.#util.cssClass('active'), isCurrent);
      if (isCurrent) item.setAttribute('aria-current', 'true');
      else item.removeAttribute('aria-current');
    }
  }

  open(): void {
    if (this.isOpen) return;
    this.#clickListenerAbort = new AbortController();
    this.#util.addCSSClass(this.element, 'expand');
    this.#button.setAttribute('aria-expanded', 'true');
    this.#updatePosition();
    const signal = AbortSignal.any([this.#clickListenerAbort.signal, this.#util.signal]);
    document.addEventListener('click', (event) => this.#closeOnOutsideClick(event), { signal });
  }

  close(): void {
    if (!this.isOpen) return;
    this.#clickListenerAbort?.abort();
    this.#clickListenerAbort = undefined;
    // Otherwise, the hidden element would lose the focus, and the next Tab would start at the top of the page.
    if (this.element.contains(document.activeElement)) this.#button.focus();
    this.#util.removeCSSClass(this.element, 'expand');
    this.#button.removeAttribute('aria-expanded');
  }

  get #items(): readonly HTMLElement[] {
    return [...this.element.children].filter((item) => item instanceof HTMLElement);
  }

  #isDisabled(item: HTMLElement): boolean {
    return item.classList.contains(this.#util.cssClass('disable'));
  }

  #updatePosition(): void {
    const widget = this.#button.closest(`.${this.#util.cssClass('widget')}`)?.getBoundingClientRect();
    if (!widget) return;
    const { style } = this.element;
    let end = subMenuOffset.end;
    if (this.#isSubMenu) {
      style.top = `${this.#button.offsetTop + this.#button.offsetHeight + subMenuOffset.top}px`;
    } else {
      const { left, right } = this.#button.getBoundingClientRect();
      const isRightToLeft = getComputedStyle(this.element).direction === 'rtl';
      end = isRightToLeft ? left - widget.left : widget.right - right;
    }
    style.insetInlineEnd = `${end}px`;
    style.maxInlineSize = `${widget.width - end}px`;
  }

  #closeOnOutsideClick({ target }: Event): void {
    if (!(target instanceof Element) || this.#button.contains(target)) return;
    const opener = target.closest(`.${this.#util.cssClass('with-sub-menu')}`);
    if (!this.element.contains(opener)) this.close();
  }

  #handleButtonKey(event: KeyboardEvent): void {
    const { Return, Space, Down, Up } = KeyCode;
    const isUp = event.code === Up;
    // A disabled menu item doesn't open its submenu.
    if (this.#isDisabled(this.#button)) return;
    if (hasModifier(event) || !(isUp || event.code === Return || event.code === Down || event.code === Space)) return;
    // If the button is an item of another menu, these keys move through that menu instead of opening this one.
    if (this.#isSubMenu && (isUp || event.code === Down)) return;
    consumeKey(event);
    this.open();
    this.#items.at(isUp ? -1 : 0)?.focus();
  }

  #handleKey(event: KeyboardEvent): void {
    if (hasModifier(event)) return;
    const items = this.#items;
    const index = items.findIndex((item) => item.matches(':focus'));
    switch (event.code) {
      case KeyCode.Tab:
        this.close();
        return;
      case KeyCode.Esc:
        this.close();
        break;
      case KeyCode.Return:
      case KeyCode.Space:
        // The style sheet only blocks pointer input on disabled items.
        if (items[index] && !this.#isDisabled(items[index])) items[index].click();
        break;
      case KeyCode.Up:
        items.at(index < 0 ? -1 : index - 1)?.focus();
        break;
      case KeyCode.Down:
        items[(index + 1) % items.length]?.focus();
        break;
      case KeyCode.Home:
      case KeyCode.PageUp:
        items[0]?.focus();
        break;
      case KeyCode.End:
      case KeyCode.PageDown:
        items.at(-1)?.focus();
        break;
      default:
        return;
    }
    consumeKey(event);
  }
}
