/*
 * Drives the calendar in a browser and checks repeating appointments: changing or deleting one
 * date, changing the whole series, ending the repetition, and doing much of this without a
 * connection. `withList` gives each test its list helpers and page, and some also use the server.
 * The tests act on the page, then read the result from the calendar's cards or directly from the
 * server's REST resource. Saving, sending and showing take time, so most checks poll. The
 * appointments share one subject, by which both the page locators and the server queries find them
 * again.
 */
import type { CrmServer } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, withList } from './support/listPage.ts';

const subject = 'Weekly round';

/**
 * Asks the server directly, without going through the app. The path is appended unchanged, so it
 * can be a query string or lead to a child resource of one activity.
 */
async function readItems(server: CrmServer, path: string) {
  const address = `${server.url}/crmRestApi/resources/latest/activities${path}`;
  return (await (await fetch(address, { headers: signInHeaders })).json()).items;
}

/** Returns how many days after the first date of the series each appointment is, in order. */
async function readDays(server: CrmServer): Promise<readonly number[]> {
  // The record of the series and its appointments share the subject, so one query finds both. They
  // are told apart by `RecurRecType` below.
  const items = await readItems(server, `?q=Subject='${subject}'&limit=50`);
  const times = (kind: string): readonly number[] =>
    items
      .filter(({ RecurRecType }: { RecurRecType: string }) => RecurRecType === kind)
      .map(({ ActivityStartDate }: { ActivityStartDate: string }) => Date.parse(ActivityStartDate));
  // After the whole series is deleted there is no such record. The default of 0 has no effect
  // then, because no appointments are left to subtract it from.
  const [series = 0] = times('S');
  // Rounding lets an appointment at another time of day still count as whole days: 8 days and 2:45
  // hours become 8. The comparator is needed because the default sort compares texts and would put
  // 14 before 7.
  return times('I')
    .map((time) => Math.round((time - series) / 86_400_000))
    .sort((one, other) => one - other);
}

/** Returns the number of colleagues who are invited to each appointment. */
async function countColleagues(server: CrmServer): Promise<readonly number[]> {
  // Nothing is filtered by kind here, so the record of the series is counted as well: two
  // remaining appointments give three numbers.
  const items: readonly { readonly ActivityId: number }[] = await readItems(server, `?q=Subject='${subject}'&limit=50`);
  const lists = await Promise.all(
    items.map(({ ActivityId }) => readItems(server, `/${ActivityId}/child/ActivityAssignee`)),
  );
  return lists.map(({ length }) => length);
}

