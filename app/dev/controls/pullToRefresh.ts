/*
 * Attaches pull-to-refresh to a list that stands in for real data. A refresh waits 1.5 seconds and
 * then writes a rising count into the first row, so each completed one can be seen.
 */
import { PullToRefresh } from 'kxs/kxpulltorefresh';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './pullToRefresh.css';

const visits = ['Ballymore Creamery', 'Mallow plant', 'Kinsale Fisheries', 'Tralee Cold Store', 'Cobh Harbour'];

export const piece: Piece = {
  title: 'Pull to refresh',
  render(host) {
    const rows = Array.from({ length: 20 }, (_, index) => make('p', {}, visits[index % visits.length] ?? ''));
    // The tab index lets the keyboard reach the list, which a plain div wouldn't allow.
    const list = make('div', { className: 'pull-sample', tabIndex: 0 }, ...rows);
    host.append(make('p', { className: 'workbench-note' }, 'Pull the list down, or press Tab.'), list);
    let count = 0;
    const refresh = async () => {
      await new Promise((resolve) => setTimeout(resolve, 1500));
      count += 1;
      rows[0]?.replaceChildren(`Refreshed: ${count}`);
    };
    PullToRefresh.attach(list, refresh, { primaryText: 'Your visits', secondaryText: 'Release to refresh' });
    return () => PullToRefresh.detach(list);
  },
};
