/*
 * Draws the body rows of a table and updates them in place. A row comes either from the
 * application as a whole, through a renderer or template, or cell by cell, where each cell has a
 * renderer, a template or plain text. The constructor reads options, templates and styles once, so
 * an instance reflects the columns of that moment and a new one is needed after they change.
 * Per-column lists share the index of the column, which is why the check box cell is added only
 * after the others have been numbered.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { containsFocus } from '../../kernel/dom/logicalTree.ts';
import { tableClass } from '../classes.ts';
import type { Column } from '../columns.ts';
import type { CellContext, RowContext } from '../contexts.ts';
import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import { type RowRecord, type TableRow, textOfKey } from '../rows.ts';
import type { RendererResult } from '../tableOptions.ts';
import { arrangeCells, cellsByColumn, orderCells, setCellColumn } from './cellOrder.ts';
import { selectorCellClass, styleCell, stylesOf } from './cellStyles.ts';
import { readPath } from './fieldPath.ts';
import { renderContent } from './renderContent.ts';

/**
 * Only null and undefined become empty text. Values such as 0 and false are shown.
 */
const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

const textIn = ({ data }: Pick<RowRecord, 'data'>, { field }: Column) => textOf(readPath(data, field));

/** Updates a row whose cells contain only text. */
export function rewriteRow({ columns, frame, slots }: TableHost, row: TableRow): void {
  // Setting the text replaces everything in a cell, so this must not be used for rows with
  // rendered content. Cells whose text is unchanged aren't touched.
  for (const [index, cell] of frame.cellsOf(row).entries()) {
    const column = columns.at(index);
    const text = column ? textIn(row, column) : '';
    if (!column) {
      // The field of a column that was removed while the user was editing the row.
      slots.clean(cell);
      cell.remove();
    } else if (cell.textContent !== text) cell.textContent = text;
  }
}

/** Renders rows. Reads the templates and styles only once for all of them. */
export class RowDrawing {
  readonly #renderer: ((context: RowContext) => RendererResult) | null | undefined;
  readonly #template: Element | undefined;
  readonly #styles: ReturnType<typeof stylesOf>;
  /** Cell templates, by column. */
  readonly #templates: readonly (Element | undefined)[];
  readonly #hasSelectors: boolean;
  readonly #selectorClass: string;

  constructor(private readonly host: TableHost) {
    const { columns, slots } = host;
    this.#renderer = host.read('row')?.renderer;
    // A renderer takes precedence over the template, which then isn't even looked up.
    this.#template = this.#renderer ? undefined : slots.find('rowTemplate');
    this.#styles = stylesOf(host, 'body');
    this.#templates = columns.all.map(({ template }) => slots.find(template, 'cellTemplate'));
    // A table without columns gets no check box cells either.
    this.#hasSelectors = host.hasSelectorColumn && columns.all.length > 0;
    this.#selectorClass = selectorCellClass(host, tableClass.selectorCell);
  }

