import { AllCommunityModule, createGrid } from 'ag-grid-community';
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { Context } from 'kxs/kxcontext';
import 'app/theme/index.css';
import 'kxs/kxdatagrid';

const fields = Array.from({ length: 50 }, (_, at) => `column${at}`);
const rows = Array.from({ length: 100_000 }, (_, row) =>
  Object.fromEntries(fields.map((field, column) => [field, (row * 7919 + column) % 1000])),
);
const cellSize = { row: 30, column: 100 };

export interface ShownGrid {
  readonly scroller: HTMLElement;
  /** Whether there are cells in the middle of the visible area. */
  isFilled(): boolean;
  end(): void;
}

export type Side = 'work' | 'baseline';

const untilReady = () => Context.getPageContext().getBusyContext().whenReady(60_000);

function makeContainer(tag: 'kx-data-grid' | 'div'): HTMLElement {
  const container = document.createElement(tag);
  container.dataset.kxBindingProvider = 'none';
  Object.assign(container.style, { blockSize: '600px', inlineSize: '1000px' });
  document.body.append(container);
  return container;
}

function hasCellIn(container: HTMLElement, selector: string): boolean {
  const { left, top, width, height } = container.getBoundingClientRect();
  const middleElement = document.elementFromPoint(left + Math.min(width, innerWidth) / 2, top + height / 2);
  return middleElement?.closest(selector) !== null;
}

async function showOurs(): Promise<ShownGrid> {
  const container = makeContainer('kx-data-grid');
  Object.assign(container, {
    data: new ArrayDataGridDataSource(rows, { columns: fields }),
    scrollPolicy: 'scroll',
    header: { row: { style: `block-size: ${cellSize.row}px` }, column: { style: `inline-size: ${cellSize.column}px` } },
  });
  await untilReady();
  return {
    scroller: container.querySelector<HTMLElement>('.kx-datagrid-databody') ?? container,
    isFilled: () => hasCellIn(container, '.kx-datagrid-cell'),
    end: () => container.remove(),
  };
}

async function showTheirs(): Promise<ShownGrid> {
  const container = makeContainer('div');
  const grid = await new Promise<{ destroy(): void }>((resolve) => {
    createGrid(
      container,
      {
        rowData: rows,
        columnDefs: fields.map((field) => ({ field, width: cellSize.column })),
        rowHeight: cellSize.row,
        headerHeight: 44,
        // Without the nonce, the content policy blocks the grid's styles, and it draws all columns.
        styleNonce: 'bench',
        onFirstDataRendered: ({ api }) => resolve(api),
      },
      { modules: [AllCommunityModule] },
    );
  });
  return {
    scroller: container.querySelector<HTMLElement>('.ag-grid-viewport') ?? container,
    isFilled: () => hasCellIn(container, '.ag-cell'),
    end() {
      grid.destroy();
      container.remove();
    },
  };
}

const show = (side: Side) => (side === 'work' ? showOurs() : showTheirs());

/** Shows a grid, and resolves after the browser has laid it out. */
export async function draw(side: Side): Promise<ShownGrid> {
  const grid = await show(side);
  document.body.getBoundingClientRect();
  if (!grid.isFilled()) throw new Error(`The grid of the ${side} is empty`);
  return grid;
}
