/*
 * Shows paging controls for data of various sizes, and one that turns the pages of a film strip.
 * The samples build their data with rowsOf, whose rows consist of nothing but an id, whereas the
 * control below the strip takes over the strip's own paging model. The strip comes first, and the
 * samples follow once it's ready.
 */
import 'kxs/kxfilmstrip';
import 'kxs/kxpagingcontrol';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './pages.css';

type Control = HTMLElementTagNameMap['kx-paging-control'];

function rowsOf(count: number): PagingDataProviderView {
  const rows = Array.from({ length: count }, (_, id) => ({ id }));
  return new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
}

/**
 * The functions create the data only when rendering. 2400 rows with 25 per page make 96 pages, 12
 * rows fit on one, and the growing list of 60 rows needs three steps of 20.
 */
const samples: Readonly<Record<string, () => Partial<Control>>> = {
  'Many pages': () => ({ data: rowsOf(2400), pageSize: 25 }),
  'One page': () => ({ data: rowsOf(12), pageSize: 25 }),
  Nothing: () => ({ data: rowsOf(0) }),
  'From top to bottom': () => ({
    data: rowsOf(100),
    pageOptions: { type: 'dots', orientation: 'vertical' },
  }),
  'A list that grows': () => ({ data: rowsOf(60), pageSize: 20, mode: 'loadMore' }),
  'A list that exceeds the maximum': () => ({
    data: rowsOf(60),
    pageSize: 20,
    mode: 'loadMore',
    loadMoreOptions: { maxCount: 20 },
  }),
};

const reports = ['Open pipeline by stage', 'Open leads by rank', 'Sales funnel', 'Leads by source'];

/** Shows one report per page, with a paging control below. */
async function showReports(host: HTMLElement): Promise<void> {
  const items = reports.map((report) => make('div', { className: 'workbench-strip-item' }, report));
  const pages = { maxItemsPerPage: 1, arrowVisibility: 'hidden' } as const;
  const strip = make('kx-film-strip', { className: 'workbench-strip', ...pages }, ...items);
  strip.setAttribute('aria-label', 'Reports');
  const control = make('kx-paging-control', { pageOptions: { type: 'dots' } });
  host.append(make('h3', {}, 'With a film strip'), strip, control);
  // The strip has to be in the page and finished before its paging model is read, so the control
  // starts out without data.
  await Context.getContext(strip).getBusyContext().whenReady();
  control.data = strip.getPagingModel();
}

export const piece: Piece = {
  title: 'Paging control',
  async render(host) {
    // If this fails, the promise rejects and the samples below aren't added.
    await showReports(host);
    for (const [name, properties] of Object.entries(samples)) {
      host.append(make('h3', {}, name), make('kx-paging-control', properties()));
    }
  },
};
