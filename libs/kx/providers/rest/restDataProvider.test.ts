/*
 * Checks which requests a REST provider sends, and how it turns the responses into blocks, ranges
 * and rows found by key. `serve` and `serveRows` replace the global `fetch` and return an array
 * that grows with each request, so tests can compare the requests in order. `make` creates a
 * provider whose transforms write the offset, size or keys into the query string, from which
 * `serveRows` reads offset and size back. To change rows while a request is pending, tests call
 * `mutate` before they await the block. The abort test uses a real local server instead, since it
 * checks that the connection is closed.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { FetchListParameters } from 'kxs/kxdataprovider';
import { RESTDataProvider, type RESTDataProviderOptions, type RestRows } from 'kxs/kxrestdataprovider';
import { afterEach, describe, expect, it, vi } from 'vitest';

const url = 'https://crm.example/contacts';
const namesOf = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => `Row ${from + index}`);

/** Sends these responses one after another, then repeats the last one. */
function serve(...answers: readonly (Partial<RestRows> | Response)[]) {
  const requests: string[] = [];
  vi.stubGlobal('fetch', async (request: Request | string) => {
    // The index is the number of earlier requests: with two answers, the first request gets answer
    // 0, and the second and later ones get answer 1.
    const answer = answers[Math.min(requests.length, answers.length - 1)];
    requests.push(typeof request === 'string' ? request : request.url.slice(url.length));
    // A response body can be read only once, but the last answer may be sent repeatedly.
    return answer instanceof Response ? answer.clone() : Response.json(answer);
  });
  return requests;
}

/** Serves this number of rows. Calls back for each request. */
function serveRows(total: number, handleRequest = () => {}) {
  const requests: string[] = [];
  vi.stubGlobal('fetch', async ({ url: requested }: Request) => {
    const query = new URL(requested).searchParams;
    const [offset, size] = [Number(query.get('offset')), Number(query.get('size'))];
    requests.push(`${offset}+${size}`);
    // Runs after the request was recorded and before the response is created, so a change made
    // here hits a request that is still under way.
    handleRequest();
    const end = Math.min(total, offset + size);
    return Response.json({ data: namesOf(offset, end), hasMore: end < total });
  });
  return requests;
}

const make = (options: Partial<RESTDataProviderOptions<string>> = {}) =>
  new RESTDataProvider<string>({
    url,
    transforms: {
      fetchFirst: {
        request: ({ url: address, fetchParameters: { offset, size } }) =>
          new Request(`${address}?${new URLSearchParams({ offset: `${offset}`, size: `${size}` })}`),
      },
      fetchByKeys: {
        request: ({ url: address, fetchParameters: { keys } }) =>
          new Request(`${address}?${new URLSearchParams([...keys].map((key) => ['key', `${key}`]))}`),
      },
    },
    ...options,
  });

/** Returns part of an event about the row at this index. */
const changedRow = (index: number) => ({
  keys: new Set([index]),
  data: [''],
  metadata: [{ key: index }],
  indexes: [index],
});

/**
 * Returns a function that reads the next block. It returns the block's number of rows, and whether it ends the
 * iteration.
 */
const iterate = (provider: RESTDataProvider<string>, parameters: FetchListParameters = { size: 10 }) => {
  const iterator = provider.fetchFirst(parameters)[Symbol.asyncIterator]();
  return async () => {
    const { value, done } = await iterator.next();
    return [value.data.length, done];
  };
};

afterEach(() => vi.unstubAllGlobals());

