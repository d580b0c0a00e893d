/*
 * Keeps the rendered rows in step with the records it's given, in the document as well as in the
 * host's row collection. A full `draw` first tries to move existing rows, and otherwise removes
 * them and creates new ones, except for a row in use. `append`, `insert`, `move`, `remove` and
 * `redraw` make smaller changes. Cells are emptied only after unsaved input has been held, and
 * drawn rows get it back. New rows pass through `layout.prepare` before they're inserted, and rows
 * with renderers may need `finish` afterwards.
 */
import { UnsavedInput } from '../../collections/common/unsavedInput.ts';
import { inSlices } from '../../collections/loading/slices.ts';
import { Context } from '../../kernel/busy/context.ts';
import { findUsedControl } from '../../kernel/dom/isFormFieldTarget.ts';
import { disableControlsWhenDrawn } from '../../kernel/dom/keyboardFocus.ts';
import { containsFocus } from '../../kernel/dom/logicalTree.ts';
import { holdFocusedControl } from '../../kernel/dom/redrawnControl.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { Column } from '../columns.ts';
import type { TableHost } from '../host.ts';
import type { BodyPart } from '../parts.ts';
import type { RowRecord, TableRow } from '../rows.ts';
import { cellsByColumn } from './cellOrder.ts';
import { RowDrawing, rewriteRow } from './rowDrawing.ts';

/** Renders the rows. */
export class TableBody implements BodyPart {
  /** Columns of the rendered rows. Undefined if the application renders any of the cells. */
  #plainColumns: readonly Column[] | undefined;
  /**
   * Gets the data through a function, so that it's looked up when needed and not fixed at
   * construction. `clear` and `redraw` hold input here before they empty a row; `#createRow` and
   * `redraw` restore it after drawing.
   */
  readonly #unsavedInput = new UnsavedInput(() => this.host.read('data'), cellsByColumn);

  constructor(private readonly host: TableHost) {}

  async draw(records: readonly RowRecord[]): Promise<void> {
    await this.#draw(records);
    // The footer may show totals of the rows.
    await this.host.parts.header.drawFooter();
  }

