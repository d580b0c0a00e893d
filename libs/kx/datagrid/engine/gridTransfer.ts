import type { GridAxis } from '../../providers/gridContract.ts';
import type { GridSelectionRange } from '../gridOptions.ts';
import { DataGridProviderDataGridDataSource } from '../sources/gridProviderSource.ts';
import { type CellRange, rangeBetween, shiftRange } from './cellRanges.ts';
import type { GridHost } from './host.ts';
import type { TransferPart } from './parts.ts';
import { FillHandle } from './transfer/fillHandle.ts';
import { RangeBox } from './transfer/rangeBox.ts';
import './transfer/transfer.css';

interface Source {
  readonly action: 'cut' | 'copy';
  readonly range: CellRange;
  /** The range as reported to the application. */
  readonly reported: GridSelectionRange;
}

/** Cuts, copies, pastes and fills ranges of cells. Events ask the application to change the data. */
export class GridTransfer implements TransferPart {
  #source: Source | undefined;
  /** Whether the application agreed to cut or copy the range. */
  #isShown = false;
  readonly #box: RangeBox;
  readonly #handle: FillHandle;

  constructor(private readonly host: GridHost) {
    this.#box = new RangeBox(host, 'taken');
    this.#handle = new FillHandle(host, (source, target, event) => this.#requestFill('flood', source, target, event));
  }

  connect(resources: AbortSignal): void {
    resources.addEventListener('abort', () => this.#handle.stop());
  }

  reset(): void {
    this.#source = undefined;
    this.#handle.stop();
  }

  get isPending(): boolean {
    return this.#source !== undefined;
  }

  placed(): void {
    this.#box.show(this.#isShown ? this.#source?.range : undefined);
    this.follow();
  }

  /** Shows the handle for filling if exactly one range of cells is selected and none is being edited. */
  follow(): void {
    const { selection, editing, active } = this.host.parts;
    const [range, ...others] = selection.ranges;
    const isPossible =
      others.length === 0 && !selection.isDiscontiguous && active.current?.type === 'cell' && !editing.cell;
    this.#handle.show(isPossible && this.may('fill') ? range : undefined);
  }

  shift(axis: GridAxis, at: number, by: number): void {
    const source = this.#source;
    const range = source && shiftRange(source.range, axis, at, by);
    // The corners may have changed, for example if the first row was removed.
    this.#source = range && { ...source, range, reported: this.host.parts.selection.describe(range) };
  }

  take(action: 'cut' | 'copy', event: Event): boolean {
    const range = this.#ranges.at(-1);
    if (!this.may(action) || !range) return false;
    const sourceRange = this.host.parts.selection.describe(range);
    this.#source = { action, range, reported: sourceRange };
    this.#isShown = this.host.emit(`${action}Request`, event, { action, sourceRange });
    this.placed();
    return true;
  }

  paste(event: Event): boolean {
    if (!this.may('paste')) return false;
    const [target, ...others] = this.#ranges;
    const source = this.#source;
    // Cells from this grid can only be pasted into one range. Content from elsewhere goes into the first one.
    if (!target || (source && others.length > 0)) return true;
    const detail = {
      action: source?.action ?? 'unknown',
      sourceRange: source?.reported ?? {},
      targetRange: this.host.parts.selection.describe(target),
    };
    if (this.host.emit('pasteRequest', event, detail)) this.cancel();
    return true;
  }

  cancel(): boolean {
    const wasPending = this.isPending;
    this.#source = undefined;
    this.placed();
    return wasPending;
  }

  fill(direction: 'down' | 'end', event: Event): boolean {
    const { selection } = this.host.parts;
    const [range, ...others] = selection.ranges;
    if (!this.may('fill') || selection.isDiscontiguous || !range || others.length > 0) return false;
    const axis = direction === 'down' ? 'row' : 'column';
    const [first, last] = [range.start[axis], range.end[axis]];
    // There is nothing to fill, or the number of cells is unknown.
    if (first >= last || last === Number.POSITIVE_INFINITY) return true;
    const source = { start: range.start, end: { ...range.end, [axis]: first } };
    const target = { start: { ...range.start, [axis]: first + 1 }, end: range.end };
    this.#requestFill(direction, source, target, event);
    return true;
  }

  may(action: 'cut' | 'copy' | 'paste' | 'fill'): boolean {
    const { read, source, parts } = this.host;
    const isEnabled = read('dataTransferOptions')?.[action] === 'enable';
    return isEnabled && source instanceof DataGridProviderDataGridDataSource && parts.selection.unit !== 'none';
  }

  /** The selected ranges or, without a selection, the active cell. */
  get #ranges(): readonly CellRange[] {
    const { selection, active } = this.host.parts;
    const { current } = active;
    return selection.ranges.length === 0 && current?.type === 'cell'
      ? [rangeBetween(current, current)]
      : selection.ranges;
  }

  #requestFill(action: 'down' | 'end' | 'flood', source: CellRange, target: CellRange, event: Event): void {
    const { selection } = this.host.parts;
    const detail = { action, sourceRange: selection.describe(source), targetRange: selection.describe(target) };
    if (this.host.emit('fillRequest', event, detail)) this.cancel();
  }
}
