/*
 * Walks through the map of nearby customers with a known position, without one, and with a
 * connection that comes and goes. `openMap` brings each journey to the same starting point, and
 * small locator helpers do the rest. Some checks read the recorded search requests, others measure
 * where pins and cards are on the screen; the measurements are polled, because the map moves.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { type Journey, runJourney } from './support/journey.ts';
import { journeyTimeout } from './support/listPage.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

const mallow = { latitude: 52.139, longitude: -8.642 };
const searchEndpoint = 'POST /searchApi/search';

/**
 * Playwright ignores `exact` when the name is a regular expression, so a pattern can match just
 * the start of a name.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * `first` is needed because Playwright refuses to click when several buttons share the name.
 */
const press = (page: Page, name: string | RegExp) => button(page, name).first().click();
const typeCheckbox = (page: Page, type: string) => page.getByRole('checkbox', { name: type });
const address = (page: Page) => page.getByRole('textbox', { name: 'Town or address' });

/**
 * Doesn't wait for the map, because the callers expect different things next: an error, a request
 * for a position, or the map itself.
 */
async function openMap({ page }: Journey): Promise<void> {
  await page.goto('/');
  await acceptLicence(page);
  await signIn(page);
  await press(page, 'Customers near you');
}

test('a salesperson finds the nearest account on the map, and opens it', journeyTimeout, () =>
  runJourney(
    async (journey) => {
      const { page, server } = journey;
      const stopFailing = server.fail({ on: 'GET /searchApi/savedSearches', status: 503, times: Infinity });
      await openMap(journey);
      const message = page.getByText('Couldn’t load some records');
      await message.waitFor();
      // The fault has no limit of its own, so it must end before the retry.
      stopFailing();
      await press(page, 'Try again');
      await button(page, 'List').waitFor();
      await message.waitFor({ state: 'detached' });
      // Records without a position aren't on the map.
      const nearbySearches = server.requests
        .to(searchEndpoint)
        .map(({ body }) => JSON.stringify(body))
        .filter((body) => body.includes('$geod'));
      // At least one search for each type: accounts and the three types unticked below. The check
      // also keeps the following loop from passing on an empty list.
      expect(nearbySearches.length).toBeGreaterThanOrEqual(4);
      for (const body of nearbySearches)
        expect(JSON.parse(body).fields).toContainEqual(expect.stringMatching(/GeoLocation$/));
      await press(page, 'Filter');
      for (const type of ['Opportunities', 'Leads', 'Contacts']) await typeCheckbox(page, type).uncheck();
      await press(page, 'km');
      await page.getByRole('slider', { name: 'Radius' }).focus();
      // Runs for 25 down to 11, which is 15 key presses of one kilometer each, and ends at 10.
      for (let radius = 25; radius > 10; radius--) await page.keyboard.press('ArrowLeft');
      await page.getByText('10 kilometer radius').waitFor();
      // Forgets the earlier searches, so that the list below holds only those made with the new
      // filter.
      server.requests.clear();
      await page.locator('.around-me-filter').getByRole('button', { name: 'Show on map' }).last().click();
      await button(page, 'List').waitFor();
      const requests = server.requests.to(searchEndpoint).map(({ body }) => body);
      // Exactly one search may remain, for accounts. Its distance isn't in kilometers: 10 / 1.6 =
      // 6.25.
      expect(requests).toMatchObject([
        {
          entity: 'Account',
          limit: 200,
          q: { criteria: expect.arrayContaining([expect.objectContaining({ op: '$geod', distance: 6.25 })]) },
        },
      ]);

      await press(page, 'List');
      const nearest = page.locator('.around-me-row').first();
      const name = await nearest.locator('.ask-corvane-search-primary-item').innerText();
      const setTextSize = (size: string) =>
        page.evaluate((fontSize) => Object.assign(document.documentElement.style, { fontSize }), size);
      // Large cards must not cover the pin.
      await setTextSize('250%');
      await nearest.click();
      // Space between the bottom of the selected pin and the top of the cards. A pin at 300 with a
      // height of 40 and cards at 360 give 20; cards at 330 give -10, an overlap. If either is
      // missing, NaN fails the comparison and the poll goes on.
      const findGap = async () => {
        const boxes = ['.spatial-map-pin[aria-pressed="true"]', '.around-me-foot'].map((each) =>
          page.locator(each).boundingBox(),
        );
        const [pin, cards] = await Promise.all(boxes);
        return pin && cards ? cards.y - pin.y - pin.height : Number.NaN;
      };
      await expect.poll(findGap).toBeGreaterThanOrEqual(0);
      await setTextSize('');
      // The button's parent is the card, which leads to the primary item of this account and not
      // of a neighbor.
      await button(page, `Open ${name}`).locator('..').locator('.card-primary-item').click();
      await page.getByRole('heading', { name, level: 1 }).waitFor();

      // The phone's back button closes the cards first. Her filter is still set.
      await press(page, 'Back');
      await button(page, `Open ${name}`).waitFor();
      await page.goBack();
      await button(page, `Open ${name}`).waitFor({ state: 'detached' });
      await press(page, 'Filter');
      await page.getByText('10 kilometer radius').waitFor();
      expect(await typeCheckbox(page, 'Leads').isChecked()).toBe(false);
    },
    { phone: { geolocation: mallow, permissions: ['geolocation'] } },
  ),
);

