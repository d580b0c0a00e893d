/*
 * Decides which menu commands a cell, header or label offers, and what each does when chosen. The
 * checks run once, while the map is built, against the selection and the state of the parts at
 * that moment. The commands run later and leave the work to the host's parts; those that act on an
 * item use the one passed to them then. Setting a size also waits for a dialog, so that command
 * has to find its item a second time.
 */
import type { GridAxis } from '../../../providers/gridContract.ts';
import { describeItem, findAnywhere, findDrawn } from '../active/currentCell.ts';
import { covers, isWholeAlong, wholeLines } from '../cellRanges.ts';
import type { FoundItem } from '../findItem.ts';
import type { GridHost } from '../host.ts';
import type { ActiveItem, SortDirection } from '../parts.ts';
import { type Dimension, dimensionOf } from '../resize/edges.ts';
import { endOf, type GridHeader, indexAxisOf } from '../types.ts';

/**
 * The template adds sortColAsc, sortColDsc, sortRowAsc and sortRowDsc. "cut" and "paste" move a
 * whole row, while the names with "Cells" go through the transfer part.
 */
export type GridAction =
  | 'resizeWidth'
  | 'resizeHeight'
  | 'resizeFitToContent'
  | `sort${'Col' | 'Row'}${'Asc' | 'Dsc'}`
  | 'cutCells'
  | 'copyCells'
  | 'pasteCells'
  | 'autoFill'
  | 'cut'
  | 'paste'
  | 'discontiguousSelection';

/** Runs a command on the cell, header or label for which the menu was opened. It may have moved since. */
export type RunGridAction = (event: Event, item: ActiveItem) => void;

type Actions = Map<GridAction, RunGridAction>;

const sorts = { column: 'Col', row: 'Row' } as const;
const directions = { ascending: 'Asc', descending: 'Dsc' } as const satisfies Record<SortDirection, string>;
const transfers = { cutCells: 'cut', copyCells: 'copy' } as const;

/** Determines the available commands for a cell, header or label. */
export class GridCommands {
  constructor(private readonly host: GridHost) {}

  createActions(target: FoundItem): ReadonlyMap<GridAction, RunGridAction> {
    const actions: Actions = new Map();
    const { item } = target;
    this.#addSizes(actions, target);
    for (const axis of ['column', 'row'] as const) this.#addSorts(actions, axis, this.#headerOf(item, axis));
    if (item.type === 'cell') this.#addTransfers(actions);
    const { selection, rowMove } = this.host.parts;
    // A row can be cut from any of its cells or from its headers, but not from a column header or
    // a label.
    const isRow = item.type === 'cell' || (item.type === 'header' && indexAxisOf(item.axis) === 'row');
    if (isRow && rowMove.isEnabled) {
      actions.set('cut', (_event, chosen) => void rowMove.cut(chosen));
      if (rowMove.isPending) actions.set('paste', (event, chosen) => void rowMove.paste(event, chosen));
    }
    if (selection.isMultiple) {
      actions.set('discontiguousSelection', () => {
        selection.isDiscontiguous = !selection.isDiscontiguous;
      });
    }
    return actions;
  }

