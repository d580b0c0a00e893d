/*
 * Drives the paging control in a real page with clicks, typing, touch events and direct calls, and
 * compares the page of the data with what is drawn and focused. The data is often a film strip
 * model from `makeModel`, which `show` puts into a fresh control; a provider view, a hand-written
 * data source and a grid source cover the other paths. Parts are looked up by sub-ID through
 * `getPart`. The control redraws asynchronously, so the tests wait with `page.settle()` or poll
 * before they read results.
 */
import axe from 'axe-core';
import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatagrid';
import { FilmStripPagingModel } from 'kxs/kxfilmstrip';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataGridDataSource } from 'kxs/kxpagingdatagriddatasource';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { EventSourceBase } from '../../kernel/eventSource.ts';
import 'kxs/kxpagingcontrol';

type Control = HTMLElementTagNameMap['kx-paging-control'];

const page = useTestPage();

// `Logger` is shared by the tests, so a mock of `Logger.error` left in place would hide the errors
// of later ones.
afterEach(() => vi.restoreAllMocks());

/** Creates the paging model of a film strip with one item per page. */
async function makeModel(count: number): Promise<FilmStripPagingModel> {
  const paging = new FilmStripPagingModel();
  paging.setTotalSize(count);
  // With one item per page, the total size is also the number of pages: 10 items give the pages 0
  // to 9.
  await paging.setPage(0, { pageSize: 1 });
  return paging;
}

const show = (properties: Partial<Control>) => page.show('<kx-paging-control></kx-paging-control>', properties);

/**
 * Describes the page list as texts, with a star before the link that has `aria-current`. If a link
 * contains an element with `dir`, just the text of that element counts.
 */
const getLinks = (control: Control) =>
  [...control.querySelectorAll('.kx-pagingcontrol-nav-pages > *')].map(
    (link) => (link.ariaCurrent ? '*' : '') + (link.querySelector('[dir]') ?? link).textContent,
  );

/**
 * Throws for a missing part, so that a test fails with its name. `index` matters for "nav-page"
 * and counts from 0: index 3 is the link labelled 4.
 */
const getPart = (control: Control, subId: string, index?: number): HTMLElement => {
  const node = control.getNodeBySubId({ subId: `kx-pagingcontrol-${subId}`, index });
  if (!(node instanceof HTMLElement)) throw new Error(`There is no ${subId}.`);
  return node;
};

const press = async (element: Element) => {
  await userEvent.click(element);
  await page.settle();
};

