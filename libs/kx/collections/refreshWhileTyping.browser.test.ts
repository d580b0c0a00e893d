/*
 * Runs collection components in a browser and changes their data while the user works in a field
 * of one row, checking that the field element, its focus and its text outlast the change. The
 * function show mounts a collection and returns the handles that drive a case: rows to change the
 * data in place, provide to build a replacement provider, type to start typing and getNames to
 * read the result. A test types an x, changes the data, waits with page.settle or a poll, and
 * compares. Names appear as labels and typed text as values, so new data and kept text can be
 * checked separately.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { AllKeySetImpl, ExpandedKeySet, KeySetImpl } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import { observable } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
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

/**
 * The id is the position in the list, so two calls with equally many names give rows with the same
 * keys. Tests use this to rename rows: 'Cork', 'Dingle' and 'New Cork', 'New Dingle' both have the
 * keys 0 and 1.
 */
const townsOf = (...names: readonly string[]): Town[] => names.map((name, id) => ({ id, name }));

/** Shows a collection whose rows contain a text field with the name of the town. */
async function show(tag: string, towns: readonly Town[]) {
  const rows = observable(towns);
  // A list gets tree data as soon as one town has a children array, even an empty one, because an
  // empty array is truthy.
  const isTree = tag === 'kx-tree-view' || towns.some(({ children }) => children);
  // The kind of provider is fixed by the first rows, so a replacement made later in the test
  // matches it whatever its own rows contain.
  const provide = (source: typeof rows | readonly Town[]) =>
    isTree
      ? new ArrayTreeDataProvider<object>(source, { keyAttributes: 'id' })
      : new ArrayDataProvider<object>(source, { keyAttributes: 'id' });
  // Group headings get the same field as ordinary rows, so a test can type into either. The label
  // is bound to the name but the value is not, which keeps the typed text independent of the data.
  const templates = ['itemTemplate', 'groupTemplate'].map(
    (slot) => `<template slot="${slot}" data-kx-as="item"><p><input :aria-label="[[item.data.name]]"></p></template>`,
  );
  await page.show(`<${tag}>${templates.join('')}</${tag}>`);
  const list = page.find(tag);
  // The fixed height makes long lists scroll, so a row that moves far down really leaves the
  // visible part.
  Object.assign(list.style, { display: 'block', height: '300px', width: '300px', overflow: 'auto' });
  // The columns need their own renderer that builds the same field as the templates: the name as
  // its label and an empty value.
  const renderer = ({ data: ariaLabel }: { readonly data: string }) =>
    Object.assign(document.createElement('input'), { ariaLabel });
  const data = provide(rows);
  Object.assign(list, { data, columns: [{ field: 'name', renderer }] });
  await page.settle();
  // Names come in document order and include a row that is shown merely because the user is still
  // typing in it.
  const getNames = () => [...list.querySelectorAll('input')].map(({ ariaLabel }) => ariaLabel);
  // The element itself is returned because its label may change later, and tests must recognise
  // the same element rather than an equal one. If no field has the name, the result is undefined
  // and the later comparison with the focused element fails.
  const type = async (name: string) => {
    const field = [...list.querySelectorAll('input')].find(({ ariaLabel }) => ariaLabel === name);
    await userEvent.type(field ?? list, 'x');
    return field;
  };
  return { list, rows, data, provide, getNames, type };
}

it.each(tags.flatMap((tag) => [false, true].map((isTyping) => ({ tag, isTyping }))))(
  'a $tag shows changes that were made to the same array of rows (while the user is typing: $isTyping)',
  async ({ tag, isTyping }) => {
    const towns = townsOf('Cork', 'Dingle', 'Galway');
    const { rows, getNames, type } = await show(tag, towns);
    const field = isTyping ? await type('Cork') : undefined;
    // Cork is left unchanged because it is the row with the field, so the expected labels are the
    // same with and without typing.
    for (const town of towns.slice(1)) town.name += ' City';
    // Changing objects inside the array does not assign a new value, so the change has to be
    // announced.
    rows.changed();
    await page.settle();
    towns.push({ id: 3, name: 'Kerry' });
    rows.changed();
    await page.settle();
    expect(getNames()).toEqual(['Cork', 'Dingle City', 'Galway City', 'Kerry']);
    if (isTyping) expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
  },
);

