/*
 * Compares grids of very different sizes and scroll policies, with computed numbers, a pivot table
 * and generated accounts as data. The chosen name selects a function that builds the data at that
 * moment. Its result is laid over properties common to all samples, and the new grid takes the
 * place of the old one.
 */
import { createDemoData } from 'definition';
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Cube, CubeAggregation, CubeDataGridDataSource } from 'kxs/kxcube';
import 'kxs/kxdatagrid';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './grids.css';

type Grid = HTMLElementTagNameMap['kx-data-grid'];

const accounts = createDemoData({ accounts: 500 }).accounts ?? [];

/** Computes cells when they are read, so that a million rows need little memory. */
function numbers(rowCount: number, columnCount: number) {
  const columns = Array.from({ length: columnCount }, (_each, index) => `C${index + 1}`);
  // Only the id and the index are stored for a row. Ids start at 1 and indexes at 0, so the first
  // row has zeros in all its computed columns.
  const rows = Array.from({ length: rowCount }, (_each, index) => ({ id: index + 1, index }));
  // A single handler serves all proxies, so a row adds no closure of its own.
  const read = { get: (row: { index: number }, name: string | symbol) => readCell(row, name) };
  return new ArrayDataGridDataSource(
    rows.map((row) => new Proxy(row, read)),
    { columns, rowHeader: 'id' },
  );
}

/**
 * Stored and inherited members come first, so id, index and methods of objects still work through
 * the proxy. Otherwise a name with C is multiplied: C3 in the row with index 4 is 12. Symbols and
 * other names give undefined, as for a plain object.
 */
function readCell(row: Record<string | symbol, unknown>, name: string | symbol): unknown {
  if (name in row) return row[name];
  return typeof name === 'string' && name.startsWith('C') ? Number(row.index) * Number(name.slice(1)) : undefined;
}

/** Provides total sales as a pivot table: products in rows, quarters and their months in columns. */
function pivot(): CubeDataGridDataSource {
  // The three remainders run through all 60 combinations of product, quarter and month before they
  // repeat, so 400 deals put six or seven into each cell. Index 16 is Fans, Q2, Month 2 with an
  // amount of 500 + (6064 % 4000) = 2564.
  const deals = Array.from({ length: 400 }, (_each, index) => ({
    Product: ['Pumps', 'Fans', 'Filters', 'Valves', 'Seals'][index % 5],
    Quarter: `Q${1 + (Math.floor(index / 3) % 4)}`,
    Month: `Month ${1 + (index % 3)}`,
    Amount: 500 + ((index * 379) % 4000),
  }));
  // Axis 0 holds the columns and axis 1 the rows. The order of levels sets the nesting, with
  // months inside quarters.
  const layout = [
    { axis: 0, levels: [{ attribute: 'Quarter' }, { attribute: 'Month' }] },
    { axis: 1, levels: [{ attribute: 'Product' }] },
  ];
  return new CubeDataGridDataSource(
    new Cube(deals, layout, [{ attribute: 'Amount', aggregation: CubeAggregation.SUM }]),
  );
}

/**
 * The functions delay the work, so a million rows are built only if someone picks them.
 */
const samples: Readonly<Record<string, () => Partial<Grid>>> = {
  '100,000 rows': () => ({ data: numbers(100_000, 50), scrollPolicy: 'scroll' }),
  'A million rows': () => ({ data: numbers(1_000_000, 20), scrollPolicy: 'scroll' }),
  'A few': () => ({ data: numbers(4, 3) }),
  'Added at the end': () => ({ data: numbers(2000, 8), scrollPolicy: 'loadMoreOnScroll' }),
  Pivot: () => ({ data: pivot(), scrollPolicy: 'scroll' }),
  'Rows of a data provider': () => ({
    data: new ArrayDataProvider(accounts, { keyAttributes: 'PartyId' }),
    scrollPolicy: 'scroll',
  }),
  Empty: () => ({ data: numbers(0, 0) }),
};

export const piece: Piece = {
  title: 'Grids',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-grids' });
    const show = (name: string) => {
      const common = {
        selectionMode: { cell: 'multiple' },
        header: {
          column: { sortable: 'enable', resizable: { width: 'enable' } },
          row: { resizable: { width: 'enable', height: 'enable' } },
        },
      } as const;
      // An unknown name gives undefined, which Object.assign skips, so the grid then has just the
      // common properties.
      const grid = Object.assign(document.createElement('kx-data-grid'), common, samples[name]?.());
      grid.setAttribute('aria-label', name);
      container.replaceChildren(grid);
    };
    host.append(choice(Object.keys(samples), show), container);
    show('100,000 rows');
  },
};
