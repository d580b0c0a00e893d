import { observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { rowOf, type ShownRecord } from '../../templates/record.ts';
import { keyOf, type TemplateItem } from '../../templates/templateItem.ts';

/** Keys of records of several types may be alike. */
const idOf = (card: TemplateItem) => `${card.itemKey?.name}:${keyOf(card)}`;
const idOfRow = (row: model.Row) => `${row.getDefinition().typeDefinition.primaryKey}:${row.getPrimaryKeyValue()}`;

/** What the user has picked from the cards of lists. It stays picked when its card goes, for another search or filter. */
export class RecordSelection {
  readonly records = observable<readonly ShownRecord[]>([]);

  readonly #byKey = new Map<string, ShownRecord>();
  readonly #shown = new Map<object, readonly TemplateItem[]>();

  constructor(private readonly mode: 'single' | 'multi') {}

  /** Picks a record, or no longer. With "single", one that was picked before gives way. */
  toggle(card: TemplateItem, record: ShownRecord): void {
    const key = idOf(card);
    const wasPicked = this.#byKey.has(key);
    if (this.mode === 'single') this.#byKey.clear();
    if (wasPicked) this.#byKey.delete(key);
    else this.#byKey.set(key, record);
    this.#tell();
  }

  /** Picks records that need no card, behind those that are picked already. */
  add(rows: readonly model.Row[]): void {
    for (const row of rows) this.#byKey.set(idOfRow(row), row);
    this.#tell();
  }

  clear(): void {
    this.#byKey.clear();
    this.#tell();
  }

  /** Marks the cards that a list shows from now on. */
  showOn(cards: readonly TemplateItem[], list: object): void {
    this.#shown.set(list, cards);
    for (const card of cards) card.selected.value = this.#byKey.has(idOf(card));
  }

  /** Child items have none. */
  get rows() {
    return this.records.value.flatMap((record) => rowOf(record) ?? []);
  }

  #tell(): void {
    for (const [list, cards] of this.#shown) this.showOn(cards, list);
    this.records.value = [...this.#byKey.values()];
  }
}
