import { DataGridProviderDataGridDataSource } from '../sources/gridProviderSource.ts';
import { type CellRange, isInRange } from './cellRanges.ts';
import type { GridHost } from './host.ts';
import type { TransferPart } from './parts.ts';

const cutClass = 'kx-datagrid-transferred';

/** As requests have it: -1 stands for the last row or column. */
const toRequest = ({ start, end }: CellRange) => ({
  startIndex: start,
  endIndex: {
    row: end.row === Number.POSITIVE_INFINITY ? -1 : end.row,
    column: end.column === Number.POSITIVE_INFINITY ? -1 : end.column,
  },
});

/** Cuts, copies, pastes and fills ranges of cells. All that changes data is left to the page, which is asked by an event. */
export class GridTransfer implements TransferPart {
  #source: { readonly action: 'cut' | 'copy'; readonly range: CellRange } | undefined;

  constructor(private readonly host: GridHost) {}

  reset(): void {
    this.#source = undefined;
  }

  take(action: 'cut' | 'copy', event: Event): boolean {
    const { parts, tell } = this.host;
    const range = parts.selection.ranges.at(-1);
    if (!this.#may(action) || !range) return false;
    this.#source = { action, range };
    if (tell(`${action}Request`, event, { action, sourceRange: toRequest(range) })) this.#mark();
    return true;
  }

  paste(event: Event): boolean {
    if (!this.#may('paste')) return false;
    const { parts, tell } = this.host;
    const [target, ...others] = parts.selection.ranges;
    const source = this.#source;
    // What was taken in here goes into one place; what comes from elsewhere, to the first.
    if (!target || (source && others.length > 0)) return true;
    const detail = source
      ? { action: source.action, sourceRange: toRequest(source.range), targetRange: toRequest(target) }
      : { action: 'unknown', sourceRange: {}, targetRange: toRequest(target) };
    if (tell('pasteRequest', event, detail)) this.cancel();
    return true;
  }

  cancel(): boolean {
    const wasPending = this.#source !== undefined;
    this.#source = undefined;
    this.#mark();
    return wasPending;
  }

  fill(direction: 'down' | 'end', event: Event): boolean {
    const { parts, tell } = this.host;
    const [range, ...others] = parts.selection.ranges;
    if (!this.#may('fill') || !range || others.length > 0) return false;
    const axis = direction === 'down' ? 'row' : 'column';
    const [first, last] = [range.start[axis], range.end[axis]];
    // Nothing is there to fill, or nobody knows how much.
    if (first >= last || last === Number.POSITIVE_INFINITY) return true;
    const sourceRange = toRequest({ start: range.start, end: { ...range.end, [axis]: first } });
    const targetRange = toRequest({ start: { ...range.start, [axis]: first + 1 }, end: range.end });
    tell('fillRequest', event, { action: direction, sourceRange, targetRange });
    return true;
  }

  #may(action: 'cut' | 'copy' | 'paste' | 'fill'): boolean {
    const { read, source, parts } = this.host;
    const isEnabled = read('dataTransferOptions')?.[action] === 'enable';
    return isEnabled && source instanceof DataGridProviderDataGridDataSource && parts.selection.unit !== 'none';
  }

  #mark(): void {
    const range = this.#source?.range;
    for (const { element, row, column } of this.host.cells.all()) {
      element.classList.toggle(cutClass, range !== undefined && isInRange({ row, column }, range));
    }
  }
}