describe('pages', () => {
  it('can be turned with links, arrows and the input, and the focus stays nearby', async () => {
    const data = await makeModel(10);
    const control = await show({ data, overflow: 'hidden', pageOptions: { maxPageLinks: 5 } });
    // Gaps don't count towards `maxPageLinks`: 1, 2, 3, 4 and 10 are the five links.
    expect(getLinks(control)).toEqual(['*1', '2', '3', '4', '...', '10']);
    expect([getPart(control, 'nav-previous').ariaDisabled, getPart(control, 'nav-previous').tabIndex]).toEqual([
      'true',
      -1,
    ]);
    await press(getPart(control, 'nav-page', 3));
    expect(getLinks(control)).toEqual(['1', '...', '3', '*4', '5', '...', '10']);
    // Page 3 is now current, so the focus is on its neighbour with index 4, labelled 5. The index
    // is a string because it is read from an attribute.
    expect(control.getSubIdByNode(document.activeElement ?? control)).toEqual({
      subId: 'kx-pagingcontrol-nav-page',
      index: '4',
    });
    await press(getPart(control, 'nav-last'));
    // On the last page the focus moves to the arrow that still leads somewhere.
    expect([data.getPage(), document.activeElement]).toEqual([9, getPart(control, 'nav-previous')]);
    expect(control.querySelector('[role="status"]')?.textContent).toBe('Page 10');
    const input = getPart(control, 'nav-input').querySelector('input');
    if (!input) throw new Error('There is no field.');
    // The field counts from 1. There is no page 11, so the data stays on page 9, while 3 leads to
    // page 2.
    for (const [typed, expected] of [
      ['11', 9],
      ['3', 2],
    ] as const) {
      await userEvent.fill(input, typed);
      await userEvent.keyboard('{Enter}');
      await page.settle();
      expect(data.getPage()).toBe(expected);
    }
    const { violations } = await axe.run(page.host);
    expect(violations.map(({ id }) => id)).toEqual([]);
  });

  it('show the current number again after a failed request', async () => {
    const data = await makeModel(10);
    const control = await show({ data });
    const input = getPart(control, 'nav-input').querySelector('input');
    if (!input) throw new Error('There is no field.');
    // The rejection makes the control queue a refresh, which replaces the typed 4 with the current
    // number 1.
    vi.spyOn(data, 'setPage').mockRejectedValue(new Error('No connection'));
    vi.spyOn(Logger, 'error').mockReturnValue();
    await userEvent.fill(input, '4');
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => input.value).toBe('1');
  });

  it('can be turned with a slow click on a link, whatever was typed into the input before', async () => {
    const data = await makeModel(10);
    const control = await show({ data, overflow: 'hidden', pageOptions: { maxPageLinks: 5 } });
    const input = getPart(control, 'nav-input').querySelector('input');
    // A typed 3 means page 2, but the link with index 3 means page 3, so the result tells which of
    // them won. 99 is beyond the last page.
    for (const [typed, link] of [
      ['3', 3],
      ['99', 4],
    ] as const) {
      await userEvent.fill(input ?? control, typed);
      const { top } = getPart(control, 'nav-page', link).getBoundingClientRect();
      // The button stays down for 100 ms. The field loses the focus at the press, so anything this
      // sets off can happen before the release, and a link that moved meanwhile would be missed.
      await userEvent.click(getPart(control, 'nav-page', link), { delay: 100 });
      await page.settle();
      expect([data.getPage(), getPart(control, 'nav-page', link).getBoundingClientRect().top]).toEqual([link, top]);
    }
  });

  it('requested at the same time lead to a single turn, to the page requested last', async () => {
    const data = await makeModel(5);
    const control = await show({ data });
    // Spying starts after `show`, so the request for the initial page isn't counted.
    const setPage = vi.spyOn(data, 'setPage');
    const results = [control.page(1), control.page(2), control.page(3)];
    expect(await Promise.all(results)).toEqual([true, true, true]);
    expect(setPage.mock.calls).toEqual([[3, { pageSize: 1 }]]);
    // A `beforePage` listener that returns false vetoes the turn. `page` then resolves to false
    // instead of rejecting.
    data.on('beforePage', () => false);
    expect([await control.page(0), data.getPage()]).toEqual([false, 3]);
  });

  it('are not turned when options for the appearance change', async () => {
    const data = await makeModel(7);
    await data.setPage(4);
    const control = await show({ data });
    // Both changes build a new view, which must show page 4 again, labelled 5.
    control.pageOptions = { type: 'dots', maxPageLinks: 7 };
    control.setProperty('translations.tipNavPageLink', 'To {pageNum}');
    await page.settle();
    expect([data.getPage(), getLinks(control)]).toEqual([4, ['1', '2', '3', '4', '*5', '6', '7']]);
    expect(getPart(control, 'nav-next').title).toBe('Next page');
    // This turn bypasses the control, which has to learn of it from the data. Page 6 is the last
    // of 7.
    await data.setPage(6);
    await page.settle();
    expect(getPart(control, 'nav-next').ariaDisabled).toBe('true');
  });

  it('can be turned by swiping', async () => {
    const data = await makeModel(3);
    const control = await show({ data });
    // Sends touch events, since the control ignores swipes with a mouse. They bubble from the
    // arrow up to the content element that recognizes gestures.
    const swipe = async (from: number, to: number) => {
      for (const [type, clientX] of [
        ['down', from],
        ['move', to],
        ['up', to],
      ] as const) {
        const init = { clientX, isPrimary: true, pointerId: 1, pointerType: 'touch', bubbles: true };
        getPart(control, 'nav-next').dispatchEvent(new PointerEvent(`pointer${type}`, init));
      }
      await page.settle();
      return data.getPage();
    };
    // The swipes run one after the other. The third stays on page 2, the last of three, and the
    // fourth goes back to page 1.
    expect([await swipe(200, 100), await swipe(200, 100), await swipe(200, 100), await swipe(100, 200)]).toEqual([
      1, 2, 2, 1,
    ]);
  });
});

it('logs an error if maxPageLinks is too small, and still becomes ready', async () => {
  const error = vi.spyOn(Logger, 'error').mockReturnValue();
  // The refresh throws because 4 is below the minimum of 5, yet `show` has to resolve for the test
  // to go on.
  await show({ data: await makeModel(9), pageOptions: { maxPageLinks: 4 } });
  const [message, reason] = error.mock.calls[0] ?? [];
  expect([error.mock.calls.length, message, reason]).toEqual([
    1,
    'Failed to refresh the paging control:',
    new Error('The paging control has too few page links.\nSet maxPageLinks to 5 or more.'),
  ]);
});

