/*
 * Tests the calendar with the time set to a fixed morning and sample data made for that day. Some
 * helpers read the app's state from the page, such as the day at the top of the list, and others
 * read from the recorded requests which range of days was loaded. The first test walks through the
 * list, the month view, notifying participants and searching. The second covers time zones and
 * days that aren't stored on the phone, and the third the order in which further days are loaded.
 * Appointments that the sample data lacks are created directly on the server.
 */
import axe from 'axe-core';
import { type CrmServer, createSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { interruptConnection, runJourney } from './support/journey.ts';
import { journeyTimeout, ListPage } from './support/listPage.ts';

/**
 * Months count from 0, so this is 10 March 2026 at 8:52. The sample data is created for the same
 * day, so the tests set the page's clock to it before signing in.
 */
const morning = new Date(2026, 2, 10, 8, 52);
const server = { seed: createSeed({ today: morning }) };

const appointment = (page: Page, title: string) =>
  page.locator('.calendar-vertical-strip-item').filter({ hasText: title }).first();
const topDay = (page: Page) => page.locator('#display-date-container button').innerText();

/**
 * Returns the first and last day of a request for all appointments. Empty for requests that only count the month's
 * appointments.
 */
const rangeOf = (body = ''): readonly string[] =>
  body.includes('"SortDate"') && body.includes('499')
    ? [...body.matchAll(/\d{4}-\d\d-\d\dT[\d:.]+/g)].map(([time]) => new Date(`${time}Z`).toLocaleDateString('sv'))
    : [];
/**
 * Gives one pair of days per request for appointments, in the order in which they were sent. The
 * times in a request are read as UTC and turned into local days, and the Swedish locale writes
 * them as 2026-03-10.
 */
const ranges = ({ requests }: CrmServer) =>
  requests.all.map(({ body }) => rangeOf(JSON.stringify(body))).filter((range) => range.length > 0);

/**
 * Bypasses the app, which therefore has to learn of the appointment from the server. Without an
 * end, the appointment ends when it starts.
 */
async function createAppointment({ url }: CrmServer, Subject: string, start: string, end = start): Promise<void> {
  const values = { ActivityFunctionCode: 'APPOINTMENT', Subject, ActivityStartDate: start, ActivityEndDate: end };
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const activities = `${url}/crmRestApi/resources/latest/activities`;
  await fetch(activities, { method: 'POST', headers, body: JSON.stringify(values) });
}

/**
 * Clicks the choices one after another. The last match is taken, because a text can occur more
 * than once in the open dialogs.
 */
async function choose(page: Page, ...choices: readonly string[]): Promise<void> {
  for (const choice of choices) await page.locator('.vkm-modal').getByText(choice, { exact: true }).last().click();
}

test(
  "a salesperson looks a month ahead, opens an appointment, and notifies its participants that she's late",
  journeyTimeout,
  () =>
    runJourney(
      async ({ page, server: crm }) => {
        await page.clock.setSystemTime(morning);
        const list = new ListPage(page);
        await list.signIn();
        await list.open('Appointments');
        await appointment(page, 'Freezer retrofit, site walk').waitFor();
        // One request covers 15 days before 10 March and 30 days after it, which gives 23 February
        // to 9 April.
        await expect.poll(() => ranges(crm)).toEqual([['2026-02-23', '2026-04-09']]);
        await expect.poll(() => topDay(page)).toContain('Today');
        // The list must stay there when earlier days are added above.
        await page.locator('#calendar-2026-03-05').waitFor({ state: 'attached' });
        // Measures in pixels how far the day's heading is below the top of the list. Zero means
        // that the day is exactly at the top, and a negative number that it has been scrolled
        // past.
        const distance = (day: string) =>
          page.locator(`#calendar-${day}`).evaluate((heading) => {
            const list = heading.closest('#calendar-vertical-strip-container');
            return Math.round(heading.getBoundingClientRect().top - (list?.getBoundingClientRect().top ?? 0));
          });
        await expect.poll(() => distance('2026-03-10')).toBe(0);
        // Nor may an earlier appointment of the same day hide the heading and itself.
        await createAppointment(crm, 'Breakfast', new Date(2026, 2, 10, 7).toISOString());
        await interruptConnection(page);
        await appointment(page, 'Breakfast').waitFor();
        expect(await distance('2026-03-10')).toBe(0);

        await page.locator('#display-date-container button').click();
        // The dots appear once the month's appointments have been counted, so this also waits for
        // the finished month view before it's examined. Days of neighbouring months are left out.
        await page
          .locator('#calendar-month td.dots:not(.kx-datepicker-other-month)')
          .getByText('11', { exact: true })
          .waitFor();
        // Loads axe into the page, since the check below runs there and expects it on the window
        // object.
        await page.evaluate(axe.source);
        const findBarriers = () => window.axe.run('#calendar-view-container', { runOnly: ['wcag2a', 'wcag2aa'] });
        expect((await page.evaluate(findBarriers)).violations).toEqual([]);
        // A day without appointments is hardly taller than its heading, but must still scroll to the top.
        await page.locator('#calendar-month td:not(.dots)').getByText('22', { exact: true }).click();
        await page.locator('.calendar-day:has(#calendar-2026-03-22) .calendar-note').waitFor();
        await expect.poll(() => distance('2026-03-22')).toBe(0);
        // The second appointment of a planned day is on that day, too.
        for (const _ of ['first', 'second']) {
          await list.press('Create Appointment');
          // The new appointment must start on the day at the top of the list, the 22nd, and not
          // today.
          await expect.poll(() => page.getByLabel('Start', { exact: true }).inputValue()).toMatch(/22.*2026/);
          await list.press('Back');
          await expect.poll(() => topDay(page)).toContain('22');
        }

        await page.locator('#display-date-container button').click();
        await page.locator('.kx-datepicker-next-icon').click();
        const dots = page.locator('#calendar-month td.dots:not(.kx-datepicker-other-month)');
        await dots.first().waitFor();
        // Picks the last April day that has appointments. It lies outside the loaded range if it's
        // after 9 April.
        await dots.last().locator('a').click();
        await expect.poll(() => topDay(page)).toContain('April');
        // Earlier days may still be added to the list.
        const day = (await topDay(page)).split('\n')[1] ?? '';
        // Searches by the day's text instead of by position, because days that are added above
        // would shift the positions.
        const first = page
          .locator('.calendar-day')
          .filter({ hasText: day })
          .locator('.calendar-lines > button')
          .first();
        const title = await first.innerText();
        await first.click();
        await page.locator('#summary-page').getByRole('heading', { name: title }).waitFor();
        await list.press('Back');
        // Coming back from the appointment must return to April, not to today.
        await expect.poll(() => topDay(page)).toContain('April');

        await page.locator('#display-date-container button').click();
        await page.locator('.kx-datepicker-current').click();
        // The message is handed over through a link to another app, which the test browser can't
        // follow. Replacing the click records the decoded address on the body instead, where the
        // test can read it.
        await page.evaluate(() => {
          HTMLAnchorElement.prototype.click = function () {
            document.body.dataset.opened = decodeURIComponent(this.href);
          };
        });
        await appointment(page, 'Freezer retrofit').locator('.calendar-actions').click();
        await choose(page, 'Running late', 'Text message');
        await page.getByText('2 of 2 selected').waitFor();
        // Both participants are selected at first, so this click removes one of them.
        await page.getByText('Marek Nowak').click();
        await page.getByText('1 of 2 selected').waitFor();
        await list.press('Notify');
        // The digits must be followed directly by the question mark, so the pattern accepts a
        // single phone number and would reject a second recipient.
        await expect.poll(() => page.locator('body').getAttribute('data-opened')).toMatch(/^sms:\+353\d+\?&body=I’m/);
        await appointment(page, 'Freezer retrofit').waitFor();

        await list.search('freezer retrofit');
        const found = page.locator('.calendar-vertical-strip-item');
        await expect.poll(() => found.count()).toBe(1);
        await found.click();
        await page.locator('#summary-page').waitFor();
        await list.press('Back');
        // The button carries the search text. After pressing it, more than the one found
        // appointment must be listed again.
        await list.press(/freezer retrofit/);
        await expect.poll(() => found.count()).toBeGreaterThan(1);
      },
      { server },
    ),
);

test(
  "west of Greenwich, all-day appointments are marked on their first day, and days unknown offline aren't shown as free",
  journeyTimeout,
  () =>
    runJourney(
      async ({ page, context, server: crm }) => {
        // All-day appointments are stored in UTC. In New York this one begins at 8 p.m. on 23 May,
        // so converting its start to local time would mark the wrong day.
        await createAppointment(crm, 'Fair', '2026-05-24T00:00:00+00:00', '2026-05-25T23:59:59+00:00');
        await page.clock.setSystemTime(morning);
        const list = new ListPage(page);
        await list.signIn();
        await list.open('Appointments');
        await appointment(page, 'Freezer retrofit, site walk').waitFor();

        // Finds the day by its exact number among the cells that can be chosen, so that 2 doesn't
        // match 24.
        const day = (date: number) =>
          page.locator('#calendar-month td.kx-enabled').filter({ has: page.getByText(String(date), { exact: true }) });
        // Opens the month view and goes forward from the month that is shown first. With 0 it just
        // opens the view.
        const goToMonth = async (months: number) => {
          await page.locator('#display-date-container button').click();
          for (let month = 0; month < months; month++) await page.locator('.kx-datepicker-next-icon').click();
        };
        await goToMonth(2);
        await expect.poll(() => day(24).getAttribute('class')).toContain('dots');
        // The 23rd is the local date of the start and must stay unmarked.
        expect(await day(23).getAttribute('class')).not.toContain('dots');

        await context.setOffline(true);
        // The day has dots, but its appointments were never loaded, as 24 May is far beyond the
        // first range. The list must say so instead of showing a free day.
        await day(24).click();
        await page.getByText('No appointments on this phone').waitFor();
        await context.setOffline(false);
        await appointment(page, 'Fair').first().waitFor();
        await goToMonth(0);
        // The second day of the fair must be marked as well, after the list has loaded it.
        await expect.poll(() => day(25).getAttribute('class')).toContain('dots');
        await expect.poll(() => page.getByText('on this phone').count()).toBe(0);
      },
      { server, phone: { timezoneId: 'America/New_York' } },
    ),
);

// The phone's screen is 4000 pixels high, so the short list is near its beginning and its end at
// the same time, and a scroll event could call for days on either side.
test('near both ends of a short list, later days load before earlier ones', journeyTimeout, () =>
  runJourney(
    async ({ page, server: crm }) => {
      await page.clock.setSystemTime(morning);
      const list = new ListPage(page);
      await list.signIn();
      await list.open('Appointments');
      // The phone shows stored appointments before it requests all of them.
      await expect.poll(() => ranges(crm)).toHaveLength(1);

      const requested: string[] = [];
      const address = '**/searchApi/search';
      // The promise below replaces this placeholder at once with the function that lets the held
      // requests continue.
      let release = () => {};
      const released = new Promise<void>((resolve) => {
        release = resolve;
      });
      await page.route(address, async (route) => {
        // Keeps the first day of each range. Requests that only count appointments have an empty
        // range and add nothing.
        requested.push(...rangeOf(route.request().postData() ?? '').slice(0, 1));
        await released;
        await route.continue();
      });
      // Sends a scroll event without moving the list, then returns the days requested so far. The
      // polls repeat it until the app reacts.
      const scroll = async () => {
        await page.locator('#calendar-vertical-strip-container').dispatchEvent('scroll');
        return requested;
      };
      // The later days begin where the first range ended, on 9 April.
      await expect.poll(scroll).toEqual(['2026-04-09']);
      // While that request is held, another scroll event must not start a second one.
      expect(await scroll()).toHaveLength(1);
      release();
      // Once the later days have arrived, the earlier ones follow, from 15 days before 23
      // February, which is 8 February.
      await expect.poll(async () => (await scroll())[1]).toBe('2026-02-08');
    },
    { server, phone: { viewport: { width: 390, height: 4000 } } },
  ),
);
