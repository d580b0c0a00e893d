/*
 * Shows tables in a real browser and checks what a user would notice while the data changes, fails
 * or arrives late: texts, positions, focus, typed text, selection and edits. A typical test gets
 * rows from `createChangingData` or `providerOf`, displays them with `showTable`, assigns a new
 * `list.value` or dispatches a provider event, and awaits `page.settle()` before it reads the DOM.
 * Tests that hold back an answer or an animation keep a function to release it, and call that
 * before they settle. The tests share `page`, the sample rows and a few columns, so each one puts
 * back the spies on `Logger` that it installs.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import 'kxs/kxinputtext';
import { KeySetImpl } from 'kxs/kxkeyset';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { PagingDataProviderView } from 'kxs/kxpagingdataproviderview';
import type { CellContext } from 'kxs/kxtable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { providerOf, rowOf, showTable, type Town, textsIn, towns } from '../table.testing.ts';

const page = useTestPage();

type Table = HTMLElementTagNameMap['kx-table'];

/**
 * The number in the name equals `people`, so a test can tell from any text which row it sees.
 * `textsIn` separates the cells, which gives `Town 7 7`, while `getFirstVisibleRow` gives `Town
 * 77`. 120 rows are more than the table loads at first.
 */
const manyTowns: readonly Town[] = Array.from({ length: 120 }, (_, at) => ({ id: `Town ${at}`, people: at }));
/**
 * Keeps the first word of each text, which identifies a row of `towns`. For `manyTowns` every
 * result is `Town`, so there only the number of results says something.
 */
const namesIn = (rows: readonly string[]) => rows.map((text) => text.split(' ')[0]);

/**
 * The rows are copied, so a test can't change the shared sample data through its list. Tests
 * replace the whole array. Since `id` is the key, a row with a known id and another `people`
 * counts as an update, and a missing id as a removal.
 */
const createChangingData = (rows: readonly Town[]) => {
  const list = observableArray([...rows]);
  return { list, data: new ArrayDataProvider(list, { keyAttributes: 'id' }) };
};

/**
 * Returns the text of the first visible row below the header. The texts of its cells follow each other without a space.
 */
function getFirstVisibleRow(table: HTMLElement): string | undefined {
  // Rows scroll beneath the header, so the visible part begins at its lower edge and not at the
  // top of the scroller.
  const edge = table.querySelector('thead')?.getBoundingClientRect().bottom ?? 0;
  const rows = [...table.querySelectorAll('.kx-table-body-row')];
  // The tolerance of one pixel skips a row of which only a rounding remainder shows. With the edge
  // at 40, a row that ends at 40.6 is passed over, and the next one, ending at 72.6, is returned.
  return rows.find((row) => row.getBoundingClientRect().bottom > edge + 1)?.textContent;
}

const scrollerOf = (table: HTMLElement) => table.querySelector('.kx-table-scroller') ?? table;

/** Returns the different positions of each element before and after a change, until the page has settled. */
async function trackTops(elements: readonly Element[], change: () => void): Promise<readonly (readonly number[])[]> {
  // A set drops repeated positions but keeps the order in which they first occurred. Tops of 100,
  // 100.4 and 80 become `[100, 80]`, and an element that never moves has a single entry. A return
  // to an earlier position leaves no trace.
  const tops = elements.map((element) => ({ element, seen: new Set<number>() }));
  const addTops = () => {
    for (const { element, seen } of tops) seen.add(Math.round(element.getBoundingClientRect().top));
  };
  // Taken before the change, so the first entry is always the starting position.
  addTops();
  change();
  const settled = page.settle().then(() => true);
  // The timer passes `false` to `resolve`, so the loop takes another sample about every 20 ms
  // until settling wins the race. It ends without sampling, which is why one more sample follows
  // it.
  while (!(await Promise.race([settled, new Promise<false>((resolve) => setTimeout(resolve, 20, false))]))) addTops();
  addTops();
  return tops.map(({ seen }) => [...seen]);
}

it('fetches more rows when the user scrolls near the last one', async () => {
  const table = await showTable(page, { data: providerOf(manyTowns) });
  const before = textsIn(table).length;
  expect(before).toBeLessThan(120);
  const scroller = scrollerOf(table);
  // Each attempt scrolls to the end again, because the scroll height grows with every batch. A
  // single jump would reach the end of the rows loaded so far and not the last of the 120.
  await expect
    .poll(() => {
      scroller.scrollTop = scroller.scrollHeight;
      return textsIn(table).length;
    })
    .toBe(120);
  expect(textsIn(table).at(-1)).toBe('Town 119 119');
  await page.settle();
});

// 50 is below the number of rows and cuts the list off. 120 equals it, so everything fits and no
// notice may appear.
it.each([
  [50, 'Only the first 50 are shown.'],
  [120, undefined],
])('with a maximum of %i rows, shows a notice only if there are more', async (maxCount, notice) => {
  const { list, data } = createChangingData(manyTowns);
  const table = await showTable(page, { data, scrollPolicyOptions: { fetchSize: 25, maxCount } });
  const scroller = scrollerOf(table);
  await expect
    .poll(() => {
      scroller.scrollTop = scroller.scrollHeight;
      return textsIn(table).length;
    })
    .toBe(maxCount);
  await page.settle();
  // Without a notice the selector finds nothing, and the optional chaining yields the `undefined`
  // of the second case.
  expect(table.querySelector('tbody > tr:last-child[role=status]')?.textContent).toBe(notice);
  // A row that's added at the top pushes out the last one.
  list.value = [{ id: 'First', people: 0 }, ...manyTowns];
  await page.settle();
  // With a maximum of 50, `First` takes the place of `Town 49` and the count stays at 50. With
  // 120, all rows were already loaded, and the new one makes 121.
  expect(textsIn(table).length).toBe(notice ? maxCount : maxCount + 1);
  expect(textsIn(table)[0]).toBe('First 0');
});

