/*
 * Shows a grid of three rows and three columns with people in its cells, once for each sample. The
 * samples pair a list of nodes with optional properties, and are built when the module loads,
 * including the one with 5,000 people. Rendering wraps each list in a new data provider and
 * combines the shared grid settings with the sample's properties.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxnbox';
import type { NBoxCellOptions, NBoxNodeOptions } from 'kxs/kxnbox-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const names = [
  'Aoife Byrne',
  'Marek Novák',
  'Sofía Ruiz',
  'Jonas Weber',
  'Niamh Kelly',
  'Omar Haddad',
  'Eva Lind',
  'Tom Price',
];
/**
 * Serves as both the rows and the columns of the grid. Nodes and cells refer to the ids "low",
 * "medium" and "high".
 */
const rows = ['Low', 'Medium', 'High'].map((label) => ({ id: label.toLowerCase(), label }));
/**
 * The outer index is the row and the inner one the column, both from low to high: labels[0][2],
 * "Expert", belongs to the low row and the high column.
 */
const labels = [
  ['Needs help', 'Solid', 'Expert'],
  ['On the way', 'Core', 'Strong'],
  ['Rough diamond', 'Rising', 'Star'],
];

/**
 * Combines each row with each column, which gives nine cells.
 */
const cells: readonly NBoxCellOptions[] = rows.flatMap((row, rowIndex) =>
  rows.map((column, columnIndex) => ({
    row: row.id,
    column: column.id,
    label: labels[rowIndex]?.[columnIndex] ?? '',
    showCount: 'on',
  })),
);

/**
 * The people depend only on their index, so each run gives the same ones. Index 5 gets row 35 % 3
 * = 2, "high", and column (25 + 1) % 3 = 2, also "high". The initials are the first two capitals
 * of the label, including accented ones, so a number at the end doesn't affect them.
 */
const createPeople = (count: number): readonly NBoxNodeOptions[] =>
  Array.from({ length: count }, (_, index) => {
    // Names repeat after eight people and then get a number: index 17 has the second name followed
    // by 3.
    const label = `${names[index % names.length]}${index < names.length ? '' : ` ${Math.floor(index / names.length) + 1}`}`;
    // The row follows the same cycle, because index * 7 and index have the same remainder when
    // divided by 3. A whole team therefore sits in one row, spread over the columns.
    const team = ['North', 'South', 'Export'][index % 3] ?? '';
    return {
      id: index,
      row: rows[(index * 7) % 3]?.id ?? '',
      column: rows[(index * 5 + Math.floor(index / 4)) % 3]?.id ?? '',
      label,
      secondaryLabel: team,
      groupCategory: team,
      categories: [team],
      indicatorColor: `var(--series-${(index % 3) + 1})`,
      icon: {
        initials: label.replace(/[^A-ZÀ-Ý]/g, '').slice(0, 2),
        background: ['teal', 'red', 'neutral'][index % 3] ?? 'neutral',
      },
    };
  });

/**
 * The row "none" isn't among the rows of the grid, so the last node refers to no cell.
 */
const unusualNodes: readonly NBoxNodeOptions[] = [
  {
    id: 'long',
    row: 'high',
    column: 'high',
    label: 'Maximiliane Freifrau von Hohenlohe-Waldenburg zu Schillingsfürst',
  },
  { id: 'arabic', row: 'high', column: 'high', label: 'عمر حداد' },
  { id: 'nameless', row: 'low', column: 'low' },
  { id: 'nowhere', row: 'none', column: 'low', label: 'Without a place' },
];

/**
 * Encoded because characters such as quotes, spaces and angle brackets can't stand as they are in
 * a URL.
 */
const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><rect width="9" height="9" fill="teal"/><circle cx="4.5" cy="4" r="3" fill="white"/></svg>',
)}`;

/** All nodes have the size of the first one, but their icons can have their own sizes. */
const iconSizes: readonly NBoxNodeOptions[] = [
  { id: 'small', column: 'low', icon: { source: picture, width: 20, height: 20 } },
  { id: 'shape', column: 'medium', icon: { shape: 'diamond', color: 'var(--accent)' } },
  { id: 'wide', column: 'high', icon: { source: picture, width: 90, height: 60, borderRadius: '8px' } },
  { id: 'initials', column: 'high', icon: { initials: 'AB', background: 'teal' } },
].map((node, index) => ({ ...node, row: 'high', label: names[index] ?? '' }));

/**
 * Property names and values aren't checked by the compiler, as the type accepts any record.
 */
type Sample = readonly [people: readonly NBoxNodeOptions[], properties?: Readonly<Record<string, unknown>>];

/**
 * The first node sets the size for all, so slicing the icons changes that size: slice(2) starts
 * with the icon of 90 by 60, and slice(1) with the diamond.
 */
const samples: Readonly<Record<string, Sample>> = {
  'Eight people by performance and potential': [createPeople(8), { hoverBehavior: 'dim' }],
  '90 people: the last node of a full cell shows the others': [createPeople(90)],
  'One maximized cell': [createPeople(40), { maximizedRow: 'high', maximizedColumn: 'medium' }],
  'Grouped within their cells': [createPeople(60), { groupBehavior: 'withinCell' }],
  'Grouped across the grid, with one group open': [
    createPeople(60),
    { groupBehavior: 'acrossCells', _drawer: { id: 'South' } },
  ],
  'Only the number of people': [createPeople(60), { cellContent: 'counts' }],
  '5,000 people': [createPeople(5000), { maximizedRow: 'low', maximizedColumn: 'low' }],
  'Long, foreign and missing names, and a person in an unknown row': [unusualNodes],
  'Icons of different sizes': [iconSizes],
  'Icons that are wider than a cell': [iconSizes.slice(2)],
  'Icons only': [iconSizes.slice(1).map(({ label: _, ...node }) => node)],
  Nobody: [[]],
};

export const piece: Piece = {
  title: 'N-box',
  render(host) {
    for (const [title, [people, properties]] of Object.entries(samples)) {
      const nbox = document.createElement('kx-nbox');
      // The sample's properties come last, so they can replace the shared settings.
      nbox.setProperties({
        data: new ArrayDataProvider([...people], { keyAttributes: 'id' }),
        ...{
          rows,
          columns: rows,
          cells,
          rowsTitle: 'Potential',
          columnsTitle: 'Performance',
          animationOnDataChange: 'auto',
        },
        ...properties,
      });
      host.append(make('h2', { textContent: title }), nbox);
    }
    return undefined;
  },
};
