/*
 * Starts a real server on a temporary folder and checks over HTTP what it serves, refuses and
 * compresses. The tests share one server and one folder, which are set up before the first test
 * and removed after the last. The compression test adds a file of its own to that folder while the
 * server is running.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { contentPolicyOf } from './contentPolicy.ts';
import { type CrmServer, startServer } from './index.ts';
import { send } from './request.testing.ts';

let folder: string;
let server: CrmServer;

beforeAll(async () => {
  // The space in the prefix means that every file is served from a path containing one. mkdtemp
  // appends random characters, so parallel runs don't collide.
  folder = await mkdtemp(join(tmpdir(), 'crm site '));
  // The recursive option also creates "site" itself, which the next two calls need as their
  // parent.
  await mkdir(join(folder, 'site/assets'), { recursive: true });
  await mkdir(join(folder, 'site/dev'));
  await mkdir(join(folder, 'site/ocr'));
  for (const [name, content] of [
    ['secret.txt', 'secret'],
    ['site/index.html', '<p>start'],
    ['site/dev/index.html', '<p>dev'],
    ['site/assets/app-B1x_-9Zq.js', 'run()'],
    ['site/assets/a b.wasm', 'wasm'],
    ['site/ocr/worker.js', 'read()'],
  ] as const) {
    // "secret.txt" ends up beside "site", so a path has to climb out of the served folder to reach
    // it.
    await writeFile(join(folder, name), content);
  }
  server = await startServer({ site: join(folder, 'site') });
});

afterAll(async () => {
  await server.close();
  await rm(folder, { recursive: true });
});

test.each([
  ['/', 'text/html; charset=utf-8', '<p>start', 'no-cache'],
  ['/?from=mail', 'text/html; charset=utf-8', '<p>start', 'no-cache'],
  ['/dev', 'text/html; charset=utf-8', '<p>dev', 'no-cache'],
  ['/assets/app-B1x_-9Zq.js', 'text/javascript; charset=utf-8', 'run()', 'public, max-age=31536000, immutable'],
  ['/assets/a%20b.wasm', 'application/wasm', 'wasm', 'no-cache'],
  ['/ocr/worker.js', 'text/javascript; charset=utf-8', 'read()', 'no-cache'],
])('%s is served with its content policy', async (path, type, content, caching) => {
  const { status, headers, body } = await send(server.url, path);
  expect([status, body]).toEqual([200, content]);
  // The length in characters equals the length in bytes because all the contents are ASCII.
  expect(headers).toMatchObject({
    'content-type': type,
    'content-length': `${content.length}`,
    'cache-control': caching,
    'content-security-policy': contentPolicyOf(path),
    'x-content-type-options': 'nosniff',
    'referrer-policy': 'same-origin',
  });
  const again = await send(server.url, path, { headers: { 'if-none-match': headers.etag } });
  expect([again.status, again.body, again.headers['content-security-policy']]).toEqual([
    304,
    '',
    contentPolicyOf(path),
  ]);
  const head = await send(server.url, path, { method: 'HEAD' });
  expect([head.status, head.body, head.headers['content-length']]).toEqual([200, '', `${content.length}`]);
});

// Besides climbing paths, the list has a doubly encoded one, a null character, an incomplete
// escape, a folder without index.html and a name of 300 characters, which is longer than common
// file systems allow.
test.each([
  '/../secret.txt',
  '/assets/../../secret.txt',
  '/%2e%2e/secret.txt',
  '/..%2fsecret.txt',
  '/..%5csecret.txt',
  '/%252e%252e%252fsecret.txt',
  '/index.html%00.js',
  '/%',
  '/missing.js',
  '/assets/',
  `/${'a'.repeat(300)}`,
])('no file is served for %s', async (path) => {
  const { status, body } = await send(server.url, path);
  expect(status).toBe(404);
  expect(body).not.toContain('secret');
});

test('compresses text files for clients that support it, and again when a file has changed', async () => {
  const name = join(folder, 'site/texts.json');
  const read = async (headers = {}) => {
    // Node's fetch asks for gzip by default and unpacks the body, so the header alone tells
    // whether it was compressed.
    const response = await fetch(`${server.url}/texts.json`, { headers });
    return [response.headers.get('content-encoding'), await response.text()];
  };
  // The texts have 5000 and 10000 bytes, so their ETags differ even if both are written within the
  // same millisecond.
  for (const letter of ['a', 'bb']) {
    const text = letter.repeat(5000);
    await writeFile(name, text);
    expect(await read()).toEqual(['gzip', text]);
    expect(await read({ 'accept-encoding': 'identity' })).toEqual([null, text]);
  }
});

test('offers the CRM services on the same server as the site', async () => {
  expect((await send(server.url, '/crmRestApi/resources/latest')).headers['content-type']).toBe('application/json');
});
