/*
 * Checks that what the user has done survives a sudden end of the browser. A test starts a server
 * and a browser whose profile lies in a temporary folder, lets the user act, kills the browser's
 * processes and opens another browser on the same folder. The server keeps running meanwhile, so
 * both browsers work with the same data. The outcome is then read from the server itself, or from
 * the restarted page when that is offline. `kill` must have resolved before `open` is called
 * again, because two running browsers can't share a profile.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleHost, startServer } from 'crm-server';
import { type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright';
import { expect, inject, onTestFinished, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { journeyTimeout, ListPage } from './support/listPage.ts';
import { signIn, waitForGreeting } from './support/signIn.ts';

/** Kills the browser without a warning, like a phone that needs the memory. */
async function kill(context: BrowserContext): Promise<void> {
  // The browser lists its own processes over the DevTools protocol, so its renderers and helpers
  // die together with the main process and nothing gets the chance to write its data to disk.
  const session = await context.browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  // Listening has to start before the first signal, or the event could pass before anything waits
  // for it.
  const closed = context.waitForEvent('close');
  for (const { id } of processInfo) process.kill(id, 'SIGKILL');
  await closed;
}

/** Starts a server, and a phone that can be killed: `open` restarts its browser with the same storage. */
async function startPhone(options: BrowserContextOptions) {
  const server = await startServer({ site: inject('site'), gateway: { hosts: { [sampleHost]: 'here' } } });
  const folder = await mkdtemp(join(tmpdir(), 'killed-'));
  const contexts: BrowserContext[] = [];
  // Registered before a browser exists, so that a failing test is cleaned up too. The folder goes
  // last, because a running browser still writes to it.
  onTestFinished(async () => {
    for (const context of contexts) await context.close();
    await server.close();
    await rm(folder, { recursive: true, force: true });
  });
  const open = async () => {
    // Unlike an ordinary context, a persistent one keeps localStorage, IndexedDB and caches in
    // `folder`, where the next call finds them. `options` comes last, so a test can replace the
    // values above it.
    const context = await chromium.launchPersistentContext(folder, {
      executablePath: inject('chromium'),
      baseURL: server.url,
      viewport: { width: 390, height: 844 },
      ...options,
    });
    contexts.push(context);
    context.setDefaultTimeout(90_000);
    return context.newPage();
  };
  return { server, open };
}

test.for(['offline', 'before the server has answered'])(
  'a task that was completed stays completed if the browser is killed %s',
  journeyTimeout,
  async (moment) => {
    // Playwright can't intercept requests on the page if a service worker handles them, so the
    // routes below need it blocked.
    const { server, open } = await startPhone({ serviceWorkers: 'block' });
    const page = await open();
    const list = new ListPage(page);
    await list.signIn();
    await list.open('Tasks');
    const titles = await list.waitForTitles();
    // The card and the server query both go by the title, so it must be unique. For A, B, A the
    // result is B: its first and last index are both 1, while those of A are 0 and 2.
    const title = titles.find((each) => titles.indexOf(each) === titles.lastIndexOf(each)) ?? '';
    // In the other case, reads continue but a write gets no reaction from the handler. It stays
    // pending until the browser dies, so the app can't have seen an answer.
    if (moment === 'offline') await list.goOffline();
    else
      await page.route(/\/crmRestApi\//, (call) => (call.request().method() === 'GET' ? call.continue() : undefined));
    await list.card(title).locator('.card-task-box').click();
    await list.card(title).locator('.card-task-done').waitFor();
    await kill(page.context());

    const restartedPage = await open();
    await restartedPage.goto('/');
    await signIn(restartedPage);
    const query = `q=${encodeURIComponent(`Subject='${title}'`)}`;
    const readTasks = async () => {
      const address = `${server.url}/crmRestApi/resources/latest/activities?${query}`;
      return (await (await fetch(address, { headers: signInHeaders })).json()).items;
    };
    // The restarted app has to send the completion on its own, which can take a while. The array
    // also requires that exactly one task matches.
    await expect.poll(readTasks, { timeout: 90_000 }).toMatchObject([{ StatusCode: 'COMPLETE' }]);
  },
);

test('the notes of a call are kept if the browser is killed as soon as the call is sent', journeyTimeout, async () => {
  const { server, open } = await startPhone({ serviceWorkers: 'block' });
  const page = await open();
  const list = new ListPage(page);
  await list.signIn();
  await list.open('Accounts');
  const [account = ''] = await list.waitForTitles();
  await list.act(account, 'Log a call');
  const form = page.locator('#edit-view');
  await form.getByLabel('Notes', { exact: true }).fill('Wants two more freezers');
  await form.getByLabel('Outcome', { exact: true }).click();
  await page.getByText('Left a message', { exact: true }).click();
  // Starts the kill from within the route handler, at the moment the call is sent. The POST is
  // held back there, so the server doesn't get it from this browser. The promise resolves once the
  // kill has finished.
  const killed = new Promise((resolve) => {
    void page.route(/\/interactions$/, (call) =>
      call.request().method() === 'POST' ? resolve(kill(page.context())) : call.continue(),
    );
  });
  // The click must not wait for what it sets off, since the page dies in the meantime.
  await page.getByRole('button', { name: 'Save', exact: true }).click({ noWaitAfter: true });
  await killed;

  const restartedPage = await open();
  await restartedPage.goto('/');
  await signIn(restartedPage);
  const readNotes = async () => {
    const address = `${server.url}/crmRestApi/resources/latest/wrapUps?q=CallNotes='Wants two more freezers'`;
    return (await (await fetch(address, { headers: signInHeaders })).json()).items;
  };
  await expect.poll(readNotes, { timeout: 90_000 }).toMatchObject([{ InteractionId: expect.any(Number) }]);
});

/** Whether everything in the local store is also on disk, so that it survives a killed browser. */
const isOnDisk = (page: Page) =>
  page.evaluate(
    () =>
      new Promise((resolve) => {
        // Without a version number, the database is opened as it is and not upgraded.
        indexedDB.open('localStore').onsuccess = ({ target }) => {
          const { result } = target as IDBOpenDBRequest;
          const copy = result.transaction('localStore').objectStore('localStore').get('localStore');
          copy.onsuccess = () => {
            result.close();
            // The edition in localStorage is text, so the other one is converted. If nothing has
            // been copied yet, the text 'undefined' is compared with a stored text or `null`,
            // which gives false, and the caller asks again.
            resolve(String(copy.result?.edition) === localStorage.getItem('device.edition'));
          };
        };
      }),
  );

test('a browser that is killed soon after the sign-in can start offline', journeyTimeout, async () => {
  const { open } = await startPhone(cachingPhone);
  const page = await open();
  await new ListPage(page).signIn();
  // An offline start needs both the cached app and the user's data on disk, so the kill waits for
  // the two of them.
  await waitUntilCached(page);
  await expect.poll(() => isOnDisk(page)).toBe(true);
  await kill(page.context());

  const restartedPage = await open();
  // Set before the first navigation, so that the page can't get anything from the server.
  await restartedPage.context().setOffline(true);
  await restartedPage.goto('/');
  await waitForGreeting(restartedPage);
});
