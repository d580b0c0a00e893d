import { awaitDragEnd } from '../../../widget/gestures/dragEnd.ts';
import { detectDragLeave } from '../../../widget/gestures/dragLeave.ts';
import { enableTouchDrags } from '../../../widget/gestures/touchDragStart.ts';
import type { DropPosition } from '../../dnd/dropPosition.ts';
import type { ListItem } from '../listItems.ts';
import { createDragImage } from './dragImage.ts';
import type { DndHooks, DndList } from './hooks.ts';
import { getAffectedItems, ItemCommands } from './itemCommands.ts';
import { ItemDrag } from './itemDrag.ts';
import { ItemDrop } from './itemDrop.ts';
import './dnd.css';

/** Lets users drag the items of a list, drop others on it, and reorder items, also by cutting and pasting. */
export class ListViewDndContext implements DndHooks {
  readonly #drag: ItemDrag;
  readonly #drop: ItemDrop;
  readonly #commands: ItemCommands;
  #image: HTMLElement | undefined;
  /**
   * ID of the animation frame that ends the drag after a drop. Browsers may not fire an event for the end of the drag.
   */
  #frame = 0;
  /** Aborted when the end of a drag is no longer awaited. */
  #awaiting = new AbortController();

  constructor(protected readonly list: DndList) {
    this.#drag = new ItemDrag(list, this);
    this.#drop = new ItemDrop(list, this, this.#drag);
    this.#commands = new ItemCommands(list, this);
  }

  GetDragAffordanceClass(): string {
    return 'kx-listview-drag-handle';
  }

  GetDragImageClass(): string {
    return 'kx-listview-drag-image';
  }

  GetDragItemClass(): string {
    return 'kx-listview-drag-item';
  }

  GetCutStyleClass(): string {
    return 'kx-listview-cut';
  }

  GetCommandPrefix(): string {
    return 'kx-listview-';
  }

  shouldDragCurrentItem(): boolean {
    return false;
  }

  GetItemFlow(): 'down' | 'ltr' | 'rtl' {
    if (this.list.read('display') !== 'card') return 'down';
    return getComputedStyle(this.list.root).direction === 'rtl' ? 'rtl' : 'ltr';
  }

  GetDragImageWidth(item: HTMLElement): number {
    return item.offsetWidth;
  }

  GetDragSourceType(): string {
    return 'text/kx-listview-dragsource-id';
  }

  CreateReorderPayload(items: readonly HTMLElement[], position: DropPosition, reference: HTMLElement): object {
    return { items, position, reference };
  }

  IsItemReOrdering(): boolean {
    return this.list.read('dnd')?.reorder?.items === 'enabled';
  }

  IsRow(_item: ListItem): boolean {
    return true;
  }

  GetDefaultDataType(): string | readonly string[] {
    return 'text/kx-listview-items-data';
  }

  SetDragItemImage(event: DragEvent, items: readonly HTMLElement[]): void {
    const image = createDragImage(this.list.list, items, {
      className: this.GetDragImageClass(),
      isCard: this.list.read('display') === 'card',
      getWidth: (item) => this.GetDragImageWidth(item),
    });
    const [first] = items;
    const { left, top } = first?.getBoundingClientRect() ?? { left: 0, top: 0 };
    const isSingle = items.length === 1;
    this._ShowDragImage(event, image, isSingle ? event.clientX - left : 0, isSingle ? event.clientY - top : 0);
  }

  GetCutItems(_event: Event, menuItem: HTMLElement | undefined): readonly HTMLElement[] {
    return getAffectedItems(this.list, menuItem);
  }

  listen(signal: AbortSignal): void {
    const { root } = this.list;
    const options = { signal };
    const press = ({ target, pointerType }: PointerEvent) => {
      // Touch drags are simulated. If the element were draggable, a long press would start a native drag instead of
      // opening the menu.
      if (pointerType === 'touch') this.#drag.disarm();
      else if (target instanceof Element) this.#drag.arm(target);
    };
    root.addEventListener('pointerdown', press, options);
    root.addEventListener('dragstart', (event) => this.#start(event), options);
    root.addEventListener('drag', (event) => this.#drag.reportDrag(event), options);
    // Chromium checks only `dragenter` when a drag reaches another element. If it isn't accepted, nothing can be
    // dropped.
    for (const type of ['dragenter', 'dragover'] as const) {
      root.addEventListener(type, (event) => this.#drop.over(event), options);
    }
    root.addEventListener('dragleave', (event) => this.#drop.leave(event), options);
    detectDragLeave(root, () => this.#drop.clear(), signal);
    root.addEventListener('drop', (event) => this.#handleDrop(event), options);
    const touchOptions = {
      getStart: (target: Element) => this.#drag.getStart(target),
      arm: (target: Element) => this.#drag.arm(target),
    };
    enableTouchDrags(root, touchOptions, signal);
    signal.addEventListener('abort', () => this.reset());
  }

  /** Marks the selected items as those that are dragged together. Call this after a click. */
  setSelectionDraggable(): void {
    if (!this.shouldDragCurrentItem()) this.#drag.mark(this.list.selectedItems);
  }

  /** Call this before the menu opens. `item` is undefined if it opens for no item. */
  prepareContextMenu(menu: HTMLElement, item: ListItem | undefined): void {
    this.#commands.prepare(menu, item);
  }

  /** Handles the standard keyboard shortcuts for cut, copy and paste. Returns whether it did. */
  HandleKeyDown(event: KeyboardEvent, menu: HTMLElement | null): boolean {
    return this.#commands.handleKey(event, menu);
  }

  /** Call this after rows were rendered or redrawn. */
  handleRendered(): void {
    this.#commands.markCutItems();
  }

  /** Ends a drag and forgets all items. Call this before they are removed. */
  reset(): void {
    cancelAnimationFrame(this.#frame);
    this.#awaiting.abort();
    this.#drop.end();
    this.#drag.forget();
    this.#commands.reset();
    this.#removeImage();
  }

  /** Shows an element at the pointer until the drag is over. */
  protected _ShowDragImage({ dataTransfer }: DragEvent, image: HTMLElement, x: number, y: number): void {
    this.#removeImage();
    this.#image = image;
    document.body.append(image);
    dataTransfer?.setDragImage(image, x, y);
  }

  #start(event: DragEvent): void {
    this.#drag.start(event);
    if (!this.#drag.isUnderWay) this.#removeImage();
    else if (event.target instanceof HTMLElement) this.#awaitEnd(event.target);
  }

  #awaitEnd(source: HTMLElement): void {
    this.#awaiting.abort();
    this.#awaiting = new AbortController();
    awaitDragEnd(source, (event) => this.#end(event), this.#awaiting.signal);
  }

  #handleDrop(event: DragEvent): void {
    const isReordered = this.#drop.drop(event);
    this.#removeImage();
    if (isReordered && this.#drag.isUnderWay) this.#frame = requestAnimationFrame(() => this.#end(event));
  }

  #end(event: DragEvent): void {
    cancelAnimationFrame(this.#frame);
    this.#awaiting.abort();
    if (!this.#drag.isUnderWay) return;
    this.#drop.end();
    this.#drag.end(event);
    this.#removeImage();
    this.list.handleDragEnd(this.#drag.elements[0]);
  }

  #removeImage(): void {
    this.#image?.remove();
    this.#image = undefined;
  }
}
