/*
 * Runs the built release behind a real nginx with the sample configuration from the docs. The
 * browser talks to nginx, which serves the files of `site` and passes other requests on to the
 * simulated CRM server. The test follows a change that is made offline while a new release is
 * published, until the change is sent and the new release is shown. `site` is a copy, so
 * publishing into it leaves the build as it was.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { sampleHost } from 'crm-server';
import { expect, inject, onTestFinished, test } from 'vitest';
import { cachingPhone, fetchRelease, publish, waitUntilCached } from './support/cachingPhone.ts';
import { journeyTimeout, withList } from './support/listPage.ts';
import { signIn, waitForGreeting } from './support/signIn.ts';

const sampleConfiguration = resolve(import.meta.dirname, '../docs/nginx.conf');
/**
 * A missing program doesn't throw here. Its status is null, so the test is skipped.
 */
const isNginxInstalled = spawnSync('nginx', ['-v']).status === 0;

async function freePort(): Promise<number> {
  // Port 0 lets the system choose. The address must be read before closing, because a closed
  // server has none.
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  server.close();
  if (address === null || typeof address === 'string') throw new Error('The server has no port');
  return address.port;
}

/** Starts a web server with the sample configuration, adapted to this machine and without TLS. Returns its address. */
async function serveRelease(site: string, crm: string): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-nginx-'));
  const port = await freePort();
  const changes = [
    ['listen 443 ssl;', `listen 127.0.0.1:${port};`],
    [/ *ssl_certificate.*\n/g, ''],
    ['crm.acme.example 1;', `${sampleHost} 1;`],
    ['root /srv/corvane;', `root ${site};`],
    ['proxy_pass https://$crm$crm_path;', `proxy_pass ${crm}$crm_path;`],
  ] as const;
  // Each replacement has to change something. If the sample is edited so that a line no longer
  // matches, the test stops here instead of running with a wrong address or path.
  const companyConfiguration = changes.reduce(
    (text, [from, to]) => {
      // The function keeps the new text literal. In a plain string, sequences such as `$&` would
      // have a special meaning.
      const changed = text.replaceAll(from, () => to);
      if (changed === text) throw new Error(`The sample configuration has no ${from}`);
      return changed;
    },
    await readFile(sampleConfiguration, 'utf8'),
  );
  const temporaryPaths = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi'].map(
    (name) => `${name}_temp_path ${folder}/${name};`,
  );
  // With `daemon off`, nginx stays a child process that can be stopped and awaited. If it's
  // started as root, its workers run as the given user, and another one couldn't open the folders
  // from `mkdtemp`.
  const mainConfiguration = `daemon off; worker_processes 1; user root; pid ${folder}/pid; events {}
    http { include /etc/nginx/mime.types; access_log off; ${temporaryPaths.join(' ')} include ${folder}/company.conf; }`;
  await Promise.all([
    writeFile(join(folder, 'company.conf'), companyConfiguration),
    writeFile(join(folder, 'nginx.conf'), mainConfiguration),
  ]);
  const nginx: ChildProcess = spawn('nginx', ['-p', folder, '-e', 'stderr', '-c', join(folder, 'nginx.conf')], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  onTestFinished(async () => {
    // Listening starts before the kill, so the exit can't be missed. If nginx has already ended,
    // waiting for the event would never finish. The folder goes last, since nginx uses it while it
    // runs.
    const ended = once(nginx, 'exit');
    if (nginx.exitCode === null) {
      nginx.kill();
      await ended;
    }
    await rm(folder, { recursive: true });
  });
  const address = `http://127.0.0.1:${port}`;
  // Until nginx listens, `fetch` fails. `String` turns the error into a value that isn't 200, so
  // polling goes on.
  await expect.poll(() => fetch(address).then(({ status }) => status, String)).toBe(200);
  return address;
}

test.skipIf(!isNginxInstalled)(
  'the release works behind a web server with the sample configuration',
  journeyTimeout,
  async () => {
    const site = await mkdtemp(join(tmpdir(), 'corvane-site-'));
    onTestFinished(() => rm(site, { recursive: true }));
    await cp(inject('site'), site, { recursive: true });
    // nginx needs the CRM server's address before that server starts, so the port is chosen here
    // and handed to `withList` below.
    const port = await freePort();
    const baseURL = await serveRelease(site, `http://127.0.0.1:${port}`);
    // This header is the only sign that a WebSocket belongs to another site.
    const headers = { origin: 'https://elsewhere.example' };
    // The CRM server isn't running yet, so this answer must come from nginx itself.
    expect((await fetch(`${baseURL}/gateway/${sampleHost}/`, { headers })).status).toBe(403);
    await withList(
      async (list, { page, context, server }) => {
        const sentUpdates = () => server.requests.all.filter(({ method }) => method === 'PATCH');
        // Without a complete cache, the reload while offline would have nothing to show.
        await waitUntilCached(page);
        await list.open('Tasks');
        const titles = await list.waitForTitles();
        // Takes a title that occurs once, so that it identifies one card. Of "Call", "Visit" and
        // "Call", it would be "Visit".
        const title = titles.find((each) => titles.indexOf(each) === titles.lastIndexOf(each)) ?? '';
        await list.goOffline();
        await list.card(title).locator('.card-task-box').click();
        await list.card(title).locator('.card-task-done').waitFor();

        // The phone is offline, so the reload still has to start the cached release and keep the
        // change that wasn't sent.
        await publish(site, 'Next');
        await page.reload();
        await waitForGreeting(page);
        expect(sentUpdates()).toEqual([]);
        await context.setOffline(false);
        await expect.poll(() => sentUpdates().length).toBe(1);
        // The new release has to be fetched first. The reload after that shows it.
        await fetchRelease(page);
        await page.reload();
        expect(await page.title()).toBe('Next');

        await signIn(page);
        await list.press('Assistant');
        const field = page.getByRole('textbox', { name: 'Ask about your records' });
        await field.fill('Show me creamery accounts');
        await field.press('Enter');
        await page.getByRole('button', { name: 'Choice #2' }).waitFor();
        // A page that is reloaded before it gets the answer sends the same write again.
        expect(new Set(sentUpdates().map(({ path, body }) => `${path} ${JSON.stringify(body)}`)).size).toBe(1);
      },
      { server: { port }, phone: { ...cachingPhone, baseURL } },
    );
  },
);
