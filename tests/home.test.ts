/*
 * Runs the home page through whole journeys on a simulated phone: arranging cards, working
 * offline, starting with a slow server, recovering from failed requests and staying open
 * overnight. The sample data is created for a fixed morning and the page's clock is set to the
 * same moment, so the expected counts and days are exact. Most journeys share `begin`, which signs
 * in and waits for the task counts, and then move the clock or disturb the server. A change of the
 * clock shows after a reload or a `visibilitychange` event, which stands for returning to the app.
 */
import { createSeed } from 'crm-server';
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { runJourney } from './support/journey.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

/**
 * Months count from zero in this constructor, so 2 is March: the journeys start on 10 March 2026
 * at 08:52.
 */
const morning = new Date(2026, 2, 10, 8, 52);
const nextMorning = new Date(2026, 2, 11, 7, 30);
const server = { seed: createSeed({ today: morning }) };

/** The sample data with more overdue tasks than fit on a page of a list. */
function createCrowdedSeed() {
  const seed = createSeed({ today: morning });
  const activities = seed.resources?.activities;
  const task = activities?.records.find(({ DueDate }) => DueDate === '2026-03-10');
  if (!activities || !task) throw new Error('The sample has no task for today');
  // The copies are due on 2 February and so overdue on the fixed morning. They get the ids 1 to 60
  // to stay separate records. With the one overdue task of the plain sample, the home page must
  // count 61.
  const overdueTasks = Array.from({ length: 60 }, (_, index) => ({
    ...task,
    ActivityId: index + 1,
    DueDate: '2026-02-02',
  }));
  return {
    ...seed,
    resources: { ...seed.resources, activities: { ...activities, records: [...activities.records, ...overdueTasks] } },
  };
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const press = (page: Page, name: string) => button(page, name).first().click();
/**
 * Returns the polling expectation without a matcher, so that callers add `toEqual` and await the
 * result. Hidden headings are left out, which makes this the list of cards as the user sees it, in
 * order.
 */
const expectCards = (page: Page) => expect.poll(() => page.locator('.home-cards h2 >> visible=true').allInnerTexts());
const card = (page: Page, name: string) => page.locator('.home-cards > li', { hasText: name });
const expectTaskCounts = (page: Page) => expect.poll(() => page.locator('.task-text').allInnerTexts());

const defaultCards = ['Appointments', 'Pipeline', 'Tasks', 'Nearby', 'Recommendation'];

async function begin(page: Page): Promise<void> {
  // The clock is set before the page loads, so that the app's first start already sees the date
  // for which the sample was made.
  await page.clock.setSystemTime(morning);
  await page.goto('/');
  await acceptLicence(page);
  await signIn(page);
  // The first start sets up the database, and loads the description of the search service.
  await page.locator('.task-text').first().waitFor();
}

/**
 * Drags with raw touch events from the centre of one button to the height of another. The
 * horizontal position stays that of the first button. With tops at 100 and 40 and a height of 20,
 * the finger goes down at 110, moves to 80 and then 50, and lifts there. Both buttons must be on
 * the screen, because their boxes are measured once at the start.
 */
async function swipe(page: Page, from: Locator, to: Locator): Promise<void> {
  const [start, end] = [await from.boundingBox(), await to.boundingBox()];
  if (!start || !end) throw new Error('The buttons are not visible');
  const screen = await page.context().newCDPSession(page);
  const at = (y: number) => [{ x: start.x + start.width / 2, y: y + start.height / 2 }];
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(start.y) });
  for (const y of [(start.y + end.y) / 2, end.y]) {
    await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(y) });
  }
  // The protocol expects an empty list of points when the last finger lifts.
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  // While the session is attached, a reloaded page believes that it's online.
  await screen.detach();
}