describe('blocks of rows', () => {
  it.each<[string, RestRows, [number, boolean][], number]>([
    [
      'with an empty block if the service says that no more rows follow',
      { data: namesOf(0, 10), hasMore: false },
      [
        [10, false],
        [0, true],
        [0, true],
      ],
      1,
    ],
    [
      'without an empty block if the service says nothing about more rows',
      { data: namesOf(0, 10) },
      [
        [10, true],
        [0, true],
      ],
      1,
    ],
    [
      'at the iteration limit',
      { data: namesOf(0, 10), hasMore: true },
      [
        [10, false],
        [10, false],
        [10, true],
      ],
      3,
    ],
    [
      'after two empty blocks, even if the service announces more rows',
      { data: [], hasMore: true },
      [
        [0, false],
        [0, true],
      ],
      2,
    ],
  ])('end %s', async (_case, answer, blocks, requestCount) => {
    const requests = serve(answer);
    // Blocks of ten reach the limit of 25 with the third one, which is marked as the last but
    // still has its ten rows.
    const next = iterate(make({ iterationLimit: 25 }));
    for (const block of blocks) expect(await next()).toEqual(block);
    expect(requests).toHaveLength(requestCount);
  });

  it('continue at the right row after rows were added and removed', async () => {
    const requests = serveRows(10);
    const provider = make();
    const events: unknown[] = [];
    provider.addEventListener('mutate', ({ detail }) => events.push(detail));
    const next = iterate(provider);
    expect([await next(), await next()]).toEqual([
      [10, false],
      [0, true],
    ]);
    // The removed row lies before the position, which moves from 10 to 9. The service has said
    // that no more rows follow, so the next block is empty without a request.
    const removal = { remove: changedRow(2) };
    provider.mutate(removal);
    expect(await next()).toEqual([0, true]);
    // Index 12 is behind the position, so there may be more rows again, and the next block is
    // requested from 9 on.
    provider.mutate({ add: { ...changedRow(12), addBeforeKeys: [null] } });
    await next();
    expect([requests, events[0]]).toEqual([['0+10', '9+10'], removal]);
  });

  it('are requested again if a row was removed in the meantime', async () => {
    const requests = serveRows(30);
    const provider = make();
    const next = iterate(provider);
    await next();
    const pendingBlock = next();
    // Moves the position from 10 to 9 while rows 10 to 19 are requested. Using that response would
    // skip a row, so the block is requested again from 9, and the one after it from 19.
    provider.mutate({ remove: changedRow(2) });
    await pendingBlock;
    await next();
    expect(requests).toEqual(['0+10', '10+10', '9+10', '19+10']);
  });

  it('are requested again without waiting for the first response', async () => {
    let requestCount = 0;
    vi.stubGlobal('fetch', async () => {
      requestCount++;
      // Holds back the first response until a second request arrives. If the provider waited for
      // the first response before asking again, no second request would come, and the test would
      // fail.
      await vi.waitFor(() => expect(requestCount).toBe(2));
      return Response.json({ data: namesOf(0, 10) });
    });
    const provider = make();
    const pendingBlock = iterate(provider)();
    provider.mutate({ remove: changedRow(2) });
    expect(await pendingBlock).toEqual([10, true]);
  });

  it('arrive even if rows change faster than the service responds', async () => {
    const provider = make();
    // A row is removed during each request, so no response matches the current rows. Four requests
    // for two blocks show that a block is requested a second time and then returned regardless.
    // Otherwise, the iteration would never get ahead.
    const requests = serveRows(30, () => provider.mutate({ remove: changedRow(2) }));
    const next = iterate(provider);
    expect([await next(), await next()]).toEqual([
      [10, false],
      [10, false],
    ]);
    expect(requests).toHaveLength(4);
  });

  it('of a new iteration begin with the first row, even if a response to the old iteration arrives late', async () => {
    const requests = serveRows(30);
    const provider = make();
    const parameters = { size: 10, clientId: 'list' };
    const oldBlock = iterate(provider, parameters)();
    // Must be created while the old request is pending. Both iterations share a client id, and if
    // the old response moved the new position, the second request would be 10+10.
    const next = iterate(provider, parameters);
    await oldBlock;
    await next();
    expect(requests).toEqual(['0+10', '0+10']);
  });

  it('update the total size if the service sends it as a number', async () => {
    const [first, second] = [
      { data: ['a'], hasMore: true, totalSize: 57 },
      Response.json({ data: ['b'], totalSize: '58' }),
    ];
    serve(first, second);
    const provider = make();
    const next = iterate(provider);
    expect([await provider.getTotalSize(), provider.isEmpty()]).toEqual([-1, 'unknown']);
    await next();
    await next();
    // The total of 58 arrives as a string and is ignored, so the number from the first response
    // stays.
    expect([await provider.getTotalSize(), provider.isEmpty()]).toEqual([57, 'no']);
  });
});