it('adds, removes and updates rows at their positions', async () => {
  const { list, data } = createChangingData(towns);
  const table = await showTable(page, { data });
  // The element is remembered, not its text. If the row were drawn anew, another element would
  // show the same text and this one would no longer be connected.
  const kerry = rowOf(table, 'Kerry');
  const [cork, dingle, galway, ...others] = towns;
  if (!cork || !dingle || !galway) throw new Error('Towns are missing.');
  // One assignment combines three kinds of change: Athlone is new at the top, Dingle is missing,
  // and Galway goes from 85 to 86. The table has to apply them together and still end up with the
  // right order.
  list.value = [{ id: 'Athlone', people: 21 }, cork, { ...galway, people: 86 }, ...others];
  await page.settle();
  expect(textsIn(table)).toEqual(['Athlone 21', 'Cork 222', 'Galway 86', 'Kerry 156', 'Mallow 13']);
  // Unchanged rows aren't rendered again.
  expect(kerry.isConnected).toBe(true);
  // Makes a row current that is about to disappear. When the list becomes empty, the mark of the
  // active element has to pass to the row with the text for an empty table.
  table.currentRow = { rowKey: 'Kerry' };
  list.value = [];
  await page.settle();
  expect(textsIn(table, 'tbody tr.kx-table-active-element')).toEqual(['Nothing to show']);
  table.emptyText = 'No towns';
  await page.settle();
  expect(textsIn(table, 'tbody tr')).toEqual(['No towns']);
  list.value = [dingle];
  await page.settle();
  expect(textsIn(table, 'tbody tr')).toEqual(['Dingle 2']);
});

it('sorts changed rows into the order that the user has chosen', async () => {
  const { list, data } = createChangingData(towns);
  const columns = [{ field: 'id' }, { headerText: 'People', field: 'people' }];
  const table = await showTable(page, { data, columns });
  // The second header belongs to `people`, so the rows are in ascending order of that number from
  // here on, whatever their order in the list.
  await userEvent.click(table.querySelectorAll('th')[1] ?? table);
  await page.settle();
  expect(textsIn(table)).toEqual(['Dingle 2', 'Mallow 13', 'Galway 85', 'Kerry 156', 'Cork 222']);
  const kerry = rowOf(table, 'Kerry');
  // Athlone stands first in the list, but its 90 belongs between Galway with 85 and Kerry with
  // 156. Mallow is removed by the same change.
  list.value = [{ id: 'Athlone', people: 90 }, ...list.value.filter(({ id }) => id !== 'Mallow')];
  await page.settle();
  expect(textsIn(table)).toEqual(['Dingle 2', 'Galway 85', 'Athlone 90', 'Kerry 156', 'Cork 222']);
  // Only Dingle changes, from 2 to 200, so an update alone has to move the row from the first
  // place to the one between 156 and 222.
  list.value = list.value.map((town) => (town.id === 'Dingle' ? { ...town, people: 200 } : town));
  await page.settle();
  expect(textsIn(table)).toEqual(['Galway 85', 'Athlone 90', 'Kerry 156', 'Dingle 200', 'Cork 222']);
  expect(kerry.isConnected).toBe(true);
});

it('ends an edit immediately, even while a sorted table waits for the new order of its rows', async () => {
  const { list, data } = createChangingData(towns);
  // `name` and `population` are constants declared further down. That works because this callback
  // doesn't run before the whole module has been evaluated.
  const table = await showTable(page, { data, columns: [name, population], editMode: 'rowEdit' });
  await userEvent.click(table.querySelectorAll('th')[1] ?? table);
  table.editRow = { rowKey: 'Galway' };
  await page.settle();
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The original method must be bound before the spy replaces it, or the replacement would call
  // itself. The spy is installed after the table has loaded and been sorted, so the count of 1
  // below refers to the fetch that the new row causes.
  const fetchFirst = data.fetchFirst.bind(data);
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementation((parameters) => {
    const rows = fetchFirst(parameters)[Symbol.asyncIterator]();
    return { [Symbol.asyncIterator]: () => ({ next: () => answered.then(() => rows.next()) }) };
  });
  list.value = [...list.value, { id: 'Athlone', people: 21 }];
  await expect.poll(() => fetch.mock.calls.length).toBe(1);
  // At this point the fetch has started but can't finish before `answer` is called. The input has
  // to disappear while it's still waiting, so the end of an edit may not queue behind the fetch.
  table.editRow = null;
  await expect.poll(() => table.querySelector('td input')).toBeNull();
  answer();
  await page.settle();
  expect(textsIn(table)).toHaveLength(6);
});

it('in a sorted table, shows rows that move into the loaded part, and keeps the selection of rows that leave it', async () => {
  const { list, data } = createChangingData(manyTowns);
  const table = await showTable(page, { data, selectionMode: { row: 'multiple' } });
  // With multiple selection, the check boxes have the first header cell. Index 2 is therefore the
  // column with the numbers.
  await userEvent.click(table.querySelectorAll('th')[2] ?? table);
  await page.settle();
  // The key of the last loaded row, read from the page because the size of a batch isn't fixed
  // here. The expression takes `Town 24` out of `Town 24 24`.
  const last = /^Town \d+/.exec(textsIn(table).at(-1) ?? '')?.[0];
  table.selected = { row: new KeySetImpl([last]), column: new KeySetImpl() };
  // With -1, this row sorts before all others and pushes the last loaded one out. That row is
  // selected, and it must stay so although it's no longer displayed.
  list.value = [...list.value, { id: 'First', people: -1 }];
  await page.settle();
  // `Town 119` wasn't among the loaded rows. Its new value of -2 puts it in front, so for the
  // table an update of an unknown row amounts to an added one.
  list.value = list.value.map((town) => (town.id === 'Town 119' ? { ...town, people: -2 } : town));
  await page.settle();
  expect(textsIn(table).slice(0, 3)).toEqual(['Town 119 -2', 'First -1', 'Town 0 0']);
  // The space after the key matters: without it, `Town 2` would also match `Town 24`.
  expect([textsIn(table).some((text) => text.startsWith(`${last} `)), table.selected?.row?.has(last)]).toEqual([
    false,
    true,
  ]);
});

// With 500, the new position could still be reached by loading more rows. With 30, it lies beyond
// what the table may ever show. In both cases the row has to wait for its user.
it.each([500, 30])('keeps the text typed in a row that moves below the %i loaded rows', async (maxCount) => {
  const { list, data } = createChangingData(manyTowns);
  const renderer = ({ data: id }: CellContext) => Object.assign(document.createElement('input'), { title: String(id) });
  const columns = [{ id: 'id', field: 'id', renderer }];
  const table = await showTable(page, { data, columns, scrollPolicyOptions: { maxCount } });
  const field = table.querySelectorAll('input')[4] ?? expect.unreachable();
  await userEvent.fill(field, 'Cork');
  const [town] = list.value.slice(4, 5);
  // Moves `Town 4` from index 4 to index 119. The mapping over `town` is there for the type, as
  // the destructured element may be undefined.
  list.value = [...list.value.toSpliced(4, 1), ...(town ? [town] : [])];
  await page.settle();
  expect([document.activeElement === field, field.value]).toEqual([true, 'Cork']);
  field.blur();
  // The renderer stores the id in the title, because the value of a field can be changed by
  // typing. After the blur, the displayed fields must match the start of the list one by one, so
  // the row that was held back has to be gone.
  const isInPlace = ({ title }: HTMLElement, index: number) => title === list.value[index]?.id;
  await expect.poll(() => [...table.querySelectorAll('input')].every(isInPlace)).toBe(true);
  await page.settle();
});

