import type { GridAxis } from '../../providers/gridContract.ts';
import type { GridSelectionRange } from '../gridOptions.ts';
import { DataGridProviderDataGridDataSource } from '../sources/gridProviderSource.ts';
import { type CellRange, rangeBetween, shiftRange } from './cellRanges.ts';
import type { GridHost } from './host.ts';
import type { TransferPart } from './parts.ts';
import { FillHandle } from './transfer/fillHandle.ts';
import { RangeBox } from './transfer/rangeBox.ts';
import './transfer/transfer.css';

interface TakenRange {
  readonly action: 'cut' | 'copy';
  readonly range: CellRange;
  /** The range as reported to the application. */
  readonly reported: GridSelectionRange;
}

/** Cuts, copies, pastes and fills ranges of cells. Events ask the application to change the data. */
export class GridTransfer implements TransferPart {
  #takenRange: TakenRange | undefined;
  /** Whether the application agreed to cut or copy the range. */
  #isOutlined = false;
  readonly #outline: RangeBox;
  readonly #fillHandle: FillHandle;

  constructor(private readonly host: GridHost) {
    this.#outline = new RangeBox(host, 'taken');
    this.#fillHandle = new FillHandle(host, (source, target, event) =>
      this.#requestFill('flood', source, target, event),
    );
  }

  connect(resources: AbortSignal): void {
    resources.addEventListener('abort', () => this.#fillHandle.stop());
  }

  reset(): void {
    this.#takenRange = undefined;
    this.#fillHandle.stop();
  }

  get isPending(): boolean {
    return this.#takenRange !== undefined;
  }

  placed(): void {
    this.#outline.show(this.#isOutlined ? this.#takenRange?.range : undefined);
    this.updateFillHandle();
  }

  /** Shows the handle for filling if exactly one range of cells is selected and none is being edited. */
  updateFillHandle(): void {
    const { selection, editing, active } = this.host.parts;
    const [range, ...others] = selection.ranges;
    const isSingleRange =
      others.length === 0 && !selection.isDiscontiguous && active.current?.type === 'cell' && !editing.cell;
    this.#fillHandle.show(isSingleRange && this.isAllowed('fill') ? range : undefined);
  }

  shift(axis: GridAxis, at: number, by: number): void {
    const source = this.#takenRange;
    const range = source && shiftRange(source.range, axis, at, by);
    // The corners may have changed, for example if the first row was removed.
    this.#takenRange = range && { ...source, range, reported: this.host.parts.selection.describe(range) };
    this.#fillHandle.shift(axis, at, by);
  }

  take(action: 'cut' | 'copy', event: Event): boolean {
    const range = this.#ranges.at(-1);
    if (!this.isAllowed(action) || !range) return false;
    const sourceRange = this.host.parts.selection.describe(range);
    this.#takenRange = { action, range, reported: sourceRange };
    this.#isOutlined = this.host.emit(`${action}Request`, event, { action, sourceRange });
    this.placed();
    return true;
  }

  paste(event: Event): boolean {
    if (!this.isAllowed('paste')) return false;
    const [target, ...others] = this.#ranges;
    const source = this.#takenRange;
    // Cells from this grid can only be pasted into one range. Content from elsewhere goes into the first selected
    // range.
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
    this.#takenRange = undefined;
    this.placed();
    return wasPending;
  }

  fill(direction: 'down' | 'end', event: Event): boolean {
    const { selection } = this.host.parts;
    const [range, ...others] = selection.ranges;
    if (!this.isAllowed('fill') || selection.isDiscontiguous || !range || others.length > 0) return false;
    const axis = direction === 'down' ? 'row' : 'column';
    const [first, last] = [range.start[axis], range.end[axis]];
    // There is nothing to fill, or the number of cells is unknown.
    if (first >= last || last === Number.POSITIVE_INFINITY) return true;
    const source = { start: range.start, end: { ...range.end, [axis]: first } };
    const target = { start: { ...range.start, [axis]: first + 1 }, end: range.end };
    this.#requestFill(direction, source, target, event);
    return true;
  }

  isAllowed(action: 'cut' | 'copy' | 'paste' | 'fill'): boolean {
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
