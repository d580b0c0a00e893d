import type { Page } from 'playwright';
import { expect } from 'vitest';
import { type Journey, travel } from './journey.ts';
import { acceptLicence, isGreeted, signIn } from './signIn.ts';

/** These journeys are long, and a busy machine draws hundreds of cards slowly. */
export const patience = { timeout: 240_000 };

/** For journeys that show that the app also works with servers that answer in other ways than ours. */
export const otherServer = { server: { dialects: 'strict' } } as const;

/** A journey that begins on the home page. */
export const withList = (
  walk: (list: ListPage, journey: Journey) => Promise<void>,
  options?: Parameters<typeof travel>[1],
) =>
  travel(async (journey) => {
    const list = new ListPage(journey.page);
    await list.signIn();
    await walk(list, journey);
  }, options);

/** The list screen, as a journey uses it. */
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
    await this.isAtHome();
  }

  isAtHome(): Promise<void> {
    return isGreeted(this.page);
  }

  async goOffline(): Promise<void> {
    await this.page.context().setOffline(true);
    await this.press('OK');
  }

  press(name: string | RegExp): Promise<void> {
    return this.page.getByRole('button', { name, exact: true }).click();
  }

  async open(name: string): Promise<void> {
    await this.press('Menu');
    await this.page.locator('#askCorvane').getByText(name, { exact: true }).click();
    await this.isShown(name);
  }

  /** Once the screen before it has gone. */
  async isShown(name: string): Promise<void> {
    await this.page.locator('main h1').filter({ hasText: name }).first().waitFor({ state: 'attached' });
    await expect.poll(() => this.page.locator('main h1').allInnerTexts()).toEqual([name]);
  }

  /** None while the cards are those of an earlier request. */
  async titles(): Promise<readonly string[]> {
    const titles = await this.page.locator('.record-list[aria-busy="false"] .card-primary-item').allTextContents();
    return titles.map((title) => title.trim());
  }

  async filled(): Promise<readonly string[]> {
    await this.page.locator('.record-list[aria-busy="false"] .card-primary-item').first().waitFor();
    // The list may be asking again by now.
    let titles: readonly string[] = [];
    await expect
      .poll(async () => {
        titles = await this.titles();
        return titles;
      })
      .not.toEqual([]);
    return titles;
  }

  card(title: string) {
    return this.cards.filter({ has: this.page.getByText(title, { exact: true }) }).first();
  }

  async act(title: string, ...choices: readonly string[]): Promise<void> {
    await this.card(title).locator('.card-contextual-actions').click();
    for (const choice of choices)
      await this.page.locator('.vkm-modal').getByText(choice, { exact: true }).last().click();
  }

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

  /** Resolves when the list has heard of it. */
  scrollTo(offset: number): Promise<unknown> {
    return this.#scroller.evaluate((element, top) => {
      element.scrollTop = top;
      return new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    }, offset);
  }

  /** How far below the top of the window a card stands, to the pixel. */
  async topOf(index: number): Promise<number> {
    return Math.round(await this.cards.nth(index).evaluate((card) => card.getBoundingClientRect().top));
  }

  /** Scrolls on until so many records have a card. */
  async scrollThrough(count: number): Promise<void> {
    const further = () => this.scrollTo(1e6).then(() => this.cards.count());
    await expect.poll(further, { interval: 0, timeout: 120_000 }).toBeGreaterThanOrEqual(count);
  }
}