it.each([1, 2])('keeps visible rows in place at a zoom of %i when others change or move', async (zoom) => {
  const { list, data } = createChangingData(manyTowns);
  const table = await showTable(page, { data, scrollPolicy: 'loadAll' });
  table.style.zoom = String(zoom);
  scrollerOf(table).scrollTop = 1000;
  const row = rowOf(table, 'Town 30');
  const getTop = () => Math.round(row.getBoundingClientRect().top);
  const before = getTop();
  // Removes five rows above the view. Without a correction of the scroll position, everything
  // below would move up by five rows.
  list.value = list.value.slice(5);
  await page.settle();
  expect(getTop()).toBe(before);
  list.value = [{ id: 'Athlone', people: 21 }, ...list.value];
  await page.settle();
  expect(getTop()).toBe(before);
  const rowAtEdge = getFirstVisibleRow(table);
  // Joins id and number without a space, as `getFirstVisibleRow` returns them. Starting three rows
  // earlier makes the five reversed rows straddle the edge. If the row at the edge has index 27,
  // rows 24 to 28 are reversed, and it moves from 27 to 25.
  const first = list.value.findIndex(({ id, people }) => rowAtEdge === `${id}${people}`) - 3;
  // If the row weren't found, the result would be -4, and `toSpliced` would count from the end of
  // the list and change rows far from the edge.
  expect(first).toBeGreaterThan(0);
  list.value = list.value.toSpliced(first, 5, ...list.value.slice(first, first + 5).reverse());
  await page.settle();
  expect(getTop()).toBe(before);
  const all = list.value.map(({ id }) => id);
  // This event goes straight to the table, and the list stays as it is. It removes indexes 40 to
  // 89 at once, after which the row from index 90 has to be at the edge.
  data.dispatchEvent(new DataProviderMutationEvent({ remove: { keys: new Set(all.slice(40, 90)) } }));
  await page.settle();
  expect(getFirstVisibleRow(table)).toContain(all[90]);
});

it.each([
  ['the visible rows', 500],
  ['the field that the user is in', 0],
])('keeps %s in place while fields in new rows above are still being drawn', async (_name, scrollTop) => {
  // The element draws its field only after it has been inserted, so a new row is lower at first
  // and grows later. It's this late growth that could push the rows below it.
  const renderer = ({ data: label, parentElement }: CellContext) => {
    const field = Object.assign(document.createElement('kx-input-text'), { labelHint: String(label) });
    field.dataset.kxBindingProvider = 'none';
    parentElement.append(field);
  };
  const { list, data } = createChangingData(manyTowns.slice(0, 20));
  const table = await showTable(page, { data, columns: [{ field: 'id', renderer }] });
  scrollerOf(table).scrollTop = scrollTop;
  await page.settle();
  const { top } = table.getBoundingClientRect();
  const field = [...table.querySelectorAll('input')].find((each) => each.getBoundingClientRect().top > top + 150);
  // At 500 nothing has the focus, and the position of the visible rows counts. At 0 the table is
  // at its top, where new rows would normally push everything down, and the focused field is the
  // reason to hold still.
  if (scrollTop === 0) field?.focus();
  const before = field?.getBoundingClientRect().top;
  // Two rounds, since the second one starts from a scroll position that the first has already
  // corrected.
  for (const id of ['New', 'Newer']) {
    list.value = [{ id, people: 1 }, ...list.value];
    await page.settle();
  }
  expect(before).toBeDefined();
  expect(field?.getBoundingClientRect().top).toBeCloseTo(before ?? 0, 0);
});

it('does not move the field that the user is in when rows above grow', async () => {
  const { list, data } = createChangingData(manyTowns.slice(0, 20));
  // The number becomes the height, so `Town 3` gets 3 pixels, and `grow` raises a row to 100. That
  // makes a shift large compared with the tolerance of half a pixel at the end.
  const createField = ({ data: height }: CellContext) =>
    Object.assign(document.createElement('input'), { style: `block-size: ${height}px` });
  const table = await showTable(page, { data, columns: [{ field: 'people', renderer: createField }] });
  const grow = async (index: number) => {
    list.value = list.value.with(index, { id: `Town ${index}`, people: 100 });
    await page.settle();
  };
  page.find('input').focus();
  // This row is drawn again as soon as the user leaves it.
  await grow(0);
  const field = table.querySelectorAll('input')[3] ?? expect.unreachable();
  // Focusing another field releases the first row, whose growth was postponed. The position is
  // measured directly afterwards, so both that growth and the one of row 1 would show up as a
  // difference.
  field.focus();
  const { top } = field.getBoundingClientRect();
  await expect.poll(() => page.find('input').offsetHeight).toBeGreaterThan(99);
  await grow(1);
  expect(field.getBoundingClientRect().top).toBeCloseTo(top, 0);
});

it('does not move the field that the user is in while a row above fades out', async () => {
  // Makes the fade long enough for several samples of `trackTops`, which are about 20 ms apart.
  // The property is removed again before the expectation, so a failing test doesn't leave it
  // behind.
  page.host.style.setProperty('--motion-enter', '200ms');
  const { list, data } = createChangingData(manyTowns);
  const createField = () => document.createElement('input');
  const table = await showTable(page, { data, columns: [{ field: 'id', renderer: createField }] });
  scrollerOf(table).scrollTop = 200;
  await page.settle();
  const field = table.querySelectorAll('input')[9] ?? expect.unreachable();
  field.focus();
  const change = () => {
    // Index 6 is above the focused field, which is in the row with index 9. One recorded position
    // means that the field stood still during the fade as well as after it.
    list.value = list.value.toSpliced(6, 1);
  };
  const [tops] = await trackTops([field], change);
  page.host.style.removeProperty('--motion-enter');
  expect(tops).toHaveLength(1);
});

