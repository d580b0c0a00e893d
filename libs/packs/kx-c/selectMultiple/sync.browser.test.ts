/*
 * Runs the select-multiple element in a browser page and checks that its keys, its rows and its
 * data provider stay consistent. Before each test, `beforeEach` rebuilds the shared `rows`,
 * `data`, `fetched` and `gate`, and wraps `fetchByKeys` so that requests are logged and can be
 * held back. The tests then change the field or the rows, wait until the page settles, and compare
 * the result of `stateOf` with the expected keys, texts and requests.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { observableArray } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import 'kx-c/select-multiple';

type Field = HTMLElementTagNameMap['kx-c-select-multiple'];

const page = useTestPage();
/**
 * The label differs from the key only in case, so "AB" in a result stands for keys and "ab" for
 * the texts of rows.
 */
const rowOf = (key: string, label = key.toLowerCase()) => ({ key, label });
const itemOf = (key: string) => [key, { key, data: rowOf(key), metadata: { key } }] as const;

let rows: ReturnType<typeof observableArray<{ readonly key: string; readonly label: string }>>;
let data: ArrayDataProvider<ReturnType<typeof rowOf>>;
let fetched: string[];
/** Delays responses to `fetchByKeys` until it resolves. */
let gate: Promise<unknown> | undefined;

beforeEach(() => {
  rows = observableArray(['A', 'B', 'C'].map((key) => rowOf(key)));
  data = new ArrayDataProvider(rows, { keyAttributes: 'key' });
  fetched = [];
  gate = undefined;
  // Keeps the real method, because the spy replaces it on `data` and would otherwise call itself.
  const fetchByKeys = data.fetchByKeys.bind(data);
  vi.spyOn(data, 'fetchByKeys').mockImplementation(async (parameters) => {
    // Logged before the first await, so a request that is held back already counts. A request for
    // B and C is logged as "BC".
    fetched.push([...parameters.keys].join(''));
    const answer = await fetchByKeys(parameters);
    // Reads `gate` only after the real answer has arrived, so the gate set at that moment counts,
    // not the one set at the time of the call.
    await gate;
    return answer;
  });
});

afterEach(() => vi.restoreAllMocks());

const show = (properties: Partial<Field>) =>
  page.show('<kx-c-select-multiple id="s" item-text="label"></kx-c-select-multiple>', { data, ...properties });

/**
 * The promise runs its callback at once, so `open` already resolves `opened` when the object is
 * returned.
 */
function makeGate() {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { opened, open: () => open() };
}

/** Returns the selected keys, the texts of the selected rows, and the keys that were fetched. */
const stateOf = ({ value, valueItems }: Field) => [
  value && [...value].join(''),
  valueItems && Array.from(valueItems.values(), ({ data }) => Reflect.get(Object(data), 'label')).join(''),
  fetched.join(' '),
];

// Each case runs twice: with a field that is created with the selection, and with one that gets it
// later. In the first case the row of A is given, so only B is requested.
it.each<[string, Partial<Field>, unknown[]]>([
  ['fetches missing rows', { value: new Set('AB'), valueItems: new Map([itemOf('A')]) }, ['AB', 'ab', 'B']],
  [
    'keeps the order of its keys',
    { value: new Set('BA'), valueItems: new Map([itemOf('A'), itemOf('B')]) },
    ['BA', 'ba', ''],
  ],
  ['takes its keys from its rows', { valueItems: new Map([itemOf('A'), itemOf('B')]) }, ['AB', 'ab', '']],
  ['prefers its keys to its rows', { value: new Set('C'), valueItems: new Map([itemOf('A')]) }, ['C', 'c', 'C']],
])('a new selection %s', async (_name, properties, state) => {
  expect(stateOf(await show(properties))).toEqual(state);
  const field = await show({});
  fetched = [];
  // Sets both properties in the same turn, so that the field sees them change together.
  Object.assign(field, properties);
  await page.settle();
  expect(stateOf(field)).toEqual(state);
});

