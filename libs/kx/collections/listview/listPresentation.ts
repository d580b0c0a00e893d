import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';
import { findNeighbour } from './neighbours.ts';

const isInCollapsed = ({ parent }: ListItem): boolean =>
  parent !== undefined && (parent.element.classList.contains('kx-collapsed') || isInCollapsed(parent));

/**
 * Layout of a list, and its accessibility attributes. The list creates a new presentation each time it loads its data.
 * Widgets based on the list view have their own presentations.
 */
export class ListPresentation {
  constructor(protected readonly host: ListHost) {}

  getRole(isHierarchical: boolean): string {
    const roles = this.host.isCustomElement ? ['grid', 'treegrid'] : ['listbox', 'tree'];
    return roles[Number(isHierarchical)] ?? '';
  }

  /** Completes an item each time it has been drawn. */
  finish(item: ListItem): ListItem {
    return item;
  }

  /** Whether the list has no items, except for those that it has added itself. */
  get isEmpty(): boolean {
    return this.host.items.isEmpty;
  }

  /** Whether the user can currently reach an item. */
  isShown(item: ListItem): boolean {
    return !isInCollapsed(item);
  }

  /**
   * Returns the item that becomes the current one when `item` is removed. `isBeingRemoved` returns whether an item is
   * removed together with it.
   */
  findNeighbour(item: ListItem, isBeingRemoved: (item: ListItem) => boolean): ListItem | undefined {
    return findNeighbour(this.host.items.shown, item, isBeingRemoved);
  }

  /** Tells screen readers how many items can be selected. */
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

  /** Called when the user leaves an item. Removes the label that says how many cards an arrow key has skipped. */
  restoreLabel({ focusElement }: ListItem): void {
    focusElement.removeAttribute('aria-labelledby');
  }

  /** Translates a key into the one that has the same effect in a vertical, left-to-right list. */
  toListKey(key: string): string {
    return key;
  }

  /** Animates the rows of a group when it has expanded, or before it collapses. */
  async animateGroup({ children }: ListItem, action: 'expand' | 'collapse'): Promise<void> {
    if (children) await this.host.animate(children, action);
  }

  /** Called when a group was expanded or collapsed. */
  handleGroup(_group: ListItem, _isExpanded: boolean): void {}

  /** Called whenever rows have been rendered. */
  handleRendered(): void {}
}
