/*
 * Checks in a real browser that a selected row stays selected while it isn't displayed, in a
 * table, a data grid and a list view. Each widget is combined with each way in which row "c" can
 * leave the displayed rows. A test selects "c" and "a" with the mouse, hides "c" and reads the
 * widget's selection, then shows "c" again and also expects it to be marked.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxdatagrid';
import type { DataProvider } from 'kxs/kxdataprovider';
import { FlattenedTreeDataProviderView } from 'kxs/kxflattenedtreedataproviderview';
import { ExpandedKeySet } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

interface Hiding {
  readonly data: DataProvider;
  hide(): unknown;
  show(): unknown;
}

const rowsOf = (...ids: readonly string[]) => ids.map((id) => ({ id }));

async function createPages(): Promise<{ pages: PagingDataProviderView; list: { value: readonly { id: string }[] } }> {
  const list = observableArray(rowsOf('a', 'b', 'c', 'd', 'e'));
  const pages = new PagingDataProviderView(new ArrayDataProvider(list, { keyAttributes: 'id' }));
  // With three rows per page, "a", "b" and "c" are on page 0, and "d" and "e" on page 1.
  await pages.setPage(0, { pageSize: 3 });
  return { pages, list };
}

/** Ways in which row "c" can leave the displayed rows "a", "b" and "c". */
const ways: Readonly<Record<string, () => Hiding | Promise<Hiding>>> = {
  'a new row pushes it to the next page': async () => {
    const { pages, list } = await createPages();
    const rows = list.value;
    // With "new" in front, page 0 holds "new", "a" and "b", so "c" becomes the first row of page
    // 1.
    return { data: pages, hide: () => (list.value = [...rowsOf('new'), ...rows]), show: () => (list.value = rows) };
  },
  'new rows push it to the next page while another row is deleted': async () => {
    const { pages, list } = await createPages();
    const rows = list.value;
    const others = rows.filter(({ id }) => id !== 'b');
    return {
      data: pages,
      // Two rows are added and "b" is missing, so page 0 holds "new", "newer" and "a". Showing "c"
      // again doesn't bring back "b": page 0 is then "a", "c" and "d".
      hide: () => (list.value = [...rowsOf('new', 'newer'), ...others]),
      show: () => (list.value = others),
    };
  },
  'the user visits another page': async () => {
    const { pages } = await createPages();
    return { data: pages, hide: () => pages.setPage(1), show: () => pages.setPage(0) };
  },
  'its group is closed': () => {
    const groups = [{ id: 'a' }, { id: 'b', children: rowsOf('c') }];
    const data = new FlattenedTreeDataProviderView(new ArrayTreeDataProvider(groups, { keyAttributes: 'id' }), {
      expanded: new ExpandedKeySet(['b']),
    });
    const setExpanded = (keys: readonly string[]) => data.setExpanded(new ExpandedKeySet(keys));
    return { data, hide: () => setExpanded([]), show: () => setExpanded(['b']) };
  },
};

function selectedKeys(): readonly string[] {
  const keys = document.querySelector('kx-list-view')?.selected ?? document.querySelector('kx-table')?.selected?.row;
  const ranges = document.querySelector('kx-data-grid')?.selection;
  // The list view and the table have sets of keys, but the grid has ranges. Looking at the start
  // of each range is enough here, because "a" and "c" are selected by separate clicks.
  const isSelected = (id: string) => keys?.has(id) ?? ranges?.some(({ startKey }) => startKey?.row === id);
  // The added rows are included, so a selection that wrongly moved to another row at the same
  // index would be noticed.
  return ['a', 'b', 'c', 'd', 'e', 'new', 'newer'].filter(isSelected);
}

const options = {
  'kx-table': { columns: [{ field: 'id' }], selectionMode: { row: 'multiple' } },
  'kx-data-grid': { selectionMode: { row: 'multiple' } },
  'kx-list-view': {
    selectionMode: 'multiple',
    item: { renderer: ({ data }: { readonly data: { readonly id: string } }) => ({ insert: data.id }) },
  },
};

const cases = Object.keys(options).flatMap((tag) => Object.keys(ways).map((way) => ({ tag, way })));

it.each(cases)('a row of a $tag stays selected when $way', async ({ tag, way }) => {
  const hiding = await ways[way]?.();
  const element = document.createElement(tag);
  page.host.append(element);
  Object.assign(element.style, { display: 'block', blockSize: '400px', inlineSize: '400px' });
  Object.assign(element, { data: hiding?.data }, Object.entries(options).find(([name]) => name === tag)?.[1]);
  await page.settle();
  // The widgets draw rows with different elements, so a row is found by its exact text, which is
  // its id.
  const find = (id: string) =>
    [...element.querySelectorAll('.kx-table-body-row, .kx-datagrid-cell, [role=option], [role=row], li')].find(
      ({ textContent }) => textContent?.trim() === id,
    );
  const isMarked = () => find('c')?.closest('.kx-selected, [aria-selected=true]') !== null;
  await userEvent.click(find('c') ?? element);
  // The modifier key adds "a" to the selection instead of replacing "c".
  await userEvent.click(find('a') ?? element, { modifiers: ['ControlOrMeta'] });
  await page.settle();
  await hiding?.hide();
  await page.settle();
  // Without this check, the test would also pass if the row had never left the display.
  expect(find('c')).toBeUndefined();
  expect(selectedKeys()).toEqual(['a', 'c']);
  await hiding?.show();
  await page.settle();
  expect([isMarked(), selectedKeys()]).toEqual([true, ['a', 'c']]);
});
