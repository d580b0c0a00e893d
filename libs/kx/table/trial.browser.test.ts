/*
 * Drives one table through 500 random steps and compares its displayed rows with a small model
 * after each of them. A step that alters the expected rows makes its change twice: in the model,
 * and in the table through input events, a property or the list behind the data provider. Once the
 * table has settled, both sides become one string per row, such as `*|Town 0003|412003|note 5`,
 * with a star for a selected row and an exclamation mark after a note in an input. The fixed seed
 * lets a failing step be repeated.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { randomFrom } from '../testing/random.testing.ts';
import { rowOf, showTable, startDragging, type Town } from './table.testing.ts';

const page = useTestPage();

const fields = ['id', 'people', 'note'] as const;
type Field = (typeof fields)[number];
type Row = Town & { readonly note: string };

/**
 * Adding `at` keeps `people` unique while `at` is below 1000: 412 and 7 give 412007. The padding
 * makes ids sort as text in the order of their numbers.
 */
const makeRow = (at: number, random: (below: number) => number): Row => ({
  id: `Town ${String(at).padStart(4, '0')}`,
  people: random(1000) * 1000 + at,
  note: `note ${random(9)}`,
});

/** Renders an input in the edited row. It's short, so that all headers stay within reach. */
const renderer = ({ cellContext, data }: CellContext) =>
  cellContext.mode === 'edit'
    ? Object.assign(document.createElement('input'), { value: String(data), size: 6 })
    : String(data);

/** Simple model of a table's behavior. */
class Model {
  rows: readonly Row[] = [];
  columns: readonly Field[] = fields;
  sort: { readonly field: Field; readonly sign: 1 | -1 } | undefined;
  selected: ReadonlySet<string> = new Set();
  edited: string | undefined;
  /** Text that the user has typed into the edited row. */
  typed: string | undefined;

  /**
   * Editing the same row again keeps the typed text. Another row, or none, discards it.
   */
  edit(id: string | undefined): void {
    if (id !== this.edited) this.typed = undefined;
    this.edited = id;
  }

  sortRows(): void {
    const { sort } = this;
    if (!sort) return;
    const { field, sign } = sort;
    // Never returns 0, so the sorted field must not contain equal values. `id` and `people` meet
    // this, but notes can repeat.
    this.rows = this.rows.toSorted((first, second) => (first[field] < second[field] ? -sign : sign));
  }

  get rowTexts(): readonly string[] {
    return this.rows.map((row) => {
      const note = this.edited === row.id ? `${this.typed ?? row.note}!` : row.note;
      const cells = this.columns.map((field) => ({ ...row, note })[field]);
      return [this.selected.has(row.id) ? '*' : '', ...cells].join('|');
    });
  }
}

