/*
 * Checks how models and collections behave towards callers, event handlers and a server. Where a
 * case needs a server, `sync` is replaced by a function that answers from memory, so requests can
 * be recorded and the moment of a response chosen. One helper answers requests for single records
 * at once, while `sync` is still running. The other cuts pages out of an array and answers in a
 * microtask. The cases start with setting, validating and saving one model, and go on to paging,
 * eviction, sorting, parsing, events and membership in collections. Each case builds its own
 * models, so none relies on the state of another.
 */
import { expect, test, vi } from 'vitest';
import { Collection, Model, type SyncFunction } from '../ids/kxmodel.ts';

const Task = Model.extend({
  defaults: { title: 'New', done: false },
  urlRoot: '/tasks',
  // Receives the current attributes merged with the proposed ones, so `title` is present even if a
  // call sets only `size`.
  validate: ({ title }) => (title === '' ? 'A title is missing' : undefined),
});

/** Responds immediately with the result of `respond`, and logs each request. */
const answer =
  (log: unknown[], respond: (method: string) => unknown): SyncFunction =>
  (method, _, options) => {
    // Logged before the response is handled, so a request is in the log whatever its outcome. The
    // URL and the data come from the options that reach `sync`, which differ from the options of
    // the caller.
    log.push([method, options.url, options.parsedData]);
    const response = respond(method);
    if (response instanceof Error) options.error(undefined, 'error', response);
    else options.success(response);
    return undefined;
  };

// `title` has a default, so its undefined value is dropped before the merge. `size` has none, and
// would be kept even if it were undefined.
test('an undefined value keeps the default', () => {
  expect(new Task({ title: undefined, size: 3 }).attributes).toEqual({ title: 'New', done: false, size: 3 });
});

test('handlers that set attributes cause another "change" event, and each attribute has its own event', () => {
  const task = new Task();
  const calls: string[] = [];
  task.on('change:title', () => calls.push('title'));
  task.on('change:size', () => calls.push('size'));
  task.on('change', () => {
    calls.push('change');
    // The second time, `size` is already 1, so nothing changes and the repetition ends. A handler
    // that set a different value on each call would keep the events going forever.
    task.set('size', 1);
  });
  // `done` keeps its value and has no event. `title` is reported first, then "change", whose
  // handler sets `size`. That nested call reports `size` at once, but leaves the second "change"
  // to the outer call. It doesn't renew `previousAttrs` either, so the old title is still "New"
  // afterwards.
  task.set({ title: 'A', done: false });
  expect([calls, task.hasChanged('done'), task.previousAttrs.title]).toEqual([
    ['title', 'change', 'size', 'change'],
    false,
    'New',
  ]);
});

test('a silent event uses up one-time listeners, and removing "change" also removes listeners of single attributes', () => {
  const task = new Task();
  const [once, title, late] = [vi.fn(), vi.fn(), vi.fn()];
  // A string can hold several event names, separated by a space: `late` listens to both "destroy"
  // and "change".
  task.once('change', once).on('change:title', title).on('destroy change', late);
  // The first argument makes the event silent: no handler is called, but `once` is removed. It
  // therefore has 0 calls at the end, although "change" is triggered again by the next line.
  task.TriggerInternal(true, 'change', task);
  task.set('title', 'C');
  task.off('change');
  task.set('title', 'D');
  expect([once, title, late].map((handler) => handler.mock.calls.length)).toEqual([0, 1, 1]);
});

test('invalid values are neither set nor sent, and the caller is notified of an invalid response', () => {
  const log: unknown[] = [];
  const task = new Task();
  // The response is invalid because of its empty title. The `id` in it must not be taken over
  // either, or the model would no longer count as new.
  task.sync = answer(log, () => ({ id: 7, title: '' }));
  const problems: unknown[] = [];
  task.on('invalid', (_: unknown, problem: unknown) => problems.push(problem));
  // `set` only validates because the option asks for it, whereas `save` does so by default. The
  // empty log proves that neither call has led to a request.
  expect([task.set('title', '', { validate: true }), task.save({ title: '' }), log]).toEqual([false, false, []]);
  const error = vi.fn();
  task.save(null, { error });
  // The three problems come from `set`, from the first `save` and from the response to the second
  // one. The `error` callback gets the problem as its second argument, after the model.
  expect([error.mock.calls[0]?.[1], task.isNew(), problems.length]).toEqual(['A title is missing', true, 3]);
});

