/*
 * Opens opportunity forms while the server's answer is held back, missing or cut off, and checks
 * that the phone's record is enough to start editing. When newer values do arrive, they fill
 * fields that the user hasn't touched and leave typed ones alone. Answers are controlled by
 * intercepting the page's requests; calls that the test makes itself bypass this, so it can change
 * a record while the form is still waiting.
 */
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, withList } from './support/listPage.ts';

test('a form opens without waiting for the server, whose newer values appear in untouched fields', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const summary = page.locator('#summary-page');
    const field = (label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
    const opportunitiesUrl = `${server.url}/crmRestApi/resources/latest/opportunities`;

    await list.open('Opportunities');
    const [name = ''] = await list.waitForTitles();
    await list.card(name).click();
    // Only the server knows the products, so they show that it has answered.
    await summary
      .locator('.vkm-strip')
      .filter({ hasText: 'Products' })
      .locator('.card-secondary-item')
      .first()
      .waitFor();

    // The promise's callback runs at once, so the real function is in place before the route is
    // registered. The empty one merely gives the variable a value until then.
    let releaseAnswers = () => {};
    const answersReleased = new Promise<void>((resolve) => {
      releaseAnswers = resolve;
    });
    // Reads wait for the release, while writes pass immediately. Once released, the promise stays
    // resolved and later reads aren't held up.
    await page.route('**/crmRestApi/resources/*/opportunities**', async (route) => {
      if (route.request().method() === 'GET') await answersReleased;
      await route.fallback();
    });
    await summary.getByRole('button', { name: 'Edit', exact: true }).first().click();
    // Typing works although no answer has come through, which proves that the form was filled from
    // the phone.
    await field('Name').fill('Ice for the ferry');

    const condition = encodeURIComponent(`Name='${name}'`);
    const { items } = await (await fetch(`${opportunitiesUrl}?q=${condition}`, { headers: signInHeaders })).json();
    const headers = { ...signInHeaders, 'content-type': 'application/json' };
    const body = JSON.stringify({ Comments: 'They moved to the pier' });
    const changed = await fetch(`${opportunitiesUrl}/${items[0].OptyId}`, { method: 'PATCH', headers, body });
    expect(changed.status).toBe(200);
    // The held requests go on to the server only now, after the change above, so their answers
    // contain the new comment.
    releaseAnswers();
    await expect.poll(() => field('Comments').inputValue()).toBe('They moved to the pier');
    expect(await field('Name').inputValue()).toBe('Ice for the ferry');

    await list.press('Save');
    await expect.poll(() => page.locator('main h1:visible').innerText()).toBe('Ice for the ferry');
    const updates = server.requests.all.filter(({ method }) => method === 'PATCH').map((request) => request.body);
    // The first PATCH is the test's own and is skipped. The app's must contain the name alone: the
    // comment that arrived from the server isn't sent back as if the user had typed it.
    expect(updates.slice(1)).toEqual([{ Name: 'Ice for the ferry' }]);
  }),
);

test('a form that was opened offline loads the rest of its record when the connection is back', journeyTimeout, () =>
  withList(async (list, { page, context }) => {
    const name = page.locator('#edit-view').getByLabel('Name', { exact: true });
    await list.open('Opportunities');
    const [first = '', second = ''] = await list.waitForTitles();
    // This record's form is opened while online; the one opened offline below belongs to a
    // different record.
    await list.act(first, 'More', 'Edit');
    await name.waitFor();
    await list.press('Back');
    await list.waitForScreen('Opportunities');

    await list.goOffline();
    await list.act(second, 'More', 'Edit');
    await name.fill('Ice for the ferry');
    await context.setOffline(false);
    // Rows among the products show that the missing part has been loaded. The name typed in the
    // meantime must survive that.
    await page.locator('#edit-view .vkm-strip').filter({ hasText: 'Products' }).locator('.strip-row').first().waitFor();
    expect(await name.inputValue()).toBe('Ice for the ferry');
  }),
);

test("a form opens with the device's record if the server doesn't answer", journeyTimeout, () =>
  withList(async (list, { page }) => {
    const name = page.locator('#edit-view').getByLabel('Name', { exact: true });
    await list.open('Opportunities');
    const [first = ''] = await list.waitForTitles();
    // The handler does nothing, so requests get neither an answer nor an error. That differs from
    // being offline, where they fail quickly. It is registered after the list has loaded, which
    // still needs the server.
    await page.route('**/crmRestApi/resources/*/opportunities**', () => {});
    await list.card(first).click();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    await expect.poll(() => name.inputValue()).toBe(first);
  }),
);
