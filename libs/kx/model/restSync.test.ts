import { afterEach, expect, test, vi } from 'vitest';
import { Collection, Model } from '../ids/kxmodel.ts';

interface Sent {
  readonly request: string;
  readonly headers: Record<string, string>;
  readonly body: unknown;
}

/** Takes note of each request, and answers it with this. */
function answerRequests(status: number, responseText: string, statusText = ''): readonly Sent[] {
  const sent: Sent[] = [];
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
      sent.push({ request: this.#request, headers: this.#headers, body: body === null ? null : JSON.parse(body) });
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
  ['an address', '/own', 'PATCH /own'],
  ['settings without an address', { headers: { 'X-Tenant': 'b' } }, 'PATCH /tasks/7'],
  ['settings', { url: '/own', type: 'PUT', data: '{}' }, 'PUT /own'],
])('a page that says of a request %s', (_, custom, request) => {
  const sent = answerRequests(204, '');
  const task = new Model({ id: 7, title: 'a' }, { urlRoot: '/tasks', customURL: () => custom }, { oauth });
  task.save({ title: 'b' }, { patch: true, url: undefined, headers: { 'X-Trace': '1' } });
  const isOwn = typeof custom === 'object' && 'headers' in custom;
  expect(sent).toEqual([
    {
      request,
      headers: {
        'Content-Type': 'application/json',
        Authorization: 'Bearer 1',
        'X-Tenant': isOwn ? 'b' : 'a',
        'X-Trace': '1',
      },
      body: typeof custom === 'object' && 'data' in custom ? {} : { title: 'b' },
    },
  ]);
  expect(task.isUnsaved).toBe(false);
});

test.each([
  [0, '', '', 'The server was not reached'],
  [403, '', '', 'Status 403'],
  [404, '', 'Not Found', 'Not Found'],
  [200, '<html>', 'OK', expect.any(SyntaxError)],
])('an answer with status %i is a failure that the page hears of', (status, text, statusText, problem) => {
  answerRequests(status, text, statusText);
  const list = new Collection([{ id: 1 }], { url: '/tasks' });
  const error = vi.fn();
  list.fetch({ error });
  expect([error.mock.calls[0]?.[1], list.length]).toEqual([problem, 1]);
});