test.each([
  ['creates a new model', {}, { title: 'A' }, {}, ['create', '/tasks', { title: 'A', done: false }]],
  [
    'updates an existing model',
    { id: 1 },
    { title: 'A' },
    {},
    ['update', '/tasks/1', { id: 1, title: 'A', done: false }],
  ],
  [
    'only sends the given attributes with "patch"',
    { id: 1 },
    { title: 'A' },
    { patch: true },
    ['patch', '/tasks/1', { title: 'A' }],
  ],
])('save %s', (_, attributes, changes, options, expected) => {
  const log: unknown[] = [];
  const task = new Task(attributes);
  // The response omits `title`, so the sent value stays and counts as saved. `size` is new and is
  // taken over without becoming an unsaved change.
  task.sync = answer(log, () => ({ id: 1, size: 4 }));
  task.save(changes, options);
  expect([log, task.get('size'), task.isUnsaved]).toEqual([[expected], 4, false]);
});

// An argument left over after the pairs of name and value contains the options. In the first row
// the value is itself an object, and must not be mistaken for them: the expected number of
// `success` calls is 0.
test.each([
  ['one name', ['title', { en: 'A' }], { title: { en: 'A' }, done: false }, 0],
  ['one name with options', ['title', 'A', 'options'], { title: 'A', done: false }, 1],
  ['two names', ['title', 'A', 'done', true], { title: 'A', done: true }, 0],
  ['two names with options', ['title', 'A', 'done', true, 'options'], { title: 'A', done: true }, 1],
] as const)('save accepts %s', (_, [name, value, ...more], expected, calls) => {
  const [log, success] = [[] as unknown[], vi.fn()];
  const task = new Task();
  task.sync = answer(log, () => ({}));
  // The word "options" in a row is swapped for an object with the callback of this case, since the
  // table is built before any callback exists.
  task.save(name, value, ...more.map((one) => (one === 'options' ? { success } : one)));
  expect([log, success.mock.calls.length]).toEqual([[['create', '/tasks', expected]], calls]);
});

test('with "wait", nothing changes before the server responds, and the values in the response win', () => {
  const task = new Task({ id: 1 });
  let succeed = (_response: unknown) => {};
  task.sync = (_method, _target, options) => {
    // `save` calls `sync` before it returns, so the callback is available by the time the test
    // responds. Keeping it leaves the request open for as long as the test needs.
    succeed = options.success;
    return undefined;
  };
  task.save({ title: 'a' }, { wait: true });
  expect(task.get('title')).toBe('New');
  succeed({ title: 'A' });
  expect(task.get('title')).toBe('A');
});

test('changes made during a save are kept, and remain unsaved', () => {
  const task = new Task({ id: 1, title: 'a', size: 1 });
  const succeed: ((response: unknown) => void)[] = [];
  task.sync = (_method, _target, options) => {
    succeed.push(options.success);
    return undefined;
  };
  task.set('size', 2);
  // The changes are numbered: `size` is 1, the title "b" is 2, and the title "c" is 3. This
  // request covers numbers up to 2 and sends only the title. The response therefore replaces
  // neither `size`, which wasn't sent, nor the title, which changed later. `owner` is taken over,
  // as nobody has changed it here.
  task.save({ title: 'b' }, { patch: true });
  task.set('title', 'c');
  succeed[0]?.({ id: 1, title: 'b', size: 1, owner: 'Ann' });
  expect([task.attributes, task.isUnsaved]).toEqual([{ id: 1, title: 'c', size: 2, owner: 'Ann', done: false }, true]);
  task.save();
  // An empty response confirms what was sent. The second request sent all attributes, so no
  // unsaved change remains.
  succeed[1]?.({});
  expect([task.get('title'), task.isUnsaved]).toEqual(['c', false]);
});

