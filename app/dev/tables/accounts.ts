/*
 * Shows the server's accounts in a table where rows can be edited and added, once the user has
 * entered a name and password. The table reads through the REST provider in `Accounts`, which
 * pages and sorts on the server. When the user finishes a row, a listener collects its input
 * fields and sends them. The record in the server's answer then goes into the provider as a
 * mutation, so that the table changes without loading the list again.
 */
import { RESTDataProvider } from 'kxs/kxrestdataprovider';
import type { CellContext, ColumnDefinition } from 'kxs/kxtable';
import 'kxs/kxtable';
import { defaultHost } from '../../auth/defaultHost.ts';
import { button } from '../button.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './tables.css';

type Account = Readonly<Record<string, unknown>>;

const url = `/gateway/${defaultHost}/crmRestApi/resources/latest/accounts`;

/**
 * Pairs of the record's attribute and its label. Columns and the row for new accounts both follow
 * this order, so their cells line up.
 */
const fields = [
  ['OrganizationName', 'Account'],
  ['City', 'City'],
  ['Country', 'Country'],
  ['PhoneNumber', 'Phone'],
  ['Type', 'Type'],
] as const;

/**
 * `valuesIn` finds the field by its `name`, so this must be the attribute that the server expects.
 * Null and undefined become an empty field instead of the words "null" or "undefined".
 */
const makeField = (name: string, label: string, value: unknown) =>
  make('input', { className: 'dev-tables-field', name, ariaLabel: label, value: String(value ?? '') });

/** Phone numbers are written from left to right in all languages. */
const makeText = (name: string, value: unknown) =>
  make('bdi', { dir: name === 'PhoneNumber' ? 'ltr' : 'auto' }, String(value ?? ''));

const columns: readonly ColumnDefinition[] = fields.map(([field, headerText], index) => ({
  id: field,
  headerText,
  field,
  resizable: 'enabled',
  minWidth: 110,
  frozenEdge: index === 0 ? 'start' : null,
  // Input fields exist just while the row is in edit mode, which is when `valuesIn` reads them.
  renderer: ({ cellContext, data }: CellContext) =>
    cellContext.mode === 'edit' ? makeField(field, headerText, data) : makeText(field, data),
}));

/** Returns the values in the input fields of a row. */
const valuesIn = (row: ParentNode): Account =>
  Object.fromEntries(Array.from(row.querySelectorAll('input[name]'), (field) => entryOf(field)));

/**
 * Makes a pair for `Object.fromEntries`. An undefined value would be left out of the request, as
 * `JSON.stringify` skips it.
 */
const entryOf = (field: Element) => [
  field.getAttribute('name'),
  field instanceof HTMLInputElement ? field.value : undefined,
];

/** Accounts that the user can edit on the company's server. */
class Accounts {
  readonly data: RESTDataProvider<Account>;

