import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { HeaderPart } from '../parts.ts';

/** Draws what stands above and below the rows. */
export class TableHeader implements HeaderPart {
  constructor(private readonly host: TableHost) {}

  async draw(): Promise<void> {
    const { frame, columns, hasSelectorColumn, parts } = this.host;
    const count = columns.all.length + (hasSelectorColumn ? 1 : 0);
    frame.columnGroup.replaceChildren(...Array.from({ length: count }, () => document.createElement('col')));
    const cells = columns.all.map(({ headerText }) => {
      const cell = document.createElement('th');
      cell.className = tableClass.headerCell;
      cell.textContent = headerText ?? '';
      return cell;
    });
    if (hasSelectorColumn) {
      const cell = document.createElement('th');
      cell.className = tableClass.headerSelectorCell;
      cell.append(parts.selection.makeHeaderSelector());
      cells.unshift(cell);
    }
    frame.headerRow.replaceChildren(...cells);
    parts.sorting.show();
    await this.drawFooter();
  }

  async drawFooter(): Promise<void> {}

  makeDragImage(): HTMLElement {
    return document.createElement('th');
  }
}
