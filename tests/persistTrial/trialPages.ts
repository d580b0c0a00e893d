import { setTimeout as wait } from 'node:timers/promises';
import type { Random } from 'definition';
import type { BrowserContext, Page, Route } from 'playwright';
import { signInHeaders } from '../core/signIn.ts';

export const accounts = '/crmRestApi/resources/latest/accounts';
const { Authorization: authorization } = signInHeaders;

/** Everything that can happen to a write on its way to the server. */
export const mishaps = ['lost request', 'lost answer', 'killed before', 'killed after', 'gateway'] as const;
type Mishap = (typeof mishaps)[number];

/** Two pages of a site that share an unreliable connection. */
export class TrialPages {
  readonly #pages: Page[] = [];
  #killing: Promise<void> | undefined;
  #mishap: Mishap | undefined;
  isOnline = true;

  constructor(
    private readonly context: BrowserContext,
    private readonly url: string,
    private readonly random: Random,
  ) {}

  async start(): Promise<void> {
    await this.context.route(`**${accounts}**`, (route) => this.#handleRequest(route));
    await this.get(0);
    await this.get(1);
  }

  async #handleRequest(route: Route): Promise<void> {
    const mishap = route.request().method() === 'GET' ? undefined : this.#mishap;
    if (!mishap) return route.continue();
    this.#mishap = undefined;
    if (mishap === 'gateway') {
      return route.fulfill({ status: 502, contentType: 'text/html', body: '<title>Please try again</title>' });
    }
    if (mishap === 'lost answer' || mishap === 'killed after') await route.fetch();
    if (!mishap.startsWith('killed')) return route.abort();
    this.#killing = this.#kill(route.request().frame().page(), route);
    await this.#killing;
  }

  /** Crashes the page, which gets no chance to react. */
  async #kill(page: Page, route?: Route): Promise<void> {
    const session = await this.context.newCDPSession(page);
    const crashed = page.waitForEvent('crash');
    session.send('Page.crash').catch(() => {});
    await crashed;
    // Otherwise the request would continue when the page is closed.
    await route?.abort().catch(() => {});
    await page.close();
  }

  async #open(): Promise<Page> {
    const page = await this.context.newPage();
    // Loads the page online. The app would have a service worker instead.
    await this.context.setOffline(false);
    await page.goto(this.url);
    await page.waitForFunction(() => window.trialPage);
    await this.context.setOffline(!this.isOnline);
    return page;
  }

  /** Sets what happens to the next write. */
  plan(mishap: Mishap | undefined): void {
    this.#mishap = mishap;
  }

  /** Returns the page. If it was killed, it is opened again. */
  async get(index: number): Promise<Page> {
    const openPage = this.#pages[index];
    if (openPage && !openPage.isClosed()) return openPage;
    const page = await this.#open();
    this.#pages[index] = page;
    return page;
  }

  async setOnline(isOnline: boolean): Promise<void> {
    this.isOnline = isOnline;
    await this.context.setOffline(!isOnline);
  }

  /** Undefined if the page was killed before it answered. */
  async #request<Result>(page: Page, result: Promise<Result>): Promise<Result | undefined> {
    try {
      return await result;
    } catch (error) {
      await this.#killing;
      if (!page.isClosed()) throw error;
      return undefined;
    }
  }

  async send(index: number, method: string, path: string, values?: Readonly<Record<string, unknown>>) {
    const page = await this.get(index);
    const call = [method, path, authorization, values] as const;
    const sent = this.#request(
      page,
      page.evaluate((args) => window.trialPage.send(...args), call),
    );
    // Offline, the request doesn't reach the server, so the page can be killed at any moment.
    if (!this.isOnline && this.#mishap?.startsWith('killed')) {
      this.#killing = wait(this.random.integer(0, 40)).then(() => this.#kill(page));
      await this.#killing;
    }
    return sent;
  }

  async sync(index: number): Promise<string | undefined> {
    const page = await this.get(index);
    return this.#request(
      page,
      page.evaluate((user) => window.trialPage.sync(user), authorization),
    );
  }

  async countPending(): Promise<number> {
    return (await this.get(0)).evaluate(() => window.trialPage.countPending());
  }
}