it.each(tags)('a %s leaves the focus in a field when the user clicks beside its text', async (tag) => {
  const { list } = await show(tag, townsOf('Cork', 'Dingle'));
  const field = list.querySelectorAll('input')[1];
  // The parent of the field receives the click, and its listener passes the focus on, much as a
  // label would. The collection must not take the focus back afterwards.
  const edge = field?.parentElement;
  edge?.addEventListener('click', () => field?.focus());
  await userEvent.click(edge ?? list, { position: { x: 1, y: 1 } });
  await page.settle();
  expect(document.activeElement).toBe(field);
  // The Tab key stays among the controls of the row.
  await userEvent.keyboard('{Tab}');
  // There is one field in a row, so the next control after it is the field itself.
  expect(document.activeElement).toBe(field);
});

it.each(tags)('a %s leaves the keys of an input method to the field', async (tag) => {
  const { type } = await show(tag, townsOf('Cork', 'Dingle'));
  const field = await type('Cork');
  for (const key of ['Escape', 'Enter', 'Tab', 'F2']) {
    // The event must be cancelable because dispatchEvent returns false once a listener prevents
    // the default, so true means that nobody claimed the key. A scripted event has no default
    // action of its own, so the focus could move only through a listener.
    const event = new KeyboardEvent('keydown', { key, isComposing: true, bubbles: true, cancelable: true });
    expect([field?.dispatchEvent(event), document.activeElement === field]).toEqual([true, true]);
  }
});

it.each(['kx-list-view', 'kx-tree-view', 'kx-stream-list'])(
  'a %s keeps the text that the user is typing into a group until they leave it, even if the group changes',
  async (tag) => {
    // Adding 10 keeps the keys of the towns (10 and 11) apart from those of their regions (0 and
    // 1).
    const regions = townsOf('Munster', 'Leinster').map((region) => ({
      ...region,
      children: [{ id: region.id + 10, name: `Town in ${region.name}` }],
    }));
    const { rows, getNames, type } = await show(tag, regions);
    const field = await type('Munster');
    // These are new objects with the old ids, so the collection can match them by key alone.
    rows.value = regions.map((region) => ({ ...region, name: `New ${region.name}` }));
    await page.settle();
    // The last name shows that the other group has already been updated while the field is in use.
    // The name of the edited group is checked after the blur.
    expect([document.activeElement === field, field?.value, getNames().at(-1)]).toEqual([true, 'x', 'New Leinster']);
    field?.blur();
    await expect.poll(getNames).toEqual(['New Munster', 'New Leinster']);
  },
);

/**
 * Leaving out the children property makes a plain row, whereas an empty array makes a group
 * without rows. The tree cases depend on that difference.
 */
const region = (id: number, name: string, children?: readonly Town[]): Town => ({
  id,
  name,
  ...(children && { children }),
});
const [cork, dublin, dingle] = [region(10, 'Cork'), region(11, 'Dublin'), region(12, 'Dingle')];
const leinster = region(2, 'Leinster', [dublin]);

/**
 * In each case, from holds the first children of Munster, and every step is a complete new list of
 * roots that replaces the one before. The user types into Munster unless typed names another row,
 * and all groups are expanded unless open lists the keys of the expanded ones. The row that moves
 * to another group is renamed once before the move and once after it, so a change must reach it in
 * both places.
 */