  #addSizes(actions: Actions, { item, element }: FoundItem): void {
    const { resize } = this.host.parts;
    const selected = this.#selectedAlong(item);
    for (const dimension of ['width', 'height'] as const) {
      // The height of whole columns and the width of whole rows can't be set.
      const isOtherDimension = selected !== undefined && dimensionOf(selected) !== dimension;
      if (isOtherDimension || !resize.canResize(item, dimension)) continue;
      const action = dimension === 'width' ? 'resizeWidth' : 'resizeHeight';
      actions.set(
        action,
        (event, chosen) => void this.#askForSize(chosen, dimension, sizeOf(element, dimension), event),
      );
    }
    // An innermost header fits its own row or column even if that isn't selected. A group header
    // or a cell depends on a selected whole row or column, and without one the command is left
    // out.
    const axis = item.type === 'header' && this.#isInnermost(item) ? indexAxisOf(item.axis) : selected;
    if (!axis || !resize.canResize(item, dimensionOf(axis))) return;
    actions.set('resizeFitToContent', (_event, chosen) => resize.fitToContent(chosen, dimensionOf(axis)));
  }

  #addSorts(actions: Actions, axis: GridAxis, header: GridHeader | undefined): void {
    const { sorting } = this.host.parts;
    for (const direction of header ? sorting.directionsOf(header) : []) {
      actions.set(`sort${sorts[axis]}${directions[direction]}`, (event, chosen) => {
        // The item may have another header by now, so it's looked up again. Without one, nothing
        // is sorted.
        const current = this.#headerOf(chosen, axis);
        if (current) sorting.sort(current, direction, event);
      });
    }
  }

  #addTransfers(actions: Actions): void {
    const { transfer, selection } = this.host.parts;
    const [range, ...others] = selection.ranges;
    if (!range) return;
    for (const action of ['cutCells', 'copyCells'] as const) {
      if (transfer.isAllowed(transfers[action]))
        actions.set(action, (event) => void transfer.take(transfers[action], event));
    }
    if (transfer.isAllowed('paste')) actions.set('pasteCells', (event) => void transfer.paste(event));
    // Rows take precedence: a range over rows 2 to 5 fills down, whatever its columns. Row 2 alone
    // with columns 1 to 4 fills to the end, and a single cell has nothing to fill.
    const direction = range.end.row > range.start.row ? 'down' : 'end';
    const hasCellsToFill = direction === 'down' || range.end.column > range.start.column;
    if (hasCellsToFill && others.length === 0 && transfer.isAllowed('fill')) {
      actions.set('autoFill', (event) => void transfer.fill(direction, event));
    }
  }

  /** Returns the header by which a row or column can be sorted. */
  #headerOf(item: ActiveItem, axis: GridAxis): GridHeader | undefined {
    const { headers } = this.host;
    if (item.type === 'label') return undefined;
    // A cell uses the header at the start edge, or the one at the end edge if there is none at the
    // start.
    if (item.type === 'cell') return headers.at(axis, item[axis]) ?? headers.at(endOf[axis], item[axis]);
    return indexAxisOf(item.axis) === axis ? headers.at(item.axis, item.index, item.level) : undefined;
  }

  #isInnermost({ axis, index, level }: Extract<ActiveItem, { type: 'header' }>): boolean {
    const { headers } = this.host;
    const header = headers.at(axis, index, level);
    // With three levels, a header at level 1 with depth 2 reaches 3 and is innermost. With depth 1
    // it only reaches 2.
    return header !== undefined && header.level + header.depth >= headers.levelCount(axis);
  }

  /**
   * Returns "row" if a cell or header belongs to a selected whole row, and "column" if it belongs to a selected whole
   * column. Undefined if everything is selected.
   */
  #selectedAlong(item: ActiveItem): GridAxis | undefined {
    if (item.type === 'label') return undefined;
    // Rows are tried first, so a cell in both a selected row and a selected column gives "row". A
    // header has an index only on its own axis, so the other one never matches.
    return (['row', 'column'] as const).find((axis) => {
      const index = item.type === 'cell' ? item[axis] : indexAxisOf(item.axis) === axis ? item.index : undefined;
      if (index === undefined) return false;
      const lines = wholeLines(axis, index, index);
      return this.host.parts.selection.ranges.some((range) => covers(range, lines) && !isWholeAlong(range, axis));
    });
  }

  /**
   * Resizing takes a difference, not the new size: from 120.4 pixels, an entry of 150 becomes a
   * change of 29.6. An entry of 120 equals the rounded size and changes nothing.
   */
  async #askForSize(item: ActiveItem, dimension: Dimension, size: number, event: Event): Promise<void> {
    const { root, id, translate, parts } = this.host;
    // Rows and columns may be inserted or removed while the dialog is open.
    const place = describeItem(this.host, item);
    const { askForSize } = await import('../../../collections/common/sizeForm.ts');
    const requestedSize = await askForSize(root, {
      ids: [`${id}modal`, `${id}inputNumber`],
      title: translate(dimension === 'width' ? 'labelResizeWidth' : 'labelResizeHeight'),
      hint: translate(dimension === 'width' ? 'labelWidth' : 'labelHeight'),
      apply: translate('labelApply'),
      cancel: translate('labelCancel'),
      size,
    });
    if (requestedSize !== undefined && requestedSize !== Math.round(size)) {
      // Looks among the drawn items first, and waits for the wider search only if that fails. If
      // neither finds the item, the entered size is dropped.
      const target = findDrawn(this.host, place) ?? (await findAnywhere(this.host, place));
      if (target) parts.resize.resizeBy(target, dimension, requestedSize - size, event);
    }
    parts.active.focus();
  }
}

const sizeOf = (element: HTMLElement, dimension: Dimension) => element.getBoundingClientRect()[dimension];
