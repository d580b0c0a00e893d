/*
 * Connects a router to a module element, and keeps the current route in the URL. A button changes
 * the route, the module adapter fetches the view and the page class for it, and a subscription
 * hands the resulting configuration to the element. A second adapter reports the path for the
 * status line. A checkbox can object to a change before it happens.
 */
import 'kxs/kxmodule';
import { CoreRouter } from 'kxs/kxcorerouter';
import { ModuleRouterAdapter } from 'kxs/kxmodulerouteradapter';
import { ObservableRouterAdapter } from 'kxs/kxobservablerouteradapter';
import { UrlParamAdapter } from 'kxs/kxurlparamadapter';
import { button } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './routing.css';

const tile = (text: string) => `<div class="workbench-tile"><strong>${text}</strong></div>`;

/**
 * The keys have to match the paths that the module adapter requests, so a new route needs an entry
 * here as well as in the router's list.
 */
const views: Readonly<Record<string, string>> = {
  'views/customers.html': tile('Customers'),
  'views/customer.html': tile('Customer <kx-bind-text value="[[id]]"></kx-bind-text>'),
};

interface RouteState {
  /**
   * The type is unknown because the value can come from a URL that was edited by hand, not just
   * from the buttons.
   */
  readonly params: { readonly id?: unknown };
}

/**
 * Serves as the view model of both pages. The customer view binds to its id, which stays undefined
 * for the list.
 */
class RoutedPage {
  readonly id: unknown;

  constructor({ params }: RouteState) {
    this.id = params.id;
  }
}

export const piece: Piece = {
  title: 'Router with modules',
  render(host) {
    const router = new CoreRouter([{ path: '', redirect: 'customers' }, { path: 'customers' }, { path: 'customer' }], {
      urlAdapter: new UrlParamAdapter(),
    });
    // Answers the adapter's requests from memory: "views/customer.html" gives its markup, and a
    // path that isn't in the table gives the page class.
    const modules = new ModuleRouterAdapter(router, { require: async (path) => views[path] ?? RoutedPage });
    const currentRoute = new ObservableRouterAdapter(router);
    const status = make('p', { className: 'workbench-note', role: 'status' });
    const module = make('kx-module', { config: modules.configObservable.value });
    const ends = [
      modules.configObservable.subscribe((config) => {
        module.config = config;
      }),
      currentRoute.path.subscribe((path) => {
        status.textContent = `Path: ${path}`;
      }),
    ];
    const stayCheckbox = make('input', { type: 'checkbox' });
    // Passes false while the box is ticked, which tells the router not to leave the page.
    router.beforeStateChange.subscribe(({ accept }) => accept(!stayCheckbox.checked));

    const open = (id: number) =>
      button(`Customer ${id}`, () =>
        router.go({ path: 'customer', params: { id } }).catch((error: Error) => {
          // Shows why a change didn't take place, and keeps the rejection from going unhandled.
          status.textContent = error.message;
        }),
      );
    const list = button('Customers', () => {
      // Navigates by setting the observable path, where the other buttons call the router.
      currentRoute.path.value = 'customers';
    });
    // A URL that was edited by hand may refer to a page that doesn't exist.
    router.sync().catch(() => router.go({ path: '' }));
    host.classList.add('dev-routing');
    host.append(
      make('div', { className: 'workbench-row' }, list, open(1), open(2)),
      make('label', { className: 'workbench-row' }, stayCheckbox, 'Unsaved changes: stay on this page'),
      status,
      module,
    );
    return () => {
      // The subscriptions end first, so nothing updates the elements while the adapters and the
      // router are taken down.
      for (const end of ends) end();
      modules.destroy();
      currentRoute.destroy();
      router.destroy();
      // Drops the query, where the route's parameters are, but keeps the hash, by which the
      // workbench finds its piece. This comes after the router's end, so that it doesn't change a
      // URL that the router still manages.
      history.replaceState(null, '', location.pathname + location.hash);
    };
  },
};
