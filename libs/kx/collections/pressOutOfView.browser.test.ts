/*
 * Checks that a press still counts for the item under it when that item leaves the visible part
 * before the release. One table describes the collections, and a shared test fills each with 300
 * rows, moves the first one to the end during a tap and reads the selection. A film strip gets its
 * own test, which hides the pressed card and counts the clicks of its button.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatagrid';
import 'kxs/kxfilmstrip';
import 'kxs/kxgantt';
import 'kxs/kxnavigationlist';
import 'kxs/kxtimeline';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { tap } from '../testing/tap.testing.ts';

const page = useTestPage();

const day = 86_400_000;
const renderTab = ({ data, parentElement }: { readonly data: unknown; readonly parentElement: Element }) =>
  parentElement.append(Object.assign(document.createElement('a'), { href: '#', textContent: Object(data).id }));

const grid = { tag: 'kx-data-grid', option: 'data', properties: { selectionMode: { row: 'multiple' } } };

const collections = [
  { ...grid, item: '.kx-datagrid-cell' },
  { ...grid, item: '.kx-datagrid-row-header-cell' },
  {
    tag: 'kx-tab-bar',
    item: 'a',
    option: 'data',
    properties: { overflow: 'popup', edge: 'top', item: { renderer: renderTab } },
  },
  {
    tag: 'kx-gantt',
    item: '.kx-gantt-task-bar',
    option: 'rowData',
    properties: {
      start: 0,
      end: 9 * day,
      selectionMode: 'single',
      minorAxis: { scale: 'days' },
      animationOnDataChange: 'none',
    },
  },
  {
    tag: 'kx-timeline',
    item: '.kx-timeline-item',
    option: 'data',
    properties: {
      start: day,
      end: 400 * day,
      viewportStart: day,
      viewportEnd: 9 * day,
      selectionMode: 'single',
      minorAxis: { scale: 'days' },
    },
  },
];

it.each(collections)(
  'selects the tapped $item of a $tag, even if it leaves the visible part before the release',
  async ({ tag, item, option, properties }) => {
    // One row shape serves all these elements: the Gantt chart takes its bars from the tasks, and
    // the timeline places an item by its start.
    const create = (id: string, start: number) => ({
      ...{ id, title: id, seriesId: 'towns', start },
      tasks: [{ taskId: id, start: day, end: 8 * day }],
    });
    const rows = observableArray(Array.from({ length: 300 }, (_none, at) => create(`Town ${at}`, (at + 1) * day)));
    const element = document.createElement(tag);
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    Object.assign(element, { [option]: data, ...properties });
    element.style.cssText = 'display: block; block-size: 300px; inline-size: 400px';
    page.host.append(element);
    await page.settle();
    await tap(page.find(item), () => {
      // Town 0 goes from index 0 to index 299, and its start from day 1 to day 300, far beyond the
      // timeline's viewport, which ends at day 9.
      rows.value = [...rows.value.slice(1), create('Town 0', 300 * day)];
    });
    const readSelection = () => JSON.stringify(Reflect.get(element, 'selection'));
    await expect.poll(readSelection).toContain('Town 0');
    // The other ids run from Town 1 to Town 299, so none has a 0 right after the space, and the
    // pattern matches any of them.
    expect(readSelection()).not.toMatch(/Town [1-9]/);
  },
);

it('presses a button in a film strip, even if its card moves to another page before the release', async () => {
  await page.show('<kx-film-strip max-items-per-page="1"><p><button>Call</button></p></kx-film-strip>');
  const button = page.find('button');
  let clickCount = 0;
  button.addEventListener('click', () => clickCount++);
  await tap(button, () => button.closest('p')?.style.setProperty('display', 'none'));
  await expect.poll(() => clickCount).toBe(1);
});
