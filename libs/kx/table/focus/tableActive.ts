import type { TableHost } from '../host.ts';
import type { ActiveElement, ActivePart } from '../parts.ts';

/** Knows the row or cell that keys act on. */
export class TableActive implements ActivePart {
  current: ActiveElement | undefined;

  constructor(private readonly host: TableHost) {}

  get hasFocus(): boolean {
    return this.host.root.contains(document.activeElement);
  }

  activate(target: ActiveElement): boolean {
    this.current = target;
    return true;
  }

  resume(): void {}

  focus(): void {
    this.host.table.focus({ preventScroll: true });
  }

  follow(): void {}

  firstVisibleColumn(from: number, direction: 1 | -1): number | undefined {
    const { columns, parts } = this.host;
    for (let index = from; index >= 0 && index < columns.all.length; index += direction) {
      if (parts.layout.isColumnVisible(index)) return index;
    }
    return undefined;
  }

  revealRow(): void {}

  revealColumn(): void {}
}
