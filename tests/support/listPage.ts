import type { Page } from 'playwright';
import { expect } from 'vitest';
import { type Journey, runJourney } from './journey.ts';
import { acceptLicence, signIn, waitForDialogs, waitForGreeting } from './signIn.ts';

/** For long journeys, in which a busy machine has to draw hundreds of cards. */
export const journeyTimeout = { timeout: 240_000 };

/** Uses a server that answers in other forms, to show that the app works with the servers of other companies. */
export const strictServer = { server: { dialects: 'strict' } } as const;

/** Runs a journey that begins on the home page. */
export const withList = (
  walk: (list: ListPage, journey: Journey) => Promise<void>,
  options?: Parameters<typeof runJourney>[1],
) =>
  runJourney(async (journey) => {
    const list = new ListPage(journey.page);
    await list.signIn();
    await walk(list, journey);
  }, options);

/** Operates the list screen. */
export class ListPage {
  readonly cards;
  readonly #scroller;

  constructor(private readonly page: Page) {
    this.cards = page.locator('.record-list > li');
    this.#scroller = page.locator('#list-vertical-strip-container');
  }

  async signIn(): Promise<void> {
    await this.page.goto('/');
    await acceptLicence(this.page);
    await signIn(this.page);
    await this.waitForHome();
  }

  waitForHome(): Promise<void> {
    return waitForGreeting(this.page);
  }

  async goOffline(): Promise<void> {
    await waitForDialogs(this.page);
    await this.page.context().setOffline(true);
    await this.press('OK');
  }

  press(name: string | RegExp): Promise<void> {
    return this.page.getByRole('button', { name, exact: true }).click();
  }

  async open(name: string): Promise<void> {
    await this.press('Menu');
    await this.page.locator('#askCorvane').getByText(name, { exact: true }).click();
    await this.waitForScreen(name);
  }

  /** Waits until the previous screen is gone. */
  async waitForScreen(name: string): Promise<void> {
    await this.page.locator('main h1').filter({ hasText: name }).first().waitFor({ state: 'attached' });
    await expect.poll(() => this.page.locator('main h1').allInnerTexts()).toEqual([name]);
  }

  /** Empty while the cards belong to an earlier request. */
  async titles(): Promise<readonly string[]> {
    const titles = await this.page.locator('.record-list[aria-busy="false"] .card-primary-item').allTextContents();
    return titles.map((title) => title.trim());
  }

  async waitForTitles(): Promise<readonly string[]> {
    await this.page.locator('.record-list[aria-busy="false"] .card-primary-item').first().waitFor();
    // The list may already be loading again, and creates a few cards at a time.
    let titles: readonly string[] = [];
    await expect
      .poll(async () => {
        const count = titles.length;
        titles = await this.titles();
        return count > 0 && titles.length === count;
      })
      .toBe(true);
    return titles;
  }

  card(title: string) {
    return this.cards.filter({ has: this.page.getByText(title, { exact: true }) }).first();
  }

  /** Opens the menu of a card, and chooses these items one after another. */
  async act(title: string, ...choices: readonly string[]): Promise<void> {
    await this.card(title).locator('.card-contextual-actions').click();
    for (const choice of choices)
      await this.page.locator('.vkm-modal').getByText(choice, { exact: true }).last().click();
  }

  /** Chooses another saved search or order. */
  async choose(chip: 'Saved search' | 'Sorted by', choice: string): Promise<void> {
    await this.press(new RegExp(`^${chip}`));
    await this.press(choice);
  }

  async search(text: string): Promise<void> {
    const field = this.page.locator('#slim-header-search-text input');
    if (!(await field.isVisible())) await this.press('Search this list');
    await field.fill(text);
    await field.press('Enter');
  }

  /** Resolves when the list has handled the scrolling. */
  scrollTo(offset: number): Promise<unknown> {
    return this.#scroller.evaluate((element, top) => {
      element.scrollTop = top;
      return new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    }, offset);
  }

  /** Distance between the top of the window and a card, in pixels. */
  async topOf(index: number): Promise<number> {
    return Math.round(await this.cards.nth(index).evaluate((card) => card.getBoundingClientRect().top));
  }

  /** Scrolls down until at least `count` records have a card. */
  async scrollThrough(count: number): Promise<void> {
    const scrollAndCount = () => this.scrollTo(1e6).then(() => this.cards.count());
    await expect.poll(scrollAndCount, { interval: 0, timeout: 120_000 }).toBeGreaterThanOrEqual(count);
  }
}
