import { afterEach, expect, test, vi } from 'vitest';
import { Collection, type CollectionOptions, Model } from '../ids/kxmodel.ts';

interface SentRequest {
  readonly request: string;
  readonly headers: Record<string, string>;
  readonly body: unknown;
}

/** Records each request, and sends this response. */
function answerRequests(status: number, responseText: string, statusText = ''): readonly SentRequest[] {
  const sent: SentRequest[] = [];
  class Request {
    readonly status = status;
    readonly statusText = statusText;
    readonly responseText = responseText;
    readonly #headers: Record<string, string> = {};
    #request = '';
    onload = () => {};

    open(type: string, url: string): void {
      this.#request = `${type} ${url}`;
    }

    setRequestHeader(name: string, value: string): void {
      this.#headers[name] = value;
    }

    send(body: string | null): void {
      const read = (text: string) =>
        text.startsWith('{') ? JSON.parse(text) : Object.fromEntries(new URLSearchParams(text));
      sent.push({ request: this.#request, headers: this.#headers, body: body === null ? null : read(body) });
      this.onload();
    }
  }
  vi.stubGlobal('XMLHttpRequest', Request);
  return sent;
}

afterEach(() => vi.unstubAllGlobals());

const oauth = { getHeader: () => ({ Authorization: 'Bearer 1', 'X-Tenant': 'a' }) };

test.each([
  ['nothing', undefined, 'PATCH /tasks/7'],
  ['a URL', '/own', 'PATCH /own'],
  ['settings without a URL', { headers: { 'X-Tenant': 'b' } }, 'PATCH /tasks/7'],
  ['settings with a URL', { url: '/own', type: 'PUT', data: '{}' }, 'PUT /own'],
])('customURL can return %s', (_, custom, request) => {
  const sent = answerRequests(204, '');
  const task = new Model({ id: 7, title: 'a' }, { urlRoot: '/tasks', customURL: () => custom }, { oauth });
  task.save({ title: 'b' }, { patch: true, url: undefined, headers: { 'X-Trace': '1' } });
  const hasOwnHeader = typeof custom === 'object' && 'headers' in custom;
  expect(sent).toEqual([
    {
      request,
      headers: {
        'content-type': 'application/json',
        authorization: 'Bearer 1',
        'x-tenant': hasOwnHeader ? 'b' : 'a',
        'x-trace': '1',
      },
      body: typeof custom === 'object' && 'data' in custom ? {} : { title: 'b' },
    },
  ]);
  expect(task.isUnsaved).toBe(false);
});

const form = 'application/x-www-form-urlencoded';

test.each([
  ['update', { emulateHTTP: true }, { 'content-type': 'application/json' }, { title: 'a&b' }],
  [
    'update',
    { emulateHTTP: true, emulateJSON: true },
    { 'content-type': form },
    { model: '{"title":"a&b"}', _method: 'PATCH' },
  ],
  ['delete', { emulateHTTP: true }, {}, null],
  ['delete', { emulateHTTP: true, emulateJSON: true }, { 'content-type': form }, { _method: 'DELETE' }],
] as const)(
  '%s is sent as POST for proxies that only allow GET and POST, with %o',
  (operation, options, headers, body) => {
    const sent = answerRequests(204, '');
    const task = new Model({ id: 7 }, { urlRoot: '/tasks' });
    if (operation === 'delete') task.destroy(options);
    else task.save({ title: 'a&b' }, { ...options, patch: true });
    const method = operation === 'delete' ? 'DELETE' : 'PATCH';
    expect(sent).toEqual([
      { request: 'POST /tasks/7', headers: { ...headers, 'x-http-method-override': method }, body },
    ]);
  },
);

test('without an emulated method, a form only contains the record, and a header of the caller replaces the token', () => {
  const sent = answerRequests(201, '');
  const task = new Model({ title: 'a' }, { urlRoot: '/tasks' }, { oauth });
  task.save(null, { emulateHTTP: true, emulateJSON: true, headers: { authorization: 'Basic 2' } });
  task.fetch({ emulateHTTP: true, emulateJSON: true });
  const headers = { authorization: 'Basic 2', 'content-type': form, 'x-tenant': 'a' };
  expect(sent[0]).toEqual({ request: 'POST /tasks', headers, body: { model: '{"title":"a"}' } });
  expect(sent[1]).toMatchObject({ request: 'GET /tasks', body: null });
});

test('customURL can depend on the model, or on the requested page and order', () => {
  const sent = answerRequests(200, '[]');
  const Task = Model.extend({
    customURL(operation, _target, { recordID }) {
      return `/own/${this.get('kind')}/${recordID}/${operation}`;
    },
  });
  new Task({ id: 7, kind: 'call' }).fetch();
  const customURL: CollectionOptions['customURL'] = (_operation, _target, { sort, sortDir, fetchSize, startIndex }) =>
    `/own?${[sort, sortDir, fetchSize, startIndex]}`;
  new Collection(undefined, { customURL, comparator: 'name,id', fetchSize: 5 }).fetch({ startIndex: 10 });
  expect(sent.map(({ request }) => request)).toEqual(['GET /own/call/7/read', 'GET /own?name,id,asc,5,10']);
});

test.each([
  [0, '', '', 'The server was not reached'],
  [403, '', '', 'Status 403'],
  [404, '', 'Not Found', 'Not Found'],
  [200, '<html>', 'OK', expect.any(SyntaxError)],
])('a faulty response with status %i is reported as an error', (status, text, statusText, problem) => {
  answerRequests(status, text, statusText);
  const list = new Collection([{ id: 1 }], { url: '/tasks' });
  const error = vi.fn();
  list.fetch({ error });
  expect([error.mock.calls[0]?.[1], list.length]).toEqual([problem, 1]);
});