// Each step builds on the state that the previous one left on the server. In days after the start
// of the series, the appointments go from 0, 7, 14 to 0, 9, 14, then to 9, 14, to 8, 14, and
// finally to none.
test(
  'a weekly appointment can have one date moved and another one deleted, and can be moved as a whole offline',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      const field = (label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
      // A locator is evaluated anew at each use, so this one also finds the right cards after
      // appointments have been moved or deleted.
      const appointments = page.locator('.calendar-vertical-strip-item').filter({ hasText: subject });
      const choose = (...choices: readonly string[]) => chooseIn(page, choices);
      // Without a time, the one at the end of the field's current value is kept. `setDate` carries
      // over into the next month, so 30 January plus 2 days is 1 February.
      const moveStart = async (days: number, time?: string) => {
        const start = await field('Start').inputValue();
        const moved = new Date(start);
        moved.setDate(moved.getDate() + days);
        const day = moved.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: 'numeric' });
        await field('Start').fill(`${day}, ${time ?? /\d\d:\d\d$/.exec(start)?.[0]}`);
        await field('Start').press('Tab');
      };

      await list.open('Appointments');
      await list.press(/^Create/);
      await field('Subject').fill(subject);
      await field('Repeats').click();
      await page.getByText('Weekly', { exact: true }).last().click();
      // Morning, since late times would count as another day below.
      await moveStart(1, '10:00');
      await field('Number of appointments').fill('3');
      await field('Number of appointments').press('Tab');
      const recurrenceText = page.locator('.edit-recurrence > p').first();
      // The text follows the fields of the form, so it is read once it names a single weekday. The
      // summary page must show exactly the same text later.
      await expect.poll(() => recurrenceText.innerText()).toMatch(/^Every week on \w+$/);
      const recurrence = await recurrenceText.innerText();
      await list.press('Save');
      // Until the server's appointments are shown, the new series itself is on all these days.
      const findKeys = () =>
        appointments.evaluateAll((cards) => cards.map(({ id }) => id.replace(/\d{4}-\d\d-\d\d/, '')));
      // Without their dates, the ids of cards that stand for the series itself are all equal,
      // which gives a set of size 1. Size 3 means that each card has a record of its own.
      await expect.poll(async () => new Set(await findKeys()).size).toBe(3);
      expect(await readDays(server)).toEqual([0, 7, 14]);

      // Counting starts at 0, so this is the middle appointment, 7 days after the first.
      await appointments.nth(1).locator('.calendar-actions').click();
      await choose('Edit', 'This appointment');
      // The form is filled after it opens. Without this wait, `moveStart` could read an empty
      // start.
      await expect.poll(() => field('Subject').inputValue()).toBe(subject);
      // The rule belongs to the series, so the form of one appointment doesn't offer it.
      expect(await field('Repeats').count()).toBe(0);
      // Two days later at the same time: day 7 becomes day 9.
      await moveStart(2);
      await list.press('Save');
      await expect.poll(() => readDays(server)).toEqual([0, 9, 14]);

      // The server can have the change before the calendar shows it, and the next step relies on
      // which card is first.
      await expect.poll(() => appointments.count()).toBe(3);
      // The record of the series, which has the same date, must not appear instead.
      await appointments.first().locator('.calendar-actions').click();
      // The first "Delete" is in the menu, the last one confirms.
      await choose('Delete', 'This appointment', 'Delete');
      // The days still count from the start of the series, which hasn't changed, so the list now
      // begins with 9 instead of 0.
      await expect.poll(() => readDays(server)).toEqual([9, 14]);

      await expect.poll(() => appointments.count()).toBe(2);
      await appointments.first().getByText(subject).click();
      await page.locator('#summary-page').getByText(recurrence, { exact: true }).waitFor();
      await page.locator('.vkm-strip').filter({ hasText: 'Colleagues' }).locator('.edit-add-container-icon').click();
      // The colleague must then be added to the record of the series as well as to each remaining
      // appointment.
      await choose('The whole series');
      await page.locator('.picker-list > li').first().click();
      await list.press('Add');
      // The series itself, and both appointments.
      await expect.poll(() => countColleagues(server)).toEqual([2, 2, 2]);

      // Opening the page has also loaded the series, so the calendar can show its new times before the server has them.
      await list.goOffline();
      await list.press('Back');
      await appointments.first().locator('.calendar-actions').click();
      await choose('Edit', 'The whole series');
      await expect.poll(() => field('Subject').inputValue()).toBe(subject);
      await moveStart(1, '07:15');
      await list.press('Save');
      // The appointment that was moved keeps its time, and the deleted one doesn't return.
      const newTimes = appointments.filter({ hasText: '07:15' });
      // The last date follows the series to 07:15, while the moved appointment stays at 10:00.
      // That makes one of two cards.
      await expect.poll(() => newTimes.count()).toBe(1);
      expect(await appointments.count()).toBe(2);
      await page.context().setOffline(false);
      // The series now starts one day later. The moved appointment is still on day 9 at 10:00,
      // which is 8 days and 2:45 hours after the new start. The last one moved along and stays 14
      // days away.
      await expect.poll(() => readDays(server)).toEqual([8, 14]);
      // By now the server has the change too. The calendar must still show the same as it did
      // offline.
      await expect.poll(() => newTimes.count()).toBe(1);
      expect(await appointments.count()).toBe(2);

      await appointments.first().locator('.calendar-actions').click();
      await choose('Delete', 'The whole series');
      // Waiting for the question makes sure that the next "Delete" is the one that confirms, not
      // the menu entry.
      await page.getByText(/^Delete all appointments in this series/).waitFor();
      await choose('Delete');
      await expect.poll(() => readDays(server)).toEqual([]);
    }),
);

