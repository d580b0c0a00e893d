import type { DropPosition } from '../../dnd/dropPosition.ts';
import type { ListHost } from '../listHost.ts';
import type { ListItem } from '../listItems.ts';

/** Gives drag and drop access to its list. */
export interface DndList extends ListHost {
  readonly currentItem: ListItem | undefined;
  /** Selected items that are shown. If selection is disabled, the current item. */
  readonly selectedItems: readonly ListItem[];
  /**
   * Call this when the items are visible again after a drag. Focuses the dragged item, unless the user has moved the
   * focus elsewhere.
   */
  handleDragEnd(item: HTMLElement | undefined): void;
}

/** Methods that widgets based on the list view can override. Items are passed as their elements. */
export interface DndHooks {
  /** Class of drag handles inside the items. An item that is dragged by its handle is dragged alone. */
  GetDragAffordanceClass(): string;
  GetDragImageClass(): string;
  /** Class of items that are hidden because a gap replaces them. */
  GetDragItemClass(): string;
  GetCutStyleClass(): string;
  /** Prefix of the commands in the application's menu. */
  GetCommandPrefix(): string;
  /** Whether items are always dragged one by one, even if several are selected. */
  shouldDragCurrentItem(): boolean;
  /** Direction in which the items follow one another. */
  GetItemFlow(): 'down' | 'ltr' | 'rtl';
  GetDragImageWidth(item: HTMLElement): number;
  /** Data type for the ID of the list that a drag comes from. */
  GetDragSourceType(): string;
  /** Returns the detail of the event that asks the application to reorder items. */
  CreateReorderPayload(items: readonly HTMLElement[], position: DropPosition, reference: HTMLElement): object;
  IsItemReOrdering(): boolean;
  /** False for items that the widget itself has added to the application's rows. */
  IsRow(item: ListItem): boolean;
  /** Data types for the dragged rows if the list has no drag options. */
  GetDefaultDataType(): string | readonly string[];
  SetDragItemImage(event: DragEvent, items: readonly HTMLElement[]): void;
  /** `menuItem` is the item for which the menu was opened. */
  GetCutItems(event: Event, menuItem: HTMLElement | undefined): readonly HTMLElement[];
}