it('transforms get read-only details of the request, and determine the returned rows', async () => {
  serve(Response.json({ items: [{ id: 4, name: 'Aoife' }], count: 1 }, { headers: { etag: '7' } }));
  const request = vi.fn(() => new Request(url));
  const response = vi.fn(({ body }) => ({ data: body.items, metadata: [{ key: 4, isNew: true }] }));
  const provider = new RESTDataProvider({
    url,
    textFilterAttributes: ['name'],
    implicitSort: [{ attribute: 'name', direction: 'ascending' }],
    transforms: { fetchFirst: { request, response } },
  });
  // The filter names no attributes, so the provider adds its own for the transforms. The result
  // reports the filter as it was passed, but includes the implicit sort order.
  const parameters = { size: 5, filterCriterion: { text: 'aoi' } };
  const { value } = await provider.fetchFirst(parameters)[Symbol.asyncIterator]().next();
  const details = {
    url,
    fetchType: 'fetchFirst',
    fetchParameters: { offset: 0, size: 5, filterCriterion: { text: 'aoi', textFilterAttributes: ['name'] } },
    fetchOptions: { textFilterAttributes: ['name'] },
  };
  expect(request.mock.calls).toMatchObject([[details]]);
  expect(response.mock.calls).toMatchObject([[{ status: 200, body: { count: 1 } }]]);
  for (const [argument] of [...request.mock.calls, ...response.mock.calls]) expect(argument).toSatisfy(Object.isFrozen);
  expect(value).toEqual({
    fetchParameters: { ...parameters, sortCriteria: [{ attribute: 'name', direction: 'ascending' }] },
    data: [{ id: 4, name: 'Aoife' }],
    metadata: [{ key: 4, isNew: true }],
  });
});

describe('a range', () => {
  it.each([
    ['iteration', { offset: 15, size: 10 }, 22, [15, 22, true], ['0+10', '10+10', '20+10']],
    ['iteration', { offset: 0, size: 10 }, 22, [0, 10, false], ['0+10']],
    ['iteration', { offset: 10, size: -1 }, 22, [10, 22, true], ['0+200']],
    ['randomAccess', { offset: 15, size: 7 }, 22, [15, 22, true], ['15+7']],
    ['randomAccess', { offset: -5, size: 7 }, 22, [0, 7, false], ['0+7']],
  ] as const)('is read by %s: %o', async (implementation, parameters, total, [from, to, done], expectedRequests) => {
    const requests = serveRows(total);
    // Iteration reads from the first row in blocks of the requested size and drops the rows before
    // the offset: with offset 15 and size 10, it takes three requests to get rows 15 to 21. Random
    // access sends one request, with a negative offset raised to 0.
    const found = await make({ capabilities: { fetchByOffset: { implementation } } }).fetchByOffset(parameters);
    expect([found.results.map(({ data }) => data), found.done, requests]).toEqual([
      namesOf(from, to),
      done,
      expectedRequests,
    ]);
  });

  it.each<[string, RestRows]>([
    ['announces more rows', { data: namesOf(0, 10), hasMore: true }],
    ['only sends the total size', { data: namesOf(0, 10), totalSize: 30 }],
  ])('is not reported as the last one if the service %s, regardless of the iteration limit', async (_case, answer) => {
    serve(answer);
    const provider = make({ iterationLimit: 10, capabilities: { fetchByOffset: { implementation: 'randomAccess' } } });
    // Ten rows reach the limit of 10, which would end an iteration. For the range, what counts is
    // that the service has more: with a total of 30, there are 20 rows left.
    const { results, done } = await provider.fetchByOffset({ offset: 0, size: 10 });
    expect([results.length, done]).toEqual([10, false]);
  });

  it('starts at its offset, even if a row before it was removed in the meantime', async () => {
    const requests = serveRows(30);
    const provider = make({ capabilities: { fetchByOffset: { implementation: 'randomAccess' } } });
    const pendingRange = provider.fetchByOffset({ offset: 20, size: 5 });
    provider.mutate({ remove: changedRow(2) });
    expect((await pendingRange).results.map(({ data }) => data)).toEqual(namesOf(20, 25));
    // Unlike an iteration, the range keeps its offset: the removal causes a second request, but
    // again for 20 and not for 19.
    expect(requests).toEqual(['20+5', '20+5']);
  });

  it('is not reported as the last one if the service has sent more rows than requested', async () => {
    serve({ data: namesOf(0, 30) });
    const { results, done } = await make().fetchByOffset({ offset: 5, size: 10 });
    expect([results.length, done]).toEqual([10, false]);
  });
});

