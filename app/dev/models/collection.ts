/*
 * Lists the accounts of a REST service in steps of ten and lets the user create, rename and delete
 * them. Open reloads the collection and shows the first range, Next page adds another, and Create
 * saves an account and then opens the list again. They share a map from model to row, whose size
 * is both the displayed count and the offset of the next range. Renaming and deleting go directly
 * through the model.
 */
import { Collection, Model } from 'kxs/kxmodel';
import { defaultHost } from '../../auth/defaultHost.ts';
import { button } from '../button.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './models.css';

const pageSize = 10;

/** Creates a row for an account whose name can be edited. Shows the new name as soon as the server has saved it. */
function makeRow(account: Model): HTMLElement {
  // An account without a name gives an empty field instead of the word "undefined".
  const nameOf = () => String(account.get('OrganizationName') ?? '');
  const { field, input } = labelledInput('Account', nameOf());
  // Doesn't touch the row itself: that happens in the collection's remove handler, once the server
  // has confirmed.
  const remove = button('Delete', () => account.destroy({ wait: true }));
  const showName = () => {
    input.value = nameOf();
    remove.ariaLabel = `Delete ${nameOf()}`;
  };
  showName();
  input.addEventListener('change', () => {
    // Sends only the name, and leaves the model unchanged until the server agrees. After an error,
    // showName therefore puts the old name back into the field.
    account.save({ OrganizationName: input.value }, { patch: true, wait: true, success: showName, error: showName });
  });
  return make('li', { className: 'dev-models-row' }, field, remove);
}

export const piece: Piece = {
  title: 'Collection of a REST service',
  render(host) {
    const user = labelledInput('Name', 'niamh.doyle');
    const password = labelledInput('Password', '', { type: 'password', autocomplete: 'off' });
    const name = labelledInput('Name of a new account');
    const status = make('p', { className: 'workbench-note', role: 'status' });
    const list = make('ul', { className: 'workbench-log' });

    const oauth = {
      // Reads the fields on each call, so that credentials typed after rendering are used.
      getHeader: () => ({ Authorization: `Basic ${btoa(`${user.input.value}:${password.input.value}`)}` }),
    };
    const accounts = new Collection(undefined, {
      // Records send their own requests, possibly to another URL, so they need the credentials too.
      model: Model.extend({ idAttribute: 'PartyId', oauth }),
      url: `/gateway/${defaultHost}/crmRestApi/resources/latest/accounts`,
      oauth,
      comparator: 'CreationDate',
      sortDirection: -1,
      fetchSize: pageSize,
    });

    const rows = new Map<Model, HTMLElement>();
    const showCount = () => {
      status.textContent = `${rows.size} of ${accounts.totalResults ?? 0} accounts`;
    };
    const showNext = async () => {
      // With ten rows on display, this asks for the range that starts at index 10.
      const { models } = await accounts.setRangeLocal(rows.size, pageSize);
      for (const account of models) {
        // An account that is already listed keeps its row, which append merely moves to the end,
        // so overlapping ranges don't create duplicates.
        const row = rows.get(account) ?? makeRow(account);
        rows.set(account, row);
        list.append(row);
      }
      showCount();
    };
    const open = async () => {
      // Must happen before showNext, which would otherwise continue after the old rows.
      rows.clear();
      list.replaceChildren();
      await accounts.refresh();
      await showNext();
    };
    const create = async () => {
      await accounts.create({ OrganizationName: name.input.value }, { wait: true });
      // Not reached if creating fails, so the typed name remains for another attempt.
      name.input.value = '';
      await open();
    };
    accounts.on('remove', (account: Model) => {
      const row = rows.get(account);
      // Looked up before the row is removed, because a detached row has no siblings.
      const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
      // Moves the focus to the neighbour's button if it was in the deleted row, where it would
      // otherwise be lost.
      if (row?.contains(document.activeElement)) neighbour?.querySelector('button')?.focus();
      row?.remove();
      rows.delete(account);
      showCount();
    });
    accounts.on('error', (_target: unknown, error: unknown) => {
      status.textContent = String(error);
    });

    let isBusy = false;
    /** Ignores further taps while an action is running, so that a double tap doesn't create two accounts. */
    const run = (work: () => Promise<void>) => async () => {
      if (isBusy) return;
      isBusy = true;
      try {
        await work();
      } catch (error) {
        status.textContent = String(error);
      } finally {
        // Also runs after a failure, without which the three buttons would stay blocked.
        isBusy = false;
      }
    };
    host.append(
      make('div', { className: 'workbench-form' }, user.field, password.field, name.field),
      make(
        'div',
        { className: 'workbench-row' },
        button('Open', run(open)),
        button('Next page', run(showNext)),
        button('Create', run(create)),
      ),
      status,
      list,
    );
    return () => void accounts.abort();
  },
};
