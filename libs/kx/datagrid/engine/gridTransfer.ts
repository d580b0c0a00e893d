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
  /** As the page was told of it. */
  readonly told: GridSelectionRange;
}

/** Cuts, copies, pastes and fills ranges of cells. All that changes data is left to the page, which is asked by an event. */
export class GridTransfer implements TransferPart {
  #source: Source | undefined;
  /** Whether the page agreed to what was taken. */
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

  /** Only one range of cells can be filled on from, and none while the user writes. */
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
    // Its corners may be others by now, such as where the first row has gone.
    this.#source = range && { ...source, range, told: this.host.parts.selection.describe(range) };
  }

  take(action: 'cut' | 'copy', event: Event): boolean {
    const range = this.#ranges.at(-1);
    if (!this.may(action) || !range) return false;
    const sourceRange = this.host.parts.selection.describe(range);
    this.#source = { action, range, told: sourceRange };
    this.#isShown = this.host.emit(`${action}Request`, event, { action, sourceRange });
    this.placed();
    return true;
  }

  paste(event: Event): boolean {
    if (!this.may('paste')) return false;
    const [target, ...others] = this.#ranges;
    const source = this.#source;
    // What was taken in here goes into one place; what comes from elsewhere, to the first.
    if (!target || (source && others.length > 0)) return true;
    const detail = {
      action: source?.action ?? 'unknown',
      sourceRange: source?.told ?? {},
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
    // Nothing is there to fill, or nobody knows how much.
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

  /** What is selected or, without a selection, the active cell. */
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
