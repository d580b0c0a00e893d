import { batch, observable, observableArray } from 'kxs/kxobservable';
import { util } from 'vkcore';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { populateRowDataIntoSearchTemplate } from '../../templates/fill/fillSearch.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import type { NearbyLayouts } from './layouts.ts';
import type { LocatedRecord } from './locatedRecords.ts';

export type ListSize = 'half' | 'maximised';

/** Estimated height of a row, in pixels. */
const rowHeight = 75;
/** Number of rows to show at first. */
const initialRowCount = 20;

/** Each time the user has scrolled by `step` rows, the list is extended to at least `window` rows from there. */
const rowsBySize: Readonly<Record<ListSize, { readonly step: number; readonly window: number }>> = {
  half: { step: 4, window: 8 },
  maximised: { step: 10, window: 20 },
};

const searchedItems = [
  'primaryItem',
  'secondaryItem',
  'tertiaryItem',
  'footer1Item',
  'footer2Item',
  'footer3Item',
] as const;

export interface NearbyRow {
  readonly item: TemplateItem;
  readonly record: LocatedRecord;
}

const includesText = ({ item }: NearbyRow, foldedText: string) =>
  searchedItems.some((itemName) =>
    util.foldSearchedText(String(item[itemName]?.value?.peek() ?? '')).includes(foldedText),
  );

/** All found records, sorted by distance. Rows are created when the user scrolls near them, or searches for a text. */
export class NearbyList {
  readonly visibleListDataObs = observable<readonly NearbyRow[]>([]);
  readonly listSearchValue = observable('');

  #layouts: NearbyLayouts = {};
  #currentTopItemIndex = 0;
  #records: readonly LocatedRecord[] = [];
  #rows: readonly NearbyRow[] = [];
  #matches: readonly NearbyRow[] | undefined;

  /** Types without a layout aren't shown. */
  useLayouts(visit: ScreenVisit, layouts: NearbyLayouts): void {
    this.#layouts = layouts;
    // Rows show codes until the lists of values with their texts are loaded, which may happen one by one.
    let frame = 0;
    const refreshInNextFrame = () => {
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        this.#refillRows();
      });
    };
    for (const type of Object.keys(layouts)) visit.follow(({ lov }) => lov[type], refreshInNextFrame);
    visit.onEnd(() => cancelAnimationFrame(frame));
  }

  /** Returns the value that a record's row shows first. */
  titleOf({ objectName, row }: LocatedRecord): unknown {
    const template = this.#layouts[objectName]?.[0];
    const title = template && 'primaryItem' in template ? template.primaryItem : undefined;
    return title && row.get(title.name);
  }

  open(records: readonly LocatedRecord[]): void {
    this.#records = records.filter(({ objectName }) => this.#layouts[objectName]?.[0]);
    this.#rows = [];
    this.search('');
  }

  /** Replaces the records, and keeps the search text and the number of rows. */
  refresh(records: readonly LocatedRecord[]): void {
    const [text, count] = [this.listSearchValue.peek(), this.visibleListDataObs.peek().length];
    this.open(records);
    if (text !== '') this.search(text);
    this.showAtLeast(count);
  }

  search(text: string): void {
    this.listSearchValue.value = text;
    const foldedText = util.foldText(text.trim());
    this.#matches = foldedText
      ? this.#rowsUpTo(this.#records.length).filter((row) => includesText(row, foldedText))
      : undefined;
    this.#currentTopItemIndex = 0;
    this.visibleListDataObs.value = this.#getRows(initialRowCount);
  }

  /** Call this when the list is scrolled. The offset is in pixels. */
  scrolledTo(offset: number, size: ListSize): void {
    const { step, window } = rowsBySize[size];
    if (offset <= rowHeight * (this.#currentTopItemIndex + step)) return;
    this.#currentTopItemIndex += step;
    this.showAtLeast(this.#currentTopItemIndex + window);
  }

  /**
   * Call this when the end of the list is near. If rows are low or the window is tall, `scrolledTo` would add rows too
   * late.
   */
  reachedEnd(size: ListSize): void {
    this.showAtLeast(this.visibleListDataObs.peek().length + rowsBySize[size].window);
  }

  showAtLeast(count: number): void {
    const { length } = this.visibleListDataObs.peek();
    const rows = count > length ? this.#getRows(count) : [];
    if (rows.length > length) this.visibleListDataObs.value = rows;
  }

  #refillRows(): void {
    const records = this.#rows.map(({ record }) => record);
    if (records.length > 0) this.#populateRows(records, this.#rows);
  }

  #getRows(count: number): readonly NearbyRow[] {
    return (this.#matches ?? this.#rowsUpTo(count)).slice(0, count);
  }

  #rowsUpTo(count: number): readonly NearbyRow[] {
    const newRecords = this.#records.slice(this.#rows.length, count);
    if (newRecords.length > 0) this.#rows = [...this.#rows, ...this.#populateRows(newRecords)];
    return this.#rows;
  }

  #populateRows(records: readonly LocatedRecord[], current: readonly NearbyRow[] = []): readonly NearbyRow[] {
    const items = observableArray(current.map(({ item }) => item));
    batch(() =>
      populateRowDataIntoSearchTemplate(
        records.map(({ row }) => row),
        this.#layouts,
        items,
      ),
    );
    return items.peek().flatMap((item, index) => {
      const record = records[index];
      return record ? [{ item, record }] : [];
    });
  }
}
