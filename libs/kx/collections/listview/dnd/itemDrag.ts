import { getUniqueId } from '../../../elements/uniqueId.ts';
import { isWrittenInto } from '../../../kernel/dom/isWrittenInto.ts';
import { callPage } from '../../dnd/callbacks.ts';
import { writeRows } from '../../dnd/dragData.ts';
import type { ListItem } from '../listItems.ts';
import type { DndHooks, DndList } from './hooks.ts';

/** The items of the list that the user drags. */
export class ItemDrag {
  #armed: HTMLElement | undefined;
  /** Marked as those that go together. */
  #marked: readonly ListItem[] = [];
  #items: readonly ListItem[] = [];
  #dropped: readonly ListItem[] = [];

  constructor(
    private readonly list: DndList,
    private readonly hooks: DndHooks,
  ) {}

  get isUnderWay(): boolean {
    return this.#items.length > 0;
  }

  /** Also those of a drag that is over, as long as its drop may be on its way. */
  get elements(): readonly HTMLElement[] {
    return this.list.items.elementsOf(this.isUnderWay ? this.#items : this.#dropped);
  }

  /** Whether an item is dragged and still stands in its place. */
  isInPlace(item: ListItem): boolean {
    return this.isUnderWay && this.elements.some((element) => element.contains(item.element));
  }

  /** How a finger drags what it is on. */
  getStart(target: Element): 'at once' | 'rested' | undefined {
    const source = this.#findSource(target);
    return source && (source.item.element === source.element ? 'rested' : 'at once');
  }

  /** Makes draggable what is pressed, if it may be dragged. */
  arm(target: Element): void {
    this.disarm();
    const source = this.#findSource(target);
    if (!source) return;
    if (!this.#marked.includes(source.item)) this.unmark();
    this.#armed = source.element;
    this.#armed.draggable = true;
  }

  disarm(): void {
    this.#armed?.removeAttribute('draggable');
    this.#armed = undefined;
  }

  /** Shows which items go together. */
  mark(items: readonly ListItem[]): void {
    this.unmark();
    if (!this.#isPossible) return;
    this.#marked = items.filter(({ isFocusable }) => isFocusable);
    for (const { element } of this.#marked) element.classList.add('kx-draggable');
  }

  unmark(): void {
    for (const { element } of this.#marked) element.classList.remove('kx-draggable');
    this.#marked = [];
  }

  start(event: DragEvent): void {
    const { list, hooks } = this;
    const { dataTransfer, target } = event;
    const item = list.items.at(target);
    // Links and pictures inside are dragged by themselves.
    if (!item || !dataTransfer || target !== this.#armed) return;
    this.#items = this.#choose(item, target !== item.element);
    this.#dropped = [];
    const options = list.read('dnd')?.drag?.items;
    const items = this.elements;
    list.list.id ||= getUniqueId();
    dataTransfer.setData(hooks.GetDragSourceType(), list.list.id);
    const rows = this.#items.map(({ data }) => data);
    writeRows(dataTransfer, options ? options.dataTypes : hooks.GetDefaultDataType(), rows);
    if (!options) dataTransfer.effectAllowed = 'move';
    hooks.SetDragItemImage(event, items);
    if (!callPage(options?.dragStart, event, { items }, list.isCustomElement)) return;
    event.preventDefault();
    this.forget();
  }

  tell(event: DragEvent): void {
    callPage(this.list.read('dnd')?.drag?.items?.drag, event, { items: this.elements }, this.list.isCustomElement);
  }

  /** Called as soon as something else stands for the items. */
  hide(): void {
    for (const element of this.elements) {
      element.classList.remove('kx-listview-drag-source');
      element.classList.add(this.hooks.GetDragItemClass());
      element.style.display = 'none';
    }
  }

  refuse(): void {
    this.#items[0]?.element.classList.add('kx-listview-drag-source');
  }

  /** Shows the items again. They change their places only when the page changes its data. */
  end(event: DragEvent): void {
    this.#dropped = this.#items;
    this.#putDown();
    const { list } = this;
    callPage(list.read('dnd')?.drag?.items?.dragEnd, event, { items: this.elements }, list.isCustomElement);
  }

  forget(): void {
    this.#putDown();
    this.#dropped = [];
  }

  #putDown(): void {
    this.disarm();
    this.unmark();
    for (const element of this.list.items.elementsOf(this.#items)) {
      element.classList.remove('kx-listview-drag-source', this.hooks.GetDragItemClass());
      element.style.display = '';
    }
    this.#items = [];
  }

  get #isPossible(): boolean {
    return this.hooks.IsItemReOrdering() || !!this.list.read('dnd')?.drag?.items;
  }

  /** The handle or else the item that is dragged from there. */
  #findSource(target: Element): { readonly item: ListItem; readonly element: HTMLElement } | undefined {
    const item = this.list.items.at(target);
    if (!this.#isPossible || !item || !this.hooks.IsRow(item)) return undefined;
    const handle = target.closest<HTMLElement>(`.${this.hooks.GetDragAffordanceClass()}`);
    if (handle && item.element.contains(handle)) return { item, element: handle };
    return item.isFocusable && !isWrittenInto(target) ? { item, element: item.element } : undefined;
  }

  /** The whole selection goes with one of its items, and no other item takes it along. */
  #choose(item: ListItem, isByHandle: boolean): readonly ListItem[] {
    const selected = this.list.selectedItems.filter(({ isFocusable }) => isFocusable);
    const isAlone = isByHandle || this.hooks.shouldDragCurrentItem() || !selected.includes(item);
    return isAlone ? [item] : selected;
  }
}
