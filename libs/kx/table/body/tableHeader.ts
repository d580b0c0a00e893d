/*
 * Builds the cells of the header and footer rows and the `col` elements of the table. `draw` makes
 * all three, while `drawFooter` is called on its own when rows change, so that totals can follow.
 * For each cell, a renderer of the column takes precedence over a template; without either, a
 * header cell gets the default content and a footer cell stays empty. Both rows are exchanged
 * through `#replace`, which moves the focus out first and disables focusable content once it's
 * ready.
 */
import { Context } from '../../kernel/busy/context.ts';
import { disableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import { tableClass } from '../classes.ts';
import type { Column } from '../columns.ts';
import type { DefaultHeader, HeaderContext } from '../contexts.ts';
import type { Cell } from '../frame.ts';
import type { TableHost } from '../host.ts';
import type { HeaderPart } from '../parts.ts';
import { selectorCellClass, styleCell, stylesOf } from './cellStyles.ts';
import { renderContent } from './renderContent.ts';

function make(className: string, ...children: readonly Node[]): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  element.append(...children);
  return element;
}

/** Renders the header and the footer. */
export class TableHeader implements HeaderPart {
  constructor(private readonly host: TableHost) {}

  async draw(): Promise<void> {
    const { host } = this;
    const { frame, columns, hasSelectorColumn, parts } = host;
    // The selector column needs a `col` of its own: three columns with selectors give four.
    const count = columns.all.length + (hasSelectorColumn ? 1 : 0);
    frame.columnGroup.replaceChildren(...Array.from({ length: count }, () => document.createElement('col')));
    if (frame.hasHeader) {
      const styles = stylesOf(host, 'header');
      const cells = columns.all.map((column, index) => {
        const cell = this.#makeCell(column);
        styleCell(cell, styles[index]);
        this.#fill(cell, column, index);
        return cell;
      });
      if (hasSelectorColumn) cells.unshift(this.#makeSelectorCell());
      // `#replace` runs up to its first `await` right away, so the new cells are already in the
      // row when the sort state is shown on them. Awaiting it here would leave them without that
      // state until all their content is ready.
      const replaced = this.#replace(frame.headerRow, cells);
      parts.sorting.show();
      await replaced;
    }
    // Redraws the footer even if it contains the focus, unlike `drawFooter`, since the columns may
    // have changed.
    await this.#drawFooter();
  }

  async drawFooter(): Promise<void> {
    // Keeps a footer in which the user is typing.
    if (!this.host.frame.footerRow.contains(document.activeElement)) await this.#drawFooter();
  }

  /**
   * Creates every footer cell anew, so anything typed in the old ones is lost. Callers that only
   * want new totals use `drawFooter`.
   */
  async #drawFooter(): Promise<void> {
    const { host } = this;
    const { frame, columns, hasSelectorColumn, slots } = host;
    if (!frame.hasFooter) return;
    const styles = stylesOf(host, 'footer');
    const cells = columns.all.map((column, columnIndex) => {
      const cell = document.createElement('td');
      styleCell(cell, styles[columnIndex]);
      const footerContext = host.createContext(cell);
      const { componentElement } = footerContext;
      const context = { footerContext, columnIndex, componentElement, parentElement: cell };
      const template = slots.find(column.footerTemplate, 'footerTemplate');
      if (column.footerRenderer) renderContent(cell, column.footerRenderer, context);
      else if (template) cell.append(...slots.draw(template, context, cell));
      return cell;
    });
    // Without columns the footer row stays empty, and a lone selector cell isn't added.
    if (hasSelectorColumn && cells.length > 0) {
      const cell = document.createElement('td');
      cell.className = selectorCellClass(host, tableClass.footerSelectorCell);
      cell.id = `${host.id}:footerSelector`;
      cells.unshift(cell);
    }
    host.parts.layout.notify('footerRefresh');
    await this.#replace(frame.footerRow, cells);
  }

