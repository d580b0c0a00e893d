/*
 * Makes three changes to tasks without a network and gives each another fate: the first is sent,
 * the second discarded, and the third refused twice, then edited and sent. A route between the
 * page and the server produces the refusals, so the server's own records hold only what got
 * through. The handler has to be in place before the network returns, because the sync starts by
 * itself.
 */
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

const restPath = '/crmRestApi/resources/latest';

test('changes made offline can be listed, discarded, retried and sent', journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    const changes = page.locator('.sync-card');
    const change = (title: string) => changes.filter({ hasText: title });
    const openMenu = (title: string) => change(title).locator('.card-contextual-actions').click();

    // Loads the screen while online, because this page doesn't cache the app. Without pending changes, no button opens
    // it.
    await page.evaluate(() =>
      document.querySelector('#globalBody')?.dispatchEvent(new CustomEvent('showPendingSync', { bubbles: true })),
    );
    await page.getByText('No pending changes').waitFor();

    await list.open('Tasks');
    const titles = await list.waitForTitles();
    // Cards are found by title, so titles that occur twice are left out: of `[A, B, A, C]`, only
    // `B` and `C` remain.
    const [sent = '', discarded = '', refused = ''] = titles.filter(
      (title) => titles.indexOf(title) === titles.lastIndexOf(title),
    );
    await list.goOffline();
    for (const title of [sent, discarded, refused]) {
      // The first change moves the list. Right after that, a press would reach what was there before.
      await list.card(title).locator('.card-task-box').dispatchEvent('click');
      await list.card(title).locator('.card-task-done').waitFor();
    }
    await page.locator('kx-vkm-sync-banner').getByText('3 pending changes').click();
    await list.waitForScreen('Pending changes');
    // Changes are listed in the order in which they were made, and the route below relies on the
    // first one also being sent first.
    await expect.poll(() => changes.locator('h2').allInnerTexts()).toEqual([sent, discarded, refused]);
    await change(sent).getByText('Task updated').waitFor();

    await openMenu(discarded);
    await list.press('Discard this change');
    // Declining must keep the change, or the menu couldn't be opened for it again.
    await list.press('Keep');
    await openMenu(discarded);
    await list.press('Discard this change');
    await list.press('Discard');
    await expect.poll(() => changes.locator('h2').allInnerTexts()).toEqual([sent, refused]);

    // Four repeats make 247 characters, enough for the card to shorten the text and offer "Show
    // more".
    const reason = 'The month is closed, so this task cannot be changed any more. '.repeat(4).trim();
    const reasons = [reason, 'The month is still closed'];
    // Address of the first task that is sent. `??=` sets it once, so later updates of that task
    // pass and those of others are refused.
    let acceptedUrl: string | undefined;
    await page.route(`**${restPath}/activities/*`, async (route) => {
      if (route.request().method() !== 'PATCH') return route.continue();
      acceptedUrl ??= route.request().url();
      // Each refusal uses up one reason: the long one at the first sync, the short one after "Try
      // all again".
      return route.request().url() === acceptedUrl
        ? route.continue()
        : route.fulfill({ status: 400, json: { 'o:errorDetails': [{ detail: reasons.shift() }] } });
    });
    await context.setOffline(false);
    await change(refused).getByRole('img', { name: 'Couldn’t sync' }).waitFor();
    await list.press('Show more');
    await list.press('Show less');
    await page.locator('.slim-header-secondary-action').click();
    await list.press('Try all again');
    await change(refused).getByText('The month is still closed').waitFor();

    // The reasons are used up by now, and the handler would go on refusing the edited change.
    await page.unroute(`**${restPath}/activities/*`);
    await openMenu(refused);
    await list.press('Edit');
    await page.locator('#edit-view').getByLabel('Subject', { exact: true }).fill('Measured anew');
    await list.press('Save');
    await page.getByText('No pending changes').waitFor();

    const updates = server.requests.all.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
    // The refused attempts never reached the server, which leaves two updates. The second joins
    // the completion from offline with the new subject in a single request.
    expect(updates).toEqual([expect.anything(), { Subject: 'Measured anew', StatusCode: 'COMPLETE' }]);
    await list.press('Back');
    await list.waitForScreen('Tasks');
  }),
);
