import type { DropPosition } from '../../dnd/dropPosition.ts';
import type { ListHost } from '../listHost.ts';
import type { ListItem } from '../listItems.ts';

/** What drag and drop needs of its list. */
export interface DndList extends ListHost {
  readonly currentItem: ListItem | undefined;
  /** Those on show that are selected, or the current item where nothing can be. */
  readonly selectedItems: readonly ListItem[];
  /** Focuses an item after its drag, unless the user has turned to something else. */
  restoreFocus(item: HTMLElement | undefined): void;
}

/** What widgets that are built on the list view may have in another way. Items are given as their elements. */
export interface DndHooks {
  /** Of handles inside the items. What is dragged by one goes alone. */
  GetDragAffordanceClass(): string;
  GetDragImageClass(): string;
  /** Of items while they are hidden, because a gap stands for them. */
  GetDragItemClass(): string;
  GetCutStyleClass(): string;
  /** Stands before the commands that the page's menu names. */
  GetCommandPrefix(): string;
  /** Whether items are always dragged one by one, also when several are selected. */
  shouldDragCurrentItem(): boolean;
  /** In which direction the items follow each other. */
  GetItemFlow(): 'down' | 'ltr' | 'rtl';
  GetDragImageWidth(item: HTMLElement): number;
  /** Under which type a drag names the list that it comes from. */
  GetDragSourceType(): string;
  /** The detail of the event that asks the page for another order. */
  CreateReorderPayload(items: readonly HTMLElement[], position: DropPosition, reference: HTMLElement): object;
  IsItemReOrdering(): boolean;
  /** False for what the widget itself has put among the rows of the page. */
  IsRow(item: ListItem): boolean;
  /** Under which types a list without drag options writes what is dragged. */
  GetDefaultDataType(): string | readonly string[];
  SetDragItemImage(event: DragEvent, items: readonly HTMLElement[]): void;
  /** `menuItem` is the item for which the menu was opened. */
  GetCutItems(event: Event, menuItem: HTMLElement | undefined): readonly HTMLElement[];
}