test('without a position, an address can be used, and the map comes back with the connection', journeyTimeout, () =>
  runJourney(async (journey) => {
    const { page, context } = journey;
    await openMap(journey);
    await page.getByText('Location access is off').waitFor();
    await address(page).fill('kilk');
    await press(page, /^Kilkenny/);
    await button(page, 'List').waitFor();

    // The position is set before the permission, so one is available as soon as the app may ask
    // for it.
    await context.setGeolocation(mallow);
    await context.grantPermissions(['geolocation']);
    await context.setOffline(true);
    await page.getByText('You’re offline').waitFor();
    expect(await page.locator('.spatial-map').count()).toBe(0);
    await context.setOffline(false);
    await button(page, 'List').waitFor();
    await press(page, 'Go to current location');
    await page.getByRole('img', { name: 'You are here' }).waitFor();
    await button(page, 'List').waitFor();

    await address(page).click();
    await button(page, /^Kilkenny/).waitFor();
    // From the open address field, it takes two steps back to reach the page with the button for
    // the map.
    await press(page, 'Back');
    await press(page, 'Back');
    await button(page, 'Customers near you').waitFor();
    await context.setOffline(true);
    await page.getByText('Offline', { exact: true }).waitFor();
    await press(page, 'Customers near you');
    const notice = page.getByText('Open this page again when you’re back online');
    await notice.waitFor();
    await context.setOffline(false);
    // `isVisible` doesn't wait. Without this line it could pass before the app has noticed the
    // connection. Unlike the open map above, a page opened offline keeps its notice.
    await page.getByText('Offline', { exact: true }).waitFor({ state: 'hidden' });
    expect(await notice.isVisible()).toBe(true);
  }),
);

test('a map of another town shows the same place after going back, and after a lost connection', journeyTimeout, () =>
  runJourney(
    async (journey) => {
      const { page, context } = journey;
      await openMap(journey);
      await button(page, 'List').waitFor();
      await address(page).fill('kilk');
      await press(page, /^Kilkenny/);
      await press(page, 'List');
      // Counts from zero, so this is the sixteenth row.
      const row = page.locator('.around-me-row').nth(15);
      const name = await row.locator('.ask-corvane-search-primary-item').innerText();
      await row.click();
      const card = button(page, `Open ${name}`).locator('..').locator('.card-primary-item');
      await card.waitFor();
      // Returns the tip of the selected pin, which stays in place when the pin grows.
      const findPin = async () => {
        const box = await page.locator('.spatial-map-pin[aria-pressed="true"]').boundingBox();
        // Middle of the bottom edge: a box at 100, 200 that is 20 wide and 30 high gives [110,
        // 230].
        return box ? [box.x + box.width / 2, box.y + box.height] : [];
      };
      // The map may still be moving.
      let pinPosition = await findPin();
      // Each poll compares the pin with its place at the previous poll, 300 ms earlier. The arrays
      // are compared as strings, because two arrays are never equal by identity.
      const hasStopped = async () => {
        const previousPosition = pinPosition;
        pinPosition = await findPin();
        return String(pinPosition) === String(previousPosition);
      };
      await expect.poll(hasStopped, { interval: 300 }).toBe(true);
      const [left = 0, top = 0] = pinPosition;
      // The same card must be open and the pin less than 5 pixels from where it came to rest: a
      // shift of 3 and 3 passes (about 4.2), one of 3 and 4 doesn't (5).
      const expectSamePlace = async () => {
        await card.waitFor();
        const distance = async () => {
          const [x = 0, y = 0] = await findPin();
          return Math.hypot(x - left, y - top);
        };
        await expect.poll(distance).toBeLessThan(5);
      };
      await card.click();
      await page.getByRole('heading', { name, level: 1 }).waitFor();
      await press(page, 'Back');
      await expectSamePlace();

      // Being offline replaces the map with a message, so the place has to be restored on a new
      // map.
      await context.setOffline(true);
      await page.getByText('You’re offline').waitFor();
      await context.setOffline(false);
      await expectSamePlace();
    },
    { phone: { geolocation: mallow, permissions: ['geolocation'] } },
  ),
);
