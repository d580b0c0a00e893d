import type { Page } from 'playwright';

declare global {
  /** Messages to the page's databases that wait for their answer. */
  var databaseCalls: number | undefined;
}

/** To be called before the page is opened, so that `endInBackground` can tell when the databases have all they got. */
export async function watchDatabases(page: Page): Promise<void> {
  await page.addInitScript(() => {
    globalThis.databaseCalls = 0;
    const count = (by: number) => {
      globalThis.databaseCalls = (globalThis.databaseCalls ?? 0) + by;
    };
    globalThis.Worker = new Proxy(Worker, {
      construct(Target, [address, options]: [string | URL, WorkerOptions?]) {
        const worker = new Target(address, options);
        if (!String(address).includes('databases')) return worker;
        const post = worker.postMessage.bind(worker);
        worker.postMessage = (message: unknown) => {
          count(1);
          post(message);
        };
        worker.addEventListener('message', () => count(-1));
        return worker;
      },
    });
  });
}

/** Takes the app to the background, where the phone ends it. The next run begins with the login. */
export async function endInBackground(page: Page): Promise<void> {
  await page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { configurable: true, value: 'hidden' });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await page.waitForFunction(() => globalThis.databaseCalls === 0);
  await page.reload();
}
