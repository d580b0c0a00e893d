import { equals } from '../../kernel/keyUtils.ts';
import { applyMutationToRead } from '../../providers/applyMutation.ts';
import { changesBetween, mutationOf } from '../../providers/array/changes.ts';
import type { Item } from '../../providers/contract.ts';
import type { MutationDetail } from '../../providers/events.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import type { ItemPlace } from './itemFactory.ts';
import type { ListItem, ListItems } from './listItems.ts';

/** Makes items and takes them away, each with all that the list does about it. */
export interface ItemMaker {
  readonly items: ListItems;
  make(row: Item, place: ItemPlace): ListItem;
  /** Makes an item of markup. `children` is the list of the items below. */
  adopt(element: HTMLElement, place: ItemPlace, children: HTMLElement | null): ListItem;
  redraw(item: ListItem, row: Item, place: ItemPlace): void;
  /** Puts an item before another element of a list, or at its end. */
  move(item: ListItem, list: HTMLElement, next: Element | null): void;
  /** Called once a new item stands in its place. */
  enter(item: ListItem): void;
  /** Rows of the keys in `moved` are still there, but not on show. */
  leave(items: readonly ListItem[], moved?: ReadonlySet<unknown>): void;
  /** Forgets the items in an element, which stays as it is. */
  forget(element: HTMLElement): void;
  /** Takes all items out of a list at once. */
  clear(list: HTMLElement): void;
}

/** The rows of one list element: those at the top, or those of one group. */
export class Level {
  #rows: readonly Item[] = [];

  constructor(
    private readonly maker: ItemMaker,
    readonly list: HTMLElement,
    readonly parent?: ListItem,
    /** Only in trees: whether a row can have others below it. */
    private readonly isGroup?: (row: Item) => boolean,
  ) {}

  get rows(): readonly Item[] {
    return this.#rows;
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

  /** Takes over what an event of the provider tells. Unless it `isComplete`, rows behind the last one come later. */
  apply(detail: MutationDetail, isComplete: boolean, moved?: ReadonlySet<unknown>): void {
    const rows = applyMutationToRead(this.#rows, detail, isComplete);
    if (!rows) return;
    this.#rows = rows;
    const placed = this.#place(new KeyAwareSet(detail.add?.keys));
    const gone = new KeyAwareSet([...(detail.remove?.keys ?? []), ...(detail.add?.keys ?? [])]);
    const items = [...gone].flatMap((key) => (placed.has(key) ? [] : (this.#get(key) ?? [])));
    this.maker.leave(items, moved);
    if (detail.update) this.#redraw(new KeyAwareSet(detail.update.keys));
  }

  /** Takes over how the rows stand now. Those that are there already keep their items. */
  follow(rows: readonly Item[]): void {
    const detail = mutationOf(changesBetween(this.#rows, rows));
    if (detail) this.apply(detail, true);
    else this.replace(rows);
  }

  /** Redraws a row that has become a group, or is none any more. */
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

  /** Puts new and moved rows where they belong now, from the last one on. Returns the keys of those on show. */
  #place(added: Set<unknown>): Set<unknown> {
    const placed = new KeyAwareSet<unknown>();
    let next: Element | null = null;
    for (let index = this.#rows.length - 1; index >= 0 && added.size > placed.size; index--) {
      const row = this.#rows[index];
      if (!row) continue;
      const { key } = row.metadata;
      const known = this.#get(key);
      if (!added.has(key)) {
        next = known?.element ?? next;
        continue;
      }
      placed.add(key);
      if (known) {
        this.maker.move(known, this.list, next);
        if (known.data !== row.data) this.maker.redraw(known, row, this.#placeOf(row, index));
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
    let left = updated.size;
    for (const [index, row] of this.#rows.entries()) {
      if (left === 0) return;
      if (!updated.has(row.metadata.key)) continue;
      left--;
      const item = this.#get(row.metadata.key);
      if (item && item.data !== row.data) this.maker.redraw(item, row, this.#placeOf(row, index));
    }
  }
}
