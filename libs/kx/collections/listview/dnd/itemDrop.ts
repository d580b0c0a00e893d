import { PopupLiveRegion } from '../../../popup/support/liveRegion.ts';
import { isLeaving } from '../../../widget/gestures/dragLeave.ts';
import { callPage, isTaken } from '../../dnd/callbacks.ts';
import { hasDataType } from '../../dnd/dragData.ts';
import { type DropPosition, findNearerSide } from '../../dnd/dropPosition.ts';
import type { ListItem } from '../listItems.ts';
import { DropIndicator } from './dropIndicator.ts';
import type { DndHooks, DndList } from './hooks.ts';
import type { ItemDrag } from './itemDrag.ts';

/** Where a drop would land. Without an item, that is the empty list. */
interface Place {
  readonly item?: ListItem;
  readonly position?: DropPosition;
}

const messages = {
  before: 'accessibleReorderBeforeItem',
  after: 'accessibleReorderAfterItem',
  inside: 'accessibleReorderInsideItem',
  first: 'accessibleReorderInsideItem',
} as const;

const detailOf = ({ item, position }: Place) => ({
  ...(item && { item: item.element }),
  ...(position && { position }),
});

/** Takes what is dropped on the list, whether it comes from there or from elsewhere. */
export class ItemDrop {
  readonly #indicator: DropIndicator;
  #place: Place | undefined;
  /** Bears the mark of an item that takes the drop, or does not. */
  #marked: HTMLElement | undefined;
  #region: PopupLiveRegion | undefined;

  constructor(
    private readonly list: DndList,
    private readonly hooks: DndHooks,
    private readonly drag: ItemDrag,
  ) {
    this.#indicator = new DropIndicator(list);
  }

  /** The page accepts a drop by preventing the event's default. */
  over(event: DragEvent): void {
    const { target } = event;
    const { drag, hooks, list } = this;
    this.#dropOldPlace();
    const item = this.#indicator.holds(target) ? undefined : list.items.at(target);
    if (!item || !hooks.IsRow(item)) {
      // Over the gap, and between cards, the drop lands where the list shows it.
      if (this.#place || this.#findEmpty(target, event)) event.preventDefault();
      return;
    }
    if (drag.isInPlace(item)) {
      if (!this.#accepts(item, event)) drag.refuse();
      else this.#leaveGap();
      return;
    }
    if (this.#accepts(item, event)) {
      event.preventDefault();
      this.#show(item, event);
    } else if (!(target instanceof Element && target.classList.contains('kx-listview-group'))) {
      this.clear();
      this.#mark(item.element, 'kx-invalid-drop');
    }
  }

  leave(event: DragEvent): void {
    const { list } = this;
    const item = list.items.at(event.target);
    if (item && isLeaving(item.element, event)) {
      if (this.#marked === item.element) this.#mark(undefined);
      if (this.#place) {
        callPage(list.read('dnd')?.drop?.items?.dragLeave, event, { item: item.element }, list.isCustomElement);
      }
    }
  }

  /** Returns whether the page was asked for another order. */
  drop(event: DragEvent): boolean {
    this.#dropOldPlace();
    const place = this.#place;
    if (!place) return false;
    const { list, hooks, drag } = this;
    const isOwn = event.dataTransfer?.getData(hooks.GetDragSourceType()) === list.list.id;
    // Another window may have a list of the same id.
    const items = isOwn ? drag.elements : [];
    const reorder = hooks.IsItemReOrdering() && items.length > 0;
    const { item, position } = place;
    this.clear();
    // Browsers would open what comes from elsewhere in place of the page.
    const detail = { ...detailOf(place), reorder };
    callPage(list.read('dnd')?.drop?.items?.drop, event, detail, list.isCustomElement);
    event.preventDefault();
    if (!reorder || !item || !position) return false;
    list.emit('reorder', event, hooks.CreateReorderPayload(items, position, item.element));
    return true;
  }

  clear(): void {
    this.#place = undefined;
    this.#indicator.clear();
    this.#mark(undefined);
  }

  /** Called when the drag is over. */
  end(): void {
    this.clear();
    this.#region?.destroy();
    this.#region = undefined;
  }

  /** A row that was redrawn, or has left the data, is no place any more. */
  #dropOldPlace(): void {
    const { item } = this.#place ?? {};
    if (item && !this.list.items.has(item)) this.clear();
  }

  #accepts(item: ListItem, event: DragEvent): boolean {
    const { list, hooks, drag } = this;
    const { dataTypes, dragOver } = list.read('dnd')?.drop?.items ?? {};
    const answer = isTaken(dragOver, dataTypes, event, { item: item.element }, list.isCustomElement);
    return answer ?? (drag.isUnderWay && hooks.IsItemReOrdering());
  }

  /** What is dragged leaves a gap where it was. A drop there changes nothing. */
  #leaveGap(): void {
    const [first] = this.drag.elements;
    this.clear();
    if (first) this.#indicator.showBeside(first, 'before');
    this.drag.hide();
  }

  #show(item: ListItem, event: DragEvent): void {
    const { hooks } = this;
    const position = item.children
      ? 'inside'
      : findNearerSide(item.element.getBoundingClientRect(), event, hooks.GetItemFlow());
    if (this.#place?.item === item && this.#place.position === position) return;
    const [dragged] = this.drag.isUnderWay ? this.drag.elements : [];
    if (position === 'inside') this.#indicator.showIn(item.focusElement);
    else this.#indicator.showBeside(item.element, position, dragged?.offsetHeight ? dragged : item.element);
    this.drag.hide();
    this.#place = { item, position };
    this.#mark(item.element, 'kx-valid-drop');
    this.#region ??= new PopupLiveRegion();
    this.#region.announce(this.list.translate(messages[position], { item: item.content.textContent.trim() }));
  }

  /** A list without rows takes a drop as a whole, if the page takes any. */
  #findEmpty(target: EventTarget | null, { dataTransfer }: DragEvent): boolean {
    const empty = target instanceof Element && target.closest<HTMLElement>('.kx-listview-no-data-item');
    const options = this.list.read('dnd')?.drop?.items;
    if (!empty || !options || (options.dataTypes && !hasDataType(dataTransfer, options.dataTypes))) return false;
    this.#indicator.showIn(empty);
    this.#place = {};
    return true;
  }

  #mark(element: HTMLElement | undefined, className = ''): void {
    this.#marked?.classList.remove('kx-valid-drop', 'kx-invalid-drop');
    this.#marked = element;
    if (className) element?.classList.add(className);
  }
}