it('updates the texts of selected rows when its data is replaced, but keeps the text of a row that the new data lacks', async () => {
  const field = await show({ value: new Set('AB') });
  field.data = new ArrayDataProvider([rowOf('A', 'Alpha')], { keyAttributes: 'key' });
  await page.settle();
  // B is missing in the new data and keeps "b", which gives "Alpha" + "b". The log is left out,
  // since the new provider isn't spied on.
  expect(stateOf(field).slice(0, 2)).toEqual(['AB', 'Alphab']);
});

it('ignores rows of earlier values, and stays busy until all requests are done', async () => {
  const field = await show({});
  const gates = ['first', 'second'].map(makeGate);
  const busyReason = 'kx-c-select-multiple id=s: useSyncValueItems: calling fetchByKeys';
  // Counts the pending requests in the text of the error with which `whenReady(0)` rejects while
  // the page is busy. Two matches split the text into three parts, hence the subtraction.
  const countBusyStates = async () => {
    const reason = Context.getContext(field)
      .getBusyContext()
      .whenReady(0)
      .then(() => '', String);
    return (await reason).split(busyReason).length - 1;
  };
  for (const [index, keys] of ['A', 'BC'].entries()) {
    gate = gates[index]?.opened;
    field.value = new Set(keys);
    // The request has to start before the value changes again, or the field might never ask for A.
    await vi.waitFor(() => expect(fetched).toHaveLength(index + 1));
  }
  expect(await countBusyStates()).toBe(2);
  gates[0]?.open();
  await vi.waitFor(async () => expect(await countBusyStates()).toBe(1));
  expect(stateOf(field)).toEqual(['BC', null, 'A BC']);
  // Clearing the value must also outdate the pending request for B and C, so that its answer
  // doesn't bring the rows back.
  field.value = null;
  await vi.waitFor(() => expect(field.querySelector('.kx-chip')).toBeNull());
  gates[1]?.open();
  await page.settle();
  expect(stateOf(field)).toEqual([null, null, 'A BC']);
});

it("updates the selection when its provider's rows change", async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const field = await show({ value: new Set('AB') });
  const setRows = (next: typeof rows.value) => {
    rows.value = next;
  };
  // Each step builds on the rows that the previous one left, but starts with an empty log.
  const after = async (change: () => unknown) => {
    fetched = [];
    change();
    await page.settle();
    return stateOf(field);
  };
  expect(await after(() => rows.splice(1, 1, rowOf('B', 'new')))).toEqual(['AB', 'anew', 'B']);
  expect(await after(() => rows.push(rowOf('D')))).toEqual(['AB', 'anew', '']);
  // Only the selection matters here. `expect.anything()` accepts whatever was fetched, even an
  // empty log.
  expect(await after(() => setRows([...rows.value].reverse()))).toEqual(['AB', 'anew', expect.anything()]);
  // Removes the row first.
  expect(await after(() => rows.unshift(...rows.splice(-1, 1)))).toEqual(['AB', 'anew', expect.anything()]);
  expect(await after(() => data.dispatchEvent(new DataProviderRefreshEvent()))).toEqual(['AB', 'anew', 'AB']);
  expect(await after(() => setRows(rows.value.filter(({ key }) => key !== 'A')))).toEqual(['B', 'new', '']);
  expect(warn.mock.calls).toEqual([['SelectMultiple: selected value removed from data provider: A']]);
  // Without any key left, the value becomes null instead of an empty set.
  expect(await after(() => setRows(rows.value.filter(({ key }) => key !== 'B')))).toEqual([null, null, '']);
});

it("logs which row can't be found, and keeps its value", async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const field = await show({ value: new Set('AX') });
  // Although A was found, no rows are stored, so the field shows the keys "A, X" instead of
  // labels.
  expect(stateOf(field)).toEqual(['AX', null, 'AX']);
  expect(page.find('input').value).toBe('A, X');
  expect(error.mock.calls.flat().join()).toContain('kx-c-select-multiple: could not fetch data for key X');
});
