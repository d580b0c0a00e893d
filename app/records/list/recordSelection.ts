import { observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { rowOf, type ShownRecord } from '../../templates/record.ts';
import { keyOf, type TemplateItem } from '../../templates/templateItem.ts';

/** Records of different types may have the same key. */
const idOf = (card: TemplateItem) => `${card.itemKey?.name}:${keyOf(card)}`;
const idOfRow = (row: model.Row) => `${row.getDefinition().typeDefinition.primaryKey}:${row.getPrimaryKeyValue()}`;

/**
 * Records that the user has picked from the cards of lists. They stay picked if their card disappears because of
 * another search or filter.
 */
export class RecordSelection {
  readonly records = observable<readonly ShownRecord[]>([]);

  readonly #byKey = new Map<string, ShownRecord>();
  readonly #cardsByList = new Map<object, readonly TemplateItem[]>();

  constructor(private readonly mode: 'single' | 'multi') {}

  /** Picks a record, or removes it if it's already picked. In "single" mode, it replaces the previous record. */
  toggle(card: TemplateItem, record: ShownRecord): void {
    const key = idOf(card);
    const wasPicked = this.#byKey.has(key);
    if (this.mode === 'single') this.#byKey.clear();
    if (wasPicked) this.#byKey.delete(key);
    else this.#byKey.set(key, record);
    this.#update();
  }

  /** Picks records that may have no card, and adds them after the others. */
  add(rows: readonly model.Row[]): void {
    for (const row of rows) this.#byKey.set(idOfRow(row), row);
    this.#update();
  }

  clear(): void {
    this.#byKey.clear();
    this.#update();
  }

  /** Marks the picked records among a list's cards, now and after each change of the selection. */
  showOn(cards: readonly TemplateItem[], list: object): void {
    this.#cardsByList.set(list, cards);
    for (const card of cards) card.selected.value = this.#byKey.has(idOf(card));
  }

  /** Doesn't include child items, which have no rows. */
  get rows() {
    return this.records.value.flatMap((record) => rowOf(record) ?? []);
  }

  #update(): void {
    for (const [list, cards] of this.#cardsByList) this.showOn(cards, list);
    this.records.value = [...this.#byKey.values()];
  }
}
