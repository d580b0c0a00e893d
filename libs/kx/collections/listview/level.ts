import { isInUse, whenLeft } from '../../kernel/dom/isFormFieldTarget.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { applyMutationToRead } from '../../providers/applyMutation.ts';
import { changesBetween, mutationOf } from '../../providers/array/changes.ts';
import type { Item } from '../../providers/contract.ts';
import type { MutationDetail } from '../../providers/events.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { followGrowth, holdTypedField } from '../common/typedField.ts';
import type { ItemPlace } from './itemFactory.ts';
import type { ListItem, ListItems } from './listItems.ts';

/** Creates and removes items, and updates all parts of the list that depend on them. */
export interface ItemMaker {
  readonly items: ListItems;
  make(row: Item, place: ItemPlace): ListItem;
  /** Creates an item from markup. `children` is the list of its child items. */
  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem;
  redraw(item: ListItem, row: Item, place: ItemPlace): void;
  /** Moves an item before another element of a list, or to its end. */
  move(item: ListItem, list: HTMLElement, next: Element | null): void;
  /** Call this after a new item was inserted. */
  enter(item: ListItem): void;
  /** Removes items. Rows with keys in `moved` still exist elsewhere, and keep their state. */
  leave(items: readonly ListItem[], moved?: ReadonlySet<unknown>): void;
  /** Deselects removed rows, whether they were loaded or not. */
  deselect(keys: readonly unknown[]): void;
  /** Call this before rows change. The returned function scrolls back to the first visible row. */
  holdPosition(moving: ReadonlySet<unknown>): () => void;
  /** Forgets the items inside an element, but doesn't change it. */
  forget(element: HTMLElement): void;
  /** Removes all items of a list at once. */
  clear(list: HTMLElement): void;
}

/** Returns the keys of rows that still exist after a change, although it may remove them from the list. */
const keysOfExisting = ({ remove, add }: MutationDetail) =>
  new KeyAwareSet([...(add?.keys ?? []), ...((remove?.transient && remove.keys) || [])]);

/** The rows of one list element: those of the top level, or those of one group. */
export class Level {
  #rows: readonly Item[] = [];

  constructor(
    private readonly maker: ItemMaker,
    readonly list: HTMLElement,
    readonly parent?: ListItem,
    /** Set only in trees: whether a row can have children. */
    private readonly isGroup?: (row: Item) => boolean,
  ) {}

  get rows(): readonly Item[] {
    return this.#rows;
  }

  /** Takes over the items that are already in the list, for example from other data. */
  adopt(): void {
    const { items } = this.maker;
    const [first] = [...items.all()].filter(({ parent }) => parent === this.parent);
    this.#rows = first ? items.siblingsOf(first).map(({ data, metadata }) => ({ data, metadata })) : [];
  }

  replace(rows: readonly Item[]): void {
    this.maker.clear(this.list);
    this.#rows = [];
    this.append(rows);
  }

