import type { Page } from 'playwright';

declare global {
  /** Number of messages to the database worker that are still unanswered. */
  var databaseCalls: number | undefined;
}

/** Call this before the page is opened, so that `endInBackground` knows when the databases have received everything. */
export async function watchDatabases(page: Page): Promise<void> {
  await page.addInitScript(() => {
    globalThis.databaseCalls = 0;
    const changeCount = (by: number) => {
      globalThis.databaseCalls = (globalThis.databaseCalls ?? 0) + by;
    };
    globalThis.Worker = new Proxy(Worker, {
      construct(Target, [address, options]: [string | URL, WorkerOptions?]) {
        const worker = new Target(address, options);
        if (!String(address).includes('databases')) return worker;
        const post = worker.postMessage.bind(worker);
        worker.postMessage = (message: unknown) => {
          changeCount(1);
          post(message);
        };
        worker.addEventListener('message', () => changeCount(-1));
        return worker;
      },
    });
  });
}

/** Sends the app to the background, where the phone ends it. The next run starts with the login. */
export async function endInBackground(page: Page): Promise<void> {
  await page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: 'hidden' });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await page.waitForFunction(() => globalThis.databaseCalls === 0);
  await page.reload();
}