test('a salesperson arranges her cards, and finds them offline the next morning', () =>
  runJourney(
    async ({ page, context }) => {
      await begin(page);
      await expectCards(page).toEqual(defaultCards);
      await card(page, 'Freezer retrofit, site walk').getByText('09:30', { exact: true }).waitFor();
      await card(page, 'Pipeline').getByText('Closing within 30 days', { exact: true }).waitFor();
      await expectTaskCounts(page).toEqual(['3', '1', '7']);

      await press(page, 'Arrange your cards');
      await expectCards(page).toEqual(defaultCards);
      await swipe(page, button(page, 'Move Tasks'), button(page, 'Move Appointments'));
      await expectCards(page).toEqual(['Tasks', 'Appointments', 'Pipeline', 'Nearby', 'Recommendation']);
      await button(page, 'Move Appointments').focus();
      // Each press moves the focused card down by one place: Appointments passes Pipeline, then
      // Nearby.
      await page.keyboard.press('ArrowDown');
      await page.keyboard.press('ArrowDown');
      await expectCards(page).toEqual(['Tasks', 'Pipeline', 'Nearby', 'Appointments', 'Recommendation']);
      await button(page, 'Move Appointments').tap();
      // Takes Appointments back above Nearby, so that the order of the three cards shown below is
      // Tasks, Pipeline, Appointments.
      await press(page, 'Move up');
      for (const name of defaultCards) await press(page, `Hide ${name}`);
      await press(page, 'Done');
      // An arrangement without cards is not accepted. After OK the view is still open, and cards
      // can be shown again.
      await page.getByText('Your home page would be empty').waitFor();
      await press(page, 'OK');
      const chosenCards = ['Tasks', 'Pipeline', 'Appointments'];
      for (const name of chosenCards) await press(page, `Show ${name}`);
      await press(page, 'Done');
      // The cards are also listed while they are being arranged, so the next check could pass
      // before the view has closed. The menu button shows that the home page is back.
      await button(page, 'Menu').waitFor();
      await expectCards(page).toEqual(chosenCards);

      await press(page, 'Arrange your cards');
      await press(page, 'Hide Tasks');
      // Escape leaves the view like a back button, and unsaved changes bring up the question that
      // Discard answers.
      await page.keyboard.press('Escape');
      await press(page, 'Discard');
      await expectCards(page).toEqual(chosenCards);

      // The browser's back button closes the sheet, then the view, and stays in the app.
      const expectHistoryState = (state: unknown) =>
        expect.poll(() => page.evaluate(() => history.state)).toEqual(state);
      // The home page has no history state, and the arranging view has index 1. These two values
      // tell below which layer the back button has closed.
      await expectHistoryState(null);
      await press(page, 'Arrange your cards');
      await press(page, 'Hide Tasks');
      await press(page, 'Reset');
      await page.getByRole('dialog').waitFor();
      await page.goBack();
      await page.locator('.vkm-modal:visible').waitFor({ state: 'detached' });
      // The sheet is closed but the view is still open. Tasks is still hidden in it, so going back
      // has not confirmed the reset either.
      await expectHistoryState({ index: 1 });
      await button(page, 'Show Tasks').waitFor();
      await page.goBack();
      await press(page, 'Discard');
      await expectCards(page).toEqual(chosenCards);

      // The reload below happens without a network, so the app's files must be in the cache before
      // the connection is cut.
      await waitUntilCached(page);
      await context.setOffline(true);
      await button(page, 'OK').waitFor();
      // The message about the lost connection has a history entry of its own, so going back closes
      // the message and not the app.
      await expectHistoryState({ index: 1 });
      await page.goBack();
      await button(page, 'OK').waitFor({ state: 'hidden' });
      await expectCards(page).toEqual(chosenCards);
      await page.clock.setSystemTime(nextMorning);
      await page.reload();
      await page.getByText('March 11').waitFor();
      await expectCards(page).toEqual(chosenCards);
      // The phone is still offline, so these counts come from stored data judged by the new date.
      // They were 3, 1 and 7 the day before.
      await expectTaskCounts(page).toEqual(['2', '4', '5']);
      await card(page, 'Pipeline')
        .getByText(/€[1-9]/)
        .waitFor();
      expect(await card(page, 'Appointments').locator('.appt-subject').innerText()).not.toContain('Freezer retrofit');

      await press(page, 'Arrange your cards');
      await press(page, 'Reset');
      // The view has a Reset button too, so the one that confirms is looked up inside the dialog.
      await page.getByRole('dialog').getByRole('button', { name: 'Reset' }).click();
      await press(page, 'Back');
      await expectCards(page).toEqual(defaultCards);

      await page.clock.setSystemTime(new Date(2026, 2, 12, 19, 0));
      // The page is not reloaded this time. The event alone must make the app notice that two days
      // have passed and that it is evening.
      await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      await page.getByRole('heading', { name: 'Evening, Niamh' }).waitFor();
      await expectTaskCounts(page).toEqual(['2', '6', '3']);
    },
    { server, phone: { ...cachingPhone, hasTouch: true } },
  ));

test('after sign-in, the home page is complete before the server has answered anything else', () =>
  runJourney(
    async ({ page, server: crm }) => {
      await begin(page);
      await card(page, 'Recommendation').locator('.title').waitFor();
      // The first start has filled the phone's database. The reload asks for a sign-in again, and
      // this second start is the one being tested.
      await page.reload();
      crm.fail({ on: 'GET /crmRestApi/resources/latest/userSettings', delay: 300 });
      // Holds requests back for ten minutes, far longer than the journey waits. Whatever appears
      // after the sign-in must therefore come from the data already on the phone.
      const endFault = crm.fail({ on: '* /*', delay: 600_000, times: Number.POSITIVE_INFINITY });
      await signIn(page);
      await page.getByRole('heading', { name: 'Morning, Niamh' }).waitFor();
      // The 61 is the sample's one overdue task plus the 60 added copies, so the count must not
      // stop at the first page of a list.
      await expectTaskCounts(page).toEqual(['3', '61', '7']);
      await card(page, 'Freezer retrofit, site walk').waitFor();
      endFault();
    },
    { server: { seed: createCrowdedSeed() } },
  ));

