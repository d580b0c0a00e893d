import { AllCommunityModule, createGrid } from 'ag-grid-community';
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { Context } from 'kxs/kxcontext';
import 'app/theme/index.css';
import 'kxs/kxdatagrid';

const fields = Array.from({ length: 50 }, (_, at) => `column${at}`);
const rows = Array.from({ length: 100_000 }, (_, row) =>
  Object.fromEntries(fields.map((field, column) => [field, (row * 7919 + column) % 1000])),
);
const size = { row: 30, column: 100 };

export interface Shown {
  readonly scroller: HTMLElement;
  /** Whether there are cells in the middle of the visible area. */
  isFilled(): boolean;
  end(): void;
}

export type Side = 'work' | 'baseline';

const settle = () => Context.getPageContext().getBusyContext().whenReady(60_000);

function makePlace(tag: 'kx-data-grid' | 'div'): HTMLElement {
  const place = document.createElement(tag);
  place.dataset.kxBindingProvider = 'none';
  Object.assign(place.style, { blockSize: '600px', inlineSize: '1000px' });
  document.body.append(place);
  return place;
}

function hasCellIn(place: HTMLElement, selector: string): boolean {
  const { left, top, width, height } = place.getBoundingClientRect();
  const found = document.elementFromPoint(left + Math.min(width, innerWidth) / 2, top + height / 2);
  return found?.closest(selector) !== null;
}

async function showOurs(): Promise<Shown> {
  const place = makePlace('kx-data-grid');
  Object.assign(place, {
    data: new ArrayDataGridDataSource(rows, { columns: fields }),
    scrollPolicy: 'scroll',
    header: { row: { style: `block-size: ${size.row}px` }, column: { style: `inline-size: ${size.column}px` } },
  });
  await settle();
  return {
    scroller: place.querySelector<HTMLElement>('.kx-datagrid-databody') ?? place,
    isFilled: () => hasCellIn(place, '.kx-datagrid-cell'),
    end: () => place.remove(),
  };
}

async function showTheirs(): Promise<Shown> {
  const place = makePlace('div');
  const grid = await new Promise<{ destroy(): void }>((resolve) => {
    createGrid(
      place,
      {
        rowData: rows,
        columnDefs: fields.map((field) => ({ field, width: size.column })),
        rowHeight: size.row,
        headerHeight: 44,
        // Without the nonce, the content policy blocks the grid's styles, and it draws all columns.
        styleNonce: 'bench',
        onFirstDataRendered: ({ api }) => resolve(api),
      },
      { modules: [AllCommunityModule] },
    );
  });
  return {
    scroller: place.querySelector<HTMLElement>('.ag-grid-viewport') ?? place,
    isFilled: () => hasCellIn(place, '.ag-cell'),
    end() {
      grid.destroy();
      place.remove();
    },
  };
}

const show = (side: Side) => (side === 'work' ? showOurs() : showTheirs());

/** Includes the time that the browser needs for the layout. */
export async function draw(side: Side): Promise<Shown> {
  const grid = await show(side);
  document.body.getBoundingClientRect();
  if (!grid.isFilled()) throw new Error(`The grid of the ${side} is empty`);
  return grid;
}