  append(rows: readonly Item[]): void {
    const start = this.#rows.length;
    this.#rows = this.#rows.concat(rows);
    const fragment = document.createDocumentFragment();
    for (const [at, row] of rows.entries())
      fragment.append(this.maker.make(row, this.#placeOf(row, start + at)).element);
    this.list.append(fragment);
  }

  /**
   * Applies an event of the provider. `isComplete` is false if more rows will be loaded after the last one. Rows with
   * keys in `moved` still exist, even if this level no longer shows them. With `isRefresh`, redraws moved rows even if
   * their data is still the same object.
   */
  apply(
    detail: MutationDetail,
    isComplete: boolean,
    moved: ReadonlySet<unknown> = keysOfExisting(detail),
    isRefresh = false,
  ): void {
    const rows = applyMutationToRead(this.#rows, detail, isComplete);
    if (!rows) return;
    this.#rows = rows;
    const showTypedField = holdTypedField(this.list);
    const restorePosition = this.maker.holdPosition(
      new KeyAwareSet([...(detail.add?.keys ?? []), ...(detail.remove?.keys ?? [])]),
    );
    const placed = this.#place(new KeyAwareSet(detail.add?.keys), isRefresh);
    const removed = new KeyAwareSet([...(detail.remove?.keys ?? []), ...(detail.add?.keys ?? [])]);
    const items = [...removed].flatMap((key) => (placed.has(key) ? [] : (this.#get(key) ?? [])));
    // If the row that the user is using has only left the page, they can finish first.
    const used = detail.remove?.transient ? items.filter(({ element }) => isInUse(element)) : [];
    for (const item of used) whenLeft(item.element, () => this.#leave(item));
    this.maker.leave(
      items.filter((item) => !used.includes(item)),
      moved,
    );
    this.maker.deselect([...(detail.remove?.keys ?? [])].filter((key) => !moved.has(key)));
    if (detail.update) this.#redraw(new KeyAwareSet(detail.update.keys));
    restorePosition();
    showTypedField();
    followGrowth(this.list, showTypedField);
  }

  /**
   * Shows these rows instead of the previous ones. Rows that are already shown keep their items, and are redrawn after
   * a refresh. Missing rows with keys in `moved` still exist, and stay selected.
   */
  update(
    rows: readonly Item[],
    { isRefresh = false, moved }: { readonly isRefresh?: boolean; readonly moved?: ReadonlySet<unknown> } = {},
  ): void {
    const detail = mutationOf(changesBetween(this.#rows, rows, isRefresh ? () => true : undefined));
    if (detail) this.apply(detail, true, moved, isRefresh);
    else this.replace(rows);
  }

  /** Removes an item whose row has left this level, unless the row has returned or taken it along. */
  #leave(item: ListItem): void {
    const hasReturned = this.#rows.some(({ metadata }) => equals(metadata.key, item.key));
    const isHere = item.parent === this.parent && this.maker.items.has(item);
    if (isHere && !hasReturned) this.maker.leave([item], new KeyAwareSet([item.key]));
  }

  /** Redraws a row that has become a group, or no longer is one. */
  redraw(key: unknown): void {
    const index = this.#rows.findIndex(({ metadata }) => equals(metadata.key, key));
    const [row, item] = [this.#rows[index], this.#get(key)];
    if (row && item) this.maker.redraw(item, row, this.#placeOf(row, index));
  }

  #placeOf(row: Item, index: number): ItemPlace {
    return { index, parent: this.parent, isGroup: this.isGroup?.(row) };
  }

  #get(key: unknown): ListItem | undefined {
    const item = this.maker.items.get(key);
    return item?.parent === this.parent ? item : undefined;
  }

  /** Puts new and moved rows in their places, starting with the last one. Returns the keys of the placed rows. */
  #place(added: Set<unknown>, isRefresh: boolean): Set<unknown> {
    const placed = new KeyAwareSet<unknown>();
    let next: Element | null = null;
    for (let index = this.#rows.length - 1; index >= 0 && added.size > placed.size; index--) {
      const row = this.#rows[index];
      if (!row) continue;
      const { key } = row.metadata;
      const existing = this.#get(key);
      if (!added.has(key)) {
        next = existing?.element ?? next;
        continue;
      }
      placed.add(key);
      if (existing) {
        this.maker.move(existing, this.list, next);
        if (isRefresh || existing.data !== row.data) this.maker.redraw(existing, row, this.#placeOf(row, index));
        next = this.#get(key)?.element ?? next;
      } else {
        const item = this.maker.make(row, this.#placeOf(row, index));
        this.list.insertBefore(item.element, next);
        this.maker.enter(item);
        next = item.element;
      }
    }
    this.maker.items.forgetOrder();
    return placed;
  }

  #redraw(updated: Set<unknown>): void {
    let remaining = updated.size;
    for (const [index, row] of this.#rows.entries()) {
      if (remaining === 0) return;
      if (!updated.has(row.metadata.key)) continue;
      remaining--;
      const item = this.#get(row.metadata.key);
      if (item) this.maker.redraw(item, row, this.#placeOf(row, index));
    }
  }
}
