import type { ListHost } from '../../collections/listview/listHost.ts';
import { itemClass, type ListItem } from '../../collections/listview/listItems.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { makeIcon } from '../navLink.ts';

/** Button at the end of a bar. It opens a menu with the tabs that don't fit. */
export class OverflowItem {
  readonly item: ListItem;

  constructor(private readonly host: ListHost) {
    const element = document.createElement('li');
    const link = document.createElement('a');
    const label = document.createElement('span');
    const content = document.createElement('div');
    element.id = getUniqueId();
    element.className = `${itemClass} kx-navigationlist-item-element kx-navigationlist-item kx-navigationlist-overflow-item`;
    element.role = 'presentation';
    link.className = 'kx-navigationlist-item-content kx-navigationlist-focused-element';
    // All items of a tab list must have this role.
    link.role = 'tab';
    link.ariaHasPopup = 'menu';
    link.href = '#';
    link.tabIndex = -1;
    label.className = 'kx-navigationlist-item-label';
    label.textContent = host.translate('overflowItemLabel');
    link.append(makeIcon('overflow_horizontal', 'kx-navigationlist-item-icon'), label);
    content.className = 'kx-listview-cell-element';
    content.append(link);
    element.append(content);
    this.item = {
      key: element.id,
      data: null,
      metadata: { key: element.id },
      element,
      focusElement: link,
      content,
      parent: undefined,
      children: undefined,
      isFocusable: true,
      isSelectable: false,
    };
  }

  get isShown(): boolean {
    return this.item.element.isConnected && !this.item.element.hidden;
  }

  /** Shows the button after the last tab. */
  show(): void {
    const { element, focusElement } = this.item;
    const hadFocus = focusElement === document.activeElement;
    element.hidden = false;
    if (this.host.list.lastElementChild !== element) this.host.list.append(element);
    if (this.host.items.get(this.item.key) !== this.item) this.host.items.add(this.item);
    // Browsers take the focus from elements that are moved.
    if (hadFocus && focusElement !== document.activeElement) this.host.focus(this.item);
  }

  hide(): void {
    this.item.element.hidden = true;
  }

  remove(): void {
    this.host.items.delete(this.item);
    this.item.element.remove();
  }

  /** Marks the button as selected when the selected tab is in the menu. */
  showSelected(isSelected: boolean): void {
    this.item.focusElement.ariaSelected = `${isSelected}`;
    this.item.element.classList.toggle('kx-selected', isSelected);
  }
}
