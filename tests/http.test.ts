/*
 * Runs the shared HTTP cases in a real browser and expects the results that they define. The
 * client and the cases are built into a temporary folder, and a local server hands them to an
 * otherwise empty page. The same server answers the cases, so the page's own origin is the address
 * they call. A last check breaks a connection to see how the client reports a request that may
 * have been sent twice.
 */
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { answerHttpCase, httpCases } from 'platform/simulated';
import { chromium } from 'playwright';
import { build } from 'vite';
import { expect, inject, onTestFinished, test } from 'vitest';

const platform = resolve(import.meta.dirname, '../platform');

/** Builds the browser's HTTP client and its test cases as modules for a page, and returns their folder. */
async function buildModules(): Promise<string> {
  const outDir = await mkdtemp(join(tmpdir(), 'corvane-http-'));
  onTestFinished(() => rm(outDir, { recursive: true }));
  const input = { http: join(platform, 'http/browser.ts'), cases: join(platform, 'http/http.cases.ts') };
  const output = { entryFileNames: '[name].js' };
  // The entry names become `/http.js` and `/cases.js`, the paths that the page imports. Strict
  // signatures keep the exports of both entries, which nothing inside the build uses.
  await build({
    configFile: false,
    root: platform,
    logLevel: 'error',
    worker: { format: 'es' },
    build: { outDir, emptyOutDir: true, rolldownOptions: { input, preserveEntrySignatures: 'strict', output } },
  });
  return outDir;
}

/** Runs in the page. At the end, checks whether the browser's cache contains any of the answers. */
const runCases = `(async () => {
  const [{ BrowserHttp }, { httpCases }] = await Promise.all([import('/http.js'), import('/cases.js')]);
  const http = new BrowserHttp();
  const outcomes = [];
  for (const { title, act } of httpCases) outcomes.push([title, await act(http, location.origin)]);
  const kept = await Promise.all(['/', '/me', '/missing'].map((url) =>
    fetch(url, { cache: 'only-if-cached', mode: 'same-origin' }).then(() => url, () => '')));
  return { outcomes, kept: kept.filter(Boolean) };
})()`;

test('HTTP requests have the same results in a browser as on phones, and leave nothing in its cache', async () => {
  const folder = await buildModules();
  let interruptions = 1;
  const server = createServer(async (request, response) => {
    const { method, url = '' } = request;
    // The path is compared first, so other requests don't lower the counter. The first request to
    // this path finds 1 and loses its connection after 200 ms; the next finds 0 and gets a normal
    // answer.
    if (url === '/interrupted' && interruptions-- > 0) return void setTimeout(() => request.socket.destroy(), 200);
    const isModule = url.endsWith('.js');
    // The page and its modules are served here, and everything else goes to the shared cases.
    if (method !== 'GET' || (url !== '/page' && !isModule)) return answerHttpCase(request, response);
    response.setHeader('content-type', isModule ? 'text/javascript' : 'text/html');
    response.end(isModule ? await readFile(join(folder, url)) : '<!doctype html>');
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const browser = await chromium.connect(inject('browser'));
  onTestFinished(async () => {
    await browser.close();
    // Connections that are kept alive would hold the server open after `close`.
    server.closeAllConnections();
    server.close();
  });
  const page = await browser.newPage();
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/page`);
  expect(await page.evaluate(runCases)).toEqual({
    outcomes: httpCases.map(({ title, result }) => [title, result]),
    kept: [],
  });
  // The browser sends the second request twice.
  const post = (path: string) =>
    page.evaluate(`(async () => {
    const { BrowserHttp } = await import('/http.js');
    return (await new BrowserHttp().request({ url: '${path}', method: 'POST', data: {} })).mayBeRepeated;
  })()`);
  // A normal answer has no mark, while the answer after the broken connection warns that the
  // request may have been repeated.
  expect([await post('/'), await post('/interrupted')]).toEqual([undefined, true]);
  // The counter went from 1 to 0 and then to -1, which proves that exactly two requests arrived.
  expect(interruptions).toBe(-1);
});
