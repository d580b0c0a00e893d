import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { BodyPart } from '../parts.ts';
import type { RowRecord, TableRow } from '../rows.ts';

/** Draws the rows. */
export class TableBody implements BodyPart {
  constructor(private readonly host: TableHost) {}

  async draw(records: readonly RowRecord[], start = 0): Promise<void> {
    const { rows, frame, parts } = this.host;
    this.remove(rows.all.slice(start));
    parts.status.hideEmpty();
    if (records.length === 0 && rows.length === 0) {
      parts.status.showEmpty();
      return;
    }
    const drawn = records.map((record) => this.#make(record));
    parts.layout.prepare(drawn);
    frame.body.append(...drawn.map(({ element }) => element));
    rows.insert(start, drawn);
    parts.selection.show(drawn);
    await this.finish(drawn);
  }

  insert(entries: readonly { readonly at: number; readonly record: RowRecord }[]): readonly TableRow[] {
    const { rows, frame, parts } = this.host;
    return entries.map(({ at, record }) => {
      const row = this.#make(record);
      parts.layout.prepare([row]);
      frame.body.insertBefore(row.element, rows.at(at)?.element ?? null);
      rows.insert(at, [row]);
      return row;
    });
  }

  remove(gone: readonly TableRow[]): void {
    for (const { element } of gone) element.remove();
    this.host.rows.remove(gone);
  }

  redraw(row: TableRow, record: RowRecord = row): TableRow {
    const after = this.#make(record);
    row.element.replaceWith(after.element);
    this.host.rows.replace(row, after);
    return after;
  }

  async finish(_rows: readonly TableRow[]): Promise<void> {}

  #make(record: RowRecord): TableRow {
    const { columns, hasSelectorColumn, parts } = this.host;
    const element = document.createElement('tr');
    element.className = tableClass.row;
    if (hasSelectorColumn) {
      const cell = element.insertCell();
      cell.className = tableClass.selectorCell;
      cell.append(parts.selection.makeRowSelector(record));
    }
    for (const { field } of columns.all) {
      const cell = element.insertCell();
      cell.className = `${tableClass.cell} ${tableClass.cellFormControl}`;
      const value: unknown = field ? Reflect.get(Object(record.data), field) : undefined;
      cell.textContent = `${value ?? ''}`;
    }
    return { ...record, element };
  }
}
