import { gridClass } from '../../classes.ts';
import type { HeaderAxis } from '../../contexts.ts';

function makeElement(className: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  return element;
}

/** Part of the grid that shows headers or cells. Its content is on a layer, which moves if the data is very long. */
export class Region {
  readonly element: HTMLElement;
  readonly layer = makeElement(gridClass.layer);

  constructor(className: string) {
    this.element = makeElement(className);
    this.element.append(this.layer);
  }
}

export interface FrameSizes {
  /** Thickness of the headers on each side, in pixels. */
  readonly headers: Readonly<Record<HeaderAxis, number>>;
  /** Size of the scrollable area, in pixels. Browsers limit it, so the data can be longer. */
  readonly width: number;
  readonly height: number;
  /** Average height of a row, in pixels. */
  readonly rowHeight: number;
}

/**
 * The permanent elements of a grid. All are in one scroller and use sticky positioning, so that headers move in the
 * same frame as their cells.
 */
export class GridFrame {
  /** Scrolls cells and headers together. */
  readonly databody = makeElement(gridClass.databody);
  readonly canvas = makeElement(gridClass.canvas);
  readonly cells = new Region(gridClass.cells);
  readonly headers: Readonly<Record<HeaderAxis, Region>> = {
    row: new Region(`${gridClass.header} kx-datagrid-row-header`),
    column: new Region(`${gridClass.header} kx-datagrid-column-header`),
    rowEnd: new Region(`${gridClass.endHeader} kx-datagrid-row-end-header`),
    columnEnd: new Region(`${gridClass.endHeader} kx-datagrid-column-end-header`),
  };
  /** Corners between the headers, with the labels of the header levels. */
  readonly corners = {
    topStart: makeElement(`${gridClass.corner} kx-datagrid-at-start`),
    topEnd: makeElement(`${gridClass.corner} kx-datagrid-at-end`),
    bottomStart: makeElement(`${gridClass.corner} kx-datagrid-at-start`),
    bottomEnd: makeElement(`${gridClass.corner} kx-datagrid-at-end`),
  };
  readonly bands = {
    top: makeElement(`${gridClass.band} kx-datagrid-band-top`),
    middle: makeElement(`${gridClass.band} kx-datagrid-band-middle`),
    bottom: makeElement(`${gridClass.band} kx-datagrid-band-bottom`),
  };

  /** Width of the scroller, in pixels. Infinite until it's measured. */
  availableWidth = Number.POSITIVE_INFINITY;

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

  resize({ headers, width, height, rowHeight }: FrameSizes): void {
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
    // Sticky group names use these values, so that the headers don't cover them.
    this.canvas.style.setProperty('--kx-datagrid-start', `${headers.row}px`);
    this.canvas.style.setProperty('--kx-datagrid-top', `${headers.column}px`);
    this.canvas.style.setProperty('--kx-datagrid-line', `${rowHeight}px`);
  }

  /** Moves the layers to the position of their data. */
  moveLayers(top: number, start: number): void {
    const { row, column, rowEnd, columnEnd } = this.headers;
    for (const { layer } of [this.cells, row, rowEnd]) setSize(layer, 'insetBlockStart', top);
    for (const { layer } of [this.cells, column, columnEnd]) setSize(layer, 'insetInlineStart', start);
  }
}

type Size = 'inlineSize' | 'blockSize' | 'insetBlockStart' | 'insetInlineStart';

/** Skips unchanged values, so that the browser has less to lay out. */
function setSize({ style }: HTMLElement, name: Size, size: number): void {
  const value = `${size}px`;
  if (style[name] !== value) style[name] = value;
}
