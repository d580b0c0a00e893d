import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';
import { findNeighbour } from './neighbours.ts';

const isInCollapsed = ({ parent }: ListItem): boolean =>
  parent !== undefined && (parent.element.classList.contains('kx-collapsed') || isInCollapsed(parent));

/**
 * How a list lies on the page, and what it tells screen reader users. Widgets that are built on the list view have
 * forms of their own. One serves from when the list takes up its data until it lets go of them.
 */
export class ListForm {
  constructor(protected readonly host: ListHost) {}

  getRole(isHierarchical: boolean): string {
    const roles = this.host.isCustomElement ? ['grid', 'treegrid'] : ['listbox', 'tree'];
    return roles[Number(isHierarchical)] ?? '';
  }

  /** Completes an item that was drawn, for the first time or again. */
  finish(item: ListItem): ListItem {
    return item;
  }

  /** Whether there is no item but what the list may have made itself. */
  get isEmpty(): boolean {
    return this.host.items.isEmpty;
  }

  /** Whether the user can get to an item now. */
  isShown(item: ListItem): boolean {
    return !isInCollapsed(item);
  }

  /** The item that becomes the current one when another goes, which may take items on both sides along. */
  findNeighbour(item: ListItem, isGoing: (item: ListItem) => boolean): ListItem | undefined {
    return findNeighbour(this.host.items.shown, item, isGoing);
  }

  /** Tells how many items can be selected. */
  showSelectionMode(mode: 'none' | 'single' | 'multiple'): void {
    this.host.list.ariaMultiSelectable = mode === 'none' ? null : `${mode === 'multiple'}`;
  }

  /** `isSelected` is null for items that can't be selected. */
  showSelected({ focusElement, element }: ListItem, isSelected: boolean | null): void {
    const state = isSelected === null ? null : `${isSelected}`;
    if (focusElement.ariaSelected === state) return;
    focusElement.ariaSelected = state;
    element.classList.toggle('kx-selected', isSelected === true);
  }

  /** Called when the user leaves an item, whose label may have told of others that they passed over. */
  restoreLabel({ focusElement }: ListItem): void {
    focusElement.removeAttribute('aria-labelledby');
  }

  /** Which key would do the same in a list from top to bottom, where it is read from left to right. */
  toListKey(key: string): string {
    return key;
  }

  /** Moves the rows of a group as it opens, or before it closes. */
  async animateGroup({ children }: ListItem, action: 'expand' | 'collapse'): Promise<void> {
    if (children) await this.host.animate(children, action);
  }

  /** Called when a group has opened or closed. */
  handleGroup(_group: ListItem, _isExpanded: boolean): void {}

  /** Called whenever some items stand in their places. */
  handleRendered(): void {}
}
