import { createDemoData } from 'definition';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxtable';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './tables.css';

const accounts = createDemoData({ accounts: 200 }).accounts ?? [];

const columns = [
  { headerText: 'Account', field: 'OrganizationName' },
  { headerText: 'City', field: 'City' },
  { headerText: 'Country', field: 'Country' },
];

export const piece: Piece = {
  title: 'Tables',
  render(host) {
    host.dataset.kxBindingProvider = 'none';
    const data = new ArrayDataProvider(accounts, { keyAttributes: 'PartyId' });
    const table = Object.assign(document.createElement('kx-table'), {
      data,
      columns,
      selectionMode: { row: 'multiple' } as const,
    });
    table.setAttribute('aria-label', 'Accounts');
    host.append(make('div', { className: 'workbench-tile dev-tables' }, table));
  },
};
