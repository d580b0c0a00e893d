/*
 * Checks sales recommendations from the user's side and against the requests that the test server
 * logs. The first test runs on a seed enlarged with many suggestions, opens one from an account's
 * page, starts a task from it and then dismisses it. The second logs a call, waits until the app
 * has fetched the suggestions again, and goes offline to see what the home page then advises. Both
 * go through `withList`, which hands them the list helper, the page and the server.
 */
import { createSeed } from 'crm-server';
import { appSettings } from 'definition';
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

const suggestionCount = 40;

/** A company that uses the newer recommendation service. */
function createSeedWithRecommendations() {
  const seed = createSeed();
  const { salesSuggestions } = seed.resources;
  if (!salesSuggestions) throw new Error('The sample has no suggestions');
  // Repeats the sample's suggestions until there are 40. With 3 of them, index 3 copies the first
  // one again (3 % 3 = 0) but gets the id 4, so the copies keep distinct ids.
  const records = Array.from({ length: suggestionCount }, (_, index) => ({
    ...salesSuggestions.records[index % salesSuggestions.records.length],
    SalesSuggestionId: index + 1,
  }));
  // Builds new objects around the sample instead of changing it in place.
  const resources = { ...seed.resources, salesSuggestions: { ...salesSuggestions, records } };
  const settings = appSettings();
  const features = { ...settings.features, newRecommendations: { enabled: true } };
  return { ...seed, resources, app: { ...seed.app, settings: { ...settings, features } } };
}

test('a recommendation shows its contact and creates the suggested task, or can be dismissed', journeyTimeout, () =>
  withList(
    async (list, { page, server }) => {
      await list.press('Menu');
      await page.locator('#askCorvane').getByText('Recommendations', { exact: true }).click();
      await list.waitForScreen('Recommendations');
      await list.scrollThrough(suggestionCount);

      await list.open('Accounts');
      await list.search('kerrigan');
      await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
      await list.card('Kerrigan Cold Storage').click();
      const advice = page.locator('#summary-page').getByRole('region', { name: 'Call Kerrigan Cold Storage' });
      // The sheet only shows the main contact once the page has loaded the account's contacts.
      await page.locator('#summary-page').getByText('Managing director').waitFor();
      await advice.getByText('Act on this').click();
      const sheet = page.locator('.vkm-modal');
      await sheet.getByText('Ronan Kerrigan').waitFor();
      await sheet.getByText('Create a task', { exact: true }).click();
      await expect.poll(() => page.getByLabel('Subject').inputValue()).toBe('No contact for over a month');
      await list.press('Back');

      await advice.getByText('Dismiss').click();
      await advice.waitFor({ state: 'detached' });
      // Bodies are compared as JSON text, so the check needs just the feedback type somewhere in
      // each body.
      const feedback = () =>
        server.requests.all.filter(({ path }) => path.endsWith('/feedback')).map(({ body }) => JSON.stringify(body));
      // The array must match in length and order: opening the advice sent VIEWED once, then the
      // button sent DISMISSED. A repeated VIEWED would fail here.
      await expect.poll(feedback).toEqual([expect.stringContaining('VIEWED'), expect.stringContaining('DISMISSED')]);
    },
    { server: { seed: createSeedWithRecommendations() } },
  ),
);

test('offline, the home page recommends calling nobody whom the user has just called', journeyTimeout, () =>
  withList(async (list, { page, context, server }) => {
    const answers = () =>
      server.requests.all.filter(({ path, status }) => path.endsWith('/salesSuggestions') && status === 200).length;
    const recommendation = page.locator('.home-cards > li', { hasText: 'Recommendation' }).locator('.title');
    await expect.poll(() => recommendation.innerText()).toBe('Call Kerrigan Cold Storage');
    await list.open('Accounts');
    await list.search('kerrigan');
    await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
    await list.act('Kerrigan Cold Storage', 'Log a call');
    const outcome = page.locator('#edit-view').getByLabel('Outcome', { exact: true });
    // Accepts the outcome as a labelled field or as a button. `first` is needed because a click on
    // a locator with several matches throws.
    await outcome
      .or(page.locator('#edit-view').getByRole('button', { name: 'Outcome' }))
      .first()
      .click();
    await page.getByText('Left a message', { exact: true }).click();
    // Read before saving, because the refresh may follow at once and would then already be part of
    // the baseline.
    const earlier = answers();
    await list.press('Save');
    await list.waitForScreen('Accounts');
    await expect.poll(answers).toBeGreaterThan(earlier);
    // By the time another list has loaded, the phone has stored the recommendations.
    await list.open('Contacts');
    await list.waitForTitles();
    await context.setOffline(true);
    await list.press('Home');
    // The lookahead accepts a call to anybody else: "Call Adare Creamery" matches, "Call Kerrigan
    // Cold Storage" doesn't.
    await expect.poll(() => recommendation.innerText()).toMatch(/^Call (?!Kerrigan)/);
  }),
);
