import { BridgedElement } from '../../elements/bridgedElement.ts';
import { getSubmenu } from '../../widget/contextMenu/submenu.ts';

/** An entry of a menu. */
export interface MenuEntry {
  /** The `kx-option`, or the list item. */
  readonly item: HTMLElement;
  /** The element that gets the focus. In a list item, this is its link. */
  readonly target: HTMLElement;
  /** Contains more entries, which open below this one. */
  readonly submenu: HTMLElement | null;
}

const classes = ['kx-menu-item', 'kx-menu-divider', 'kx-menu-parent'];

function isDisabled(item: HTMLElement): boolean {
  if (item instanceof BridgedElement) return item.getProperty('disabled') === true;
  return item.classList.contains('kx-disabled');
}

const isEmpty = (item: HTMLElement) => !item.firstElementChild && !item.textContent?.trim();

/** Prepares the options or list items of a menu, and returns the entries that the user can choose. */
export function prepareEntries(menu: HTMLElement): readonly MenuEntry[] {
  const items = menu.querySelectorAll<HTMLElement>(menu.localName === 'kx-menu' ? 'kx-option' : 'li');
  return [...items].flatMap((item) => {
    const target = item.querySelector<HTMLElement>(':scope > a') ?? item;
    for (const { classList } of [item, target]) classList.remove(...classes);
    if (target !== item) item.role = 'none';
    if (isEmpty(item)) {
      item.role = 'separator';
      item.classList.add('kx-menu-divider');
      return [];
    }
    const cannotBeChosen = isDisabled(item);
    target.role = 'menuitem';
    target.classList.add('kx-menu-item');
    target.ariaDisabled = cannotBeChosen ? 'true' : null;
    target.tabIndex = -1;
    const submenu = getSubmenu(item);
    if (submenu) prepareParent(target, submenu);
    return cannotBeChosen ? [] : [{ item, target, submenu }];
  });
}

function prepareParent(target: HTMLElement, submenu: HTMLElement): void {
  target.classList.add('kx-menu-parent');
  target.ariaHasPopup = 'menu';
  submenu.role = 'menu';
  submenu.classList.add('kx-submenu');
  showSubmenu({ target, submenu }, target.ariaExpanded === 'true');
}

export function showSubmenu({ target, submenu }: Pick<MenuEntry, 'target' | 'submenu'>, isShown: boolean): void {
  if (!submenu) return;
  target.ariaExpanded = String(isShown);
  submenu.hidden = !isShown;
}
