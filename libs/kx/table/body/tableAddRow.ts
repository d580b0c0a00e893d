import { disableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { AddRowPart } from '../parts.ts';
import { orderCells } from './cellOrder.ts';
import { selectorCellClass, styleCell, stylesOf } from './cellStyles.ts';

/** The row in which the user writes a new record. */
export class TableAddRow implements AddRowPart {
  element: HTMLTableRowElement | undefined;

  constructor(private readonly host: TableHost) {}

  async draw(): Promise<void> {
    const { host } = this;
    if (host.read('addRowDisplay') !== 'top') {
      this.#remove();
      return;
    }
    const before = this.element;
    if (before) host.slots.clean(before);
    const element = this.#fill(document.createElement('tr'));
    element.classList.add(tableClass.addRow);
    const styles = stylesOf(host, 'addRow');
    for (const [index, cell] of [...element.cells].entries()) styleCell(cell, styles[index]);
    if (host.hasSelectorColumn) {
      // Stays in its place in both layouts.
      element.insertCell(0).className = `${selectorCellClass(host, tableClass.selectorCell)} ${tableClass.frozenStart}`;
    }
    this.element = element;
    if (before) before.replaceWith(element);
    else host.frame.body.prepend(element);
    host.parts.layout.placeAddRow();
    if (!host.parts.editing.isActionable) disableAllFocusableElements(element);
  }

  reset(): void {
    if (this.element) void this.draw();
  }

  #fill(row: HTMLTableRowElement): HTMLTableRowElement {
    const { slots, frame, columns, read, parts } = this.host;
    const submitAddRow = (isCancelled: boolean) => void parts.editing.submitAddRow(isCancelled);
    const datasource = read('data');
    const whole = slots.find('addRowTemplate');
    if (whole) {
      const nodes = slots.draw(whole, { datasource, submitAddRow }, frame.body);
      const own = nodes.find((node) => node instanceof HTMLTableRowElement);
      if (!own) row.append(...nodes);
      orderCells(own ?? row, parts.dnd.columnOrder);
      return own ?? row;
    }
    const template = slots.find('addRowCellTemplate');
    columns.all.forEach(({ id: columnKey }, columnIndex) => {
      const cell = row.insertCell();
      const context = { datasource, submitAddRow, columnIndex, columnKey };
      if (template) cell.append(...slots.draw(template, context, frame.body));
    });
    return row;
  }

  #remove(): void {
    const { element, host } = this;
    if (!element) return;
    const { active, editing } = host.parts;
    const wasActive = active.current?.type === 'addRow';
    if (wasActive) editing.setActionable(false);
    this.element = undefined;
    host.slots.clean(element);
    element.remove();
    if (wasActive) active.resume();
  }
}