describe('keys', () => {
  const keys = new Set(['a&b', 'c']);

  it.each([
    ['lookup', ['?key=a%26b', '?key=c']],
    ['batchLookup', ['?key=a%26b&key=c']],
    ['iteration', ['?offset=0&size=25']],
  ] as const)('are found by %s', async (implementation, expectedRequests) => {
    // One request per key uses both answers. The other two implementations send a single request,
    // get the first answer, and leave out "c" instead of rejecting.
    const requests = serve({ data: ['a&b'] }, { data: ['c'] });
    const provider = make({ capabilities: { fetchByKeys: { implementation } } });
    const { results } = await provider.fetchByKeys({ keys });
    expect(requests).toEqual(expectedRequests);
    expect([...results.keys()]).toEqual(implementation === 'lookup' ? ['a&b', 'c'] : ['a&b']);
  });

  it('cause a rejection if the request for one of them fails', async () => {
    serve({ data: ['a&b'] }, Response.json({ reason: 'busy' }, { status: 503 }));
    const found = make({ capabilities: { fetchByKeys: { implementation: 'lookup' } } }).fetchByKeys({ keys });
    await expect(found).rejects.toMatchObject({ status: 503, body: { reason: 'busy' } });
  });
});

describe('a fetch', () => {
  it.each([
    ['a response that is not JSON', new Response('<html>'), /"data" should be an array/],
    ['a response without rows', Response.json({ data: { 0: 'a' } }), /"data" should be an array/],
    ['a response of null', Response.json(null), /"data" should be an array/],
  ])('rejects after %s, and the same rows can be requested again', async (_case, answer, message) => {
    const requests = serve(answer, { data: ['a'] });
    const next = iterate(make());
    await expect(next()).rejects.toThrow(message);
    // The failure must neither move the position nor end the iteration. An async generator would
    // be finished after it has thrown, and would return no rows here.
    expect([await next(), requests]).toEqual([
      [1, true],
      ['?offset=0&size=10', '?offset=0&size=10'],
    ]);
  });

  it('rejects without a matching transform', async () => {
    await expect(iterate(make({ transforms: {} }))()).rejects.toThrow('fetchFirst');
  });

  it.each(['before', 'within'])(
    'rejects and closes the connection if its request is aborted %s the response',
    async (time) => {
      // The response is never ended, so the block would stay pending without the abort. In the
      // case "within", the server sends the start of a body, and in the case "before", it sends
      // nothing.
      const server = createServer((_request, response) => {
        if (time === 'within') response.write('{"data": [');
      }).listen(0, '127.0.0.1');
      await once(server, 'listening');
      const address = server.address();
      const port = typeof address === 'object' ? address?.port : undefined;
      const controller = new AbortController();
      // Keeps a reference to the request, or Node.js ignores its signal.
      const request = new Request(`http://127.0.0.1:${port}/`, { signal: controller.signal });
      const block = iterate(make({ transforms: { fetchFirst: { request: () => request } } }))();
      const [, response] = await once(server, 'request');
      // Listens before the request is aborted, or the event could be missed.
      const closed = once(response, 'close');
      controller.abort();
      await expect(block).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
      await closed;
      expect(request.signal.aborted).toBe(true);
      server.close();
    },
  );
});
