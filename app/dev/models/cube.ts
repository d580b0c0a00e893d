/*
 * Shows 60 generated deals as a pivot table whose aggregation and axes the user can change. Each
 * change runs `show`, which builds a new cube from the deals, the shared `layout` and the current
 * aggregation, and draws it with a new `GridTable`. The old buttons and table stay in place until
 * that drawing is complete.
 */
import { Cube, CubeAggregation, CubeDataGridDataSource, type CubeLevel } from 'kxs/kxcube';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { GridTable } from './samples/gridTable.ts';

const products = ['Pumps', 'Fans', 'Filters'];
const regions = ['North', 'South'];

/**
 * Remainders spread the rows without randomness, so each load gives the same table. Index 11 gives
 * 2026, South, Filters (77 % 5 = 2) and 500 + 4169 % 4000 = 669.
 */
const deals = Array.from({ length: 60 }, (_, index) => ({
  Year: 2024 + (index % 3),
  Region: regions[index % 2],
  Product: products[((index * 7) % 5) % 3],
  Amount: 500 + ((index * 379) % 4000),
}));

const nameOf = (level: CubeLevel) => ('attribute' in level ? level.attribute : 'Values');

const aggregations = { Total: CubeAggregation.SUM, Average: CubeAggregation.AVERAGE, Number: CubeAggregation.COUNT };

const toText = (value: unknown) => (typeof value === 'number' ? Math.round(value).toLocaleString() : '');

export const piece: Piece = {
  title: 'Pivot cube',
  async render(host) {
    const layout = [
      { axis: 0, levels: [{ attribute: 'Year' }] },
      { axis: 1, levels: [{ attribute: 'Region' }, { attribute: 'Product' }] },
    ];
    const moveButtons = make('div', { className: 'workbench-row' });
    const container = make('div');
    let aggregation = aggregations.Total as CubeAggregation;

    const show = async (): Promise<void> => {
      const cube = new Cube(deals, layout, [{ attribute: 'Amount', aggregation }]);
      const move = async (axis: number, level: number) => {
        // `1 - axis` swaps 0 and 1, and the infinite position puts the level after all others.
        // Nothing here writes to `layout`, so the next `show` depends on `pivot` updating it.
        cube.pivot(axis, level, 1 - axis, Number.POSITIVE_INFINITY);
        await show();
        // Focuses the button of the moved level, which is now the last level of the other axis.
        const last = axis === 0 ? -1 : (layout[0]?.levels.length ?? 0) - 1;
        // Column levels come first among the buttons, so -1 finds a level moved to the rows.
        // Moving Region to the columns gives Year and Region, so `last` is 2 - 1 = 1.
        [...moveButtons.querySelectorAll('button')].at(last)?.focus();
      };
      const buttons = layout.flatMap(({ axis, levels }) =>
        levels.map((level, index) => {
          const label = `${nameOf(level)} ${axis === 0 ? 'to rows' : 'to columns'}`;
          return make('button', { type: 'button', className: 'vkm-chip', onclick: () => move(axis, index) }, label);
        }),
      );
      const table = new GridTable('Deals', new CubeDataGridDataSource(cube), { showCell: toText });
      await table.draw();
      moveButtons.replaceChildren(...buttons);
      container.replaceChildren(table.element);
    };

    const choose = (label: string) => {
      aggregation = aggregations[label as keyof typeof aggregations];
      void show();
    };
    host.append(
      make('h3', {}, 'Deals'),
      choice(Object.keys(aggregations), choose),
      make('h3', {}, 'Move between rows and columns'),
      moveButtons,
      container,
    );
    await show();
  },
};
