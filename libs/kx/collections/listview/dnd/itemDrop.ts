import { clickTolerance } from '../../../kernel/dom/press.ts';
import { PopupLiveRegion } from '../../../popup/support/liveRegion.ts';
import { isLeaving } from '../../../widget/gestures/dragLeave.ts';
import { callApplication, isDropAccepted } from '../../dnd/callbacks.ts';
import { hasDataType } from '../../dnd/dragData.ts';
import { type DropPosition, findNearerSide } from '../../dnd/dropPosition.ts';
import type { ListItem } from '../listItems.ts';
import { DropIndicator } from './dropIndicator.ts';
import type { DndHooks, DndList } from './hooks.ts';
import type { ItemDrag } from './itemDrag.ts';

/** Place where a drop would land. Without an item, it's the empty list. */
interface Place {
  readonly item?: ListItem;
  readonly position?: DropPosition;
  /** Whether the dragged items are from this list. */
  readonly isForOwnItems?: boolean;
}

/** Position of the pointer and the list when the place of the drop was chosen. */
interface Aim {
  readonly x: number;
  readonly y: number;
  readonly scrolled: number;
  readonly item: ListItem | undefined;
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

/** Returns how far an element has been scrolled, by all of its scrollers together. */
const scrolledBy = ({ scrollTop, scrollLeft, parentElement }: Element): number =>
  scrollTop + scrollLeft + (parentElement ? scrolledBy(parentElement) : 0);

/** Handles drops on the list, from the list itself or from elsewhere. */
export class ItemDrop {
  readonly #indicator: DropIndicator;
  #place: Place | undefined;
  #aim: Aim | undefined;
  /** Item that is marked as accepting or refusing the drop. */
  #marked: HTMLElement | undefined;
  #liveRegion: PopupLiveRegion | undefined;

  constructor(
    private readonly list: DndList,
    private readonly hooks: DndHooks,
    private readonly drag: ItemDrag,
  ) {
    this.#indicator = new DropIndicator(list);
  }

  over(event: DragEvent): void {
    const { target, clientX: x, clientY: y } = event;
    this.#updatePlace();
    const item = this.#indicator.contains(target) ? undefined : this.list.items.at(target);
    const aim = { x, y, scrolled: scrolledBy(this.list.list), item };
    if (this.#isStill(aim)) {
      if (this.#place) event.preventDefault();
      return;
    }
    this.#choosePlace(item, event);
    this.#aim = aim;
  }

  /** Whether another item is below the pointer only because rows were added or removed. The gap must not move then. */
  #isStill({ x, y, scrolled, item }: Aim): boolean {
    const last = this.#aim;
    if (!last || item === last.item || scrolled !== last.scrolled) return false;
    return Math.hypot(x - last.x, y - last.y) <= clickTolerance;
  }

  /** The application accepts a drop by preventing the event's default action. */
  #choosePlace(item: ListItem | undefined, event: DragEvent): void {
    const { target } = event;
    const { drag, hooks } = this;
    if (!item || !hooks.IsRow(item)) {
      // Over the gap and between cards, the drop lands where the indicator is.
      if (this.#place || this.#acceptsOnEmptyList(target, event)) event.preventDefault();
      return;
    }
    if (drag.isDragged(item)) {
      if (!this.#accepts(item, event)) drag.markRefused();
      else this.#showGapInPlace();
      return;
    }
    if (this.#accepts(item, event)) {
      event.preventDefault();
      this.#showPlace(item, event);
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
        callApplication(list.read('dnd')?.drop?.items?.dragLeave, event, { item: item.element }, list.isCustomElement);
      }
    }
  }