it.each([1, 2, 4])('when visible row %i is removed, closes the gap without moving the table later', async (at) => {
  const { list, data } = createChangingData(manyTowns);
  const table = await showTable(page, { data });
  table.scrollPosition = { rowKey: 'Town 10' };
  await page.settle();
  expect(getFirstVisibleRow(table)).toBe('Town 1010');
  // The neighbours of the row that will be removed. For `at` = 1 these are `Town 10` and `Town
  // 12`, while `Town 11` goes. The first of them also supplies the height of a row.
  const rows = [rowOf(table, `Town ${9 + at}`), rowOf(table, `Town ${11 + at}`)];
  const { height } = rows[0]?.getBoundingClientRect() ?? expect.unreachable();
  const [above, below] = await trackTops(rows, () => {
    list.value = list.value.toSpliced(10 + at, 1);
  });
  expect(above).toHaveLength(1);
  // The rows below close the gap step by step.
  expect(below).toEqual(below?.toSorted((first, second) => second - first));
  // In the end the row below has moved by exactly one row height. If the table had also corrected
  // its scroll position, the distance would differ.
  expect(below?.at(-1)).toBe(Math.round((below?.[0] ?? 0) - height));
});

it('keeps visible rows in place when the page moves the table while new rows are drawn', async () => {
  const { list, data } = createChangingData(manyTowns);
  const above = document.createElement('div');
  above.style.height = '100px';
  const drawTown = ({ data: value }: CellContext) => {
    // Drawing the new row collapses a block of 100 pixels above the table, so the whole table
    // moves up while it's busy keeping its rows in place.
    if (value === 'Athlone') above.style.height = '0';
    return String(value);
  };
  const columns = [{ id: 'name', headerText: 'Town', field: 'id', renderer: drawTown }];
  const table = await showTable(page, { data, scrollPolicy: 'loadAll', columns });
  table.before(above);
  const scroller = scrollerOf(table);
  scroller.scrollTop = 1000;
  const row = rowOf(table, 'Town 30');
  // Measured from the scroller, since the table itself moves within the window. The height of 0 in
  // the expectation confirms that this move really took place.
  const getTop = () => Math.round(row.getBoundingClientRect().top - scroller.getBoundingClientRect().top);
  const before = getTop();
  list.value = [{ id: 'Athlone', people: 21 }, ...list.value];
  await page.settle();
  expect([above.offsetHeight, getTop()]).toEqual([0, before]);
});

/**
 * Uses two ways to fill a cell: outside of editing it returns the text, and while editing it
 * appends an input to the parent element and returns nothing.
 */
const renderer = ({ cellContext, data: value, parentElement }: CellContext) => {
  if (cellContext.mode !== 'edit') return String(value);
  parentElement.append(document.createElement('input'));
  return undefined;
};
const name = { id: 'name', headerText: 'Town', field: 'id', renderer };
const population = { id: 'people', headerText: 'People', field: 'people' };

it('keeps the input of the edited row when all rows are fetched again', async () => {
  const data = providerOf(manyTowns);
  const columns = [{ headerText: 'Town', field: 'id', renderer }];
  const table = await showTable(page, { data, editMode: 'rowEdit', columns });
  table.editRow = { rowKey: 'Town 40' };
  await page.settle();
  const field = page.find('input');
  field.value = 'Athlone';
  data.dispatchEvent(new DataProviderRefreshEvent());
  await page.settle();
  expect(document.activeElement).toBe(field);
  // The focused element alone doesn't prove that the row is in its place. The neighbour shows that
  // the refreshed rows were arranged around the kept one.
  expect(field.closest('tr')?.previousElementSibling?.textContent).toBe('Town 39');
});

it.each<readonly [string, (table: Table) => void]>([
  ['the table is refreshed', (table) => table.refresh()],
  ['the table becomes compact', (table) => (table.display = 'grid')],
  ['the text for an empty table changes', (table) => (table.emptyText = 'No towns')],
  ['another data provider has the same rows', (table) => (table.data = providerOf(towns))],
  ['rows get check boxes', (table) => (table.selectionMode = { row: 'multiple' })],
  ['columns are added and moved', (table) => (table.columns = [population, name, { id: 'new', field: 'people' }])],
])('keeps the input in the edited and the new row when %s', async (_name, change) => {
  const template = Object.assign(document.createElement('template'), { innerHTML: '<input>' });
  template.slot = 'addRowCellTemplate';
  // Built by hand, because the template for the new row has to be a child of the table before the
  // table enters the document.
  const table = document.createElement('kx-table');
  table.append(template);
  const columns = [name, population];
  Object.assign(table, { data: providerOf(towns), columns, editMode: 'rowEdit', addRowDisplay: 'top' });
  page.host.append(table);
  await page.settle();
  const fieldIn = (row: string) => {
    const field = table.querySelector(`${row} input`);
    if (!(field instanceof HTMLInputElement)) throw new Error('There is no field.');
    return field;
  };
  const newRowField = fieldIn('.kx-table-add-row-placeholder');
  newRowField.focus();
  newRowField.value = 'Athlone';
  // Starting the edit takes the focus from the new row to the edited one. The focus is therefore
  // expected in `editedField` after the change, although both fields must keep their texts.
  table.editRow = { rowKey: 'Galway' };
  await page.settle();
  const editedField = fieldIn('.kx-table-body-row');
  editedField.value = 'Gort';
  change(table);
  await page.settle();
  expect(document.activeElement).toBe(editedField);
  const columnOf = (element: Element) => element.closest('td')?.getBoundingClientRect().left;
  // The header is found by its text and not by its index, because one change puts the `name`
  // column second and another adds check boxes in front. Both inputs have to be below this header
  // afterwards.
  const header = [...table.querySelectorAll('th')].find((cell) => cell.abbr === 'Town');
  const expectedLeft = header?.getBoundingClientRect().left;
  expect([newRowField.value, editedField.value, ...[newRowField, editedField].map(columnOf)]).toEqual([
    'Athlone',
    'Gort',
    expectedLeft,
    expectedLeft,
  ]);
  // The edited row keeps its elements, but it must still gain the cells that its neighbours got,
  // for example three instead of two when a column is added.
  expect(rowOf(table, 'Cork').cells.length).toBe(editedField.closest('tr')?.cells.length);
  // The table still knows that the row is being edited.
  table.editMode = 'none';
  await page.settle();
  expect([table.editRow, editedField.isConnected]).toEqual([null, false]);
});

