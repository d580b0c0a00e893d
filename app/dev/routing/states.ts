/*
 * Shows a router whose `accounts` state has a nested router for tabs, beside a line that names the
 * current states and a note kept in the address. The buttons start navigation, and each finished
 * transition calls `show`, which reads the router chain and the stored note again. The checkbox
 * feeds the `canExit` callback, so while it is checked, the states that have this callback refuse
 * to be left. The root router is shared, so the cleanup disposes of it.
 */
import { Router } from 'kxs/kxrouter';
import { button } from '../button.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './routing.css';

/** Sets up routes: accounts have tabs, and an order has a number. */
function configure(canLeave: () => boolean): Router {
  const root = Router.rootInstance;
  // Keeps the routes out of the part of the URL after "#", which the workbench uses for its own state.
  Router.defaults.urlAdapter = new Router.urlParamAdapter();
  root.configure({
    home: { isDefault: true, label: 'Home', canExit: canLeave },
    accounts: { label: 'Accounts' },
    'order/{number}': { label: 'Order', canExit: canLeave },
  });
  root.createChildRouter('tabs', 'accounts').configure({
    all: { isDefault: true, label: 'All', canExit: canLeave },
    near: { label: 'Close by', canExit: canLeave },
  });
  return root;
}

export const piece: Piece = {
  title: 'Router with states',
  render(host) {
    const status = make('p', { className: 'workbench-tile', role: 'status' });
    const stayCheckbox = make('input', { type: 'checkbox' });
    const note = labelledInput('Note in the address');
    const root = configure(() => !stayCheckbox.checked);

    const show = () => {
      // A router without a current state adds nothing. The path `accounts/near` gives "Accounts ›
      // Close by", and `order/4711` gives "Order 4711", because parameter values follow the label.
      const states = root.currentChain.flatMap((router) => router.currentState.peek() ?? []);
      const texts = states.map(({ label, parameters }) => [label, ...Object.values(parameters)].join(' '));
      status.textContent = texts.join(' › ') || 'No page has this address';
      note.input.value = String(root.retrieve() ?? '');
    };
    // Passes the parts as an array, so `order/4711` becomes `['order', '4711']`.
    const go = (path: string) => button(path, () => root.go(path.split('/')));
    const goToTab = button('accounts/near', () => root.go('/accounts/near'));
    note.input.addEventListener('change', () => root.store(note.input.value || undefined));
    // Added before `sync`, so that the first transition is shown too.
    Router.transitionedToState.add(show);
    // A URL that was edited by hand may be unreadable.
    Router.sync().catch(() => root.go('home'));

    host.classList.add('dev-routing');
    host.append(
      status,
      make('div', { className: 'workbench-row' }, go('home'), go('accounts'), goToTab, go('order/4711')),
      make('label', { className: 'workbench-row' }, stayCheckbox, 'Unsaved changes: stay on this page'),
      make('div', { className: 'workbench-form' }, note.field),
    );
    return () => {
      root.dispose();
      // Drops the query and keeps the part after "#", which belongs to the workbench.
      history.replaceState(null, '', location.pathname + location.hash);
    };
  },
};
