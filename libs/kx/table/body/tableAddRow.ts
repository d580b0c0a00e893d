/*
 * Manages the row at the top of the table body in which a new record is entered. Drawing builds a
 * fresh row and replaces the old one, which would discard typed input. Changes of the columns
 * therefore go through a gentler path, which keeps the existing cells once the user has focused
 * the row. In both cases the cells are put in order first and styled afterwards, because styles
 * are assigned by index.
 */
import { disableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import { tableClass } from '../classes.ts';
import type { Column } from '../columns.ts';
import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import type { AddRowPart } from '../parts.ts';
import { arrangeCells, cellsByColumn, orderCells, setCellColumn } from './cellOrder.ts';
import { selectorCellClass, styleCell, stylesOf } from './cellStyles.ts';

/** The row in which users enter a new record. */
export class TableAddRow implements AddRowPart {
  /**
   * Undefined while the row isn't shown.
   */
  element: HTMLTableRowElement | undefined;
  /** Whether the user has focused the row, and so may have typed something. */
  #isEntered = false;

  constructor(private readonly host: TableHost) {}

  async draw(): Promise<void> {
    const { host } = this;
    const isShown = host.read('addRowDisplay') === 'top';
    host.root.classList.toggle(tableClass.withAddRow, isShown);
    if (!isShown) {
      this.#remove();
      return;
    }
    const previous = this.element;
    // Cleaned while still in the page. The element itself is only replaced further below, when the
    // new row is complete.
    if (previous) host.slots.clean(previous);
    const element = this.#fill(document.createElement('tr'));
    element.classList.add(tableClass.addRow);
    // The new row has no input yet, so the next change of columns may redraw it.
    this.#isEntered = false;
    element.addEventListener('focusin', () => this.#enter(element), { once: true });
    this.element = element;
    this.#styleCells(element);
    if (previous) previous.replaceWith(element);
    else host.frame.body.prepend(element);
    host.parts.layout.notify('addRowDisplay');
    host.parts.layout.placeAddRow();
    if (!host.parts.editing.isActionable) disableAllFocusableElements(element);
  }

  async adapt(): Promise<void> {
    const { element, host } = this;
    if (!element) return;
    // Nothing can have been typed, so a full redraw loses nothing.
    if (!this.#isEntered) {
      await this.draw();
      return;
    }
    // With a template for the whole row, its cells belong to the application. They are only styled
    // again.
    if (!host.slots.find('addRowTemplate')) {
      const existingCells = cellsByColumn(element);
      const cells = host.columns.all.map(
        (column, index) => existingCells.get(column.id) ?? this.#makeCell(element, column, index),
      );
      // Cells of removed columns go, along with their input. The empty cell for the check boxes
      // isn't listed either, but styling adds it back.
      arrangeCells(element, cells, host.slots);
    }
    this.#styleCells(element);
    host.parts.layout.placeAddRow();
  }

  #enter(element: HTMLElement): void {
    // A row that has since been replaced can still report focus. It must not mark the new row as
    // entered.
    if (element === this.element) this.#isEntered = true;
  }

  /** Styles the cells, and adds an empty one at the start if the rows have check boxes. */
  #styleCells(element: HTMLTableRowElement): void {
    const { host } = this;
    const styles = stylesOf(host, 'addRow');
    // Taken out before the loop so that cell and column indexes agree, and added back at the end.
    host.frame.selectorCellOf({ element })?.remove();
    for (const [index, cell] of [...element.cells].entries()) {
      // Styling never removes classes, so a column that is no longer frozen would otherwise keep
      // its look.
      cell.classList.remove(tableClass.frozenStart, tableClass.frozenEnd);
      styleCell(cell, styles[index]);
    }
    if (!host.hasSelectorColumn) return;
    // Unlike the check boxes of the other rows, this cell is also frozen in the older layout.
    element.insertCell(0).className = `${selectorCellClass(host, tableClass.selectorCell)} ${tableClass.frozenStart}`;
  }

  #fill(row: HTMLTableRowElement): HTMLTableRowElement {
    const { slots, frame, columns, parts } = this.host;
    const rowTemplate = slots.find('addRowTemplate');
    if (!rowTemplate) {
      for (const [index, column] of columns.all.entries()) this.#makeCell(row, column, index);
      return row;
    }
    const nodes = slots.draw(rowTemplate, this.#createContext({}), frame.body);
    // The template may bring its own row. If not, its nodes are put into the given one.
    const renderedRow = nodes.find((node) => node instanceof HTMLTableRowElement);
    if (!renderedRow) row.append(...nodes);
    orderCells(renderedRow ?? row, parts.dnd.columnOrder);
    return renderedRow ?? row;
  }

  #makeCell(row: HTMLTableRowElement, { id: columnKey }: Column, columnIndex: number): Cell {
    const { slots, frame } = this.host;
    const cell = setCellColumn(row.insertCell(), columnKey);
    const template = slots.find('addRowCellTemplate');
    // Without a template the cell stays empty, but it still holds the place of its column.
    if (template) cell.append(...slots.draw(template, this.#createContext({ columnIndex, columnKey }), frame.body));
    return cell;
  }

  /**
   * Creates the context for templates. `datasource` is a getter, since the row may outlive the data it was rendered
   * with.
   */
  #createContext(position: object): object {
    const { read, parts } = this.host;
    return {
      ...position,
      get datasource() {
        return read('data');
      },
      submitAddRow: (isCancelled: boolean) => void parts.editing.submitAddRow(isCancelled),
    };
  }

  #remove(): void {
    const { element, host } = this;
    if (!element) return;
    const { active, editing } = host.parts;
    // Read before the row is removed, because the steps before and after the removal both depend
    // on it.
    const wasActive = active.current?.type === 'addRow';
    if (wasActive) editing.setActionable(false);
    // From here on, the row counts as gone for anything that the cleaning or removal triggers.
    this.element = undefined;
    host.slots.clean(element);
    element.remove();
    // Comes last, when the row is neither in the page nor in `element`.
    if (wasActive) active.resume();
  }
}
