/*
 * Shows a grid whose area rows open to reveal four tours each. The data provider stores just the
 * set of open areas and derives the visible rows from it. When the grid raises an expand or
 * collapse request, the listener hands the row index to the provider, which changes the set and
 * then reports the added or removed rows.
 */
import 'kxs/kxdatagrid';
import type { HeaderContext } from 'kxs/kxdatagrid';
import {
  type DataGridProvider,
  DataGridProviderAddEvent,
  DataGridProviderRemoveEvent,
  type GridProviderEvents,
  type GridProviderRequest,
} from 'kxs/kxdatagridprovider';
import { ProviderEventTarget } from 'kxs/kxeventtarget';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './grids.css';

/** Provides areas and their tours. The header of an area expands and collapses its tours. */
class Tours extends ProviderEventTarget<GridProviderEvents> implements DataGridProvider {
  readonly #openAreas = new Set<string>(['North']);

  /**
   * Rebuilt on each read, so a row index holds only until the next toggle. With just North open
   * there are nine rows: North at 0, its tours at 1 to 4, East at 5.
   */
  get #rows(): readonly { readonly area: string; readonly tour?: number }[] {
    return ['North', 'East', 'South', 'West', 'Islands'].flatMap((area) => [
      { area },
      ...(this.#openAreas.has(area) ? [1, 2, 3, 4].map((tour) => ({ area, tour })) : []),
    ]);
  }

  async fetchByOffset({ rowOffset, rowCount, columnOffset, columnCount }: GridProviderRequest) {
    const rows = this.#rows.slice(rowOffset, rowOffset + rowCount);
    const days = ['Monday', 'Tuesday', 'Wednesday'].slice(columnOffset, columnOffset + columnCount);
    // The 14 of an area is the sum of its four tours on any day. On Monday (day 0) they have 3, 4,
    // 5 and 2 visits.
    const visitsOf = (tour: number | undefined, day: number) => (tour === undefined ? 14 : 2 + ((tour + day) % 4));
    return {
      rowOffset,
      rowCount: rows.length,
      columnOffset,
      columnCount: days.length,
      totalRowCount: this.#rows.length,
      totalColumnCount: 3,
      results: {
        databody: rows.flatMap(({ tour }, row) =>
          days.map((_day, column) => ({
            rowIndex: rowOffset + row,
            columnIndex: columnOffset + column,
            data: `${visitsOf(tour, columnOffset + column)} visits`,
          })),
        ),
        rowHeader: rows.map(({ area, tour }, at) => ({
          index: rowOffset + at,
          data: tour === undefined ? area : `Tour ${tour}`,
          metadata: tour === undefined ? { expanded: this.#openAreas.has(area) ? 'expanded' : 'collapsed' } : {},
        })),
        columnHeader: days.map((day, at) => ({ index: columnOffset + at, data: day })),
      },
    };
  }

  /**
   * Expects the index of an area row, because the reported range starts at the row after it. An
   * index past the end does nothing.
   */
  toggle(index: number): void {
    const { area } = this.#rows[index] ?? {};
    if (area === undefined) return;
    const detail = { axis: 'row', ranges: [{ offset: index + 1, count: 4 }] } as const;
    // The result of delete tells whether the area was open and so decides the event. The set
    // changes before the event goes out, so a fetch made in response already sees the new rows.
    const wasOpen = this.#openAreas.delete(area);
    if (!wasOpen) this.#openAreas.add(area);
    this.dispatchEvent(wasOpen ? new DataGridProviderRemoveEvent(detail) : new DataGridProviderAddEvent(detail));
  }
}

export const piece: Piece = {
  title: 'Grid with expandable rows',
  render(host) {
    const data = new Tours();
    const isTour = (name: unknown) => String(name).startsWith('Tour');
    const row = {
      style: ({ data: name }: HeaderContext) => `width: 128px${isTour(name) ? '; padding-inline-start: 36px' : ''}`,
    };
    const grid = Object.assign(document.createElement('kx-data-grid'), {
      data,
      scrollPolicy: 'scroll',
      header: { row },
    });
    grid.setAttribute('aria-label', 'Visits by area');
    for (const type of ['kxExpandRequest', 'kxCollapseRequest'] as const) {
      grid.addEventListener(type, (event) => {
        // Both requests end in the same toggle: the state kept by the provider decides the
        // direction, not the type of the event.
        if (event instanceof CustomEvent) data.toggle(event.detail.item.index);
      });
    }
    host.append(make('div', { className: 'workbench-tile dev-grids' }, grid));
  },
};
