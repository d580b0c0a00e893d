/*
 * Adapts the drag and drop of list views to navigation bars by overriding what
 * `ListViewDndContext` leaves open: class names, the command prefix, data types, the direction of
 * the items and the payload of a reorder. It keeps no state of its own; the overrides that depend
 * on the page read it at each call.
 */
import type { DropPosition } from '../../collections/dnd/dropPosition.ts';
import { ListViewDndContext } from '../../collections/listview/dnd/listViewDndContext.ts';
import type { ListItem } from '../../collections/listview/listItems.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

/** Lets users reorder the tabs of a bar one at a time, by drag and drop or by cutting and pasting. */
export class NavigationListDndContext extends ListViewDndContext {
  override GetDragAffordanceClass(): string {
    return 'kx-tabbar-drag-handle';
  }

  override GetDragImageClass(): string {
    return 'kx-listview-drag-image kx-tabbar-drag-image';
  }

  override GetDragItemClass(): string {
    return 'kx-tabbar-drag-item';
  }

  override GetCutStyleClass(): string {
    return 'kx-tabbar-cut';
  }

  override GetCommandPrefix(): string {
    return 'kx-tabbar-';
  }

  override shouldDragCurrentItem(): boolean {
    return true;
  }

  /**
   * Only a horizontal list depends on the writing direction. The computed style also covers a
   * direction that is inherited from an ancestor.
   */
  override GetItemFlow(): 'down' | 'ltr' | 'rtl' {
    const { root } = this.list;
    if (!root.classList.contains('kx-navigationlist-horizontal')) return 'down';
    return getComputedStyle(root).direction === 'rtl' ? 'rtl' : 'ltr';
  }

  override GetDragSourceType(): string {
    return 'text/kxnavigationlist-dragsource-id';
  }

  override GetDefaultDataType(): string {
    return 'text/kxnavigationlist-items-data';
  }

  /** Excludes the overflow button. */
  override IsRow({ element }: ListItem): boolean {
    return !element.classList.contains('kx-navigationlist-overflow-item');
  }

  /**
   * Uses the first element only, since one tab moves at a time; further ones would be ignored.
   */
  override CreateReorderPayload(
    [item]: readonly HTMLElement[],
    position: DropPosition,
    reference: HTMLElement,
  ): object {
    return { item, position, reference };
  }

  /**
   * The item passed in wins over the list's current one. With neither, the result is empty.
   */
  override GetCutItems(_event: Event, menuItem: HTMLElement | undefined): readonly HTMLElement[] {
    const item = menuItem ?? this.list.currentItem?.element;
    return item ? [item] : [];
  }
}

_registerLegacyNamespaceProp('NavigationListDndContext', NavigationListDndContext);