test('a card that fails to load says so instead of showing zero, and a suggestion stays until it is handled', () =>
  runJourney(
    async ({ page, server: crm }) => {
      const always = { status: 500, times: Number.POSITIVE_INFINITY };
      // Both requests fail until their faults are ended, so the Pipeline card can't recover by
      // repeating them. Each call returns the function that ends its fault.
      const endFaults = ['POST /searchApi/search', 'GET /crmRestApi/resources/:version/opportunities'].map((on) =>
        crm.fail({ on, ...always }),
      );
      await begin(page);
      await card(page, 'Pipeline').getByText('Couldn’t load this card').waitFor();
      // The failure stays within its card: the tasks show their usual counts.
      await expectTaskCounts(page).toEqual(['3', '1', '7']);
      for (const endFault of endFaults) endFault();
      await press(page, 'Try again');
      await card(page, 'Pipeline')
        .getByText(/€[1-9]/)
        .waitFor();

      const title = card(page, 'Recommendation').locator('.title');
      const first = await title.innerText();
      // Without `times` this fault hits one request. The first Dismiss fails and must leave the
      // suggestion in place, and the second goes through.
      crm.fail({ on: 'PATCH /crmRestApi/*', status: 400 });
      await press(page, 'Dismiss');
      await page.getByText('Couldn’t dismiss').first().waitFor();
      expect(await title.innerText()).toBe(first);
      await press(page, 'Dismiss');
      await expect.poll(() => title.innerText()).not.toBe(first);
      const focusedText = () => page.evaluate(() => document.activeElement?.textContent?.trim());
      // The button must keep the focus when the next suggestion replaces the handled one, or
      // keyboard users would lose their place.
      await expect.poll(focusedText).toBe('Dismiss');

      const second = await title.innerText();
      await press(page, 'Act on this');
      await press(page, 'Save');
      await expect.poll(() => title.innerText()).not.toBe(second);

      await page.getByRole('button', { name: 'Arrange your cards' }).first().click();
      const hideButtons = page.getByRole('button', { name: /^Hide (?!Recommendation)/ });
      // The locator is evaluated again on each round. A hidden card no longer has a matching
      // button, so the loop ends when Recommendation is the one card left.
      while (await hideButtons.count()) await hideButtons.first().click();
      await press(page, 'Done');
      // One suggestion was dismissed and one acted on. This is the third and last, so the card,
      // alone on the page by now, has nothing more to show.
      await press(page, 'Dismiss');
      await page.getByText('There’s nothing to show right now').waitFor();
    },
    { server },
  ));

test('an app that is left open shows the right days the next morning, what colleagues have changed, and the right hours abroad', () =>
  runJourney(
    async ({ page, context, server: { url } }) => {
      await begin(page);
      await press(page, 'Menu');
      await page.locator('#askCorvane').getByText('Appointments', { exact: true }).click();
      const headingOf = (day: string) => expect.poll(() => page.locator(`#calendar-${day}`).innerText());
      await headingOf('2026-03-11').toBe('Tomorrow');
      await page.clock.setSystemTime(nextMorning);
      // Sends the event while the page stays visible, which is enough for the app to check the
      // date. Refreshing data is tested further down with a real change from hidden to visible.
      const returnToApp = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      await returnToApp();
      await headingOf('2026-03-11').toBe('Today');
      await expect.poll(() => page.locator('#display-date-container').innerText()).toContain('Today');

      const times = page
        .locator('.calendar-day', { has: page.locator('#calendar-2026-03-11') })
        .locator('.calendar-times');
      const hours = await times.allInnerTexts();
      const setVisible = (visibilityState: 'hidden' | 'visible') =>
        page.evaluate((value) => {
          // The browser's own property can't be assigned, so the document gets one that shadows
          // it. It must be configurable, because it is defined again for the next state.
          Object.defineProperty(document, 'visibilityState', { value, configurable: true });
          document.dispatchEvent(new Event('visibilitychange'));
        }, visibilityState);
      await setVisible('hidden');
      // The app spends 20 minutes in the background, from 7:30 to 7:50, while the visit is
      // changed.
      await page.clock.setSystemTime(nextMorning.getTime() + 20 * 60_000);
      const visits = `${url}/crmRestApi/resources/latest/activities`;
      const query = new URLSearchParams({ q: "Subject='Reference visit'" });
      const { items } = await (await fetch(`${visits}?${query}`, { headers: signInHeaders })).json();
      const headers = { ...signInHeaders, 'content-type': 'application/json' };
      const body = JSON.stringify({ Subject: 'Reference visit at the new gate' });
      // The change goes straight to the server, as if a colleague had made it, so the app can
      // learn of it only by asking again.
      await fetch(`${visits}/${items[0].ActivityId}`, { method: 'PATCH', headers, body });
      await setVisible('visible');
      await page.getByText('Reference visit at the new gate').waitFor();

      const phone = await context.newCDPSession(page);
      await phone.send('Emulation.setTimezoneOverride', { timezoneId: 'Asia/Tokyo' });
      await returnToApp();
      // The hours were read before the time zone changed. The new subject doesn't affect them, so
      // a difference shows that the appointments were converted to Tokyo time.
      await expect.poll(() => times.allInnerTexts()).not.toEqual(hours);
    },
    { server },
  ));