// Both cases end with an unsent series on the phone. In the second one, the appointment is first
// saved as a single one with a connection, and gets its rule afterwards.
test.for([
  ['a new series', false],
  ['an appointment that becomes a series', true],
] as const)('%s appears offline on its own days, and can only be edited as a whole', journeyTimeout, ([, isOld]) =>
  withList(async (list, { page }) => {
    const field = (label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
    await list.open('Appointments');
    // Offline, only pages that were opened before can be loaded here.
    await page.locator('.calendar-vertical-strip-item').first().click();
    await page.locator('#summary-page').waitFor();
    await list.press('Back');
    await list.press(/^Create/);
    await field('Subject').fill(subject);
    if (isOld) {
      await list.press('Save');
      const saved = page.locator('.calendar-vertical-strip-item').filter({ hasText: subject });
      await saved.locator('.calendar-actions').click();
      await chooseIn(page, ['Edit']);
    }
    await field('Repeats').click();
    await page.getByText('Weekly', { exact: true }).last().click();
    // A new appointment starts at the next full hour, which can be tomorrow.
    const [start, day] = [new Date(Date.now() + 3_600_000), new Date()];
    // Setting the day together with the month avoids an overflow: from 31 December, two months
    // ahead alone would end up in March. The 15th also appears just once in a month's view, unlike
    // days at its edges.
    day.setMonth(day.getMonth() + 2, 15);
    const [oldWeekday = '', weekday = ''] = [start, day].map((each) =>
      each.toLocaleDateString('en', { weekday: 'short' }),
    );
    // The new weekday is selected before the old one is cleared, so the rule has a weekday at all
    // times. If both are the same, the two clicks would cancel each other out.
    if (weekday !== oldWeekday)
      for (const name of [weekday, oldWeekday])
        await page.locator('#edit-view').getByText(name, { exact: true }).click();
    // Twenty weekly appointments span 19 weeks, or 133 days. The 15th two months ahead is less
    // than 80 days away, so the series reaches it.
    await field('Number of appointments').fill('20');
    // Without a connection, the server can't supply the appointments, so the calendar has to work
    // out the days from the rule.
    await page.context().setOffline(true);
    await list.press('Save');
    await list.waitForScreen('Appointments');
    // The Swedish locale writes a date as year-month-day, like the ids of the cards, and uses the
    // local day, where `toISOString` would use the one in UTC.
    const appointmentsOn = (moment: Date) =>
      page
        .locator(`.calendar-vertical-strip-item[id*="${moment.toLocaleDateString('sv')}"]`)
        .filter({ hasText: subject });
    await page.locator('.calendar-vertical-strip-item').filter({ hasText: subject }).first().waitFor();
    // With a rule for Fridays and a start on a Wednesday, that Wednesday must stay empty.
    await expect.poll(() => appointmentsOn(start).count()).toBe(weekday === oldWeekday ? 1 : 0);
    await page.locator('#display-date-container > button').click();
    // Two months ahead, the calendar no longer loads the day on which the series begins.
    for (const _month of [1, 2]) await page.locator('.kx-datepicker-next-icon').click();
    await page.locator('#calendar-month td.dots').getByText('15', { exact: true }).click();
    await appointmentsOn(day).first().getByText(subject).click();
    const date = day.toLocaleDateString('en', { month: 'long', day: 'numeric' });
    // The page must show the date of the chosen appointment, not the start of the series.
    await page.locator('#summary-page').getByText(date).first().waitFor();
    await list.press('Back');
    await appointmentsOn(day).first().locator('.calendar-actions').click();
    await chooseIn(page, ['Edit']);
    await page.getByText(/^To change a single appointment/).waitFor();
    await chooseIn(page, ['The whole series']);
    await expect.poll(() => field('Subject').inputValue()).toBe(subject);
  }),
);

test(
  'a series that no longer repeats leaves a single appointment, and leads back to the calendar',
  journeyTimeout,
  () =>
    withList(async (list, { page }) => {
      const field = (label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
      const appointments = page.locator('.calendar-vertical-strip-item').filter({ hasText: subject });
      const repeat = async (choice: string) => {
        await field('Repeats').click();
        await page.getByText(choice, { exact: true }).last().click();
      };
      // Going back too far would lead to this task.
      await list.open('Tasks');
      const [task = ''] = await list.waitForTitles();
      // Puts the page of a task into the history before the calendar is opened.
      await list.card(task).click();
      await page.locator('#summary-page').waitFor();

      await list.open('Appointments');
      await list.press(/^Create/);
      await field('Subject').fill(subject);
      await repeat('Weekly');
      await field('Number of appointments').fill('2');
      await list.press('Save');
      // Until the server's appointments are shown, the new series itself is on both days.
      const findKeys = () =>
        appointments.evaluateAll((cards) => cards.map(({ id }) => id.replace(/\d{4}-\d\d-\d\d/, '')));
      await expect.poll(async () => new Set(await findKeys()).size).toBe(2);
      await appointments.last().getByText(subject).click();
      await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
      await chooseIn(page, ['The whole series']);
      await repeat('Never');
      await list.press('Save');
      // Ending the repetition removes appointments, so saving asks first.
      await page.getByText(/^All appointments in this series from .+ on will be deleted/).waitFor();
      await list.press('Delete appointments');
      await list.waitForScreen('Appointments');
      await expect.poll(() => appointments.count()).toBe(1);
      // Playwright refuses to click if a locator matches several elements, so a single card must
      // be left at this point.
      await appointments.locator('.calendar-actions').click();
      // No choice between one appointment and the whole series follows, since the remaining record
      // is an ordinary appointment.
      await chooseIn(page, ['Edit']);
      await expect.poll(() => field('Subject').inputValue()).toBe(subject);
    }),
);

/**
 * Writes to the server directly, so the app has to find out about the change by reading.
 */
async function sendJson(address: string, method: string, values: object) {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  return (await fetch(address, { method, headers, body: JSON.stringify(values) })).json();
}

// Goes through three states of the phone: the rule couldn't be read, it was read, and it was
// changed on the server and read again.
test('offline, a series from the CRM can be edited as a whole only with its real rule', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const [start = '', end = ''] = [10, 11].map((hour) => `${new Date().toISOString().slice(0, 10)}T${hour}:00:00Z`);
    const series = {
      ...{ ActivityFunctionCode: 'APPOINTMENT', Subject: subject, ActivityStartDate: start, ActivityEndDate: end },
      ...{ RecurRecType: 'S', RecurTypeCode: 'DAILY', RecurEveryOptionFlag: 'Y', RecurFrequency: 1 },
      RecurNumberOfInstances: 2,
    };
    const activities = `${server.url}/crmRestApi/resources/latest/activities`;
    const { ActivityId } = await sendJson(activities, 'POST', series);
    const repeats = page.locator('#edit-view').getByLabel('Repeats', { exact: true });
    const readSeries = 'GET /crmRestApi/resources/latest/activities';
    // Lists the status of each read that asks for this series by its key. Other reads of the same
    // resource, such as those for the calendar, don't count.
    const findAnswers = () =>
      server.requests
        .to(readSeries)
        .filter(({ query }) => /^ActivityId IN/.test(String(query.q)) && String(query.q).includes(ActivityId))
        .map(({ status }) => status);
    const editSeries = async () => {
      await page
        .locator('.calendar-vertical-strip-item')
        .filter({ hasText: subject })
        .first()
        .locator('.calendar-actions')
        .click();
      await chooseIn(page, ['Edit', 'The whole series']);
    };
    // The fault has no limit, so these reads fail until `endFault` is called.
    const endFault = server.fail({ on: readSeries, asks: 'ActivityId', status: 500, times: Number.POSITIVE_INFINITY });
    await list.open('Appointments');
    // Loads the code of the form.
    await list.press(/^Create/);
    await repeats.waitFor();
    await list.press('Back');
    // Going offline before the read has failed would leave open whether the app had asked for the
    // rule at all.
    await expect.poll(findAnswers).toContain(500);
    await list.goOffline();
    await editSeries();
    await page.getByText('This record isn’t on your phone yet').waitFor();

    endFault();
    await list.press('Back');
    await page.context().setOffline(false);
    // The app has to repeat the failed read by itself once the connection is back. The series
    // isn't opened before that.
    await expect.poll(findAnswers).toContain(200);
    await page.context().setOffline(true);
    await editSeries();
    await expect.poll(() => repeats.inputValue()).toBe('Daily');

    // A status of 200 is already in the list, so only a longer list shows that the series was read
    // again.
    const answerCount = findAnswers().length;
    await sendJson(`${activities}/${ActivityId}`, 'PATCH', { RecurTypeCode: 'WEEKLY', RecurFriFlag: true });
    // Puts the page's clock 61 seconds ahead instead of waiting, so that the stored series counts
    // as old. The original function is kept to avoid endless recursion, and bound because it fails
    // without its object.
    await page.evaluate(() => {
      const now = performance.now.bind(performance);
      performance.now = () => now() + 61_000;
    });
    await page.context().setOffline(false);
    await list.press('Back');
    await list.open('Tasks');
    await list.open('Appointments');
    await expect.poll(() => findAnswers().length).toBeGreaterThan(answerCount);
    await page.context().setOffline(true);
    await editSeries();
    await expect.poll(() => repeats.inputValue()).toBe('Weekly');
  }),
);

/**
 * Clicks the choices in order, where each can open the dialog for the next. Playwright waits until
 * a text appears. The last match is taken because the same text can occur more than once.
 */
async function chooseIn(page: Page, choices: readonly string[]): Promise<void> {
  for (const choice of choices) await page.locator('.vkm-modal').getByText(choice, { exact: true }).last().click();
}
