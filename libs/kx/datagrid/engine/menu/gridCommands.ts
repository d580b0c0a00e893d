import type { GridAxis } from '../../../providers/gridContract.ts';
import { describeThing, findAnywhere, findDrawn } from '../active/currentCell.ts';
import { covers, isWholeAlong, wholeLines } from '../cellRanges.ts';
import type { GridHost } from '../host.ts';
import type { ActiveItem, SortDirection } from '../parts.ts';
import { type Dimension, dimensionOf } from '../resize/edges.ts';
import type { FoundItem } from '../things.ts';
import { endOf, type GridHeader, indexAxisOf } from '../types.ts';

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

type Actions = Map<GridAction, (event: Event) => void>;

const sorts = { column: 'Col', row: 'Row' } as const;
const directions = { ascending: 'Asc', descending: 'Dsc' } as const satisfies Record<SortDirection, string>;
const transfers = { cutCells: 'cut', copyCells: 'copy' } as const;

/** Determines the available commands for a cell, header or label. */
export class GridCommands {
  constructor(private readonly host: GridHost) {}

  make(target: FoundItem): ReadonlyMap<GridAction, (event: Event) => void> {
    const actions: Actions = new Map();
    const { thing } = target;
    this.#addSizes(actions, target);
    if (thing.type !== 'label') {
      for (const axis of ['column', 'row'] as const) this.#addSorts(actions, axis, this.#headerOf(thing, axis));
    }
    if (thing.type === 'cell') this.#addTransfers(actions);
    const { selection, rowMove } = this.host.parts;
    const isRow = thing.type === 'cell' || (thing.type === 'header' && indexAxisOf(thing.axis) === 'row');
    if (isRow && rowMove.isEnabled) {
      actions.set('cut', () => void rowMove.cut());
      if (rowMove.isPending) actions.set('paste', (event) => void rowMove.paste(event));
    }
    if (selection.isMultiple) {
      actions.set('discontiguousSelection', () => {
        selection.isDiscontiguous = !selection.isDiscontiguous;
      });
    }
    return actions;
  }

  #addSizes(actions: Actions, { thing, element }: FoundItem): void {
    const { resize } = this.host.parts;
    const selected = this.#selectedAlong(thing);
    for (const dimension of ['width', 'height'] as const) {
      // The height of whole columns and the width of whole rows can't be set.
      const isApart = selected !== undefined && dimensionOf(selected) !== dimension;
      if (isApart || !resize.canResize(thing, dimension)) continue;
      const action = dimension === 'width' ? 'resizeWidth' : 'resizeHeight';
      actions.set(action, (event) => void this.#askForSize(thing, dimension, sizeOf(element, dimension), event));
    }
    const along = thing.type === 'header' && this.#isInnermost(thing) ? indexAxisOf(thing.axis) : selected;
    if (!along || !resize.canResize(thing, dimensionOf(along))) return;
    actions.set('resizeFitToContent', () => resize.fitToContent(thing, dimensionOf(along)));
  }

  #addSorts(actions: Actions, axis: GridAxis, header: GridHeader | undefined): void {
    const { sorting } = this.host.parts;
    for (const direction of header ? sorting.directionsOf(header) : []) {
      actions.set(`sort${sorts[axis]}${directions[direction]}`, (event) => {
        if (header) sorting.sort(header, direction, event);
      });
    }
  }

  #addTransfers(actions: Actions): void {
    const { transfer, selection } = this.host.parts;
    const [range, ...others] = selection.ranges;
    if (!range) return;
    for (const action of ['cutCells', 'copyCells'] as const) {
      if (transfer.may(transfers[action])) actions.set(action, (event) => void transfer.take(transfers[action], event));
    }
    if (transfer.may('paste')) actions.set('pasteCells', (event) => void transfer.paste(event));
    const direction = range.end.row > range.start.row ? 'down' : 'end';
    const isLong = direction === 'down' || range.end.column > range.start.column;
    if (isLong && others.length === 0 && transfer.may('fill')) {
      actions.set('autoFill', (event) => void transfer.fill(direction, event));
    }
  }

  /** Returns the header by which a row or column can be sorted. */
  #headerOf(thing: Exclude<ActiveItem, { type: 'label' }>, axis: GridAxis): GridHeader | undefined {
    const { headers } = this.host;
    if (thing.type === 'cell') return headers.at(axis, thing[axis]) ?? headers.at(endOf[axis], thing[axis]);
    return indexAxisOf(thing.axis) === axis ? headers.at(thing.axis, thing.index, thing.level) : undefined;
  }

  #isInnermost({ axis, index, level }: Extract<ActiveItem, { type: 'header' }>): boolean {
    const { headers } = this.host;
    const header = headers.at(axis, index, level);
    return header !== undefined && header.level + header.depth >= headers.levelCount(axis);
  }

  /** Returns the axis if something belongs to a selected whole row or column. Undefined if everything is selected. */
  #selectedAlong(thing: ActiveItem): GridAxis | undefined {
    if (thing.type === 'label') return undefined;
    return (['row', 'column'] as const).find((axis) => {
      const index = thing.type === 'cell' ? thing[axis] : indexAxisOf(thing.axis) === axis ? thing.index : undefined;
      if (index === undefined) return false;
      const lines = wholeLines(axis, index, index);
      return this.host.parts.selection.ranges.some((range) => covers(range, lines) && !isWholeAlong(range, axis));
    });
  }

  async #askForSize(thing: ActiveItem, dimension: Dimension, size: number, event: Event): Promise<void> {
    const { root, id, translate, parts } = this.host;
    // Rows and columns may be inserted or removed while the dialog is open.
    const place = describeThing(this.host, thing);
    const { askForSize } = await import('../../../collections/common/sizeForm.ts');
    const wanted = await askForSize(root, {
      ids: [`${id}modal`, `${id}inputNumber`],
      title: translate(dimension === 'width' ? 'labelResizeWidth' : 'labelResizeHeight'),
      hint: translate(dimension === 'width' ? 'labelWidth' : 'labelHeight'),
      apply: translate('labelApply'),
      cancel: translate('labelCancel'),
      size,
    });
    if (wanted !== undefined && wanted !== Math.round(size)) {
      const target = findDrawn(this.host, place) ?? (await findAnywhere(this.host, place));
      if (target) parts.resize.resizeBy(target, dimension, wanted - size, event);
    }
    parts.active.focus();
  }
}

const sizeOf = (element: HTMLElement, dimension: Dimension) => element.getBoundingClientRect()[dimension];
