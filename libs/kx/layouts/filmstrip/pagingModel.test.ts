/*
 * Checks which page changes the paging model accepts and which events it sends for them. makeModel
 * starts a model on page 0 before it adds listeners, so the recorded events are those of the test
 * alone.
 */
import { expect, it, vi } from 'vitest';
import { FilmStripPagingModel } from './pagingModel.ts';

async function makeModel(totalSize: number, pageSize: number) {
  const paging = new FilmStripPagingModel();
  // The total comes first: without items there are no pages, and setPage would reject page 0.
  paging.setTotalSize(totalSize);
  await paging.setPage(0, { pageSize });
  const events: unknown[] = [];
  for (const type of ['beforePage', 'pageCount', 'page'] as const) {
    paging.on(type, (payload) => void events.push([type, payload]));
  }
  return { paging, events };
}

it('reports the items of a page, and notifies listeners only of changes', async () => {
  const { paging, events } = await makeModel(10, 3);
  await paging.setPage('3', { loopDirection: 'prev' });
  expect([paging.getPageCount(), paging.getStartItemIndex(), paging.getEndItemIndex()]).toEqual([4, 9, 9]);
  await paging.setPage(3);
  expect(events).toEqual([
    ['beforePage', { page: 3, previousPage: 0 }],
    ['page', { page: 3, previousPage: 0, loopDirection: 'prev' }],
  ]);
  events.length = 0;
  // The page stays 3, but a new page size counts as a change too: 10 items at 2 per page make 5
  // pages.
  await paging.setPage(3, { pageSize: 2 });
  expect(events).toEqual([
    ['beforePage', { page: 3, previousPage: 3 }],
    ['pageCount', { pageCount: 5, previousPageCount: 4 }],
    ['page', { page: 3, previousPage: 3 }],
  ]);
});

// Page 4 is one past the last, and 'next' parses to NaN, which fails the range check.
it.each([4, -1, 'next'])('rejects page %s, which does not exist', async (page) => {
  const { paging, events } = await makeModel(10, 3);
  await expect(paging.setPage(page)).rejects.toThrow(`Kestrix FilmStrip: Invalid 'page' set: ${page}`);
  expect([paging.getPage(), events]).toEqual([0, []]);
});

it('stays on its page if a listener returns false', async () => {
  const { paging } = await makeModel(10, 3);
  const onPage = vi.fn();
  paging.on('page', onPage);
  paging.on('beforePage', () => false);
  await expect(paging.setPage(1)).rejects.toBeUndefined();
  expect([paging.getPage(), onPage.mock.calls]).toEqual([0, []]);
});
