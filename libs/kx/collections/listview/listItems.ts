import type { ItemMetadata } from '../../providers/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';

/** A row on show. */
export interface ListItem {
  readonly key: unknown;
  /** These two change with the row. */
  data: unknown;
  metadata: ItemMetadata;
  readonly element: HTMLElement;
  /** Takes the focus, and tells of the item's state. */
  readonly focusElement: HTMLElement;
  /** Holds what the page draws of the row. */
  readonly content: HTMLElement;
  /** Another one once the row has moved. */
  parent: ListItem | undefined;
  /** Of groups: the list of the rows below. */
  readonly children: HTMLElement | undefined;
  readonly isFocusable: boolean;
  readonly isSelectable: boolean;
}

export const itemClass = 'kx-listview-item-element';

/** The items of a list, by their keys and elements. */
export class ListItems {
  readonly #byKey = new KeyMap<unknown, ListItem>();
  readonly #byElement = new Map<Element, ListItem>();
  #shown: readonly ListItem[] | undefined;

  constructor(
    private readonly list: HTMLElement,
    private readonly isShown: (item: ListItem) => boolean,
    /** The class of the items' elements. */
    private readonly className = itemClass,
  ) {}

  get(key: unknown): ListItem | undefined {
    return this.#byKey.get(key);
  }

  /** Whether an item still stands for its row, which may have gone or have been redrawn. */
  has({ element }: ListItem): boolean {
    return this.#byElement.has(element);
  }

  /** The innermost item that a node stands in. */
  at(node: unknown): ListItem | undefined {
    let element = node instanceof Node ? (node instanceof Element ? node : node.parentElement) : null;
    while (element && this.list.contains(element)) {
      const item = this.#byElement.get(element);
      if (item) return item;
      element = element.parentElement;
    }
    return undefined;
  }

  /**
   * Where items stand that somebody remembers. Rows that were redrawn meanwhile have other elements, and those that left the data
   * have none.
   */
  elementsOf(items: readonly ListItem[]): readonly HTMLElement[] {
    return items.flatMap(({ element, key }) =>
      this.#byElement.has(element) ? element : (this.get(key)?.element ?? []),
    );
  }

  get isEmpty(): boolean {
    return this.#byElement.size === 0;
  }

  all(): Iterable<ListItem> {
    return this.#byElement.values();
  }

  /** Those that the user can get to, in the order of the page. */
  get shown(): readonly ListItem[] {
    this.#shown ??= [...this.list.getElementsByClassName(this.className)]
      .flatMap((element) => this.#byElement.get(element) ?? [])
      .filter((item) => this.isShown(item));
    return this.#shown;
  }

  /** The items of one level, in the order of the page. */
  siblingsOf({ parent, element }: ListItem): readonly ListItem[] {
    return [...(element.parentElement?.children ?? [])].flatMap((each) => {
      const item = this.#byElement.get(each);
      return item?.parent === parent && item ? [item] : [];
    });
  }

  add(item: ListItem): void {
    this.#byKey.set(item.key, item);
    this.#byElement.set(item.element, item);
    this.forgetOrder();
  }

  delete(item: ListItem): void {
    if (this.#byKey.get(item.key) === item) this.#byKey.delete(item.key);
    this.#byElement.delete(item.element);
    this.forgetOrder();
  }

  /** Called when items moved, or groups opened or closed. */
  forgetOrder(): void {
    this.#shown = undefined;
  }
}
