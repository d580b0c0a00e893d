import type { BrowserContext, Page } from 'playwright';
import { ListPage } from '../support/listPage.ts';
import { acceptLicence, salesperson, signIn } from '../support/signIn.ts';

/**
 * Answers the app's questions when the connection drops, when the server is back after an offline start, and when the
 * app was killed with an open form.
 */
async function answerQuestions(page: Page): Promise<void> {
  const draftQuestion = page.locator('.vkm-modal').filter({ hasText: 'Pick up where you left off?' });
  await page.addLocatorHandler(page.getByRole('button', { name: 'OK', exact: true }), (button) => button.click());
  await page.addLocatorHandler(page.getByRole('button', { name: 'Continue', exact: true }), async (button) => {
    if (await draftQuestion.isVisible()) {
      // The question may already be closing.
      const discard = draftQuestion.getByRole('button', { name: 'Discard' });
      return discard.click({ timeout: 5000 }).catch(() => {});
    }
    await page.getByLabel('Password', { exact: true }).fill(salesperson.password);
    await button.click();
  });
}

/** The window of a phone that can go offline and be killed. */
export class TrialWindow {
  isOnline = true;
  #page: Page | undefined;

  constructor(private readonly context: BrowserContext) {}

  get page(): Page {
    if (!this.#page) throw new Error('The app has not started yet');
    return this.#page;
  }

  get list(): ListPage {
    return new ListPage(this.page);
  }

  async start(): Promise<void> {
    const isFirst = this.#page === undefined;
    this.#page = await this.context.newPage();
    await answerQuestions(this.page);
    await this.page.goto('/');
    if (isFirst) await acceptLicence(this.page);
    await signIn(this.page);
    await this.list.waitForHome();
  }

  /** Retries refused changes, if the banner reports any. */
  async sendRefusedAgain(): Promise<void> {
    const banner = this.page.locator('kx-vkm-sync-banner').getByText('didn’t sync');
    if (!(await banner.isVisible())) return;
    await banner.click();
    await this.page.locator('.slim-header-secondary-action').click();
    await this.list.press('Try all again');
    await this.page.getByText('No pending changes').waitFor();
  }

  async setOnline(isOnline: boolean): Promise<void> {
    this.isOnline = isOnline;
    await this.context.setOffline(!isOnline);
  }

  /** Kills the app without a warning, like a phone that needs the memory. */
  async kill(): Promise<void> {
    const session = await this.context.newCDPSession(this.page);
    const crashed = this.page.waitForEvent('crash');
    // The crashed page never answers this.
    session.send('Page.crash').catch(() => {});
    await crashed;
    await this.page.close();
  }
}
