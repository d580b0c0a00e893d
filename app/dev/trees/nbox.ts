import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxnbox';
import type { NBoxCellOptions } from 'kxs/kxnbox-toolkit';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const people = [
  'Aoife Byrne',
  'Marek Novák',
  'Sofía Ruiz',
  'Jonas Weber',
  'Niamh Kelly',
  'Omar Haddad',
  'Eva Lind',
  'Tom Price',
];
const rows = ['Low', 'Medium', 'High'].map((label) => ({ id: label.toLowerCase(), label }));
const labels = [
  ['Needs help', 'Solid', 'Expert'],
  ['On the way', 'Core', 'Strong'],
  ['Rough diamond', 'Rising', 'Star'],
];

const cells: readonly NBoxCellOptions[] = rows.flatMap((row, up) =>
  rows.map((column, across) => ({
    row: row.id,
    column: column.id,
    label: labels[up]?.[across] ?? '',
    showCount: 'on',
  })),
);

const staff = (count: number) =>
  Array.from({ length: count }, (_, index) => {
    const label = `${people[index % people.length]}${index < people.length ? '' : ` ${Math.floor(index / people.length) + 1}`}`;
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
        background: ['teal', 'red', 'neutral'][index % 3],
      },
    };
  });

const samples: Readonly<Record<string, readonly [count: number, properties: Readonly<Record<string, unknown>>]>> = {
  'Eight people by performance and potential': [8, { hoverBehavior: 'dim' }],
  'Ninety: cells that have no room tell how many there are': [90, {}],
  'One cell grown, the others small': [40, { maximizedRow: 'high', maximizedColumn: 'medium' }],
  'In groups within their cells': [60, { groupBehavior: 'withinCell' }],
  'In groups across the grid, one open': [60, { groupBehavior: 'acrossCells', _drawer: { id: 'South' } }],
  'Only their numbers': [60, { cellContent: 'counts' }],
  Nobody: [0, {}],
};

export const piece: Piece = {
  title: 'N-box',
  render(host) {
    for (const [title, [count, properties]] of Object.entries(samples)) {
      const nbox = document.createElement('kx-nbox');
      nbox.dataset.kxBindingProvider = 'none';
      nbox.setProperties({
        data: new ArrayDataProvider(staff(count), { keyAttributes: 'id' }),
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
