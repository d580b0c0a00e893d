/*
 * Lets the user switch between four grids, each fed by a different kind of data source: a
 * handwritten provider with merged cells, an observable array, a paged source and a flattened
 * tree. Each sample function returns properties for a grid and, where needed, elements that act on
 * the same data. Choosing a name calls its function, creates a new grid from the result and
 * replaces the former grid and its controls.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatagrid';
import type { CellContext } from 'kxs/kxdatagrid';
import type { DataGridProvider, GridProviderCell } from 'kxs/kxdatagridprovider';
import { FlattenedTreeDataGridDataSource } from 'kxs/kxflattenedtreedatagriddatasource';
import { FlattenedTreeDataSource } from 'kxs/kxflattenedtreedatasource';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { ObservableArray } from 'kxs/kxobservable';
import { PagingDataGridDataSource } from 'kxs/kxpagingdatagriddatasource';
import 'kxs/kxpagingcontrol';
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { button } from '../button.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './grids.css';

type Grid = HTMLElementTagNameMap['kx-data-grid'];

/**
 * What a sample function hands to the page: the properties to assign to a new grid and the
 * controls that belong to it.
 */
interface Sample {
  readonly grid: Partial<Grid>;
  /** Elements next to the grid. */
  readonly others?: readonly HTMLElement[];
}

/**
 * Derives a row from its number alone, so the same index gives the same row. Minutes run from 15
 * to 100 in steps of 5: index 4 gives 15 + (100 % 90) = 25.
 */
const visitAt = (index: number) => ({
  id: `V${index}`,
  Account: ['Northwind Pumps', 'Bay Filters', 'Quarry Works', 'Hill Dairy'][index % 4] ?? '',
  Town: ['Cork', 'Galway', 'Sligo', 'Ennis', 'Kerry'][index % 5] ?? '',
  Minutes: 15 + ((index * 25) % 90),
});

/**
 * Provides a schedule with people in rows and days in columns. Journeys span several days, and some span several
 * people.
 */
function schedule(): Sample {
  const [people, days] = [400, 60];
  // One journey for every four people. They start four rows apart and cover at most three rows, so
  // they can't overlap, and rows 0, 4, 8 and so on stay free. Index 1 starts at row 5 and column 7
  // and covers three rows and four columns. The last one ends at row 398, and no journey goes
  // beyond column 24, so all fit into the 400 by 60 cells.
  const journeys = Array.from(
    { length: people / 4 },
    (_each, index): Required<Omit<GridProviderCell, 'metadata'>> => ({
      rowIndex: 1 + index * 4,
      rowExtent: 1 + ((index + 1) % 3),
      columnIndex: (index * 7) % 20,
      columnExtent: 3 + (index % 4),
      data: ['Trade fair', 'Training', 'Customer tour'][index % 3],
    }),
  );
  // Tells whether a journey covers the cell. The end of an extent is exclusive: a journey at row 5
  // with extent 3 covers rows 5 to 7, not 8.
  const isAway = (row: number, column: number) =>
    journeys.some(
      ({ rowIndex, rowExtent, columnIndex, columnExtent }) =>
        row >= rowIndex && row < rowIndex + rowExtent && column >= columnIndex && column < columnIndex + columnExtent,
    );
  const data: DataGridProvider = {
    async fetchByOffset({ rowOffset, rowCount, columnOffset, columnCount }) {
      // Cut at the last person: a request for 25 rows from offset 390 yields 10.
      const rows = Array.from({ length: Math.min(rowCount, people - rowOffset) }, (_each, at) => rowOffset + at);
      const columns = Array.from(
        { length: Math.min(columnCount, days - columnOffset) },
        (_each, at) => columnOffset + at,
      );
      // Cells under a journey are left out, so that no position is provided twice.
      const visits = rows.flatMap((rowIndex) =>
        columns
          .filter((column) => !isAway(rowIndex, column))
          .map((columnIndex) => ({ rowIndex, columnIndex, data: `${(rowIndex + columnIndex) % 4} visits` })),
      );
      return {
        rowOffset,
        rowCount: rows.length,
        columnOffset,
        columnCount: columns.length,
        totalRowCount: people,
        totalColumnCount: days,
        results: {
          databody: [...journeys, ...visits],
          rowHeader: rows.map((index) => ({ index, data: `Person ${index + 1}` })),
          columnHeader: columns.map((index) => ({ index, data: `Day ${index + 1}` })),
        },
      };
    },
    // The schedule never changes, so there are no events to report and listeners need not be kept.
    addEventListener() {},
    removeEventListener() {},
  };
  return { grid: { data, scrollPolicy: 'scroll' } };
}

/**
 * Keeps one observable array that the provider and the buttons share, so each button changes the
 * data and never touches the grid itself.
 */
