import { clickPressedItem } from '../../kernel/dom/clickPressedItem.ts';
import type { ItemMetadata } from '../../providers/contract.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { findRowsInWindow } from '../common/rowAtTop.ts';

/** A row that the list contains. */
export interface ListItem {
  readonly key: unknown;
  /** `data` and `metadata` change with the row. */
  data: unknown;
  metadata: ItemMetadata;
  readonly element: HTMLElement;
  /** Gets the focus, and the attributes that describe the item's state. */
  readonly focusElement: HTMLElement;
  /** Contains the content that the application draws. */
  readonly content: HTMLElement;
  /** Changes when the row moves to another group. */
  parent: ListItem | undefined;
  /** List of the child items. Undefined for items that aren't groups. */
  readonly children: HTMLElement | undefined;
  readonly isFocusable: boolean;
  readonly isSelectable: boolean;
}

export const itemClass = 'kx-listview-item-element';

/** The items of a list, by key and by element. */
export class ListItems {
  readonly #byKey = new KeyMap<unknown, ListItem>();
  readonly #byElement = new Map<Element, ListItem>();
  /** Keys of all items, including those that were redrawn or removed. */
  readonly #keys = new WeakMap<Element, unknown>();
  /** Keys of rows that have left the list but still exist, for example because they are behind the loaded rows now. */
  readonly elsewhere = new KeyAwareSet<unknown>();
  #shown: readonly ListItem[] | undefined;

  constructor(
    private readonly list: HTMLElement,
    private readonly isShown: (item: ListItem) => boolean,
    /** Class of the items' elements. */
    private readonly className = itemClass,
  ) {}

  get(key: unknown): ListItem | undefined {
    return this.#byKey.get(key);
  }

  /** Whether an item still represents its row. False after the row was removed or redrawn. */
  has({ element }: ListItem): boolean {
    return this.#byElement.has(element);
  }

  /** Returns the item that represents the same row now. Undefined if the row was removed. */
  current(item: ListItem): ListItem | undefined {
    return this.has(item) ? item : this.get(item.key);
  }

  /** Returns the innermost item that contains a node, or contained it before it was redrawn. */
  at(node: unknown): ListItem | undefined {
    let element = node instanceof Node ? (node instanceof Element ? node : node.parentElement) : null;
    const isRemoved = element?.isConnected === false;
    while (element && (isRemoved || this.list.contains(element))) {
      const item = this.#byElement.get(element) ?? (isRemoved ? this.get(this.#keys.get(element)) : undefined);
      if (item) return item;
      element = element.parentElement;
    }
    return undefined;
  }

  /** Like `at`, but returns undefined between the rows of a group, for example where a removed row is fading out. */
  rowAt(node: unknown): ListItem | undefined {
    const item = this.at(node);
    return node instanceof Node && item?.children?.contains(node) ? undefined : item;
  }

  /**
   * Lets clicks reach the items that the user has pressed. Calls `clickHidden` if the pressed row still exists, but isn't
   * visible anymore.
   */
  followPresses(clickHidden: (item: ListItem, event: PointerEvent) => void, signal: AbortSignal): void {
    const items = {
      findKey: (target: EventTarget | null) => this.rowAt(target),
      // Rows in closed groups are hidden.
      findElement: ({ key }: ListItem) => {
        const element = this.get(key)?.element;
        return element?.checkVisibility() ? element : undefined;
      },
      getDrawn: () => this.#getDrawn(),
      clickUndrawn: (pressed: ListItem, event: PointerEvent) => {
        const item = this.get(pressed.key) ?? (this.elsewhere.has(pressed.key) ? pressed : undefined);
        if (item) clickHidden(item, event);
      },
    };
    clickPressedItem(this.list, items, signal);
  }

  #getDrawn(): readonly (readonly [ListItem, Element])[] {
    // The element of a group also contains its rows.
    const elementOf = ({ element, content, children }: ListItem) =>
      (children && [...element.children].find((part) => part.contains(content))) ?? element;
    // A sticky header covers rows, and isn't above its group's rows anymore.
    const stuck = this.at(this.list.querySelector('.kx-stuck'));
    const items = [...(stuck ? [stuck] : []), ...findRowsInWindow(this.shown, elementOf)];
    return items.map((item) => [item, elementOf(item)]);
  }

  /**
   * Returns the current elements of items that were stored earlier. Rows that were redrawn have new elements, and
   * removed rows have none.
   */
  elementsOf(items: readonly ListItem[]): readonly HTMLElement[] {
    return items.flatMap((item) => this.current(item)?.element ?? []);
  }

  get isEmpty(): boolean {
    return this.#byElement.size === 0;
  }

  all(): Iterable<ListItem> {
    return this.#byElement.values();
  }

  /** Items that the user can reach, in document order. */
  get shown(): readonly ListItem[] {
    this.#shown ??= [...this.list.getElementsByClassName(this.className)]
      .flatMap((element) => this.#byElement.get(element) ?? [])
      .filter((item) => this.isShown(item));
    return this.#shown;
  }

  /** Returns all items of the same level, in document order. */
  siblingsOf({ parent, element }: ListItem): readonly ListItem[] {
    return [...(element.parentElement?.children ?? [])].flatMap((each) => {
      const item = this.#byElement.get(each);
      return item?.parent === parent && item ? [item] : [];
    });
  }

  add(item: ListItem): void {
    this.#byKey.set(item.key, item);
    this.#byElement.set(item.element, item);
    this.#keys.set(item.element, item.key);
    this.elsewhere.delete(item.key);
    this.forgetOrder();
  }

  delete(item: ListItem): void {
    if (this.#byKey.get(item.key) === item) this.#byKey.delete(item.key);
    this.#byElement.delete(item.element);
    this.forgetOrder();
  }

  /** Call this after items were moved, or groups were expanded or collapsed. */
  forgetOrder(): void {
    this.#shown = undefined;
  }
}
