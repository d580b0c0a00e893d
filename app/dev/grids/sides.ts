/*
 * Shows a grid with headers on its left, right, top and bottom, each with an outer level of groups
 * and an inner level of single rows or columns. The provider computes everything from the
 * requested offsets and stores no values. One helper builds the headers of all four sides, and the
 * piece sets their widths by level.
 */
import 'kxs/kxdatagrid';
import type { HeaderContext } from 'kxs/kxdatagrid';
import type {
  DataGridProvider,
  GridProviderEvents,
  GridProviderRequest,
  GridProviderResult,
} from 'kxs/kxdatagridprovider';
import { ProviderEventTarget } from 'kxs/kxeventtarget';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './grids.css';

/**
 * Must match the groups below: four areas of 6 rows make 24, and four quarters of 3 months make
 * 12.
 */
const size = { rows: 24, columns: 12 };
const quarters = ['Q1', 'Q2', 'Q3', 'Q4'];
const areas = ['North', 'East', 'South', 'West'];

/** Provides visits by area and month, with two levels of headers on all four sides. */
class Visits extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  async fetchByOffset(request: GridProviderRequest): Promise<GridProviderResult> {
    const { rowOffset, columnOffset } = request;
    const rowCount = Math.min(request.rowCount, size.rows - rowOffset);
    const columnCount = Math.min(request.columnCount, size.columns - columnOffset);
    // Absolute indexes of the requested block, so cells and headers can be computed without adding
    // the offsets again.
    const rows = Array.from({ length: rowCount }, (_each, at) => rowOffset + at);
    const columns = Array.from({ length: columnCount }, (_each, at) => columnOffset + at);
    // Returns the groups as level 0 and the single entries as level 1, for rows and columns alike.
    const headers = (indexes: readonly number[], groups: readonly string[], extent: number, name = '') => [
      ...groups
        .map((data, at) => ({ index: at * extent, extent, level: 0, data }))
        .filter(({ index }) => indexes.some((each) => each >= index && each < index + extent)),
      ...indexes.map((index) => ({ index, level: 1, data: `${name}${index + 1}` })),
    ];
    // Names the header levels themselves. The position in the pair is the level, so the outer name
    // has to come first.
    const labels = (outer: string, inner: string) => [outer, inner].map((data, level) => ({ level, data }));
    return {
      ...{ rowOffset, rowCount, columnOffset, columnCount, totalRowCount: size.rows, totalColumnCount: size.columns },
      results: {
        databody: rows.flatMap((rowIndex) =>
          columns.map((columnIndex) => ({ rowIndex, columnIndex, data: (rowIndex * 7 + columnIndex * 5) % 13 })),
        ),
        rowHeader: headers(rows, areas, 6),
        rowEndHeader: headers(rows, areas, 6),
        columnHeader: headers(columns, quarters, 3, 'Month '),
        columnEndHeader: headers(columns, quarters, 3, 'Sum '),
        rowHeaderLabel: labels('Area', 'Rep'),
        rowEndHeaderLabel: labels('Area', 'Car'),
        columnHeaderLabel: labels('Quarter', 'Month'),
        columnEndHeaderLabel: labels('Quarter', 'Sum'),
      },
    };
  }
}

export const piece: Piece = {
  title: 'Grids with headers on all sides',
  render(host) {
    const common = { resizable: { width: 'enable', height: 'enable' }, sortable: 'disable' } as const;
    // Narrow, since two levels on both sides take up much of a phone's width.
    const narrow = {
      ...common,
      // Level 0 holds the area names and gets more room than the numbers of level 1. Together they
      // take 132 pixels on each side.
      style: ({ level }: HeaderContext) => `width: ${level === 0 ? 76 : 56}px; padding-inline: 4px`,
    };
    const wide = { ...common, style: 'width: 88px; height: 32px' };
    const grid = Object.assign(document.createElement('kx-data-grid'), {
      data: new Visits(),
      scrollPolicy: 'scroll',
      selectionMode: { cell: 'multiple' },
      header: { row: narrow, rowEnd: narrow, column: wide, columnEnd: wide },
    });
    grid.setAttribute('aria-label', 'Visits');
    host.append(make('div', { className: 'workbench-tile dev-grids' }, grid));
  },
};
