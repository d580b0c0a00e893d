import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { StatusPart } from '../parts.ts';

/** Tells that rows are on their way, or that there are none. */
export class TableStatus implements StatusPart {
  emptyRow: HTMLTableRowElement | undefined;

  constructor(private readonly host: TableHost) {}

  get isEmptyShown(): boolean {
    return this.emptyRow !== undefined;
  }

  showLoading(): () => void {
    return () => {};
  }

  showLoadingMore(): () => void {
    return () => {};
  }

  showFailure(): void {
    if (this.host.rows.length === 0) this.showEmpty();
  }

  coverAddRow(): () => void {
    return () => {};
  }

  showEmpty(): void {
    if (this.emptyRow) return;
    const { host } = this;
    this.emptyRow = document.createElement('tr');
    this.emptyRow.className = tableClass.messageRow;
    const cell = this.emptyRow.insertCell();
    cell.colSpan = Math.max(1, host.columns.all.length + (host.hasSelectorColumn ? 1 : 0));
    cell.textContent = host.parts.data.provider
      ? (host.read('emptyText') ?? host.translate('msgNoData'))
      : host.translate('msgInitializing');
    host.frame.body.append(this.emptyRow);
  }

  hideEmpty(): void {
    this.emptyRow?.remove();
    this.emptyRow = undefined;
  }

  place(): void {}
}