it('matches a simple model after random user actions and data changes', { timeout: 90_000 }, async () => {
  const random = randomFrom(34);
  const model = new Model();
  let nextNumber = 0;
  const list = observableArray(Array.from({ length: 12 }, () => makeRow(nextNumber++, random)));
  const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
  model.rows = list.value;
  const table = await showTable(page, {
    data,
    columns: fields.map((field) => ({ id: field, headerText: field, field, ...(field === 'note' && { renderer }) })),
    selectionMode: { row: 'multiple' },
    editMode: 'rowEdit',
    dnd: { reorder: { columns: 'enabled' } },
  });
  table.addEventListener('kxAnimateStart', (event) => {
    event.preventDefault();
    if (event instanceof CustomEvent) event.detail.endCallback();
  });
  // Returns undefined for an empty list, since `random(0)` is 0.
  const pick = <Item>(items: readonly Item[]): Item | undefined => items[random(items.length)];
  // Skips the header of the selector column. The model must still have the displayed column order
  // when this is called.
  const headerOf = (field: Field) => table.querySelectorAll('th')[model.columns.indexOf(field) + 1] ?? table;
  const setRows = (rows: readonly Row[]) => {
    list.value = [...rows];
  };

  const steps: Readonly<Record<string, () => void>> = {
    sort() {
      // Leaves out `note`, whose equal values would have no defined order.
      const field = pick(fields.slice(0, 2)) ?? 'id';
      const isAscending = model.sort?.field === field && model.sort.sign === 1;
      // Nothing clears the sort again, so `add` and `rearrange` do nothing from the first sort on.
      model.sort = { field, sign: isAscending ? -1 : 1 };
      model.sortRows();
      headerOf(field).querySelector<HTMLElement>('.kx-table-sort-icon-container')?.click();
    },
    scroll() {
      const scroller = table.querySelector('.kx-table-scroller');
      // The browser limits values beyond the end. The model stays as it is, because scrolling must
      // not change the rows.
      if (scroller) scroller.scrollTop = random(scroller.scrollHeight);
    },
    select() {
      const row = pick(model.rows);
      if (!row) return;
      const ctrlKey = random(2) === 1;
      // With Ctrl, a click toggles the row and keeps the others. Without it, the row becomes the
      // only selected one.
      const others = [...model.selected].filter((id) => id !== row.id);
      if (!ctrlKey) model.selected = new Set([row.id]);
      else model.selected = new Set(model.selected.has(row.id) ? others : [...others, row.id]);
      const cell = rowOf(table, row.id).cells[1];
      for (const type of ['pointerdown', 'pointerup', 'click']) {
        cell?.dispatchEvent(new PointerEvent(type, { pointerType: 'mouse', bubbles: true, ctrlKey }));
      }
    },
    edit() {
      const row = pick(model.rows);
      // Two times out of three a row is edited, otherwise the edit ends, which the table is told
      // by index -1.
      model.edit(random(3) > 0 ? row?.id : undefined);
      table.editRow = model.edited ? { rowKey: model.edited } : { rowIndex: -1 };
    },
    type() {
      const field = table.querySelector<HTMLInputElement>('.kx-table-data-cell input');
      if (!field) return;
      model.typed = `typed ${nextNumber++}`;
      field.value = model.typed;
    },
    move() {
      const [from, to] = [random(3), random(3)];
      const field = model.columns[from];
      const target = model.columns[to];
      if (!field || !target || field === target) return;
      const finger = startDragging(headerOf(field));
      // Drops near the outer edge of the target, so that the column lands beyond it. Moving 0 to 2
      // turns id, people, note into people, note, id.
      finger.move(headerOf(target), to < from ? 0.1 : 0.9);
      finger.lift();
      model.columns = model.columns.toSpliced(from, 1).toSpliced(to, 0, field);
    },
    // Stops at 21 rows, fewer than the table's default `fetchSize` of 25.
    add() {
      // If the rows are sorted, the data determines their position.
      if (model.sort || model.rows.length > 20) return;
      const at = random(model.rows.length + 1);
      model.rows = model.rows.toSpliced(at, 0, makeRow(nextNumber++, random));
      setRows(model.rows);
    },
    rearrange() {
      if (model.sort) return;
      const from = random(model.rows.length);
      const row = model.rows[from];
      if (row) model.rows = model.rows.toSpliced(from, 1).toSpliced(random(model.rows.length), 0, row);
      setRows(model.rows);
    },
    remove() {
      const row = pick(model.rows);
      if (!row || model.rows.length < 4) return;
      model.rows = model.rows.filter((each) => each !== row);
      model.selected = new Set([...model.selected].filter((id) => id !== row.id));
      // `editRow` isn't set here: the table has to leave the edit by itself when its row
      // disappears.
      if (model.edited === row.id) model.edit(undefined);
      // Filters the list instead of copying the model's rows, whose order differs once they are
      // sorted.
      setRows(list.value.filter(({ id }) => id !== row.id));
    },
    update() {
      // The edited row isn't updated until the edit ends.
      const row = pick(model.rows.filter(({ id }) => id !== model.edited));
      const changeNote = (each: Row): Row => (each.id === row?.id ? { ...each, note: `note ${nextNumber}` } : each);
      // `changeNote` reads the counter when it runs, so an increment between the two `map` calls
      // would give the model and the list different notes.
      nextNumber++;
      model.rows = model.rows.map(changeNote);
      setRows(list.value.map(changeNote));
    },
    // Leaves the model alone: selection, edit and typed text must survive a refresh.
    refresh() {
      data.dispatchEvent(new DataProviderRefreshEvent());
    },
  };

  const getDisplayedRows = () =>
    [...table.querySelectorAll<HTMLTableRowElement>('.kx-table-body-row')].map((row) => {
      // Drops the cell of the selector column, which the model's strings don't contain.
      const [, ...cells] = [...row.cells].map((cell) => {
        const field = cell.querySelector('input');
        return field ? `${field.value}!` : cell.textContent;
      });
      return [row.matches('.kx-selected') ? '*' : '', ...cells].join('|');
    });
  for (let step = 0; step < 500; step++) {
    const [name, run] = pick(Object.entries(steps)) ?? [];
    run?.();
    // Sometimes makes another change before the table has settled, but only one for which users don't have to point at
    // anything.
    if (random(3) === 0) pick([steps.edit, steps.remove, steps.update, steps.refresh])?.();
    await page.settle();
    // The step and its name are on both sides only to appear in the message of a failure.
    expect([`${step}: ${name}`, ...getDisplayedRows()]).toEqual([`${step}: ${name}`, ...model.rowTexts]);
  }
});