  constructor(private readonly authorization: string) {
    this.data = new RESTDataProvider<Account>({
      url,
      keyAttributes: 'PartyId',
      capabilities: { sort: { attributes: 'single' } },
      transforms: {
        fetchFirst: {
          // Translates the table's request into the server's parameters. Rows 25 to 49 sorted by
          // city give offset=25, limit=25 and an `orderBy` of "City:asc". The first sort criterion
          // is enough, because the provider declares that it sorts by a single attribute.
          request: ({ fetchParameters: { offset, size, sortCriteria } }) => {
            const query = new URLSearchParams({ offset: `${offset}`, limit: `${size}`, onlyData: 'true' });
            const [order] = sortCriteria ?? [];
            if (order) query.set('orderBy', `${order.attribute}:${order.direction === 'ascending' ? 'asc' : 'desc'}`);
            return new Request(`${url}?${query}`, { headers: this.#headers });
          },
          response: ({ status, body }) => {
            // Throwing makes the fetch fail, so that an error answer isn't taken for an empty
            // list.
            if (status !== 200) throw new Error(`The server answered ${status}`);
            // The defaults stand in for missing parts of the body: without `items` the list is
            // empty, and without `hasMore` the table stops asking for rows.
            const { items, hasMore }: { items: readonly Account[]; hasMore: boolean } = Object.assign(
              { items: [], hasMore: false },
              body,
            );
            return { data: items, hasMore };
          },
        },
      },
    });
  }

  /**
   * Saves first and changes the local data afterwards. If the request fails, the mutation is
   * skipped and the returned promise rejects. The row takes the record from the answer, which may
   * differ from what was typed.
   */
  async change(key: unknown, index: number, values: Account): Promise<void> {
    const account = await this.#send('PATCH', `${url}/${encodeURIComponent(String(key))}`, values);
    this.data.mutate({ update: this.#toMutation(account, index) });
  }

  /**
   * Creates the account on the server before the row appears, so that its key comes from the
   * answer. The row goes before `nextRowKey`, at index 0.
   */
  async add(values: Account, nextRowKey: unknown): Promise<void> {
    const account = await this.#send('POST', url, values);
    this.data.mutate({ add: { ...this.#toMutation(account, 0), addBeforeKeys: [nextRowKey] } });
  }

  /**
   * Keys, data, metadata and indexes describe the same row and must stay in step, with one entry
   * in each.
   */
  #toMutation(account: Account, index: number) {
    const { PartyId: key } = account;
    return { keys: new Set([key]), data: [account], metadata: [{ key }], indexes: [index] };
  }

  /**
   * Accepts any status from 200 to 299, since creating a record may be answered with 201.
   */
  async #send(method: string, address: string, values: Account): Promise<Account> {
    const response = await fetch(address, { method, headers: this.#headers, body: JSON.stringify(values) });
    if (!response.ok) throw new Error(`The server answered ${response.status}`);
    return response.json();
  }

  get #headers() {
    return { authorization: this.authorization, 'content-type': 'application/json' };
  }
}

function makeTable(accounts: Accounts): HTMLElement {
  // One empty field for each column, in the same order. The template is the row in which the user
  // types a new account.
  const cells = fields.map(([name, label]) => make('td', {}, makeField(name, label, '')));
  const template = make('template', { slot: 'addRowTemplate' });
  template.content.append(make('tr', {}, ...cells));
  const table = make('kx-table', {}, template);
  Object.assign(table, {
    data: accounts.data,
    columns,
    selectionMode: { row: 'multiple', column: 'multiple' },
    editMode: 'rowEdit',
    addRowDisplay: 'top',
    dnd: { drag: 'rows', reorder: { columns: 'enabled' } },
  });
  table.setAttribute('aria-label', 'Accounts');
  table.addEventListener('kxBeforeRowEditEnd', (event) => {
    // Returning without a call to `accept` lets a canceled edit end without a request.
    if (!(event instanceof CustomEvent) || event.detail.cancelEdit) return;
    const { parentElement, status } = event.detail.rowContext;
    // The table gets the promise itself, so it can learn whether the server took the change.
    event.detail.accept(accounts.change(status.rowKey, status.rowIndex, valuesIn(parentElement)));
  });
  table.addEventListener('kxBeforeRowAddEnd', (event) => {
    // The row for new accounts isn't a data row, so it is looked up by its class when the user
    // finishes it.
    const row = table.querySelector('.kx-table-add-row-placeholder');
    if (!(event instanceof CustomEvent) || event.detail.cancelAdd || !row) return;
    // The new account goes above the first visible row. An empty table has no such row, so the key
    // is null.
    event.detail.accept(accounts.add(valuesIn(row), table.getDataForVisibleRow(0)?.key ?? null));
  });
  return make('div', { className: 'workbench-tile dev-tables' }, table);
}

export const piece: Piece = {
  title: 'Accounts of the server',
  render(host) {
    const user = labelledInput('Name', 'niamh.doyle');
    const password = labelledInput('Password', '', { type: 'password', autocomplete: 'off' });
    const container = make('div');
    const show = button('Show', () => {
      // Basic authentication expects the name and password joined by a colon and encoded as
      // Base64. The fields are read at each press, and a new `Accounts` and table replace the old
      // ones, so no rows remain from another user.
      const accounts = new Accounts(`Basic ${btoa(`${user.input.value}:${password.input.value}`)}`);
      container.replaceChildren(makeTable(accounts));
    });
    host.append(make('div', { className: 'workbench-form' }, user.field, password.field, show), container);
  },
};