it('keeps its scroll position when the columns change, and scrolls to the top when the data is replaced', async () => {
  const table = await showTable(page, { data: providerOf(manyTowns), scrollPosition: { rowIndex: 70 } });
  expect(getFirstVisibleRow(table)).toBe('Town 7070');
  table.columns = [{ id: 'id', headerText: 'Town', field: 'id' }];
  await page.settle();
  expect(getFirstVisibleRow(table)).toBe('Town 70');
  // No key of the new data occurs in the old data, so there's no row whose position could be kept.
  table.data = providerOf(manyTowns.map(({ people }) => ({ id: `Village ${people}`, people })));
  await page.settle();
  expect(getFirstVisibleRow(table)).toBe('Village 0');
});

it('shows another page from its top, even if the user has selected a row or was editing one', async () => {
  const data = new PagingDataProviderView(providerOf(manyTowns));
  // With 30 rows per page, `Town 20` is on page 0 and `Town 50` on page 1. The second round thus
  // starts with an edited row that is on the page being left.
  await data.setPage(0, { pageSize: 30 });
  const selected = { row: new KeySetImpl(['Town 20']) };
  const table = await showTable(page, { data, selected, selectionMode: { row: 'single' }, editMode: 'rowEdit' });
  for (const next of [1, 2]) {
    if (next === 2) table.editRow = { rowKey: 'Town 50' };
    scrollerOf(table).scrollTop = 700;
    await page.settle();
    await data.setPage(next);
    await page.settle();
    expect([scrollerOf(table).scrollTop, namesIn(textsIn(table)).length]).toEqual([0, 30]);
  }
});

it('keeps its scroll position when it is moved in the document, even while hidden', async () => {
  const table = await showTable(page, { data: providerOf(manyTowns), scrollPolicy: 'loadAll' });
  scrollerOf(table).scrollTop = 300;
  // Waits until the table itself has noted the position. A browser resets the scroll position of
  // an element that is moved in the document, so the table has to restore it from what it noted.
  await expect.poll(() => table.scrollPosition?.y).toBe(300);
  page.host.prepend(table);
  await page.settle();
  expect(scrollerOf(table).scrollTop).toBe(300);
  // A hidden element has no layout and can't be scrolled. The position can therefore be restored
  // only after the table is shown again, for which the last line polls.
  page.host.hidden = true;
  document.body.prepend(page.host);
  await page.settle();
  page.host.hidden = false;
  await expect.poll(() => scrollerOf(table).scrollTop).toBe(300);
});

it('accepts mutation events with a single row instead of a list', async () => {
  const data = providerOf(towns);
  const table = await showTable(page, { data });
  const emitMutation = (id: string, people: number, part: 'add' | 'update') => {
    // Data, metadata and the key to insert before are single values here and not arrays. The
    // detail is assigned after the event was created, so it reaches the table in exactly this
    // form.
    const detail = { keys: new Set([id]), data: { id, people }, metadata: { key: id }, addBeforeKeys: 'Dingle' };
    data.dispatchEvent(Object.assign(new DataProviderMutationEvent({}), { detail: { [part]: detail } }));
  };
  emitMutation('Cork', 230, 'update');
  emitMutation('Cobh', 14, 'add');
  await page.settle();
  expect(textsIn(table).slice(0, 3)).toEqual(['Cork 230', 'Cobh 14', 'Dingle 2']);
});

it('rows that are removed only temporarily stay selected', async () => {
  const { data } = createChangingData(towns);
  const selected = { row: new KeySetImpl(['Cork', 'Dingle']) };
  const table = await showTable(page, { data, selectionMode: { row: 'multiple' }, selected });
  // Both removals are sent as events and differ only in `transient`. Each takes its row out of the
  // table, but Cork stays selected while Dingle is deselected, which leaves one selected row.
  const removeRow = (id: string, transient: boolean) =>
    data.dispatchEvent(new DataProviderMutationEvent({ remove: { keys: new Set([id]), transient } }));
  removeRow('Cork', true);
  removeRow('Dingle', false);
  await page.settle();
  expect([namesIn(textsIn(table)), towns.filter(({ id }) => table.selected?.row?.has(id)).length]).toEqual([
    ['Galway', 'Kerry', 'Mallow'],
    1,
  ]);
});

it('ends the edit of a row that is removed from the data', async () => {
  const { list, data } = createChangingData(towns);
  const table = await showTable(page, { data, editMode: 'rowEdit' });
  const onEditEnd = vi.fn();
  table.addEventListener('kxBeforeRowEditEnd', (event) =>
    onEditEnd(event instanceof CustomEvent && event.detail.cancelEdit),
  );
  table.editRow = { rowKey: 'Galway' };
  await page.settle();
  list.value = list.value.filter(({ id }) => id !== 'Galway');
  await page.settle();
  expect([namesIn(textsIn(table)), onEditEnd.mock.calls]).toEqual([['Cork', 'Dingle', 'Kerry', 'Mallow'], [[true]]]);
  // A second edit must not end the first one again. The listener was called once, with
  // `cancelEdit` set, when Galway disappeared, and the count has to stay at one.
  table.editRow = { rowKey: 'Kerry' };
  await page.settle();
  expect(onEditEnd).toHaveBeenCalledTimes(1);
});

const athlone = { id: 'Athlone', people: 22 };

/** Shows the second page of a table, and types a text into one of its rows. */
async function typeOnPage() {
  const source = createChangingData(towns);
  const pages = new PagingDataProviderView(source.data);
  // Two rows per page put Cork and Dingle on page 0, and Galway and Kerry on page 1. Kerry, which
  // is edited and selected, is thus missing from page 0.
  await pages.setPage(1, { pageSize: 2 });
  const renderer = ({ cellContext, data: id }: CellContext) => ({
    insert: cellContext.mode === 'edit' ? document.createElement('input') : String(id),
  });
  const columns = [{ headerText: 'Town', field: 'id', renderer }];
  const selected = { row: new KeySetImpl(['Kerry']) };
  const options = { selectionMode: { row: 'single' }, selected, editMode: 'rowEdit', columns } as const;
  const table = await showTable(page, { data: pages, ...options });
  const ends: unknown[] = [];
  // An object, so a test can change the answer of the listener after it was registered.
  const application = { isRefusing: false };
  table.addEventListener('kxBeforeRowEditEnd', (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { rowContext, cancelEdit, accept } = event.detail;
    // Noted before the application accepts or refuses, so refused attempts are in the list too.
    // The value is read from the row itself, which shows that the input still exists when the
    // event is sent.
    ends.push([rowContext.status.rowKey, rowContext.parentElement.querySelector('input').value, cancelEdit]);
    // The rejected promise is how the application refuses the text. The edit then has to continue.
    if (application.isRefusing) accept(Promise.reject(new Error('Too long')));
  });
  table.editRow = { rowKey: 'Kerry' };
  await page.settle();
  await userEvent.keyboard('Head');
  return { ...source, pages, table, ends, application };
}