const treeChanges = [
  { what: 'loses its last child', from: [cork], steps: [[region(1, 'Munster', []), leinster]] },
  { what: 'gets its first child', from: undefined, steps: [[region(1, 'Munster', [cork]), leinster]] },
  {
    what: 'loses its last child and gets another one',
    from: [cork],
    steps: [
      [region(1, 'Munster', []), leinster],
      [region(1, 'Munster', [dingle]), leinster],
    ],
  },
  {
    what: 'leaves a group without other rows',
    typed: 'Cork',
    from: [cork],
    steps: [[region(1, 'Munster', []), cork, leinster]],
  },
  {
    what: 'changes and then moves to another group',
    typed: 'Cork',
    from: [cork, dingle],
    steps: [
      [region(1, 'Munster', [region(10, 'New Cork'), dingle]), leinster],
      [region(1, 'Munster', [dingle]), region(2, 'Leinster', [region(10, 'New Cork'), dublin])],
      [region(1, 'Munster', [dingle]), region(2, 'Leinster', [region(10, 'Old Cork'), dublin])],
    ],
  },
  {
    what: 'moves to a closed group and back',
    typed: 'Cork',
    from: [cork],
    open: [1],
    steps: [
      [region(1, 'Munster', []), region(2, 'Leinster', [dublin, cork])],
      [region(1, 'Munster', [dingle, cork]), leinster],
      [region(1, 'Munster', [dingle]), region(2, 'Leinster', [dublin, cork])],
    ],
  },
];

it.each(['kx-tree-view', 'kx-stream-list'].flatMap((tag) => treeChanges.map((change) => ({ tag, ...change }))))(
  'a $tag keeps the text that the user is typing into a row that $what',
  async (each) => {
    const { tag, typed = 'Munster', from, open, steps } = each;
    const { list, rows, getNames, type } = await show(tag, [region(1, 'Munster', from), leinster]);
    // Children are drawn after their group is expanded, so the test has to settle again before it
    // can find a field such as Cork.
    Object.assign(list, { expanded: open ? new ExpandedKeySet(open) : new AllKeySetImpl() });
    await page.settle();
    const field = await type(typed);
    // Browsers fire change when an edited field loses the focus. A call would therefore reveal a
    // field that was blurred and focused again between two checks.
    const reported = vi.fn();
    field?.addEventListener('change', reported);
    for (const step of steps) {
      rows.value = step;
      await page.settle();
      expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
    }
    // The user may not have finished the word.
    expect(reported).not.toHaveBeenCalled();
    field?.blur();
    // Lists the names in display order, each group before its children, and skips the children of
    // closed groups. With open set to [1], the last step of the closed group case gives Munster,
    // Dingle, Leinster. Without open, the comparison yields undefined instead of false, so
    // children are included.
    const namesOf = (towns: readonly Town[]): readonly string[] =>
      towns.flatMap(({ id, name, children = [] }) => [
        name,
        ...(open?.includes(id) === false ? [] : namesOf(children)),
      ]);
    await expect.poll(getNames).toEqual(namesOf(rows.value));
    // Changes still reach the row.
    rows.value = [leinster];
    await expect.poll(getNames).toEqual(namesOf(rows.value));
  },
);

it.each(['kx-list-view', 'kx-tree-view', 'kx-table'])(
  'a %s keeps the typed text when the application takes the row out of its array, and then inserts it elsewhere',
  async (tag) => {
    const [first, ...others] = townsOf('Cork', 'Dingle', 'Galway');
    const { rows, getNames, type } = await show(tag, first ? [first, ...others] : []);
    const field = await type('Cork');
    // There is no wait between the two assignments, so the row is back in the array before the
    // test gives the collection time to settle.
    rows.value = others;
    rows.value = first ? [...others, first] : [];
    await page.settle();
    expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
    expect(getNames()).toEqual(['Dingle', 'Galway', 'Cork']);
  },
);