function changing(): Sample {
  // Both the initial number of rows and the number of the next new one. It only grows, so ids stay
  // unique even after rows were removed: the first added visit is V300.
  let next = 300;
  const visits = new ObservableArray(Array.from({ length: next }, (_each, index) => visitAt(index)));
  const add = (count: number) => {
    // Puts the new rows on top in one assignment, so adding 200 rows replaces the value once and
    // not 200 times.
    visits.value = [...Array.from({ length: count }, () => visitAt(next++)), ...visits.peek()];
  };
  const change = () => {
    // Copies the second row and keeps its id, which is the key, so it remains the same row with a
    // new value. V1 goes from 40 to 45 minutes. With fewer than two rows nothing differs.
    visits.value = visits
      .peek()
      .map((visit, index) => (index === 1 ? { ...visit, Minutes: visit.Minutes + 5 } : visit));
  };
  return {
    grid: { data: new ArrayDataProvider(visits, { keyAttributes: 'id' }), scrollPolicy: 'scroll' },
    others: [
      make(
        'div',
        { className: 'workbench-row' },
        button('Add a visit', () => add(1)),
        button('Add 200', () => add(200)),
        button('Remove the third row', () => visits.splice(2, 1)),
        button('Change the second row', change),
      ),
    ],
  };
}

/**
 * The grid and the paging control get the same data source object, which is what connects them.
 * The 230 rows make ten pages of 25, the last with 5 rows.
 */
function pages(): Sample {
  const rows = Array.from({ length: 230 }, (_each, index) => visitAt(index));
  const data = new PagingDataGridDataSource(new ArrayDataGridDataSource(rows, { rowHeader: 'id' }));
  return { grid: { data }, others: [make('kx-paging-control', { data, pageSize: 25 })] };
}

/**
 * Builds three regions with four areas of three tours each. Ids are joined from the levels above,
 * such as NorthA1, because names like Tour 1 repeat and could not serve as keys. The view knows
 * which nodes are open, and the source wraps that view for the grid.
 */
function tree(): Sample {
  const regions = ['North', 'South', 'West'].map((name) => ({
    attr: { id: name, Place: name, Visits: 40 },
    children: ['A', 'B', 'C', 'D'].map((area) => ({
      attr: { id: name + area, Place: `${name}, area ${area}`, Visits: 10 },
      children: [1, 2, 3].map((tour) => ({ attr: { id: name + area + tour, Place: `Tour ${tour}`, Visits: 3 } })),
    })),
  }));
  const view = new FlattenedTreeDataSource(new JsonTreeDataSource(regions), { expanded: ['North'] });
  const source = new FlattenedTreeDataGridDataSource(view, { columns: ['Place', 'Visits'] });
  const renderer = ({ indexes, data }: CellContext) => {
    // The cell only knows its row index, so the node with its key and depth is looked up in the
    // view. Without a node, or outside the first column, the plain value is enough.
    const node = view.rows[indexes.row];
    if (!node || indexes.column > 0) return String(data);
    const indent = '\u2003'.repeat(node.depth);
    if (node.leaf) return indent + String(data);
    const icon = make('span', { className: 'vkm-icon', ariaHidden: 'true' });
    const opener = make('button', { type: 'button', className: 'dev-grids-opener' }, icon, String(data));
    // Asks the view for the state each time, so the icon and the state announced to screen readers
    // can't drift apart.
    const label = () => {
      const isOpen = view.isExpanded(node.key);
      icon.textContent = isOpen ? 'chevron_up' : 'chevron_down';
      opener.ariaExpanded = String(isOpen);
    };
    opener.onclick = async () => {
      // Goes through the source, not the view, and waits for it, because the label read afterwards
      // must show the new state.
      await (view.isExpanded(node.key) ? source.collapse(node.key) : source.expand(node.key));
      label();
    };
    label();
    return make('span', {}, indent, opener);
  };
  return { grid: { data: source, cell: { renderer }, header: { column: { style: 'width: 220px' } } } };
}

/**
 * Holds functions rather than finished samples, so each choice starts with fresh data and earlier
 * changes by the buttons are gone.
 */
const samples: Readonly<Record<string, () => Sample>> = {
  'Merged cells': schedule,
  'Changing rows': changing,
  Pages: pages,
  'A tree': tree,
};

export const piece: Piece = {
  title: 'Data for grids',
  render(host) {
    const container = make('div', { className: 'workbench-tile dev-grids' });
    const controls = make('div', {});
    const show = (name: string) => {
      const { grid, others = [] } = samples[name]?.() ?? { grid: {} };
      // Later arguments win, so a sample can replace the default selection mode.
      const element = Object.assign(
        document.createElement('kx-data-grid'),
        { selectionMode: { cell: 'multiple' } },
        grid,
      );
      element.setAttribute('aria-label', name);
      container.replaceChildren(element);
      // Also runs for samples without controls, where the empty list removes those of the previous
      // sample.
      controls.replaceChildren(...others);
    };
    host.append(choice(Object.keys(samples), show), container, controls);
    show('Merged cells');
  },
};
