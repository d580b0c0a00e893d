import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import 'kxs/kxlistview';
import { observable } from 'kxs/kxobservable';
import 'kxs/kxstreamlist';
import 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxtreeview';
import 'kxs/kxwaterfalllayout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const tags = ['kx-list-view', 'kx-tree-view', 'kx-stream-list', 'kx-waterfall-layout', 'kx-table'];

interface Town {
  readonly id: number;
  name: string;
  readonly children?: readonly Town[];
}

const townsOf = (...names: readonly string[]): Town[] => names.map((name, id) => ({ id, name }));

/** Shows a collection whose rows contain a text field with the name of the town. */
async function show(tag: string, towns: readonly Town[]) {
  const rows = observable(towns);
  const isTree = tag === 'kx-tree-view' || towns.some(({ children }) => children);
  const provide = (source: typeof rows | readonly Town[]) =>
    isTree
      ? new ArrayTreeDataProvider<object>(source, { keyAttributes: 'id' })
      : new ArrayDataProvider<object>(source, { keyAttributes: 'id' });
  await page.show(
    `<${tag}><template slot="itemTemplate" data-kx-as="item"><p><input :aria-label="[[item.data.name]]"></p></template></${tag}>`,
  );
  const list = page.find(tag);
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  const renderer = ({ data: ariaLabel }: { readonly data: string }) =>
    Object.assign(document.createElement('input'), { ariaLabel });
  const data = provide(rows);
  Object.assign(list, { data, columns: [{ field: 'name', renderer }] });
  await page.settle();
  const getNames = () => [...list.querySelectorAll('input')].map(({ ariaLabel }) => ariaLabel);
  const type = async (name: string) => {
    const field = [...list.querySelectorAll('input')].find(({ ariaLabel }) => ariaLabel === name);
    await userEvent.type(field ?? list, 'x');
    return field;
  };
  return { list, rows, data, provide, getNames, type };
}

it.each(tags.flatMap((tag) => [false, true].map((isTyping) => ({ tag, isTyping }))))(
  'a $tag shows rows that were changed and added in place (while the user is typing: $isTyping)',
  async ({ tag, isTyping }) => {
    const towns = townsOf('Cork', 'Dingle', 'Galway');
    const { rows, getNames, type } = await show(tag, towns);
    const field = isTyping ? await type('Cork') : undefined;
    for (const town of towns.slice(1)) town.name += ' City';
    rows.changed();
    await page.settle();
    towns.push({ id: 3, name: 'Kerry' });
    rows.changed();
    await page.settle();
    expect(getNames()).toEqual(['Cork', 'Dingle City', 'Galway City', 'Kerry']);
    if (isTyping) expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-stream-list'])(
  'a %s keeps the text that the user is typing into a group until they leave it, even if the group changes',
  async (tag) => {
    const regions = townsOf('Munster', 'Leinster').map((region) => ({
      ...region,
      children: [{ id: region.id + 10, name: `Town in ${region.name}` }],
    }));
    const { rows, getNames, type } = await show(tag, regions);
    const field = await type('Munster');
    rows.value = regions.map((region) => ({ ...region, name: `New ${region.name}` }));
    await page.settle();
    expect([document.activeElement === field, field?.value, getNames().at(-1)]).toEqual([true, 'x', 'New Leinster']);
    field?.blur();
    await expect.poll(getNames).toEqual(['New Munster', 'New Leinster']);
  },
);

it('a list shows that rows have moved, and keeps the typed text, even if the rows in between cannot be read', async () => {
  const towns = townsOf(...Array.from({ length: 100 }, (_none, id) => `Town ${id}`));
  const { rows, data, getNames, type } = await show('kx-list-view', towns);
  const field = await type('Town 1');
  vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('Offline'));
  rows.value = [...towns.slice(0, 1), ...towns.slice(2, 80), ...towns.slice(1, 2), ...towns.slice(80)];
  await page.settle();
  expect(getNames().slice(0, 2)).toEqual(['Town 0', 'Town 2']);
  expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
});

it.each(tags)('a %s keeps its new data when a refresh of the previous one fails', async (tag) => {
  const { list, data, provide, getNames, type } = await show(tag, townsOf('Cork', 'Dingle'));
  await type('Cork');
  let fail = (_reason: Error) => {};
  const answer = new Promise<never>((_resolve, reject) => {
    fail = reject;
  });
  const fetch = vi.spyOn(data, 'fetchFirst');
  fetch.mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next: () => answer }) });
  data.dispatchEvent(new DataProviderRefreshEvent());
  await expect.poll(() => fetch.mock.calls.length).toBe(1);
  Object.assign(list, { data: provide(townsOf('Galway', 'Kerry')) });
  await expect.poll(getNames).toEqual(['Galway', 'Kerry']);
  fail(new Error('Offline'));
  await page.settle();
  expect([getNames(), fetch.mock.calls.length]).toEqual([['Galway', 'Kerry'], 1]);
});
