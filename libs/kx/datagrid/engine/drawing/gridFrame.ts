import { gridClass } from '../../classes.ts';
import type { HeaderAxis } from '../../contexts.ts';

function make(className: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  return element;
}

/** A part of the grid that shows headers or cells. What it shows stands on a layer, which moves where the data are very long. */
export class Region {
  readonly element: HTMLElement;
  readonly layer = make(gridClass.layer);

  constructor(className: string) {
    this.element = make(className);
    this.element.append(this.layer);
  }
}

export interface FrameSizes {
  /** How thick the headers are on each side. */
  readonly headers: Readonly<Record<HeaderAxis, number>>;
  /** How long the data are for the browser. */
  readonly width: number;
  readonly height: number;
  /** How high a row is on average. */
  readonly line: number;
}

/**
 * The elements that a grid always has. All stand in one scroller and stick to its edges by themselves, so that headers move with
 * their cells in the same frame.
 */
export class GridFrame {
  /** Scrolls everything. */
  readonly databody = make(gridClass.databody);
  readonly canvas = make(gridClass.canvas);
  readonly cells = new Region(gridClass.cells);
  readonly headers: Readonly<Record<HeaderAxis, Region>> = {
    row: new Region(`${gridClass.header} kx-datagrid-row-header`),
    column: new Region(`${gridClass.header} kx-datagrid-column-header`),
    rowEnd: new Region(`${gridClass.endHeader} kx-datagrid-row-end-header`),
    columnEnd: new Region(`${gridClass.endHeader} kx-datagrid-column-end-header`),
  };
  /** Beside the headers, with the labels of their levels. */
  readonly corners = {
    topStart: make(`${gridClass.corner} kx-datagrid-at-start`),
    topEnd: make(`${gridClass.corner} kx-datagrid-at-end`),
    bottomStart: make(`${gridClass.corner} kx-datagrid-at-start`),
    bottomEnd: make(`${gridClass.corner} kx-datagrid-at-end`),
  };
  readonly bands = {
    top: make(`${gridClass.band} kx-datagrid-band-top`),
    middle: make(`${gridClass.band} kx-datagrid-band-middle`),
    bottom: make(`${gridClass.band} kx-datagrid-band-bottom`),
  };

  /** How wide the scroller is, as far as it was measured. */
  room = Number.POSITIVE_INFINITY;

  constructor(
    readonly root: HTMLElement,
    id: string,
  ) {
    const { headers, corners, bands, cells, canvas, databody } = this;
    for (const axis of ['row', 'column', 'rowEnd', 'columnEnd'] as const) {
      headers[axis].element.id = `${id}:${axis}Header`;
    }
    databody.id = `${id}:databody`;
    corners.topEnd.id = `${id}:chSbSpacer`;
    corners.bottomStart.id = `${id}:rhSbSpacer`;
    databody.tabIndex = 0;
    bands.top.append(corners.topStart, headers.column.element, corners.topEnd);
    bands.middle.append(headers.row.element, cells.element, headers.rowEnd.element);
    bands.bottom.append(corners.bottomStart, headers.columnEnd.element, corners.bottomEnd);
    canvas.append(bands.top, bands.middle, bands.bottom);
    databody.append(canvas);
  }

  resize({ headers, width, height, line }: FrameSizes): void {
    const { row, column, rowEnd, columnEnd } = this.headers;
    const { topStart, topEnd, bottomStart, bottomEnd } = this.corners;
    for (const element of [row.element, topStart, bottomStart]) setSize(element, 'inlineSize', headers.row);
    for (const element of [rowEnd.element, topEnd, bottomEnd]) setSize(element, 'inlineSize', headers.rowEnd);
    for (const element of [column.element, this.cells.element, columnEnd.element]) {
      setSize(element, 'inlineSize', width);
    }
    setSize(this.canvas, 'inlineSize', headers.row + width + headers.rowEnd);
    setSize(this.bands.top, 'blockSize', headers.column);
    setSize(this.bands.middle, 'blockSize', height);
    setSize(this.bands.bottom, 'blockSize', headers.columnEnd);
    // Names of groups stay in sight between the headers on both sides.
    this.canvas.style.setProperty('--kx-datagrid-start', `${headers.row}px`);
    this.canvas.style.setProperty('--kx-datagrid-top', `${headers.column}px`);
    this.canvas.style.setProperty('--kx-datagrid-line', `${line}px`);
  }

  /** Puts the layers where their data are. */
  moveLayers(top: number, start: number): void {
    const { row, column, rowEnd, columnEnd } = this.headers;
    for (const { layer } of [this.cells, row, rowEnd]) setSize(layer, 'insetBlockStart', top);
    for (const { layer } of [this.cells, column, columnEnd]) setSize(layer, 'insetInlineStart', start);
  }
}

type Size = 'inlineSize' | 'blockSize' | 'insetBlockStart' | 'insetInlineStart';

/** Writes only what changed, so that the browser has less to lay out. */
function setSize({ style }: HTMLElement, name: Size, size: number): void {
  const value = `${size}px`;
  if (style[name] !== value) style[name] = value;
}
