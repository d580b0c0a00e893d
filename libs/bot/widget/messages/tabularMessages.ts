/*
 * Renders query results as a table, as forms, or as a table whose rows open a form. The shared
 * base class puts the buttons below the bubble, adds the page status and builds tables from
 * headings and finished rows. Its subclasses only decide how the payload's rows and forms become
 * elements. In the expandable table, rows and forms belong together by their position in the two
 * lists.
 */
import type { Field, FormPayload, Heading, Row, TableFormPayload, TablePayload } from '../../core/messages.ts';
import { columnWidths } from './columnWidths.ts';
import { alignments, createFieldValue, getFormItem } from './fields.ts';
import { MessageComponent, type MessageContext } from './messageComponent.ts';

type TabularPayload = TablePayload | FormPayload | TableFormPayload;

/** Base class for query results. The server may send only a part of them. */
abstract class TabularMessageComponent<Content extends TabularPayload> extends MessageComponent<Content> {
  constructor(context: MessageContext, payload: Content) {
    // Fixes the buttons below the bubble, whatever `displayActionsAsPills` says.
    super(context, payload, { isActionsExternal: true });
  }

  protected override get headerCss(): readonly string[] {
    return [...super.headerCss, 'message-header-yellow'];
  }

  protected override createBubble(content: HTMLElement): HTMLElement {
    const bubble = super.createBubble(content);
    this.util.addCSSClass(bubble, 'message-bubble-tabular-message');
    const { totalCount = 0, rangeSize = 0, status = '' } = this.payload.paginationInfo ?? {};
    // The status appears only if there are more results than this part holds: 40 in total with a
    // range of 10 shows it, 10 of 10 doesn't. Without pagination info both are 0, so it stays
    // away.
    if (totalCount > rangeSize) bubble.append(this.util.createDiv(['results-page-status'], status));
    return bubble;
  }

  protected createTable(headings: readonly Heading[], rows: readonly HTMLElement[]): HTMLElement {
    const { util } = this;
    const wrapper = util.createDiv(['table-message-wrapper']);
    // Wide tables can be scrolled. Keyboard users can only do that while the wrapper has the focus.
    wrapper.tabIndex = 0;
    const table = util.createElement('table', ['table-message']);
    const headingRow = util.createElement('tr', ['table-message-headings']);
    // One width in percent for each heading, matched by index below.
    const widths = columnWidths(headings.map(({ width }) => width));
    for (const [index, { label, alignment = 'left' }] of headings.entries()) {
      const cell = util.createElement('th', ['table-message-heading']);
      // Tells screen readers that the heading belongs to the cells below it.
      cell.scope = 'col';
      cell.style.width = `${widths[index]}%`;
      // An unknown alignment gives an empty string, which leaves the choice to the stylesheet.
      cell.style.textAlign = alignments[alignment] ?? '';
      cell.append(util.createElement('span', [], label));
      headingRow.append(cell);
    }
    table.append(headingRow, ...rows);
    wrapper.append(table);
    return wrapper;
  }

  protected createRow({ fields }: Row): HTMLTableRowElement {
    const row = this.util.createElement('tr', ['table-message-row']);
    row.append(...fields.map((field) => this.#createCell(field)));
    return row;
  }

  #createCell(field: Field): HTMLTableCellElement {
    const cell = this.util.createElement('td', ['table-message-item']);
    // Cells follow the alignment of their own field, not that of the heading, so both must agree
    // in the payload for a column to line up.
    cell.style.textAlign = alignments[field.alignment ?? 'left'] ?? '';
    cell.append(createFieldValue(this.util, field));
    return cell;
  }
}

export class TableMessageComponent extends TabularMessageComponent<TablePayload> {
  protected createContent(): HTMLElement {
    const { headings, rows } = this.payload;
    return this.createTable(
      headings,
      rows.map((row) => this.createRow(row)),
    );
  }
}

export class FormMessageComponent extends TabularMessageComponent<FormPayload> {
  protected createContent(): HTMLElement {
    const { forms, formColumns, headerText } = this.payload;
    const element = this.util.createDiv(['form-message']);
    if (headerText) element.append(this.util.createDiv(['form-message-header'], headerText));
    element.append(...forms.map((form) => getFormItem(this.util, form, formColumns)));
    return element;
  }
}

/** A table whose rows expand to show more fields of the same record. */
export class TableFormMessageComponent extends TabularMessageComponent<TableFormPayload> {
  protected createContent(): HTMLElement {
    const { headings, rows } = this.payload;
    // The additional heading without a label stands above the column of toggle buttons. Each
    // record gives one or two table rows, which `flatMap` puts into a single list.
    const wrapper = this.createTable(
      [...headings, { label: '', alignment: 'center' }],
      rows.flatMap((row, index) => this.#createRows(row, index)),
    );
    const table = wrapper.querySelector('table');
    if (table) this.util.addCSSClass(table, 'tableform-message');
    const toggleHeading = wrapper.querySelector<HTMLElement>('th:last-child');
    // Replaces the percentage that `createTable` gave this column, since it holds only an icon.
    if (toggleHeading) toggleHeading.style.width = '32px';
    return wrapper;
  }

  #createRows(row: Row, index: number): readonly HTMLElement[] {
    const { util } = this;
    const { forms, formColumns } = this.payload;
    // Undefined if there are fewer forms than rows.
    const form = forms[index];
    const mainRow = this.createRow(row);
    const toggleCell = util.createElement('td', ['table-message-item', 'button-cell']);
    // The cell is added even to a row without a form, so that all rows have the same number of
    // columns as the headings.
    mainRow.append(toggleCell);
    if (!form) return [mainRow];

    const toggle = util.createIconButton({
      css: ['table-message-item-form-toggle'],
      icon: util.getIcon('chevronDown'),
      title: form.title || `${row.fields[0]?.value ?? ''}`,
    });
    // Must match the `none` class on the details below, as both change together on a click.
    toggle.ariaExpanded = 'false';
    toggleCell.append(toggle);
    const details = util.createElement('tr', ['table-message-details', 'none']);
    const cell = util.createElement('td');
    // Covers the fields and the toggle cell: a row with one field needs a span of 2.
    cell.colSpan = row.fields.length + 1;
    cell.append(getFormItem(util, form, formColumns));
    details.append(cell);
    // Listens on the whole row, so a click anywhere in it works. Clicks on the toggle button
    // bubble up to here and need no listener of their own.
    mainRow.addEventListener('click', ({ target }) => {
      // Clicking a link in the row must not expand it.
      if (target instanceof Element && target.closest('a')) return;
      // `toggle` returns true if the class is now present, which means hidden. `cssClass` is
      // needed because class names get a prefix in the document, while `createElement` takes the
      // short names.
      const isHidden = details.classList.toggle(util.cssClass('none'));
      toggle.ariaExpanded = `${!isHidden}`;
      toggle.classList.toggle(util.cssClass('rotate-180'), !isHidden);
    });
    // The details must directly follow their row to open below it.
    return [mainRow, details];
  }
}