it('hides parts that do not fit', async () => {
  const control = await show({ data: await makeModel(9) });
  const getVisibleParts = () =>
    ['nav-page', 'nav-input-summary', 'nav-next'].map((subId) => getPart(control, subId, 1).checkVisibility());
  // The second wide step proves that hidden parts come back.
  for (const [width, expected] of [
    [2000, [true, true, true]],
    [10, [false, false, false]],
    [2000, [true, true, true]],
  ] as const) {
    control.style.inlineSize = `${width}px`;
    await expect.poll(getVisibleParts).toEqual(expected);
  }
});

it('loads the first rows of a list, and more when the user asks for them', async () => {
  const rows = Array.from({ length: 60 }, (_, id) => ({ id }));
  const data = new PagingDataProviderView(new ArrayDataProvider(rows, { keyAttributes: 'id' }));
  const control = await show({ data, mode: 'loadMore', pageSize: 20, loadMoreOptions: { maxCount: 50 } });
  const text = () => getPart(control, 'load-more-range').textContent;
  expect(text()).toBe('1–20 of 60');
  const setPage = vi.spyOn(data, 'setPage');
  await press(getPart(control, 'load-more-link'));
  // A provider view gets its first page enlarged from 20 to 40 rows, instead of a request for a
  // second block.
  expect([text(), setPage.mock.calls]).toEqual(['1–40 of 60', [[0, { pageSize: 40 }]]]);
  // Gives the focus a place to go in front of the control.
  const previous = document.createElement('button');
  control.before(previous);
  getPart(control, 'load-more-link').focus();
  // This block brings the list to 60 rows, past the `maxCount` of 50. The link disappears, so the
  // focus can't stay on it.
  await control.loadNext();
  await page.settle();
  expect(control.querySelector('.kx-pagingcontrol-loadmore')?.checkVisibility()).toBe(false);
  expect(document.activeElement).toBe(previous);
});

/** An older data source with 9 rows, 3 per page. */
class Rows extends EventSourceBase<{ remove: { indexes: readonly number[] } | undefined }> {
  size = 9;
  /**
   * The last of three pages, with the rows 6 to 8.
   */
  current = 2;
  readonly requests: number[] = [];
  readonly getPage = () => this.current;
  readonly getPageSize = () => 3;
  readonly getPageCount = () => Math.ceil(this.size / 3);
  readonly getStartItemIndex = () => this.current * 3;
  readonly getEndItemIndex = () => Math.min(this.current * 3 + 3, this.size) - 1;
  readonly totalSize = () => this.size;
  readonly totalSizeConfidence = () => 'actual' as const;

  async setPage(page: number | string): Promise<void> {
    this.requests.push(Number(page));
    this.current = Number(page);
  }
}

// Columns: title, removed indexes, expected page requests. With 3 rows per page, row 7 is on page
// 2 and row 9 would be on page 3. Without the rows 6 to 8 two pages remain, so page 1 is
// requested.
it.each([
  ['a row on the current page', [7], [2]],
  ['a row on an earlier page', [0], [2]],
  ['a row on a later page', [9], []],
  ['all rows on the current page', [6, 7, 8], [1]],
])('after the removal of %s, fetches the visible rows only if they change', async (_, indexes, expected) => {
  const data = new Rows();
  await show({ data });
  // Drops the request for the initial page.
  data.requests.length = 0;
  // The size must shrink before the event, because the control reads the page count while it
  // handles it.
  data.size -= indexes.length;
  data.handleEvent('remove', { indexes });
  await page.settle();
  expect(data.requests).toEqual(expected);
});

it('updates the current page of a data grid when records are added or removed', async () => {
  const rows = observableArray(Array.from({ length: 7 }, (_, id) => ({ id })));
  const data = new PagingDataGridDataSource(new ArrayDataGridDataSource(rows));
  const grid = Object.assign(document.createElement('kx-data-grid'), { data });
  const control = await show({ data, pageSize: 3 });
  page.host.append(grid);
  const getVisibleCells = () => [...grid.querySelectorAll('.kx-datagrid-cell')].map((cell) => cell.textContent).join();
  await control.page(1);
  await page.settle();
  expect(getVisibleCells()).toBe('3,4,5');
  // Row 4 belongs to page 1, so row 6 moves up from the next page.
  rows.splice(4, 1);
  await page.settle();
  expect(getVisibleCells()).toBe('3,5,6');
  rows.splice(3, 0, { id: 8 });
  await page.settle();
  expect(getVisibleCells()).toBe('8,3,5');
  grid.currentCell = { type: 'cell', indexes: { row: 1, column: 0 } };
  await page.settle();
  // A row added before the page shifts it by one: 2 moves in and 5 moves out, while the grid keeps
  // a current cell.
  rows.splice(0, 0, { id: 9 });
  await page.settle();
  expect([getVisibleCells(), grid.currentCell?.type]).toEqual(['2,8,3', 'cell']);
});