it.each(tags)('a %s keeps the text that the user begins to type during a refresh', async (tag) => {
  const { list, data } = await show(tag, townsOf('Cork', 'Dingle'));
  // The next lines run without a pause after this event, so the text arrives before the refresh
  // can finish. The helper type would not do here because it is asynchronous.
  data.dispatchEvent(new DataProviderRefreshEvent());
  const field = list.querySelector('input');
  field?.focus();
  document.execCommand('insertText', false, 'x');
  await page.settle();
  expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
});

it.each(tags)(
  'a %s keeps the text that the user is typing when it gets the same rows from another provider',
  async (tag) => {
    const { list, provide, getNames, type } = await show(tag, townsOf('Cork', 'Dingle'));
    const field = await type('Dingle');
    // The keys 0 and 1 are the same as before, but Athlone pushes both rows down by one place.
    Object.assign(list, { data: provide([region(5, 'Athlone'), ...townsOf('New Cork', 'New Dingle')]) });
    // The third name is left out until the blur, since that is the row with the field.
    await expect.poll(() => getNames().slice(0, 2)).toEqual(['Athlone', 'New Cork']);
    expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
    field?.blur();
    await expect.poll(getNames).toEqual(['Athlone', 'New Cork', 'New Dingle']);
  },
);

it.each(['kx-list-view', 'kx-tree-view'])(
  'a %s with groups keeps the text that the user is typing when it gets the same rows from another provider',
  async (tag) => {
    const { list, provide, getNames, type } = await show(tag, [region(1, 'Munster', [cork, dingle]), leinster]);
    Object.assign(list, { expanded: new AllKeySetImpl() });
    await page.settle();
    const field = await type('Dingle');
    // Both levels change their order here: Munster moves behind Leinster, and Dingle moves ahead
    // of nothing but Cork, as before, while the group gets a new name.
    Object.assign(list, { data: provide([leinster, region(1, 'New Munster', [dingle, cork])]) });
    await expect.poll(getNames).toEqual(['Leinster', 'Dublin', 'New Munster', 'Dingle', 'Cork']);
    expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
    // The new provider lacks the edited row, and the row goes away even though the field was not
    // blurred.
    Object.assign(list, { data: provide([leinster]) });
    await expect.poll(getNames).toEqual(['Leinster', 'Dublin']);
  },
);

it.each(tags)('a %s keeps the typed text when another provider has its row far down', async (tag) => {
  const towns = townsOf(...Array.from({ length: 100 }, (_none, id) => `Town ${id}`));
  const { list, provide, type } = await show(tag, towns);
  const field = await type('Town 1');
  const [first, second, ...others] = towns;
  // The other 98 towns start with Town 2. Inserting Town 1 at index 70 among them, behind Town 0,
  // puts it at index 71 of the whole list.
  if (first && second) Object.assign(list, { data: provide([first, ...others.toSpliced(70, 0, second)]) });
  await page.settle();
  expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
});

it.each(['kx-list-view', 'kx-table'])(
  'a %s shows a row that has left the page until the user has finished typing in it',
  async (tag) => {
    const { list, rows, data, getNames, type } = await show(tag, townsOf('Cork', 'Dingle', 'Galway'));
    const pages = new PagingDataProviderView(data);
    await pages.setPage(0, { pageSize: 2 });
    Object.assign(list, { data: pages });
    await page.settle();
    const field = await type('Dingle');
    const before = rows.value;
    // With two rows to a page, Athlone moves Dingle from index 1 to index 2, just beyond the page.
    // The loop pushes it out, brings it back and pushes it out again.
    const arrived = [region(5, 'Athlone'), ...before];
    for (const next of [arrived, before, arrived]) {
      rows.value = next;
      await page.settle();
      expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
    }
    // Three rows are shown although the page has two, because the edited one stays until the blur.
    expect(getNames()).toEqual(['Athlone', 'Cork', 'Dingle']);
    field?.blur();
    await expect.poll(getNames).toEqual(['Athlone', 'Cork']);
  },
);