  /** Returns whether the application was asked to reorder items. */
  drop(event: DragEvent): boolean {
    this.#updatePlace();
    const place = this.#place;
    if (!place) return false;
    const { list, hooks, drag } = this;
    const isFromThisList = event.dataTransfer?.getData(hooks.GetDragSourceType()) === list.list.id;
    // Empty if the drag comes from another window, whose list may have the same ID.
    const items = isFromThisList ? drag.elements : [];
    const reorder = hooks.IsItemReOrdering() && items.length > 0;
    const { item, position } = place;
    this.clear();
    const detail = { ...detailOf(place), reorder };
    callApplication(list.read('dnd')?.drop?.items?.drop, event, detail, list.isCustomElement);
    // Otherwise browsers would open dropped files or links in place of the page.
    event.preventDefault();
    if (!reorder || !item || !position) return false;
    list.emit('reorder', event, hooks.CreateReorderPayload(items, position, item.element));
    return true;
  }

  clear(): void {
    this.#place = undefined;
    this.#aim = undefined;
    this.#indicator.clear();
    this.#mark(undefined);
  }

  /** Call this when the drag is over. */
  end(): void {
    this.clear();
    this.#liveRegion?.destroy();
    this.#liveRegion = undefined;
  }

  /**
   * The drop lands where the user sees the gap, even if the row next to it was moved, redrawn or removed. There is no
   * gap if the dragged items can't be moved anymore.
   */
  #updatePlace(): void {
    const { item, position, isForOwnItems = false } = this.#place ?? {};
    if (isForOwnItems && this.drag.elements.length === 0) {
      this.clear();
      return;
    }
    const isBetween = position === 'before' || position === 'after';
    const exists = item && this.list.items.has(item);
    if (!item || (exists && (!isBetween || this.#indicator.isBeside(item.element, position)))) return;
    const { after, before } = this.#indicator.neighbours;
    const [next, previous] = isBetween ? [this.#findRow(after), this.#findRow(before)] : [];
    if (next) this.#place = { item: next, position: 'before', isForOwnItems };
    else if (previous) this.#place = { item: previous, position: 'after', isForOwnItems };
    else this.clear();
  }

  #findRow(elements: readonly Element[]): ListItem | undefined {
    const { list, drag, hooks } = this;
    const rows = elements.flatMap((element) => list.items.at(element) ?? []);
    return rows.find((row) => elements.includes(row.element) && hooks.IsRow(row) && !drag.isDragged(row));
  }

  #accepts(item: ListItem, event: DragEvent): boolean {
    const { list, hooks, drag } = this;
    const { dataTypes, dragOver } = list.read('dnd')?.drop?.items ?? {};
    const answer = isDropAccepted(dragOver, dataTypes, event, { item: item.element }, list.isCustomElement);
    return answer ?? (drag.isUnderWay && drag.elements.length > 0 && hooks.IsItemReOrdering());
  }

  /** Shows a gap in place of the dragged items. Dropping them there changes nothing. */
  #showGapInPlace(): void {
    const [first] = this.drag.elements;
    this.clear();
    if (first) this.#indicator.showBeside(first, 'before');
    this.drag.hide();
  }

  #showPlace(item: ListItem, event: DragEvent): void {
    const { hooks } = this;
    const position = item.children
      ? 'inside'
      : findNearerSide(item.element.getBoundingClientRect(), event, hooks.GetItemFlow());
    if (this.#place?.item === item && this.#place.position === position) return;
    const [dragged] = this.drag.isUnderWay ? this.drag.elements : [];
    if (position === 'inside') this.#indicator.showIn(item.focusElement);
    else this.#indicator.showBeside(item.element, position, dragged?.offsetHeight ? dragged : item.element);
    this.drag.hide();
    this.#place = { item, position, isForOwnItems: dragged !== undefined };
    this.#mark(item.element, 'kx-valid-drop');
    this.#liveRegion ??= new PopupLiveRegion();
    this.#liveRegion.announce(this.list.translate(messages[position], { item: item.content.textContent.trim() }));
  }

  /** Whether the drop lands on an empty list that accepts it. If so, marks the list. */
  #acceptsOnEmptyList(target: EventTarget | null, { dataTransfer }: DragEvent): boolean {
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