  /**
   * Draws everything in one go if someone waits for the rows or if the end of the table is in
   * view, where a gap would be seen. Otherwise the work is split into slices that `signal` can
   * stop.
   */
  async append(
    records: readonly RowRecord[],
    { isAwaited, signal }: { readonly isAwaited: boolean; readonly signal: AbortSignal },
  ): Promise<void> {
    const { rows, parts } = this.host;
    const drawing = new RowDrawing(this.host);
    const last = rows.at(rows.length - 1);
    // An overflow of zero or less means that the last row ends within the view. A table without
    // rows counts as visible too.
    const isEndVisible = last === undefined || parts.layout.overflowOfRow(last.element).end <= 0;
    const newRows: TableRow[] = [];
    const add = (slice: readonly RowRecord[]) => {
      const drawn = slice.map((record) => this.#createRow(record, drawing));
      parts.layout.prepare(drawn);
      // `rows.length` is read again for each slice, and has grown by then, so every slice lands
      // below the one before it.
      this.#insertRows(rows.length, drawn);
      newRows.push(...drawn);
    };
    if (isAwaited || isEndVisible) add(records);
    else await inSlices(records, add, { signal, isWaiting: false });
    // Rows inserted before the abort stay, but they are neither finished nor counted in a new
    // footer here.
    if (signal.aborted) return;
    if (drawing.hasRenderers) await this.finish(newRows);
    await parts.header.drawFooter();
  }

  async #draw(records: readonly RowRecord[]): Promise<void> {
    const { rows, parts, columns, frame } = this.host;
    if (this.#rearrange(records)) return;
    // The edited row takes precedence over a row that merely contains a control in use. If the new
    // records lack its key, it's removed like the others.
    const used = rows.get(parts.editing.row?.key) ?? rows.containing(findUsedControl(frame.body));
    const keptRecord = used && records.find(({ key }) => equals(key, used.key));
    this.remove(rows.all.filter((row) => !keptRecord || row !== used));
    // Has to come before rows are inserted, because `#insertRows` uses this element as its anchor
    // while there are no rows.
    if (!parts.addRow.element) await parts.addRow.draw();
    const drawing = new RowDrawing(this.host);
    // Remembers the array itself. `TableColumns` builds a new array after a reload, so comparing
    // by identity tells whether the rows were drawn for the current columns.
    this.#plainColumns = drawing.hasRenderers ? undefined : columns.all;
    if (records.length === 0 && rows.length === 0) {
      parts.status.showEmpty();
      return;
    }
    const newRows = records.flatMap((record) => (record === keptRecord ? [] : this.#createRow(record, drawing)));
    parts.layout.prepare(newRows);
    if (used && keptRecord) {
      // The row that the user is editing or typing in stays in the document, so that it keeps the focus and the user's input.
      const at = records.indexOf(keptRecord);
      const row = { ...keptRecord, element: used.element };
      rows.replace(used, row);
      drawing.adaptColumns(row);
      parts.layout.prepare([row]);
      // With records A, B, C, D and C kept, `at` is 2 and `newRows` is A, B, D. A and B go in at
      // 0, which pushes C to index 2, and D follows at 3.
      this.#insertRows(0, newRows.slice(0, at));
      this.#insertRows(at + 1, newRows.slice(at));
    } else {
      this.#insertRows(0, newRows);
    }
    if (drawing.hasRenderers) await this.finish(newRows);
  }

  /**
   * Expects ascending positions. Each `at` is an index in the resulting table, because the groups
   * before it are already inserted when its turn comes.
   */
  insert(entries: readonly { readonly at: number; readonly record: RowRecord }[]): readonly TableRow[] {
    const drawing = new RowDrawing(this.host);
    const rows = entries.map(({ record }) => this.#createRow(record, drawing));
    this.host.parts.layout.prepare(rows);
    // Inserts adjacent rows together.
    for (let from = 0; from < entries.length; ) {
      const at = entries[from]?.at ?? 0;
      let to = from + 1;
      // Extends the group while positions are consecutive. For 2, 3, 7, the first group starts at
      // 2 and takes 3, since 2 + 1 = 3, but stops at 7, since 2 + 2 = 4. The 7 then forms its own
      // group.
      while (entries[to]?.at === at + to - from) to++;
      this.#insertRows(at, rows.slice(from, to));
      from = to;
    }
    return rows;
  }

  get isPlain(): boolean {
    return this.#plainColumns === this.host.columns.all;
  }

  /**
   * Shifts the rows in between around the moved row, whose own element is never detached.
   * Detaching it would drop the focus and could reset its controls. Does nothing if the key is
   * unknown.
   */
  move(row: TableRow, to: number): void {
    const { rows } = this.host;
    const previous = rows.get(row.key);
    const from = rows.indexOf(previous);
    if (!previous) return;
    const rowsBetween = rows.all
      .slice(Math.min(from, to), Math.max(from, to) + 1)
      .flatMap((each) => (each === previous ? [] : each.element));
    // From 1 to 3, rows 2 and 3 go before the moved row. From 3 to 1, rows 1 and 2 go after it, in
    // their old order.
    if (from < to) row.element.before(...rowsBetween);
    else row.element.after(...rowsBetween);
    rows.remove([previous]);
    // `to` is the final index, so the row has to be taken out of the collection before it's
    // inserted again.
    rows.insert(to, [row]);
  }

  remove(removed: readonly TableRow[]): void {
    if (removed.length === 0) return;
    const { rows, parts } = this.host;
    // Has to be checked before the elements leave the document, as the browser drops the focus
    // with them. The focus is then given back once the collection no longer has the removed rows.
    const hadFocus = removed.some(({ element }) => containsFocus(element));
    for (const row of removed) {
      this.clear(row);
      row.element.remove();
    }
    rows.remove(removed);
    if (hadFocus) parts.active.focus();
  }

  /** Removes the cells of a row that is about to be removed. */
  clear(row: TableRow): void {
    this.#unsavedInput.hold(row, row.element);
    this.host.slots.clean(row.element);
    row.element.replaceChildren();
  }

  forget(keys: readonly unknown[]): void {
    this.#unsavedInput.forget(keys);
  }

  /**
   * Replaces the content of a row and returns its new entry; the `row` passed in is no longer part
   * of the collection. With `keepsInput` false, input typed in the old cells isn't held before
   * they're emptied.
   */
  redraw(row: TableRow, record: RowRecord = row, keepsInput = true): TableRow {
    const { rows, slots, parts } = this.host;
    const { element: previousElement } = row;
    // Plain rows are rewritten within their element. This shortcut skips cleaning, layout,
    // selection and focus handling, which is why it's limited to rows without renderers and with
    // unchanged columns.
    if (this.#plainColumns === this.host.columns.all) {
      const changed: TableRow = { ...record, element: previousElement };
      rewriteRow(this.host, changed);
      rows.replace(row, changed);
      return changed;
    }
    const hadFocus = previousElement !== document.activeElement && previousElement.contains(document.activeElement);
    // Captured before the cells are emptied. The returned function runs last, after
    // `active.focus`, so that a control that had the focus gets it back from the active cell.
    const returnToControl = holdFocusedControl(previousElement);
    if (keepsInput) this.#unsavedInput.hold(row, previousElement);
    slots.clean(previousElement);
    previousElement.replaceChildren();
    // Otherwise `selection.show` would skip the row, although its new cells aren't marked as selected yet.
    previousElement.classList.remove('kx-selected');
    const element = new RowDrawing(this.host).draw(record, previousElement);
    this.#unsavedInput.restore(record, element);
    // Drawing may return another element than the one it was given, so the old one is swapped only
    // if they differ.
    if (element !== previousElement) previousElement.replaceWith(element);
    const after: TableRow = { ...record, element };
    rows.replace(row, after);
    parts.layout.prepare([after]);
    parts.selection.show([after]);
    parts.selection.requestBoxes();
    if (hadFocus) parts.active.focus();
    returnToControl(element, (control) => control.focus({ preventScroll: true }));
    return after;
  }

  async finish(rows: readonly TableRow[]): Promise<void> {
    const { frame, parts } = this.host;
    // Reads the editing state on each call instead of once up front, because the user may enter a
    // row while its content is still being rendered.
    const isInUse = (element: Element) => {
      const { active, editing } = parts;
      const key = this.host.rows.containing(element)?.key;
      const isEntered = editing.isActionable && active.current?.type === 'row' && equals(active.current.key, key);
      return isEntered || (editing.row !== undefined && equals(editing.row.key, key));
    };
    const drawing = Context.getContext(frame.body).getBusyContext().whenReady();
    await disableControlsWhenDrawn(
      rows.map(({ element }) => element),
      drawing,
      isInUse,
    );
  }

  /** If only the order of the rows has changed, moves them. Returns false if rows have to be rendered. */
  #rearrange(records: readonly RowRecord[]): boolean {
    const { rows, columns, frame, parts } = this.host;
    // Moving is enough only for the same number of rows, drawn without renderers for the current
    // columns. An empty list goes the long way too, so that the message for empty tables is shown.
    if (records.length === 0 || records.length !== rows.length || this.#plainColumns !== columns.all) return false;
    const moved = records.flatMap((record): readonly TableRow[] => {
      const row = rows.get(record.key);
      // Compares data by identity. A record whose data is a new object counts as changed even if
      // its values are equal, and one such record is enough to have `#draw` run in full.
      return row && row.data === record.data ? [{ ...record, element: row.element }] : [];
    });
    if (moved.length !== records.length) return false;
    // Checked first, because moving elements in the document makes the focused one lose the focus.
    const hadFocus = rows.all.some(({ element }) => element.contains(document.activeElement));
    const elements = moved.map(({ element }) => element);
    rows.remove([...rows.all]);
    rows.insert(0, moved);
    if (parts.addRow.element) parts.addRow.element.after(...elements);
    else frame.body.prepend(...elements);
    if (hadFocus) parts.active.focus();
    return true;
  }

  #createRow(record: RowRecord, drawing: RowDrawing): TableRow {
    const element = drawing.draw(record, document.createElement('tr'));
    // Has to follow the drawing, since the cells that take the input don't exist before.
    this.#unsavedInput.restore(record, element);
    return { ...record, element };
  }

  /** Inserts rows below the row for a new record, and above any messages at the end of the table. */
  #insertRows(at: number, drawn: readonly TableRow[]): void {
    const { rows, frame, parts } = this.host;
    const elements = drawn.map(({ element }) => element);
    // Anchors to the row now at that index. At the end there is none, so the rows go after the
    // last row or, in a table without rows, after the row for a new record.
    const next = rows.at(at)?.element;
    const last = rows.at(rows.length - 1)?.element ?? parts.addRow.element;
    parts.status.hideEmpty();
    if (next) next.before(...elements);
    else if (last) last.after(...elements);
    else frame.body.prepend(...elements);
    rows.insert(at, drawn);
    // The selection is shown only after the rows have joined the collection and the document.
    parts.selection.show(drawn);
  }
}