it('a list keeps the typed text when its row moves far down, even if the rows above it cannot be read', async () => {
  const towns = townsOf(...Array.from({ length: 100 }, (_none, id) => `Town ${id}`));
  const { rows, data, getNames, type } = await show('kx-list-view', towns);
  const field = await type('Town 1');
  // Reading by offset starts to fail after the first rows have been drawn and the field is in use.
  vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('Offline'));
  // Town 0 and Towns 2 to 79 come first, so Town 1 moves from index 1 to index 79.
  rows.value = [...towns.slice(0, 1), ...towns.slice(2, 80), ...towns.slice(1, 2), ...towns.slice(80)];
  await page.settle();
  expect(getNames().slice(0, 2)).toEqual(['Town 0', 'Town 2']);
  expect([document.activeElement === field, field?.value]).toEqual([true, 'x']);
});

it.each(tags)('a %s keeps its new data when a refresh of the previous data fails', async (tag) => {
  const { list, data, provide, getNames, type } = await show(tag, townsOf('Cork', 'Dingle'));
  await type('Cork');
  // The promise below replaces this function at once, which lets the test choose when the request
  // fails.
  let fail = (_reason: Error) => {};
  const answer = new Promise<never>((_resolve, reject) => {
    fail = reject;
  });
  const fetch = vi.spyOn(data, 'fetchFirst');
  fetch.mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next: () => answer }) });
  data.dispatchEvent(new DataProviderRefreshEvent());
  // The list must have asked the old provider before its data is replaced, or the failure would
  // not belong to a running refresh.
  await expect.poll(() => fetch.mock.calls.length).toBe(1);
  Object.assign(list, { data: provide([region(5, 'Galway'), region(6, 'Kerry')]) });
  await expect.poll(getNames).toEqual(['Galway', 'Kerry']);
  fail(new Error('Offline'));
  await page.settle();
  // A count of one shows that the failure did not make the list ask the old provider again.
  expect([getNames(), fetch.mock.calls.length]).toEqual([['Galway', 'Kerry'], 1]);
});

it.each(['kx-list-view', 'kx-table'] as const)(
  'a %s keeps a row selected that moves while a slow response is read, which lacks it',
  async (tag) => {
    const towns = townsOf('Cork', 'Dingle', 'Galway');
    const { list, rows, data, getNames, type } = await show(tag, towns);
    const selected = new KeySetImpl<unknown>([2]);
    const isTable = tag === 'kx-table';
    const selection = isTable ? { row: selected, column: new KeySetImpl<unknown>() } : selected;
    Object.assign(list, { selectionMode: isTable ? { row: 'single' } : 'single', selected: selection });
    await page.settle();
    await type('Cork');
    // This answer has the keys 0 and 1 but lacks Galway, the selected row with key 2.
    const value = { fetchParameters: {}, data: towns.slice(0, 2), metadata: [{ key: 0 }, { key: 1 }] };
    const answers: (() => void)[] = [];
    const next = () => new Promise((resolve) => answers.push(() => resolve({ value, done: true })));
    const fetchFirst = vi.spyOn(data, 'fetchFirst');
    // The argument is evaluated first, so the real method still supplies the object, and just its
    // iterator is replaced by the slow one.
    fetchFirst.mockReturnValue(Object.assign(data.fetchFirst(), { [Symbol.asyncIterator]: () => ({ next }) }));
    data.dispatchEvent(new DataProviderRefreshEvent());
    await vi.waitUntil(() => answers.length > 0);
    // These rows have the ids 0 to 2 and hide the outer cork and dingle, whose ids are 10 and 12.
    const [cork, dingle, galway] = towns;
    rows.value = [cork, galway, dingle].filter((town) => town !== undefined);
    answers[0]?.();
    // Requests from here on get the real rows again, so the collection can find Galway in its new
    // place.
    fetchFirst.mockRestore();
    await page.settle();
    expect([getNames(), list.querySelector('.kx-selected input')?.ariaLabel]).toEqual([
      ['Cork', 'Galway', 'Dingle'],
      'Galway',
    ]);
  },
);