  /** Replaces the cells of a row. As soon as their content is rendered, removes it from the tab order. */
  async #replace(row: HTMLTableRowElement, cells: readonly Cell[]): Promise<void> {
    const { slots, parts } = this.host;
    // The focus has to leave before the cells do, or the browser would drop it to the document's
    // body.
    if (row.contains(document.activeElement)) {
      parts.editing.setActionable(false);
      parts.active.focus();
    }
    slots.clean(row);
    row.replaceChildren(...cells);
    // Renderers and templates may add focusable elements later. Disabling them before the content
    // is ready would miss those.
    await Context.getContext(row).getBusyContext().whenReady();
    disableAllFocusableElements(row);
  }

  /**
   * Copies the header cell when a single column is dragged. For several columns, or if there is no
   * header cell, it builds a cell that tells the number of columns. The image is appended to the
   * document's body and nothing here removes it, so that's up to the caller.
   */
  makeDragImage(columns: readonly number[]): HTMLElement {
    const { host } = this;
    const [first] = columns;
    const cell = columns.length === 1 && first !== undefined ? host.frame.headerCell(first) : undefined;
    const copy = cell?.cloneNode(true);
    const image = copy instanceof HTMLElement ? copy : document.createElement('th');
    if (cell) {
      const { active, frozenStart, frozenEnd, frozenEdge } = tableClass;
      // The copy takes over the classes of the original, including momentary states such as hover
      // and focus, and those of frozen columns, which make no sense outside the table.
      image.classList.remove('kx-focus', 'kx-focus-highlight', 'kx-hover', active, frozenStart, frozenEnd, frozenEdge);
      // Two elements must not share an id in the document.
      image.removeAttribute('id');
      image.style.insetInline = '';
      // Outside the table, the column no longer gives the cell its width, so it's fixed: a cell
      // 120 pixels wide gives `120px`.
      image.style.inlineSize = `${cell.offsetWidth}px`;
    } else {
      const text = make(tableClass.headerText);
      text.textContent = host.translate('labelDraggedColumns', { count: columns.length });
      image.className = tableClass.headerCell;
      image.append(make(tableClass.headerContent, text));
    }
    image.classList.add(tableClass.headerDragImage);
    document.body.append(image);
    return image;
  }

  /**
   * Sets the attributes that don't depend on how the content is rendered, so they are there for
   * custom headers as well. `sortable` was already resolved by `TableColumns`, so a column that is
   * still `auto` belongs to data that can't be sorted and isn't marked.
   */
  #makeCell({ headerText, sortable, resizable }: Column): Cell {
    const cell = document.createElement('th');
    cell.scope = 'col';
    if (headerText) {
      cell.abbr = headerText;
      cell.title = headerText;
    }
    if (resizable === 'enabled') cell.dataset.kxResizable = 'enabled';
    if (sortable === 'enabled') cell.dataset.kxSortable = 'enabled';
    return cell;
  }

  #fill(cell: Cell, column: Column, columnIndex: number): void {
    const { host } = this;
    const isSortable = column.sortable === 'enabled';
    // Bound to this cell and column, so a custom renderer can ask for the default content without
    // naming them. That's also why `renderDefault` ignores its first argument.
    const drawDefault = (delegate?: (text: HTMLElement) => void) => this.#drawDefault(cell, column, delegate);
    const template = host.slots.find(column.headerTemplate, 'headerTemplate');
    if (!column.headerRenderer && !template) {
      drawDefault();
      return;
    }
    const headerContext = host.createContext(cell);
    const { componentElement } = headerContext;
    const renderDefault: DefaultHeader = (_ignored, delegate) => drawDefault(delegate);
    const context: HeaderContext = {
      headerContext,
      columnIndex,
      data: column.headerText,
      componentElement,
      parentElement: cell,
      ...(isSortable
        ? { columnHeaderSortableIconRenderer: renderDefault }
        : { columnHeaderDefaultRenderer: renderDefault }),
    };
    if (column.headerRenderer) renderContent(cell, column.headerRenderer, context);
    else if (template) cell.append(...host.slots.draw(template, context, cell));
  }

  /**
   * A `delegate` fills the text element in place of `headerText`, and also suppresses the mark for
   * required columns. The sort icon is added either way.
   */
  #drawDefault(cell: Cell, column: Column, delegate?: (text: HTMLElement) => void): void {
    const text = make(tableClass.headerText);
    if (delegate) delegate(text);
    else text.textContent = column.headerText ?? '';
    const content = make(tableClass.headerContent, text);
    if (!delegate && column.showRequired && this.host.theme.layout === 'sticky') {
      const mark = make('kx-label-required-icon');
      mark.role = 'img';
      mark.ariaLabel = this.host.translate('tooltipRequired');
      content.append(mark);
    }
    if (column.sortable === 'enabled') content.append(this.#makeSortIcon());
    // Replaces whatever the cell contains, so calling the default renderer twice doesn't double
    // the content.
    cell.replaceChildren(content);
  }

  /**
   * Each icon starts out as unsorted. `draw` calls `sorting.show` once the cells are in place. The
   * icon is hidden from screen readers, which learn the sort state from the announcer.
   */
  #makeSortIcon(): HTMLElement {
    const icon = make(
      `kx-component-icon vkm-icon ${tableClass.unsortedIcon} kx-disabled kx-clickable-icon-nocontext`,
      document.createTextNode('arrow_upward'),
    );
    const container = make(tableClass.sortIconContainer, icon);
    container.title = this.host.translate('labelSortAsc');
    container.ariaHidden = 'true';
    return container;
  }

  #makeSelectorCell(): Cell {
    const cell = document.createElement('th');
    cell.className = selectorCellClass(this.host, tableClass.headerSelectorCell);
    cell.id = `${this.host.id}:selectAll`;
    // If the control is hidden, the cell is still needed, because the `col` elements and the other
    // rows count on the selector column.
    if (this.host.read('selectAllControl') !== 'hidden') cell.append(this.host.parts.selection.makeHeaderSelector());
    return cell;
  }
}
