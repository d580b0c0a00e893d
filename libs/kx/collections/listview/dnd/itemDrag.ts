import { getUniqueId } from '../../../elements/uniqueId.ts';
import { isFormFieldTarget } from '../../../kernel/dom/isFormFieldTarget.ts';
import { PressedSource } from '../../../widget/gestures/pressedSource.ts';
import { callApplication } from '../../dnd/callbacks.ts';
import { writeRows } from '../../dnd/dragData.ts';
import type { ListItem } from '../listItems.ts';
import type { DndHooks, DndList } from './hooks.ts';

/** The items of the list that are being dragged. */
export class ItemDrag {
  readonly #source: PressedSource;
  #pressed: ListItem | undefined;
  /** Items that are marked because they would be dragged together. */
  #marked: readonly ListItem[] = [];
  #items: readonly ListItem[] = [];
  #lastDraggedItems: readonly ListItem[] = [];

  constructor(
    private readonly list: DndList,
    private readonly hooks: DndHooks,
  ) {
    this.#source = new PressedSource(list.root);
  }

  get isUnderWay(): boolean {
    return this.#items.length > 0;
  }

  /**
   * Still contains the dragged items when the drag has ended, because the drop event may follow. Empty if all were
   * removed, or have moved beyond the loaded rows.
   */
  get elements(): readonly HTMLElement[] {
    return this.list.items.elementsOf(this.isUnderWay ? this.#items : this.#lastDraggedItems);
  }

  /** Whether an item is being dragged, or is inside a dragged one. */
  isDragged(item: ListItem): boolean {
    return this.isUnderWay && this.elements.some((element) => element.contains(item.element));
  }

  /**
   * Returns how a finger starts a drag: immediately on a handle, or with a long press on an item. Undefined if there is
   * nothing to drag.
   */
  getStart(target: Element): 'at once' | 'rested' | undefined {
    const source = this.#findSource(target);
    return source && (source.item.element === source.element ? 'rested' : 'at once');
  }

  /** Makes the pressed item or handle draggable, if that's allowed. */
  arm(target: Element): void {
    this.disarm();
    const source = this.#findSource(target);
    if (!source) return;
    if (!this.#marked.includes(source.item)) this.unmark();
    this.#pressed = source.item;
    this.#source.arm(source.element);
  }

  disarm(): void {
    this.#source.disarm();
  }

  /** Marks the items that would be dragged together. */
  mark(items: readonly ListItem[]): void {
    this.unmark();
    if (!this.#canDrag) return;
    this.#marked = items.filter(({ isFocusable }) => isFocusable);
    for (const { element } of this.#marked) element.classList.add('kx-draggable');
  }

  unmark(): void {
    for (const { element } of this.#marked) element.classList.remove('kx-draggable');
    this.#marked = [];
  }

  start(event: DragEvent): void {
    const { list, hooks } = this;
    const { dataTransfer } = event;
    const { element } = this.#source;
    if (!this.#pressed || !dataTransfer || !this.#source.findOrigin(event)) return;
    const item = list.items.current(this.#pressed);
    if (!item) {
      event.preventDefault();
      return;
    }
    this.#items = this.#getItemsToDrag(item, element !== this.#pressed.element);
    this.#lastDraggedItems = [];
    const options = list.read('dnd')?.drag?.items;
    const items = this.elements;
    list.list.id ||= getUniqueId();
    dataTransfer.setData(hooks.GetDragSourceType(), list.list.id);
    const rows = this.#items.map(({ data }) => data);
    writeRows(dataTransfer, options ? options.dataTypes : hooks.GetDefaultDataType(), rows);
    if (!options) dataTransfer.effectAllowed = 'move';
    hooks.SetDragItemImage(event, items);
    if (!callApplication(options?.dragStart, event, { items }, list.isCustomElement)) return;
    event.preventDefault();
    this.forget();
  }

  reportDrag(event: DragEvent): void {
    callApplication(
      this.list.read('dnd')?.drag?.items?.drag,
      event,
      { items: this.elements },
      this.list.isCustomElement,
    );
  }

  /** Call this as soon as a gap or line replaces the items. */
  hide(): void {
    for (const element of this.elements) {
      element.classList.remove('kx-listview-drag-source');
      element.classList.add(this.hooks.GetDragItemClass());
      element.style.display = 'none';
    }
  }

  markRefused(): void {
    this.#items[0]?.element.classList.add('kx-listview-drag-source');
  }

  /** Shows the items again. Their order changes only when the application changes its data. */
  end(event: DragEvent): void {
    this.#lastDraggedItems = this.#items;
    this.#resetItems();
    const { list } = this;
    callApplication(list.read('dnd')?.drag?.items?.dragEnd, event, { items: this.elements }, list.isCustomElement);
  }

  forget(): void {
    this.#resetItems();
    this.#lastDraggedItems = [];
  }

  #resetItems(): void {
    this.disarm();
    this.unmark();
    for (const element of this.list.items.elementsOf(this.#items)) {
      element.classList.remove('kx-listview-drag-source', this.hooks.GetDragItemClass());
      element.style.display = '';
    }
    this.#items = [];
  }

  get #canDrag(): boolean {
    return this.hooks.IsItemReOrdering() || !!this.list.read('dnd')?.drag?.items;
  }

  /** Returns the drag handle at the target, or else the item. */
  #findSource(target: Element): { readonly item: ListItem; readonly element: HTMLElement } | undefined {
    const item = this.list.items.rowAt(target);
    if (!this.#canDrag || !item || !this.hooks.IsRow(item)) return undefined;
    const handle = target.closest<HTMLElement>(`.${this.hooks.GetDragAffordanceClass()}`);
    if (handle && item.element.contains(handle)) return { item, element: handle };
    return item.isFocusable && !isFormFieldTarget(target) ? { item, element: item.element } : undefined;
  }

  /**
   * Returns the items to drag: the whole selection if it includes this item, or else only this one. Handles always drag
   * a single item.
   */
  #getItemsToDrag(item: ListItem, isByHandle: boolean): readonly ListItem[] {
    const selected = this.list.selectedItems.filter(({ isFocusable }) => isFocusable);
    const isAlone = isByHandle || this.hooks.shouldDragCurrentItem() || !selected.includes(item);
    return isAlone ? [item] : selected;
  }
}
