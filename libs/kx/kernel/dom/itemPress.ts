import { findRedrawn, pathTo } from './pathInItem.ts';
import { clickTolerance, findControl } from './press.ts';

/** The items of a collection, by keys that stay the same when items move or are drawn again. */
export interface Items<Key> {
  /** Returns the key of the item that contains an element. */
  findKey(target: EventTarget | null): Key | undefined;
  /**
   * Returns the current element of an item, even if it's hidden. Undefined if the item no longer exists, or isn't
   * drawn.
   */
  findElement(key: Key): Element | undefined;
  /** Returns the drawn items, for `rememberItems`. Those that cover others come first. */
  getDrawn?(): readonly (readonly [Key, Element])[];
  /**
   * Clicks an item that isn't drawn, for example because it has just moved behind the loaded rows. Does nothing if the
   * item no longer exists.
   */
  clickUndrawn?(key: Key, event: PointerEvent): void;
  /**
   * True if the items are single controls, which only need help if they have moved or disappeared. All other clicks are
   * left to the browser.
   */
  readonly areControls?: boolean;
}

interface Place {
  readonly item: Element | undefined;
  readonly box: DOMRect | undefined;
  readonly x: number;
  readonly y: number;
}

interface PressOptions<Key> {
  /** Undefined if the user has pressed none of the items. */
  readonly key: Key | undefined;
  readonly target: Element;
  /** True if the press was sent to another element than the one under the pointer. */
  readonly isRedirected: boolean;
  /** Whether the control is in an item of a collection, which finds both again after they are redrawn. */
  readonly isInItem: boolean;
}

/** Returns the current element of an item. Undefined if the item was removed, or isn't drawn. */
export function findItem<Key>(items: Items<Key>, key: Key | undefined): Element | undefined {
  return key === undefined ? undefined : items.findElement(key);
}

/** Returns the control that a click on an element reaches, or the element itself. */
export const controlOf = (target: unknown): unknown =>
  target instanceof Element ? (target.closest('label')?.control ?? findControl(target) ?? target) : undefined;

/** A press on an item of a collection. Finds the pressed element again after the item has moved or was drawn again. */
export class ItemPress<Key> {
  readonly key: Key | undefined;
  readonly target: Element;
  readonly isRedirected: boolean;
  readonly isInItem: boolean;
  /** Position of the target in the item, as the index of each child on the way there. */
  readonly #path: readonly number[];
  readonly #start: { readonly x: number; readonly y: number };
  /** Positions of the item and of the pointer when the pointer was last inside the item. */
  #inside: Place;
  /**
   * True after the pointer was released near the press. On touch screens, the events that follow can have another
   * place: browsers move them to the nearest control.
   */
  isReleased = false;
  /** True if the browser would focus another item, or none. */
  needsFocus: boolean;

  constructor(
    private readonly items: Items<Key>,
    event: PointerEvent,
    { key, target, isRedirected, isInItem }: PressOptions<Key>,
  ) {
    this.key = key;
    this.target = target;
    this.isRedirected = isRedirected;
    this.isInItem = isInItem;
    this.needsFocus = isRedirected;
    this.#start = { x: event.clientX, y: event.clientY };
    this.#inside = this.#placeAt(event);
    const { item } = this.#inside;
    this.#path = item?.contains(target) ? pathTo(item, target) : [];
  }

  /** The current element of the pressed item. Undefined if the item was removed, or isn't drawn. */
  get item(): Element | undefined {
    return findItem(this.items, this.key);
  }

  /** The pressed element of the item, or the item itself if that element no longer exists. */
  get element(): Element | undefined {
    return this.#findTarget() ?? this.item;
  }

  /**
   * Whether the pressed element isn't there yet. The fields and buttons of an item that was just drawn again are still
   * empty. An item that is missing may have moved to a group whose items are still being loaded.
   */
  get isBeingDrawn(): boolean {
    return this.key !== undefined && !this.#findTarget();
  }

  #findTarget(): Element | undefined {
    const { item } = this;
    return item && findRedrawn(item, this.target, this.#path);
  }

  #placeAt({ clientX: x, clientY: y }: MouseEvent): Place {
    const { item } = this;
    return { item, box: item?.getBoundingClientRect(), x, y };
  }

  /** Call this while the pointer moves. */
  follow(event: PointerEvent): void {
    if (this.key === undefined) return;
    // The target of a touch is always the pressed element.
    const target = document.elementFromPoint(event.clientX, event.clientY);
    if (this.isOnItem(target)) this.#inside = this.#placeAt(event);
  }

  /** Whether an element belongs to the pressed item or, if the user has pressed none, to no item. */
  isOnItem(target: EventTarget | null): boolean {
    const key = this.items.findKey(target);
    if (this.key === undefined) return key === undefined;
    const { item } = this;
    return item !== undefined && findItem(this.items, key) === item;
  }

  /** Whether the browser sends an event to the pressed item and, if the press was redirected, to the right control. */
  isTargetOf({ target }: MouseEvent): boolean {
    return this.isOnItem(target) && (!this.isRedirected || controlOf(this.element) === controlOf(target));
  }

  /** Whether the item has moved, disappeared or was drawn again since the pointer was last inside. */
  hasChanged(event: MouseEvent): boolean {
    const { item, box } = this.#placeAt(event);
    const { item: previousItem, box: previousBox } = this.#inside;
    return item !== previousItem || box?.x !== previousBox?.x || box?.y !== previousBox?.y;
  }

  /**
   * Whether an event is near the press. If the item has changed, the event may also be near the last position of the
   * pointer inside the item.
   */
  isNear(event: MouseEvent): boolean {
    const isClose = ({ x, y }: { readonly x: number; readonly y: number }) =>
      Math.hypot(event.clientX - x, event.clientY - y) <= clickTolerance;
    return this.isReleased || isClose(this.#start) || (isClose(this.#inside) && this.hasChanged(event));
  }
}
