import { tableClass } from './classes.ts';
import type { TableRow } from './rows.ts';

/** A cell of the header or footer, or of a row. */
export type Cell = HTMLTableCellElement;

function createSection(tag: 'thead' | 'tfoot' | 'tbody', className: string): HTMLTableSectionElement {
  const element = document.createElement(tag);
  element.className = className;
  return element;
}

/** The elements that every table has, from its scroller down to its sections, and access to their cells. */
export class TableFrame {
  /** Scrolls the rows, unless the application specifies another scroller. */
  readonly scroller = document.createElement('div');
  readonly columnGroup = document.createElement('colgroup');
  readonly header = createSection('thead', tableClass.header);
  readonly headerRow = document.createElement('tr');
  readonly body = createSection('tbody', tableClass.body);
  readonly footer = createSection('tfoot', tableClass.footer);
  readonly footerRow = document.createElement('tr');

  constructor(
    /** The custom element, or the element that's created around a plain table. */
    readonly root: HTMLElement,
    readonly table: HTMLTableElement,
  ) {
    this.scroller.className = tableClass.scroller;
    this.columnGroup.className = tableClass.columnGroup;
    this.headerRow.className = tableClass.headerRow;
    this.headerRow.dataset.kxContext = '';
    this.header.append(this.headerRow);
    this.footerRow.dataset.kxContext = '';
    this.footer.append(this.footerRow);
    // Form controls use this to find the collection that contains them.
    this.body.dataset.kxContainer = 'kxTable';
    this.body.dataset.kxContext = '';
  }

  /** Puts all elements into their places. Sections without content are left out. */
  assemble({ hasHeader, hasFooter }: { readonly hasHeader: boolean; readonly hasFooter: boolean }): void {
    const { scroller, table, root } = this;
    if (scroller.parentElement !== root) root.prepend(scroller);
    if (table.parentElement !== scroller) scroller.append(table);
    const sections = [
      this.columnGroup,
      ...(hasHeader ? [this.header] : []),
      ...(hasFooter ? [this.footer] : []),
      this.body,
    ];
    // Sections that stay aren't moved, since they may contain the focus.
    for (const each of [...table.children]) {
      if (!sections.some((section) => section === each)) each.remove();
    }
    for (const [index, each] of sections.entries()) {
      if (table.children[index] !== each) table.insertBefore(each, table.children[index] ?? null);
    }
  }

  get hasHeader(): boolean {
    return this.header.isConnected;
  }

  get hasFooter(): boolean {
    return this.footer.isConnected;
  }

  /** The header cell above the check boxes. */
  get headerSelectorCell(): Cell | undefined {
    return selectorIn(this.headerRow, tableClass.headerSelectorCell);
  }

  get footerSelectorCell(): Cell | undefined {
    return selectorIn(this.footerRow, tableClass.footerSelectorCell);
  }

  headerCell(column: number): Cell | undefined {
    return cellAt(this.headerRow, column, this.headerSelectorCell);
  }

  footerCell(column: number): Cell | undefined {
    return cellAt(this.footerRow, column, this.footerSelectorCell);
  }

  selectorCellOf(row: Pick<TableRow, 'element'>): Cell | undefined {
    return selectorIn(row.element, tableClass.selectorCell);
  }

  cell(row: Pick<TableRow, 'element'>, column: number): Cell | undefined {
    return cellAt(row.element, column, this.selectorCellOf(row));
  }

  /** Returns the cells of a row, without the one for the check box. */
  cellsOf(row: Pick<TableRow, 'element'>): readonly Cell[] {
    const cells = [...row.element.cells];
    return this.selectorCellOf(row) ? cells.slice(1) : cells;
  }

  /**
   * Returns the column of the cell that contains a node, in the header, the footer or a row. -1 for the check boxes,
   * and undefined outside of all cells.
   */
  columnAt(node: unknown): number | undefined {
    let element = node instanceof Node ? (node instanceof Element ? node : node.parentElement) : null;
    while (element && this.table.contains(element)) {
      if (element instanceof HTMLTableCellElement && this.#owns(element)) {
        const row = element.parentElement;
        const hasSelector = row instanceof HTMLTableRowElement && isSelector(row.cells[0]);
        return hasSelector ? element.cellIndex - 1 : element.cellIndex;
      }
      element = element.parentElement;
    }
    return undefined;
  }

  /** Returns false for cells of a table that's nested in this one. */
  #owns(cell: Cell): boolean {
    return cell.parentElement?.parentElement?.parentElement === this.table;
  }
}

const isSelector = (cell: Element | undefined) =>
  cell !== undefined &&
  [tableClass.selectorCell, tableClass.headerSelectorCell, tableClass.footerSelectorCell].some((name) =>
    cell.classList.contains(name),
  );

function selectorIn(row: HTMLTableRowElement, className: string): Cell | undefined {
  const [first] = row.cells;
  return first?.classList.contains(className) ? first : undefined;
}

const cellAt = (row: HTMLTableRowElement, column: number, selector: Cell | undefined): Cell | undefined =>
  column < 0 ? selector : row.cells[selector ? column + 1 : column];
