/*
 * Follows users through the reports: from a chart to its records and back, through filters and
 * search, and through failures and lost connections. The small helpers at the top find buttons,
 * headings and chart bars on whichever page they're given. Each test signs in anew and then moves
 * on with "Back", so a step relies on the screen that the previous one left. The last test signs
 * in as another user and looks at the charts on the home page.
 */
import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { journeyTimeout, ListPage } from './support/listPage.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Takes the first match, because several buttons can have the same name and a click on more than
 * one match throws.
 */
const press = (page: Page, name: string) => button(page, name).first().click();
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
/**
 * The clickable shapes of a chart are recognised by their pointer cursor, which leaves out its
 * other paths.
 */
const bars = (page: Page) => page.locator('kx-vkm-bi-chart path[cursor="pointer"]');

test(
  'a salesperson opens a report and its records, turns the page, and is told what needs a connection',
  journeyTimeout,
  () =>
    runJourney(async ({ page, context, server }) => {
      await page.goto('/');
      await acceptLicence(page);
      await signIn(page);
      await press(page, 'Menu');
      await page.getByText('Reports', { exact: true }).last().click();
      await page.getByRole('button', { name: 'Open pipeline by stage' }).click();
      await bars(page).first().dblclick();
      await heading(page, 'My open opportunities').waitFor();
      // The separator must be followed by a letter or digit, so a heading without anything after
      // the dot isn't enough.
      await page.getByText(/^Opportunities · \w/).waitFor();
      const list = new ListPage(page);
      await list.choose('Sorted by', 'Revenue');
      await list.cards.first().click();
      await page.locator('#summary-page').waitFor();
      await press(page, 'Back');
      // The chosen order has to survive opening a record and coming back.
      await page.getByRole('button', { name: 'Sorted by Revenue' }).waitFor();
      await press(page, 'Back');
      await bars(page).first().waitFor();

      await press(page, 'Next page');
      await page.locator('.report-card', { hasText: 'Open leads by rank' }).locator('kx-vkm-bi-chart').waitFor();
      await press(page, 'Back');

      await page.getByRole('button', { name: 'Lead ranks by source' }).click();
      const source = page.getByRole('combobox', { name: 'Source' });
      await source.click();
      await page.getByText('Partner', { exact: true }).last().click();
      await expect.poll(() => source.inputValue()).toBe('Partner');
      await press(page, 'Back');

      // Fails the searches until the returned function is called, so automatic repeats can't
      // succeed before the user presses "Try again".
      const stopFailing = server.fail({ on: '* /searchApi/*', status: 503, times: Infinity });
      await page.getByRole('button', { name: 'Open pipeline by stage' }).click();
      await button(page, 'Try again').waitFor();
      stopFailing();
      await press(page, 'Try again');
      await bars(page).first().waitFor();
      await press(page, 'Back');

      await context.setOffline(true);
      await page.getByRole('button', { name: 'Open pipeline by stage' }).click();
      await page.locator('.report-card kx-vkm-error-info').getByText('It will load when you’re back online.').waitFor();
      // Nobody presses a button here: the report has to load by itself once the connection is
      // back.
      await context.setOffline(false);
      await bars(page).first().waitFor();
      await press(page, 'Back');

      // Unlike the report above, this one still shows figures offline, with a notice that they may
      // be old. The notice must go away after reconnecting.
      await list.goOffline();
      await page.getByRole('button', { name: 'Lead ranks by source' }).click();
      const notice = page.getByText('these figures may be out of date');
      await notice.waitFor();
      await context.setOffline(false);
      await notice.waitFor({ state: 'detached' });
    }),
);

test(
  'an account has reports with its own figures, and their search is still active after opening one',
  journeyTimeout,
  () =>
    runJourney(async ({ page }) => {
      await page.goto('/');
      await acceptLicence(page);
      await signIn(page);
      await press(page, 'Menu');
      await page.getByText('Accounts', { exact: true }).last().click();
      // Opened with the keyboard, so the row must react to Enter as well as to a tap.
      await page.getByRole('button', { name: 'Open Adare Creamery' }).press('Enter');
      await press(page, 'Reports 2');
      await page.getByRole('button', { name: 'Sales funnel' }).click();
      await page.getByText('€85,000').first().waitFor();
      await press(page, 'Back');

      await press(page, 'Search this list');
      await page.getByRole('textbox', { name: 'Search' }).fill('leads');
      // Waits until the list is filtered, as the next click should happen in the search results.
      await page.getByRole('button', { name: 'Sales funnel' }).waitFor({ state: 'detached' });
      await page.getByRole('button', { name: 'Leads by source' }).click();
      await page.locator('.report-card kx-vkm-bi-chart').waitFor();
      await press(page, 'Back');
      // This button exists while a search is active, so finding it after "Back" shows that the
      // search was kept. Pressing it brings the hidden report back.
      await press(page, 'Clear search for “leads”');
      await page.getByRole('button', { name: 'Sales funnel' }).waitFor();
    }),
);

test('an administrator sees both charts on the home page, and returns there from their records', journeyTimeout, () =>
  runJourney(
    async ({ page, context }) => {
      const [, administrator] = sampleSeed.users;
      await page.goto('/');
      await acceptLicence(page);
      await signIn(page, administrator);
      const charts = page.locator('.home-cards kx-vkm-bi-chart');
      // Index 1 is the second chart, so this waits for both.
      await charts.nth(1).waitFor({ state: 'attached' });

      const chart = charts.first();
      await chart.evaluate((element) => element.scrollIntoView({ block: 'center' }));
      const readTop = async () => (await chart.boundingBox())?.y ?? 0;
      // Measured after scrolling the chart to the middle, since the touch below uses these
      // coordinates.
      const [topBefore, box] = [await readTop(), await chart.boundingBox()];
      if (!box) throw new Error('The chart is not visible');
      // Touches are sent over the browser's debugging protocol, which Playwright offers for
      // Chromium only.
      const screen = await context.newCDPSession(page);
      const touchAt = (y: number) => [{ x: box.x + box.width / 2, y }];
      const middle = box.y + box.height / 2;
      await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: touchAt(middle) });
      // Drags a finger down by 160 pixels in four steps, starting on the chart itself. The page
      // must scroll along instead of the chart swallowing the gesture.
      for (const distance of [40, 80, 120, 160])
        await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: touchAt(middle + distance) });
      await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
      await screen.detach();
      // The chart has to move by more than 50 pixels: from a top of 300 it must get below 350.
      // That leaves room for a scroll that is shorter than the drag.
      await expect.poll(readTop).toBeGreaterThan(topBefore + 50);

      await bars(page).first().dblclick();
      await heading(page, 'My open opportunities').waitFor();
      await press(page, 'Back');
      await charts.nth(1).waitFor({ state: 'attached' });

      await press(page, 'Your numbers at a glance');
      await page.getByRole('button', { name: 'Sales funnel' }).waitFor();
      await context.setOffline(true);
      await press(page, 'Back');
      // The second match means that both charts show the message.
      await page.getByText('will load when you’re back online').nth(1).waitFor();
    },
    { phone: { hasTouch: true } },
  ),
);
