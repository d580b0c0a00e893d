/*
 * Puts text for screen readers into visually hidden elements beside the table: a status element
 * for messages and a context element that holds one child each for table, row and column. The
 * constructor creates the elements, but they enter the document only when `attach` is called.
 * After that, `announceActive` composes a message from the active row, header, footer or other
 * cell, and `announceContext` does so for a row with its ancestors. Both pass their result to
 * `announce`, which overwrites the previous message. Nothing is queued, so the last call wins.
 */
import { spokenTextOf } from '../../kernel/dom/spokenText.ts';
import { tableClass } from '../classes.ts';
import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import type { AnnouncerPart } from '../parts.ts';
import type { AccessibleContext } from '../rowexpander/hostRows.ts';
import type { TableRow } from '../rows.ts';

const hiddenClass = 'kx-helper-hidden-accessible';

function make(id: string, className: string): HTMLElement {
  const element = document.createElement('div');
  element.id = id;
  element.className = className;
  return element;
}

/** Tells screen reader users where they are in the table. */
export class TableAnnouncer implements AnnouncerPart {
  readonly #status: HTMLElement;
  readonly #context: HTMLElement;
  readonly #contextElements: Readonly<Record<'table' | 'row' | 'column', HTMLElement>>;

  constructor(private readonly host: TableHost) {
    const { id } = host;
    this.#status = make(`${id}_status`, `${tableClass.status} ${hiddenClass}`);
    this.#context = make(`${id}_context`, `${tableClass.accessibleContext} ${hiddenClass}`);
    this.#contextElements = {
      table: make(`${id}_tableContext`, hiddenClass),
      row: make(`${id}_rowContext`, hiddenClass),
      column: make(`${id}_columnContext`, hiddenClass),
    };
  }

  attach(): void {
    this.#status.role = 'status';
    this.#context.append(...Object.values(this.#contextElements));
    this.host.root.append(this.#status, this.#context);
  }

  /**
   * `column` matters for rows only. With a column, the message starts with that cell, as in
   * "People: 222"; without one, or if the cell isn't found, it starts with the cells that name the
   * row.
   */
  announceActive(column?: number): void {
    const { rows, columns, frame, parts, translate } = this.host;
    const { current } = parts.active;
    if (!current) {
      this.clear();
      return;
    }
    if (current.type === 'row') {
      const row = rows.at(current.index);
      const cell = row && column !== undefined ? frame.cell(row, column) : undefined;
      // `TableColumns.at` indexes its array directly, so -1 gives undefined here and not the last
      // column.
      const header = columns.at(column ?? -1)?.headerText ?? '';
      const state = parts.selection.isRowSelected(current.key) ? translate('accessibleSelected') : '';
      // Positions are spoken from one: index 0 of 5 rows gives row 1 and count 5. While more data
      // can be loaded, `rows.length` isn't the final total, hence the other message.
      const position = translate(parts.data.hasMore ? 'accessibleRowOfMany' : 'accessibleRow', {
        row: current.index + 1,
        count: rows.length,
      });
      const text = cell ? `${header}: ${spokenTextOf(cell)}` : this.#nameOf(row);
      this.announce([text, position, state].filter(Boolean).join(', '));
    } else if (current.type === 'header' || current.type === 'footer') {
      // An index that has no column is taken for the selector cell, which is named by the label
      // for selecting all rows.
      const name = columns.at(current.index)?.headerText ?? translate('labelSelectAllRows');
      const footer = current.type === 'footer' ? spokenTextOf(frame.footerCell(current.index)) : '';
      this.announce([name, footer, this.#sortStateOf(current.index)].filter(Boolean).join(', '));
    } else {
      this.announce(current.type === 'addRow' ? translate('accessibleAddRow') : spokenTextOf(parts.status.emptyRow));
    }
  }

  /**
   * Also empties the context elements. `announce` leaves them alone, so the context of a row
   * remains until this runs or `announceContext` replaces it.
   */
  clear(): void {
    this.#status.textContent = '';
    for (const element of Object.values(this.#contextElements)) element.textContent = '';
  }

  announceContext({ context, state, ancestors }: AccessibleContext): void {
    this.#contextElements.row.textContent = context;
    const { rows, parts } = this.host;
    const { current } = parts.active;
    const name = current?.type === 'row' ? this.#nameOf(rows.at(current.index)) : '';
    this.announce([name, ...ancestors.map(({ label }) => label), context, state].filter(Boolean).join(', '));
  }

  announce(text: string): void {
    this.#status.textContent = text;
  }

  /**
   * Returns an empty string for columns that can't be sorted and for indexes without a column. The
   * sorted attribute is compared with `sortProperty` first: a column with field `a` and sort
   * property `b` counts as sorted if the attribute is `b`, not if it's `a`.
   */
  #sortStateOf(column: number): string {
    const { columns, parts, translate } = this.host;
    const { sortProperty, field, sortable } = columns.at(column) ?? {};
    if (sortable !== 'enabled') return '';
    const { attribute, direction } = parts.sorting.sortedBy ?? {};
    if (!attribute || attribute !== (sortProperty ?? field)) return translate('accessibleSortable');
    return translate(direction === 'ascending' ? 'accessibleSortedAscending' : 'accessibleSortedDescending');
  }

  /** Returns the text of the cells that name the row. By default, that's the first cell. */
  #nameOf(row: TableRow | undefined): string {
    return this.rowHeaders(row).map(spokenTextOf).filter(Boolean).join(' ');
  }

  /**
   * Accepts a single column id or a list of them. Ids without a column give index -1 and are
   * dropped, as are cells that the row lacks: if only the first of two ids exists, the result has
   * one cell. An undefined row has no headers.
   */
  rowHeaders(row: TableRow | undefined): readonly Cell[] {
    if (!row) return [];
    const { columns, frame, read } = this.host;
    const { rowHeader } = read('accessibility') ?? {};
    const indexes = rowHeader ? [rowHeader].flat().map((id) => columns.indexOf(id)) : [0];
    return indexes.flatMap((index) => (index >= 0 && frame.cell(row, index)) || []);
  }
}