  /** Whether the application renders any of the cells. */
  get hasRenderers(): boolean {
    const { all } = this.host.columns;
    return (
      Boolean(this.#renderer ?? this.#template) || all.some(({ renderer }, index) => renderer || this.#templates[index])
    );
  }

  /** Fills the empty `element`. If the application's template creates its own row, returns that row instead. */
  draw(record: RowRecord, element: HTMLTableRowElement): HTMLTableRowElement {
    // Cell IDs are built from the ID of the row, so it has to be set before any cell is drawn.
    element.id ||= getUniqueId();
    element.classList.add(tableClass.row);
    if (!this.#renderer && !this.#template) {
      for (const [index, column] of this.host.columns.all.entries()) this.#drawCell(record, element, column, index);
      this.#addSelector(record, element);
      return element;
    }
    // This may be another element than the one passed in. It takes over that element's ID unless
    // the template gave it its own.
    const row = this.#drawWholeRow(record, element);
    row.id ||= element.id;
    row.classList.add(tableClass.row);
    for (const [index, cell] of [...row.cells].entries()) {
      setCellColumn(cell, this.host.columns.at(index)?.id ?? `${index}`);
      this.#prepareCell(cell, row, index);
      // The colspan attribute has no effect on cells laid out by a CSS grid, so the span is
      // repeated as a style, such as "span 2" for a colspan of 2.
      if (cell.hasAttribute('colspan')) cell.style.gridColumn = `span ${cell.colSpan}`;
    }
    orderCells(row, this.host.parts.dnd.columnOrder);
    this.#addSelector(record, row);
    return row;
  }

  /**
   * Updates the cells of the row that the user is editing when the columns change. Cells of remaining columns keep
   * their content. Fields of removed columns are only hidden, because the application reads them when the edit ends.
   */
  adaptColumns(row: TableRow): void {
    // Cells of a row that the application rendered as a whole can't be redrawn one by one.
    if (this.#renderer || this.#template) return;
    const { frame, columns, slots, parts } = this.host;
    const { element } = row;
    const existingCells = cellsByColumn(element);
    const selector = frame.selectorCellOf(row);
    const cells = columns.all.map((column, index) => {
      const cell = existingCells.get(column.id);
      // A new cell is first appended at the end of the row. Arranging the cells below brings it to
      // its place.
      if (!cell) return this.#drawCell(row, element, column, index);
      // IDs end in the column index, so they are renewed: if the first column goes, the cell
      // "row_1" becomes "row_0".
      cell.id = `${element.id}_${index}`;
      // Styling only adds classes, so those that depend on the column's earlier state are taken
      // off first.
      cell.classList.remove(tableClass.frozenStart, tableClass.frozenEnd, tableClass.hiddenCell);
      styleCell(cell, this.#styles[index]);
      return cell;
    });
    // Only cells with something focusable are kept. Other cells of removed columns are missing
    // from the list below, and arranging the row removes them.
    const removedFields = frame
      .cellsOf(row)
      .filter((cell) => !cells.includes(cell) && getFocusableElementsInNode(cell).length > 0);
    // Has to be known before the focus moves and the cells are hidden, since the end of the edit
    // below depends on it.
    const hadFocus = removedFields.some(containsFocus);
    // Inputs commit their value when they lose the focus.
    if (hadFocus) parts.active.focus();
    for (const cell of removedFields) cell.classList.add(tableClass.hiddenCell);
    const allCells = [...cells, ...removedFields];
    // Arranging removes every cell that isn't listed. The check box cell is therefore passed
    // along, unless the table no longer has such a column.
    arrangeCells(element, selector && this.#hasSelectors ? [selector, ...allCells] : allCells, slots);
    if (!selector) this.#addSelector(row, element);
    // The user was typing in a field that is now hidden, so the edit ends. Otherwise it goes on in
    // the remaining cells.
    if (hadFocus) void parts.editing.end();
  }

  #drawWholeRow(record: RowRecord, element: HTMLTableRowElement): HTMLTableRowElement {
    const rowContext = this.host.createContext(element, record);
    const { componentElement } = rowContext;
    const context: RowContext = {
      rowContext,
      row: record.data,
      data: record.data,
      componentElement,
      parentElement: element,
    };
    if (this.#renderer) {
      renderContent(element, this.#renderer, context);
      return element;
    }
    if (!this.#template) return element;
    const { slots, frame } = this.host;
    const { status, mode, datasource } = rowContext;
    const position = { index: status?.rowIndex, key: status?.rowKey, mode, datasource, item: record };
    const nodes = slots.draw(this.#template, { ...context, ...position }, frame.body);
    // A template may create a whole row or only its cells. The first row among its nodes is used
    // as it is; without one, all nodes go into the given element.
    const renderedRow = nodes.find((node) => node instanceof HTMLTableRowElement);
    if (renderedRow) return renderedRow;
    element.append(...nodes);
    return element;
  }

  #drawCell(record: RowRecord, row: HTMLTableRowElement, column: Column, columnIndex: number): Cell {
    // The cell is appended, so the order of the calls decides the order of the cells. Recording
    // its column lets a later change of columns find it again.
    const cell = setCellColumn(row.insertCell(), column.id);
    this.#prepareCell(cell, row, columnIndex);
    const template = this.#templates[columnIndex];
    // Plain text needs no context, so none is created for these cells.
    if (!column.renderer && !template) {
      cell.textContent = textIn(record, column);
      return cell;
    }
    const { host } = this;
    const cellContext = host.createContext(cell, record);
    const { componentElement, status, mode, datasource } = cellContext;
    const context: CellContext = {
      cellContext,
      columnIndex,
      data: column.field ? readPath(record.data, column.field) : undefined,
      row: record.data,
      componentElement,
      parentElement: cell,
    };
    if (column.renderer) {
      renderContent(cell, column.renderer, context);
    } else if (template) {
      const position = { index: status?.rowIndex, key: status?.rowKey, mode, datasource, item: record };
      cell.append(...host.slots.draw(template, { ...context, ...position, columnKey: column.id }, host.frame.body));
    }
    return cell;
  }

  #prepareCell(cell: Cell, row: HTMLTableRowElement, columnIndex: number): void {
    styleCell(cell, this.#styles[columnIndex]);
    // Keeps an ID that the application has given to the cell.
    cell.id ||= `${row.id}_${columnIndex}`;
  }

  /** Adds only the cell. Its check box is created when the row becomes visible. */
  #addSelector({ key }: Pick<RowRecord, 'key'>, row: HTMLTableRowElement): void {
    if (!this.#hasSelectors) return;
    // Inserting at the start shifts all other cells by one, so this must come after they have been
    // styled and numbered by index.
    const cell = row.insertCell(0);
    cell.className = this.#selectorClass;
    // Built from the key and not from the position, so it stays the same when rows move. For a
    // table "t" and a key with the text "7", it's "t:select:7".
    cell.id = `${this.host.id}:select:${textOfKey(key)}`;
  }
}