/** Serves items page by page, and records the requests. */
function serve(total = 120) {
  const requests: string[] = [];
  // Each id equals the position of its item, which lets `sync` use `fromID` as an offset.
  const items: object[] = Array.from({ length: total }, (_, id) => ({ id, name: `Item ${id}` }));
  const sync: SyncFunction = (_method, target, options) => {
    // The base only serves to parse a relative URL. Nothing is requested from it.
    const url = new URL(target.GetCollectionFetchUrl?.(options) ?? '', 'http://crm.test');
    requests.push(url.search);
    const read = (name: string, fallback: number) => Number(url.searchParams.get(name) ?? fallback);
    // Without parameters, the first 25 items are served, so a plain request for 120 items gets an
    // incomplete response. `fromID` takes precedence over `offset`.
    const [limit, offset] = [read('limit', 25), read('fromID', read('offset', 0))];
    const page = items.slice(offset, offset + limit);
    const answer = { items: page, count: page.length, limit, offset, totalResults: items.length };
    // Responds after `sync` has returned, as a real server would. Callers therefore have to await
    // the result.
    queueMicrotask(() => options.success(answer));
    return undefined;
  };
  return { requests, items, sync };
}

const idsOf = (models: readonly Model[]) => models.map(({ id }) => id);

test('after an incomplete response, a collection fetches page by page, and each range only once', async () => {
  const { requests, sync } = serve();
  const items = new Collection(undefined, { url: '/items', sync });
  await new Promise((resolve) => items.fetch({ success: resolve }));
  expect([items.IsVirtual(), items.fetchSize, items.length]).toEqual([true, 25, 120]);
  // Positions 5 to 14 lie within the first 25 items, so the list of requests still has one entry
  // afterwards.
  expect(idsOf((await items.setRangeLocal(5, 10)).models)).toEqual([5, 6, 7, 8, 9, 10, 11, 12, 13, 14]);
  expect(requests).toEqual(['']);
  // Positions 20 to 29 cross the end of the loaded part, and only the part from 25 on is
  // requested.
  expect((await items.setRangeLocal(20, 10)).count).toBe(10);
  expect(requests[1]).toBe('?limit=25&offset=25&totalResults=true');
  // Only positions 115 to 119 exist, hence 5 models instead of 10.
  expect((await items.setRangeLocal(115, 10)).count).toBe(5);
  expect((await items.get(60))?.get('name')).toBe('Item 60');
  expect(requests[3]).toBe('?limit=25&fromID=60&totalResults=true');
});

test('models with changes are not evicted', async () => {
  const { sync } = serve();
  const items = new Collection(undefined, { url: '/items', sync, fetchSize: 2, modelLimit: 3 });
  const [first] = (await items.setRangeLocal(0, 2)).models;
  first?.set('name', 'Mine');
  await items.setRangeLocal(2, 2);
  await items.setRangeLocal(4, 2);
  // Six models were read with a limit of 3. The changed model 0 stays, while 1, 2 and 3 give way
  // to the latest range. Positions without a model are skipped, and `??` keeps the id 0, which
  // `||` would drop.
  expect(items.models.flatMap((model) => model?.id ?? [])).toEqual([0, 4, 5]);
  expect(first?.get('name')).toBe('Mine');
});