type TypedPage = Awaited<ReturnType<typeof typeOnPage>>;

/**
 * Changes used by both tests that follow. `change` is awaited there, which matters for `setPage`;
 * a result that isn't a promise passes through unaffected.
 */
const otherRows: readonly (readonly [string, (typed: TypedPage) => unknown])[] = [
  ['the table shows another page', ({ pages }) => pages.setPage(0)],
  ['the user sorts the rows', ({ table }) => table.querySelector('th')?.click()],
  ['a refresh returns to the first page', ({ data }) => data.dispatchEvent(new DataProviderRefreshEvent())],
  ['the table gets other data', ({ table }) => (table.data = providerOf([athlone]))],
];

it.each([
  ...otherRows,
  [
    'the application removes its column',
    ({ table }: TypedPage) => (table.columns = [{ id: 'people', field: 'people' }]),
  ] as const,
])('saves the text typed into a row when %s', async (_name, change) => {
  const typed = await typeOnPage();
  const { table, ends } = typed;
  // Nothing has ended yet, so the end that is recorded later was caused by the change and not by
  // typing.
  expect(ends).toEqual([]);
  await change(typed);
  await page.settle();
  // This key must not reach the row anymore. The single entry still says `Head`, was not
  // cancelled, and no input is left.
  await userEvent.keyboard('x');
  expect([ends, table.editRow, table.querySelector('input')]).toEqual([[['Kerry', 'Head', false]], null, null]);
});

it.each([
  ...otherRows,
  ['a new row pushes it to another page', ({ list }: TypedPage) => (list.value = [athlone, ...list.value])] as const,
])('keeps an edited row until the application accepts its text, even if %s', async (_name, change) => {
  const typed = await typeOnPage();
  const { table, ends, application } = typed;
  application.isRefusing = true;
  // Tries to end the edit and is refused, so the change that follows meets a row that the
  // application wants to keep open.
  await userEvent.keyboard('{Enter}');
  await change(typed);
  await page.settle();
  const field = page.find('input');
  expect([field.value, table.editRow]).toMatchObject(['Head', { rowKey: 'Kerry' }]);
  application.isRefusing = false;
  field.focus();
  await userEvent.keyboard('!{F2}');
  await expect.poll(() => table.querySelector('input')).toBeNull();
  await page.settle();
  // Only the last entry is compared, because the refused attempts come before it. Once the text
  // `Head!` is accepted, the row may leave the page, but its selection must outlast it.
  expect([ends.at(-1), textsIn(table).includes('Kerry')]).toEqual([['Kerry', 'Head!', false], false]);
  expect(table.selected?.row?.has('Kerry')).toBe(true);
});

it('keeps the focus in the table when the focused row is removed', async () => {
  const { list, data } = createChangingData(towns);
  const renderer = ({ data: id }: CellContext) => Object.assign(document.createElement('input'), { value: String(id) });
  const table = await showTable(page, { data, columns: [{ id: 'id', field: 'id', renderer }] });
  rowOf(table, '').querySelector('input')?.focus();
  // Removes Cork, whose input has the focus. A browser would let the focus fall back to the body,
  // so the table has to take it over before the row goes.
  list.value = list.value.slice(1);
  await page.settle();
  expect(document.activeElement).toBe(table.querySelector('table'));
});

it('keeps a row in which the user is typing, even if new rows push it beyond the maximum', async () => {
  const { list, data } = createChangingData(towns);
  const renderer = ({ data: id }: CellContext) => Object.assign(document.createElement('input'), { value: String(id) });
  const columns = [{ id: 'id', field: 'id', renderer }];
  const table = await showTable(page, { data, columns, scrollPolicyOptions: { maxCount: 3 } });
  const field = [...table.querySelectorAll('input')].at(-1);
  field?.focus();
  // Cork, Dingle and Galway fill the maximum of 3. Athlone pushes Galway out, but its field is in
  // use, so four rows are shown for the time being.
  list.value = [{ id: 'Athlone', people: 22 }, ...list.value];
  await page.settle();
  const fields = [...table.querySelectorAll('input')].map(({ value }) => value);
  expect([document.activeElement === field, fields]).toEqual([true, ['Athlone', 'Cork', 'Dingle', 'Galway']]);
});

