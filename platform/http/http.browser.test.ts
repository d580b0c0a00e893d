/*
 * Tests the page's HTTP client together with its worker, and uploads that report progress, against
 * files from the page's own server. The tests share one client in `http`, which is closed and
 * replaced after each of them, so none inherits a worker or an open request from the one before.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { BrowserHttp } from './browser.ts';
import { transfer } from './transfer.ts';
import { watchedFetch } from './upload.ts';

const url = '/platform/package.json';
let http = new BrowserHttp();

afterEach(() => {
  http.close();
  http = new BrowserHttp();
});

it("the browser's HTTP client gets responses through its worker", async () => {
  const response = await http.request({ url, params: { a: 1 } });
  expect(response).toMatchObject({ status: 200, headers: { 'content-type': 'application/json' } });
  expect(response.data).toMatchObject({ name: 'platform' });
});

it('passes binary responses and forms between the page and its worker', async () => {
  const form = new FormData();
  form.append('file', new File(['abc'], 'a.txt'));
  const answers = await Promise.all([
    http.request({ url, responseType: 'arraybuffer' }),
    http.request({ url, responseType: 'blob' }),
    http.request({ url, method: 'POST', data: form }),
  ]);
  expect(answers.map(({ data }) => data)).toEqual([expect.any(ArrayBuffer), expect.any(Blob), expect.anything()]);
});

it('stops a request that is aborted or times out, and stays usable', async () => {
  const end = new AbortController();
  // The listener for the signal is added before `request` returns, so the abort right after it is
  // not missed.
  const aborted = http.request({ url, signal: end.signal });
  end.abort();
  await expect(aborted).rejects.toMatchObject({ code: 'aborted' });
  // With a signal that has already fired, the client rejects before it posts anything to the
  // worker.
  await expect(http.request({ url, signal: end.signal })).rejects.toMatchObject({ code: 'aborted' });
  await expect(http.request({ url: '/package-lock.json', timeout: 1 })).rejects.toMatchObject({ code: 'timeout' });
  expect((await http.request({ url })).status).toBe(200);
});

it('rejects open requests when it is closed, and can be used again', async () => {
  const open = http.request({ url });
  // Rejects the open request and ends the worker; the request below starts a new one.
  http.close();
  await expect(open).rejects.toMatchObject({ code: 'aborted' });
  expect((await http.request({ url })).status).toBe(200);
});

it('reports the progress of an upload, and stops it after the timeout', async () => {
  const body = new Blob([new Uint8Array(5_000_000)]);
  const onProgress = vi.fn();
  // A POST with a body goes through `XMLHttpRequest` here, so the header checked below was parsed
  // from its header text.
  const answer = await watchedFetch(url, { method: 'POST', body, headers: { 'x-kind': 'file' } }, onProgress);
  expect(answer.headers.get('content-type')).toBeTruthy();
  expect(onProgress).toHaveBeenCalled();
  await expect(transfer({ url, method: 'POST', data: body, timeout: 1 })).rejects.toMatchObject({ code: 'timeout' });
});