test('a requested range stays complete, even if it exceeds the model limit', async () => {
  const { requests, sync } = serve();
  const items = new Collection(undefined, { url: '/items', sync, fetchSize: 5, modelLimit: 5 });
  await items.setRangeLocal(0, 5);
  await items.setRangeLocal(20, 5);
  await items.setRangeLocal(0, 5);
  // Ten models are twice the limit. Evicting down to 5 while the range is being read would leave
  // gaps in the result.
  expect(idsOf((await items.setRangeLocal(0, 10)).models)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
  const last = await items.IterativeAt(117, 125);
  expect([idsOf(last), requests.length]).toEqual([[117, 118, 119], 5]);
  // Position 120 is the first one after the end, so the result is empty and the number of requests
  // stays at 5.
  expect([await items.IterativeAt(120, 125), requests.length]).toEqual([[], 5]);
});

test('reading a page again updates its models, except for values that the user has changed', async () => {
  const { items, sync } = serve(4);
  const models = new Collection(undefined, { url: '/items', sync, fetchSize: 4, comparator: 'name' });
  const read = () => new Promise((resolve) => models.fetch({ startIndex: 0, success: resolve }));
  await read();
  const [first, second] = models.models;
  first?.set('name', 'Mine');
  // Two rounds are needed: the second shows that the first read hasn't marked the user's name as
  // saved.
  for (const name of ['A', 'B']) {
    // Changes the array in place, because `sync` reads this same array. Two of the four records
    // disappear, so the collection has to shrink to 2.
    items.splice(0, 4, { id: 0, name, size: 1 }, { id: 1, name });
    await read();
  }
  expect([first?.attributes, second?.attributes]).toEqual([
    { id: 0, name: 'Mine', size: 1 },
    { id: 1, name: 'B' },
  ]);
  expect([models.length, first?.isUnsaved, second?.isUnsaved]).toEqual([2, true, false]);
  // The server sorts, and its response contains the new positions.
  items.reverse();
  await models.sort({ startIndex: 0 });
  expect([models.models[1] === first, first?.get('name')]).toEqual([true, 'Mine']);
});

test('a model with changes survives sorting twice, and follows its record to a new position', async () => {
  const { items, sync } = serve(3);
  const models = new Collection(undefined, { url: '/items', sync, fetchSize: 3, comparator: 'name' });
  const read = () => new Promise((resolve) => models.fetch({ startIndex: 0, success: resolve }));
  await read();
  const edited = models.models[1];
  edited?.set('name', 'Mine');
  // Not awaited, so that the second sort starts right after the first.
  void models.sort();
  await models.sort({ startIndex: 0 });
  expect(models.models[1]).toBe(edited);
  for (const [order, expectedIndex] of [
    [[1, 0, 2], 0],
    [[0, 2, 1], 2],
  ] as const) {
    // All names are equal, so the expected position can only come from the order of the response.
    // The edited model has the id 1, which comes first in [1, 0, 2] and last in [0, 2, 1].
    items.splice(0, 3, ...order.map((id) => ({ id, name: 'Theirs' })));
    await read();
    expect([models.models.indexOf(edited), edited?.get('name')]).toEqual([expectedIndex, 'Mine']);
  }
});

test('models can parse other attribute names, and are found by the parsed id', async () => {
  const Item = Model.extend({
    defaults: { size: 9 },
    parse: ({ Number: id, ...more }: { Number: number }) => ({ id, ...more }),
  });
  let records = [{ Number: 7, size: 1 }, { Number: 8 }];
  const sync: SyncFunction = (_method, _target, options) => {
    options.success(records);
    return undefined;
  };
  const list = new Collection(undefined, { url: '/items', sync, model: Item });
  list.fetch();
  const seven = list.get(7);
  // `sync` reads this variable on each call, so the next response has the new order. It lacks a
  // `size` for 7, which must keep its 1 instead of falling back to the default 9.
  records = [{ Number: 8 }, { Number: 7 }];
  list.fetch({ set: true });
  expect(list.models.map((model) => model?.attributes)).toEqual([
    { id: 8, size: 9 },
    { id: 7, size: 1 },
  ]);
  expect(list.models[1]).toBe(seven);
});

test('a collection can be created from a response that its class parses, and finds models by their own key attribute', async () => {
  const Item = Model.extend({ idAttribute: 'key', parse: ({ Number: key }: { Number: number }) => ({ key }) });
  const Items = Collection.extend({ model: Item, parse: ({ list }: { list: unknown }) => list });
  const items = new Items({ list: [{ Number: 7 }, { Number: 8 }] }, { parse: true });
  const found = items.whereToCollection({ key: 8 });
  expect([items.indexOf({ key: 8 }), found]).toEqual([1, expect.objectContaining({ length: 1 })]);
  void items.reset({ list: [{ Number: 9 }] }, { parse: true });
  // These attributes are already parsed, so `parse` isn't requested. The parser of `Item` would
  // look for `Number` and drop `size`.
  await items.set([{ key: 9, size: 1 }], { deferred: true });
  expect(items.models.map((model) => model?.attributes)).toEqual([{ key: 9, size: 1 }]);
  const sync: SyncFunction = (_method, _target, options) => {
    options.success({ list: [{ Number: 5 }] });
    return undefined;
  };
  const paged = new Items(undefined, { url: '/items', sync, fetchSize: 5 });
  // `id` reads the attribute named by `idAttribute`, here `key`.
  expect((await paged.where({ key: 5 })).map(({ id }) => id)).toEqual([5]);
});

test('collections with pages leave sorting and searching to the server', async () => {
  const { requests, sync } = serve(3);
  const options = { url: '/items?finder=Mine', sync, fetchSize: 25, comparator: 'name,id', sortDirection: -1 } as const;
  const items = new Collection(undefined, options);
  const lessThanFive = { comparator: '<', value: 5 };
  await items.where([{ status: 'a&b', size: [lessThanFive, 3] }, { id: 1 }]);
  // The ampersand within the value is encoded, as it would otherwise end the parameter. A list
  // gives one condition per entry, and the two criteria objects are separated by a comma.
  const query = 'q=status=a%26b+size<5+size=3,id=1';
  // `URL` encodes "<" in a search string, so the recorded request differs from the text that was
  // built. The full query is therefore compared on the result of `GetCollectionFetchUrl` below.
  expect(requests).toEqual([expect.stringContaining('orderBy=name:desc,id:desc')]);
  expect(
    items.GetCollectionFetchUrl({ all: true, query: [{ status: 'a&b', size: [lessThanFive, 3] }, { id: 1 }] }),
  ).toBe(`/items?finder=Mine&limit=25&${query}&orderBy=name:desc,id:desc&totalResults=true`);
});

test('a collection keeps its order, passes on events of its models, and removes destroyed ones', () => {
  const names = new Collection(
    [
      { id: 1, name: 'b' },
      { id: 2, name: 'a' },
    ],
    { comparator: 'name' },
  );
  const events: string[] = [];
  names.on('all', (name: string) => events.push(name));
  void names.add({ id: 3, name: 'aa' });
  void names.add({ id: 1, name: 'c' }, { merge: true });
  void names.sort();
  expect(names.models.map((model) => model?.get('name'))).toEqual(['a', 'aa', 'c']);
  const [first] = names.models;
  first?.trigger('destroy', first);
  // Renaming "b" to "c" leaves the model in last place, and the merge and the explicit sort
  // together cause one "sort" event. "remove" comes before "destroy" because the collection
  // removes the model before it passes the event on.
  expect([names.length, events]).toEqual([2, ['add', 'change:name', 'change', 'sort', 'remove', 'destroy']]);
});

test('a collection ignores what happens to its models in other collections, and finds them by a new id', () => {
  const model = new Model({ name: 'a' });
  const [first, second] = [new Collection([model]), new Collection()];
  const onEvent = vi.fn();
  first.on('add remove', onEvent);
  void second.add(model);
  second.remove(model);
  expect([onEvent.mock.calls, first.length, first.get(5)]).toEqual([[], 1, undefined]);
  // Even a silent change of the id must be noticed, or the lookup would still miss the model.
  model.set('id', 5, { silent: true });
  expect(first.get(5)).toBe(model);
  first.add({ id: 6 }, { at: 0 });
  void second.add(model);
  // A model has a single `index`, which here is its position in the first collection. The second
  // collection has to find the model without relying on it.
  expect([model.index, second.indexOf(model)]).toEqual([1, 0]);
  second.remove(model);
  first.remove(model);
  expect(first.models.map((remaining) => remaining?.id)).toEqual([6]);
});

test('a refresh keeps models that cannot be fetched again', async () => {
  const local = new Collection([{ id: 1 }]);
  await local.refresh();
  const sync: SyncFunction = (_method, _target, options) => {
    options.error(undefined, 'error', 'offline');
    return undefined;
  };
  const remote = new Collection([{ id: 1 }], { url: '/items', sync });
  // The promise is rejected with the third argument of `options.error`. The models must not be
  // dropped before a response has replaced them.
  await expect(remote.refresh()).rejects.toBe('offline');
  expect([local.length, remote.length]).toEqual([1, 1]);
});

test('`set` updates, adds, removes and moves models', () => {
  const names = new Collection([{ id: 1 }, { id: 2 }, { id: 3 }]);
  const onSort = vi.fn();
  names.on('sort', onSort);
  // 3 is updated and moves to the front, 4 is added, 2 is missing from the list and is removed.
  // All this causes a single "sort" event.
  void names.set([{ id: 3, name: 'c' }, { id: 4 }, { id: 1 }]);
  expect(names.models.map((model) => model?.attributes)).toEqual([{ id: 3, name: 'c' }, { id: 4 }, { id: 1 }]);
  expect(onSort).toHaveBeenCalledOnce();
  // The argument is another instance with the id 4, so models are compared by id and not by
  // identity.
  expect(idsOf(names.difference([new Model({ id: 4 })]))).toEqual([3, 1]);
});