it('shows data that changes faster than it can be read', async () => {
  const data = providerOf(towns);
  const originalFetch = data.fetchFirst.bind(data);
  const refresh = () => data.dispatchEvent(new DataProviderRefreshEvent());
  let remainingRefreshes = 20;
  data.fetchFirst = (parameters) => {
    const rows = originalFetch(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      // Each read of the first 20 makes its own answer outdated by asking for a refresh before it
      // returns. A table that waited for an answer without a newer refresh would stay empty until
      // the last one.
      if (remainingRefreshes-- > 0) refresh();
      await new Promise((resolve) => setTimeout(resolve, 5));
      return rows.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  const table = document.createElement('kx-table');
  const onRowsShown = vi.fn();
  // Reports, on each change of the DOM that finds rows, whether refreshes were still left. The
  // first report must be `true`, meaning that rows appeared while the data was still changing.
  const observer = new MutationObserver(() => textsIn(table).length > 0 && onRowsShown(remainingRefreshes > 0));
  observer.observe(table, { childList: true, subtree: true });
  page.host.append(Object.assign(table, { data, columns: [{ id: 'id', field: 'id' }] }));
  await page.settle();
  observer.disconnect();
  expect([onRowsShown.mock.calls[0], textsIn(table).length]).toEqual([[true], 5]);
});

it('offers a retry when rows could not be loaded', async () => {
  const data = providerOf(towns);
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  // Only the first fetch fails. The spy then passes calls on to the original method, so the retry
  // succeeds without any further preparation.
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementationOnce(() => ({
    [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }),
  }));
  const table = await showTable(page, { data });
  expect(table.querySelector('[role=alert]')?.textContent).toContain('Couldn’t load');
  await userEvent.click(page.find('.kx-table-failure-row button'));
  await page.settle();
  expect([textsIn(table).length, table.querySelector('[role=alert]')]).toEqual([5, null]);
  // The button that was clicked disappears together with the message, and the focus must not be
  // lost with it.
  expect(table.contains(document.activeElement)).toBe(true);
  expect(log).toHaveBeenCalledTimes(1);
  for (const spy of [fetch, log]) spy.mockRestore();
});

it('announces the previous order if the rows could not be sorted', async () => {
  const data = providerOf(towns);
  const table = await showTable(page, { data, columns: [{ headerText: 'Town', field: 'id' }] });
  await userEvent.click(table.querySelector('th') ?? table);
  await page.settle();
  const getStatus = () => table.querySelector('[role=status]')?.textContent;
  // The status after the successful sort. The next fetch fails, so the table has to return to this
  // text and not announce an order that it doesn't show.
  const previousStatus = getStatus();
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementationOnce(() => ({
    [Symbol.asyncIterator]: () => ({ next: () => Promise.reject(new Error('Offline')) }),
  }));
  await userEvent.keyboard('{Enter}');
  await page.settle();
  // The count proves that the key did start a fetch. Without it, the unchanged status could also
  // mean that nothing happened.
  expect([getStatus(), fetch.mock.calls.length]).toEqual([previousStatus, 1]);
  for (const spy of [fetch, log]) spy.mockRestore();
});

it('keys act on the current row while another one is being added above', async () => {
  const { list, data } = createChangingData(towns);
  const table = await showTable(page, { data, selectionMode: { row: 'multiple' } });
  await userEvent.click(rowOf(table, 'Dingle'));
  const animation = new Promise<Event>((resolve) => table.addEventListener('kxAnimateStart', resolve, { once: true }));
  // Preventing the event leaves the animation to the listener, and the table waits for
  // `endCallback`. The first listener passes on the event that contains this function. The change
  // is thereby held in the middle, with Athlone inserted but not finished.
  table.addEventListener('kxAnimateStart', (event) => event.preventDefault(), { once: true });
  list.value = [{ id: 'Athlone', people: 22 }, ...towns];
  const event = await animation;
  // The arrow moves from Dingle to Galway and the space adds Galway to the selection. With Athlone
  // above, Galway has index 3, so the indexes must already be right or be corrected afterwards.
  await userEvent.keyboard('{ArrowDown} ');
  if (event instanceof CustomEvent) event.detail.endCallback();
  await page.settle();
  const selected = textsIn(table, '.kx-selected.kx-table-body-row');
  expect([table.currentRow, selected]).toEqual([{ rowKey: 'Galway', rowIndex: 3 }, ['Dingle 2', 'Galway 85']]);
});

it('fetches nothing when it is removed before its first fetch begins', async () => {
  const data = providerOf(towns);
  const fetched = vi.spyOn(data, 'fetchFirst').mockReturnValue({
    [Symbol.asyncIterator]: () => ({ next: () => new Promise<never>(() => {}) }),
  });
  const table = Object.assign(document.createElement('kx-table'), { data });
  // The first child appears when the table has begun to draw. It's removed at that moment, before
  // it has asked for data.
  const isDrawn = new Promise((resolve) => new MutationObserver(resolve).observe(table, { childList: true }));
  page.host.append(table);
  await isDrawn;
  table.remove();
  await page.settle();
  expect(fetched).not.toHaveBeenCalled();
});

it('loads the remaining rows when the user retries after an error', async () => {
  const data = providerOf(manyTowns);
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  const fetchFirst = data.fetchFirst.bind(data);
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementationOnce((parameters) => {
    const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
    // Like a generator, the iterator is done after a failure.
    const answers = [() => iterator.next(), () => Promise.reject(new Error('Offline'))];
    const end = { done: true, value: { data: [], metadata: [], fetchParameters: {} } };
    const next = async () => (await answers.shift()?.()) ?? end;
    return { [Symbol.asyncIterator]: () => ({ next }) };
  });
  const table = await showTable(page, { data });
  scrollerOf(table).scrollTop = 10_000;
  await expect.poll(() => table.querySelector('[role=alert]')).not.toBeNull();
  page.find('.kx-table-failure-row button').click();
  await expect.poll(() => textsIn(table).length).toBeGreaterThan(25);
  await page.settle();
  for (const spy of [fetch, log]) spy.mockRestore();
});

it.each([
  ['a row with an offset', { rowIndex: 3, offsetY: 10 }, 'Town 3', 10],
  ['the key of a row that is not loaded yet', { rowKey: 'Town 70' }, 'Town 70', 0],
])('scrolls to %s', async (_name, scrollPosition, id, offset) => {
  const table = await showTable(page, { data: providerOf(manyTowns), scrollPosition });
  const header = table.querySelector('thead')?.getBoundingClientRect().bottom ?? 0;
  // The distance by which the row has disappeared beneath the header: 10 for the offset of 10, and
  // 0 if the row starts right below it.
  expect(Math.round(header - rowOf(table, id).getBoundingClientRect().top)).toBe(offset);
  expect(table.scrollPosition).toMatchObject({ rowKey: id });
  table.scrollPosition = { rowIndex: 1 };
  await page.settle();
  // The second target is above the first, so this also checks scrolling back up. Nothing of the
  // row may be covered.
  expect(Math.round(rowOf(table, 'Town 1').getBoundingClientRect().top - header)).toBe(0);
});

it('scrolls a row to below the header, the add row and the covered top of an external scroller', async () => {
  const scroller = Object.assign(document.createElement('div'), { id: 'towns' });
  Object.assign(scroller.style, { blockSize: '300px', overflow: 'auto' });
  const table = document.createElement('kx-table');
  const columns = [{ headerText: 'Town', field: 'id' }];
  const scrollPolicyOptions = { scroller: '#towns', scrollerOffsetTop: 50 };
  Object.assign(table, { data: providerOf(manyTowns), columns, addRowDisplay: 'top', scrollPolicyOptions });
  scroller.append(table);
  page.host.append(scroller);
  await page.settle();
  table.scrollPosition = { rowIndex: 30 };
  await page.settle();
  const placeOf = (element: Element | null | undefined) => {
    const { top = 0, bottom = 0 } = element?.getBoundingClientRect() ?? {};
    return {
      top: Math.round(top - scroller.getBoundingClientRect().top),
      bottom: Math.round(bottom - scroller.getBoundingClientRect().top),
    };
  };
  const header = placeOf(table.querySelector('thead'));
  const addRow = placeOf(table.querySelector('.kx-table-add-row-placeholder td'));
  // The three parts have to follow each other without a gap below the covered 50 pixels. If the
  // header and the add row were 40 pixels high each, the tops would be 50, 90 and 130.
  expect([header.top, addRow.top, placeOf(rowOf(table, 'Town 30')).top]).toEqual([50, header.bottom, addRow.bottom]);
});

it('fades in skeletons while rows are loading, and then lets them pulse', async () => {
  page.host.style.setProperty('--motion-enter', '1ms');
  let sendRows = () => {};
  const rowsSent = new Promise<void>((resolve) => {
    sendRows = resolve;
  });
  const data = providerOf(towns);
  const originalFetch = data.fetchFirst.bind(data);
  data.fetchFirst = (parameters) => {
    const rows = originalFetch(parameters)[Symbol.asyncIterator]();
    // Every read waits for `sendRows`, so the skeletons stay for as long as the test needs to see
    // both of their phases.
    return { [Symbol.asyncIterator]: () => ({ next: () => rowsSent.then(() => rows.next()) }) };
  };
  const table = document.createElement('kx-table');
  page.host.append(Object.assign(table, { data, columns: [{ id: 'id', field: 'id' }] }));
  const pulsing = () => table.querySelectorAll('.kx-table-skeleton.kx-animation-skeleton').length;
  await expect.poll(pulsing).toBeGreaterThan(0);
  expect(table.querySelector('.kx-animation-skeleton-fade-in')).toBeNull();
  sendRows();
  await page.settle();
  expect([textsIn(table).length, table.querySelector('.kx-table-skeleton')]).toEqual([5, null]);
  page.host.style.removeProperty('--motion-enter');
});

it('lets the user edit rows while a slow provider refreshes them', async () => {
  const { list, data } = createChangingData(towns);
  const renderer = ({ cellContext, data: id }: CellContext) => ({
    insert: cellContext.mode === 'edit' ? document.createElement('input') : String(id),
  });
  const table = await showTable(page, { data, editMode: 'rowEdit', columns: [{ field: 'id', renderer }] });
  const fetch = data.fetchFirst.bind(data);
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const next = vi.fn(async () => {
    await answered;
    // Fetches only after the wait, so the answer already contains Athlone, which is added to the
    // list in the meantime.
    return fetch()[Symbol.asyncIterator]().next();
  });
  data.fetchFirst = () => ({ [Symbol.asyncIterator]: () => ({ next }) });
  data.dispatchEvent(new DataProviderRefreshEvent());
  await vi.waitFor(() => expect(next).toHaveBeenCalled());
  // Longer than the delay after which skeletons would cover the rows.
  await new Promise((resolve) => setTimeout(resolve, 250));
  await userEvent.dblClick(rowOf(table, 'Dingle'));
  await vi.waitFor(() => expect(document.activeElement?.localName).toBe('input'));
  await userEvent.keyboard('Bay');
  list.value = [{ id: 'Athlone', people: 22 }, ...towns];
  answer();
  await page.settle();
  // The empty text is the row of Dingle, whose only cell contains an input. It has to keep its
  // place among the refreshed rows.
  expect(textsIn(table)).toEqual(['Athlone', 'Cork', '', 'Galway', 'Kerry', 'Mallow']);
  expect(table.querySelector('input')?.value).toBe('Bay');
});

it('keeps the text that a user is typing when the row changes or moves, and shows the new values afterwards', async () => {
  const list = observableArray([...towns]);
  const data = new ArrayDataProvider(list, { keyAttributes: 'id' });
  const renderer = ({ data: id }: CellContext) => Object.assign(document.createElement('input'), { value: String(id) });
  const columns = [
    { id: 'id', field: 'id', renderer },
    { id: 'people', field: 'people' },
  ];
  const table = await showTable(page, { data, columns });
  const field = table.querySelectorAll('input')[1];
  field?.focus();
  await userEvent.keyboard('{End}x');
  // The row is updated, then moved to the end, then fetched again, all while the user is in its
  // field. None of these may replace the input.
  list.value = list.value.map((town) => (town.id === 'Dingle' ? { ...town, people: 3 } : town));
  await page.settle();
  const [cork, dingle, ...others] = list.value;
  list.value = [cork, ...others, dingle].flatMap((town) => town ?? []);
  await page.settle();
  data.dispatchEvent(new DataProviderRefreshEvent());
  await page.settle();
  // Typed without focusing the field again. The result `Dinglexy` shows that the focus and the
  // position of the cursor survived all three changes.
  await userEvent.keyboard('y');
  expect([document.activeElement === field, field?.value]).toEqual([true, 'Dinglexy']);
  field?.blur();
  // Inputs don't count as text, so only the numbers remain. The 3 at the end shows both the new
  // value and the new place of Dingle.
  await expect.poll(() => textsIn(table)).toEqual(['222', '85', '156', '13', '3']);
});

it.each(['click', 'pointerup', 'pointercancel'])('shows new values of a pressed row after a %s', async (end) => {
  const { list, data } = createChangingData(towns);
  const table = await showTable(page, { data });
  const dingle = rowOf(table, 'Dingle');
  // Without an event that ends the press, the row counts as pressed. Replacing its element now
  // could cost the user the click, so the new value has to wait.
  dingle.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  list.value = list.value.map((town) => (town.id === 'Dingle' ? { ...town, people: 3 } : town));
  await page.settle();
  expect(textsIn(table)[1]).toBe('Dingle 2');
  dingle.dispatchEvent(new PointerEvent(end, { bubbles: true }));
  await expect.poll(() => textsIn(table)[1]).toBe('Dingle 3');
});

it('shows new rows of a sorted table after another change has failed', async () => {
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  const list = observableArray<{ id: string; people: unknown }>([...towns]);
  const table = await showTable(page, { data: new ArrayDataProvider(list, { keyAttributes: 'id' }) });
  table.querySelector<HTMLElement>('th')?.click();
  await page.settle();
  const people = { toString: vi.fn(() => '223') };
  // The first conversion to text throws, and later ones return `223`. Sorting uses the ids here,
  // so the error comes from showing the number.
  people.toString.mockImplementationOnce(() => {
    throw new Error('Not now');
  });
  // Both changes are made without waiting in between, so one is still pending when the other
  // arrives. The addition of Cobh afterwards checks that the failure hasn't blocked later changes,
  // and all three rows have to be in the order of their names.
  list.value = [...list.value, { id: 'Athlone', people: 21 }];
  list.value = list.value.map((town) => (town.id === 'Cork' ? { ...town, people } : town));
  await page.settle();
  list.value = [...list.value, { id: 'Cobh', people: 14 }];
  await page.settle();
  expect(textsIn(table).slice(0, 3)).toEqual(['Athlone 21', 'Cobh 14', 'Cork 223']);
  log.mockRestore();
});
