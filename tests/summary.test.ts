/*
 * Checks the page that shows a single record: moving between related records, what it shows while
 * answers are slow, missing or failing, and the actions it offers. The tests usually reach a
 * record through its list, then read the page's header and its strips of related records. Several
 * of them hold back or fail requests on purpose, to separate what comes from the phone's storage
 * from what the server sends. Others look into the requests that the server recorded, to see what
 * was sent and how often.
 */
import axe from 'axe-core';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, strictServer, withList } from './support/listPage.ts';

const summary = (page: Page) => page.locator('#summary-page');
/**
 * The label is matched anywhere in a strip's text, including its cards, so the first match is
 * used.
 */
const strip = (page: Page, label: string) => summary(page).locator('.vkm-strip').filter({ hasText: label }).first();

/** Waits until only the screen with this title is visible. */
const expectTitle = (page: Page, title: string) =>
  expect.poll(() => page.locator('main h1:visible').allInnerTexts()).toEqual([title]);

test(
  'an account leads to a contact and back to the account, and the back button retraces these steps',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      await list.open('Accounts');
      await list.search('kerrigan');
      await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
      await list.card('Kerrigan Cold Storage').click();
      await expectTitle(page, 'Kerrigan Cold Storage');
      // Defines `window.axe` in the page, which the function below needs when it runs there.
      await page.evaluate(axe.source);
      const findAccessibilityProblems = () => window.axe.run('#summary-page', { runOnly: ['wcag2a', 'wcag2aa'] });
      await strip(page, 'Contacts').locator('kx-vkm-card').first().waitFor();
      // Parts of the page are still loading, so a violation counts if it remains until the poll
      // gives up.
      await expect.poll(async () => (await page.evaluate(findAccessibilityProblems)).violations).toEqual([]);

      await summary(page).locator('.header-favorite').click();
      await summary(page).locator('.header-is-favorite').waitFor();
      await expect.poll(() => server.requests.to('PUT /mobileRestApi/favorites/*')).toHaveLength(1);
      expect(await summary(page).locator('.header-contacts a').first().getAttribute('href')).toMatch(/^tel:/);
      // The back button must stay visible while the header scrolls away.
      await summary(page).evaluate((element) => element.scrollTo(0, 70));
      const back = await summary(page).locator('.header-back').boundingBox();
      expect(back?.y).toBeGreaterThanOrEqual(0);

      const contact = strip(page, 'Contacts').locator('kx-vkm-card').first();
      const name = (await contact.locator('.card-primary-item').innerText()).trim();
      await contact.scrollIntoViewIfNeeded();
      const readScrollPosition = () => summary(page).evaluate((element) => element.scrollTop);
      // Read after the card was scrolled into view and before the click, since this is the
      // position that going back has to restore.
      const scrollPosition = await readScrollPosition();
      await contact.locator('.card-primary-item').click();
      await expectTitle(page, name);
      // The link to the account opens it as a new step instead of going back. The history is then
      // account, contact, account, and pressing Back twice passes the contact before it reaches
      // the first page.
      await summary(page).locator('.header-lines .vkm-text-button').click();
      await expectTitle(page, 'Kerrigan Cold Storage');
      await page.getByRole('button', { name: 'Back', exact: true }).click();
      await expectTitle(page, name);
      await page.getByRole('button', { name: 'Back', exact: true }).click();
      await expectTitle(page, 'Kerrigan Cold Storage');
      // Sections above may have changed their height by a few pixels while they loaded.
      await expect.poll(async () => Math.abs((await readScrollPosition()) - scrollPosition)).toBeLessThan(20);
    }),
);

test("on a slow connection, a record's page starts with stored data, and shows no list as empty", journeyTimeout, () =>
  withList(async (list, { page }) => {
    const recommendation = 'Call Kerrigan Cold Storage';
    await page.locator('.home-cards').getByText(recommendation).waitFor();
    // This card stores one of the account's two opportunities on the phone.
    await page
      .locator('.home-cards')
      .getByText(/\d opportunities/)
      .waitFor();
    await list.open('Accounts');
    await list.search('kerrigan');
    await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
    // Takes the promise's `resolve` out of its callback, so that the test can release all waiting
    // requests with one call.
    let releaseAnswers = () => {};
    const answersReleased = new Promise<void>((resolve) => {
      releaseAnswers = resolve;
    });
    // Installed after the search, which still needs answers. From here on, what the page shows
    // can't come from a new answer of these services.
    for (const service of ['crmRestApi', 'searchApi']) {
      await page.route(`**/${service}/**`, async (route) => {
        await answersReleased;
        await route.continue();
      });
    }
    await list.card('Kerrigan Cold Storage').click();
    await expectTitle(page, 'Kerrigan Cold Storage');
    // This text is visible although requests are held back, so it comes from the phone's storage.
    await summary(page).getByText('Call before the quote expires').waitFor();
    // Nothing is known about the notes yet. A strip without cards would look as if there were
    // none.
    expect(await strip(page, 'Notes').count()).toBe(0);
    const opportunities = strip(page, 'Opportunities').locator('.card-strip-title-count');
    // One opportunity is stored, and the plus sign says that there may be more. Once the server
    // has answered, the exact number 2 replaces it.
    await expect.poll(() => opportunities.innerText()).toBe('1+');
    const head = page.locator('.summary-head');
    await head.getByText(recommendation).waitFor();
    expect(await head.innerText()).not.toContain('LOGISTICS');

    releaseAnswers();
    await expect.poll(() => opportunities.innerText()).toBe('2');
    await strip(page, 'Notes').getByRole('button', { name: 'Spoke with Ronan Kerrigan.' }).waitFor();
    await strip(page, 'Attachments').waitFor();
    const titles = await summary(page).locator('.vkm-strip h2').allInnerTexts();
    // The strip of attachments must keep its place below the notes, whichever of them loads first.
    expect(titles.indexOf('Attachments')).toBeGreaterThan(titles.indexOf('Notes'));
  }),
);

test("after a save, a record's page stays complete until the server answers", journeyTimeout, () =>
  withList(async (list, { page }) => {
    await list.open('Accounts');
    await list.search('adare farmhouse');
    await expect.poll(() => list.titles()).toEqual(['Adare Farmhouse Cheese']);
    await list.card('Adare Farmhouse Cheese').click();
    const skeletons = summary(page).locator('.summary-skeletons');
    await strip(page, 'Attachments').waitFor();
    // The page has to be complete before the edit, or placeholders left from the first load would
    // be mistaken for ones that the save brought back.
    await skeletons.waitFor({ state: 'detached' });
    await summary(page).getByRole('button', { name: 'Edit', exact: true }).click();
    await page.getByLabel('Next step', { exact: true }).fill('Send the quote');
    // From now on, reads are never answered.
    await page.route('**/crmRestApi/**', (route) =>
      route.request().method() === 'GET' ? undefined : route.continue(),
    );
    await list.press('Save');
    await summary(page).getByText('Send the quote').waitFor();
    await strip(page, 'Attachments').waitFor();
    // The short limit is deliberate: placeholders must not stay on the page while the reads are
    // pending.
    await expect.poll(() => skeletons.count(), { timeout: 1000 }).toBe(0);
  }),
);

test("a related list that fails to load isn't shown as empty, and can be loaded again", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Accounts');
    await list.search('kerrigan');
    await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
    // Set before the record is opened, so that the first read of its contacts already fails. It
    // lasts until `endFault` is called, however often the app tries.
    const endFault = server.fail({ on: 'GET /crmRestApi/resources/latest/contacts', status: 500, times: Infinity });
    await list.card('Kerrigan Cold Storage').click();
    const contacts = strip(page, 'Contacts');
    await contacts.getByText('Couldn’t load').waitFor();
    // A number, even 0, would claim that the contacts are known.
    expect(await contacts.locator('.card-strip-title-count').count()).toBe(0);
    endFault();
    await contacts.getByRole('button', { name: 'Try again' }).click();
    await contacts.locator('kx-vkm-card').first().waitFor();
    await contacts.locator('.card-strip-title-count').waitFor();
  }),
);

test('an overdue task can be completed on its page', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Tasks');
    const [task = ''] = await list.waitForTitles();
    await list.card(task).locator('.card-primary-item').click();
    await expectTitle(page, task);
    await summary(page).getByText('This task is overdue').waitFor();
    await summary(page).getByRole('button', { name: 'Mark as complete' }).click();
    await summary(page).getByRole('button', { name: 'Completed' }).waitFor();
    await summary(page).getByText('This task is overdue').waitFor({ state: 'detached' });
    // Searches the bodies of all recorded requests, so it doesn't matter which request carries the
    // change.
    const isSent = () =>
      JSON.stringify(server.requests.all.map(({ body }) => body)).includes('"StatusCode":"COMPLETE"');
    // The page can show the new status before the server has received it, so this is checked
    // separately.
    await expect.poll(isSent).toBe(true);
  }, strictServer),
);

test("an account's first task is the overdue one, even if it has more later tasks than a page", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const resources = `${server.url}/crmRestApi/resources/latest`;
    const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
    const create = async (resource: string, record: object) =>
      (await fetch(`${resources}/${resource}`, { method: 'POST', headers, body: JSON.stringify(record) })).json();
    // The server calls the account's key `PartyId`, while a task refers to it as `AccountId`. The
    // new name lets the key go straight into the records below.
    const { PartyId: AccountId } = await create('accounts', { OrganizationName: 'Harbour Ice' });
    // One overdue task and 50 later ones make 51.
    const subjects = ['Overdue', ...Array.from({ length: 50 }, (_, index) => `Later ${index}`)];
    // Creating them one after the other makes the overdue task the oldest record. It can't come
    // first just because it was added last.
    for (const Subject of subjects) {
      const DueDate = Subject === 'Overdue' ? '2020-01-02' : '2090-01-02';
      const task = { ActivityFunctionCode: 'TASK', StatusCode: 'NOT_STARTED', Subject, DueDate, AccountId };
      await create('activities', task);
    }
    await list.open('Accounts');
    await list.search('Harbour Ice');
    await list.card('Harbour Ice').click();
    const firstCard = strip(page, 'Tasks').locator('kx-vkm-card').first();
    // Sorting just the tasks of a first page on the phone wouldn't be enough, as the overdue one
    // could be missing from that page.
    await expect.poll(() => firstCard.innerText()).toContain('Overdue');
  }),
);

test('an invitation can be answered on its page, and a series shows how it recurs', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.press('Menu');
    await page.locator('#askCorvane').getByText('Appointments', { exact: true }).click();
    await page.getByRole('button', { name: 'Sales meeting' }).click();
    await expectTitle(page, 'Sales meeting');
    await summary(page).getByRole('button', { name: 'Respond' }).click();
    await page.locator('.vkm-modal').getByText('Tentative', { exact: true }).click();
    await summary(page).getByRole('button', { name: 'Tentative' }).waitFor();
    // The button shows the label "Tentative", but the server expects a code, so the code is what
    // the requests are searched for.
    const isSent = () =>
      JSON.stringify(server.requests.all.map(({ body }) => body)).includes('"ResponseCode":"TENTATIVELY_ACCEPT"');
    await expect.poll(isSent).toBe(true);

    await page.getByRole('button', { name: 'Back', exact: true }).click();
    await page.getByRole('button', { name: 'Team call' }).first().click();
    await expectTitle(page, 'Team call');
    await summary(page).getByText('Every 7 days').waitFor();
  }),
);

test('a lead that is converted on its page is loaded again only once', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Leads');
    const [lead = ''] = await list.waitForTitles();
    await list.card(lead).click();
    await expectTitle(page, lead);
    // The strip of products shows that the page has loaded, so its first reads are already counted
    // in `before`.
    await strip(page, 'Products').waitFor();
    const leads = 'GET /crmRestApi/resources/latest/leads';
    // When the lead leaves the list, the phone also checks whether it still exists. That request only asks for its key.
    const isRead = (query: Readonly<Record<string, string>>) =>
      query.q?.startsWith('LeadId=') && query.fields !== 'LeadId';
    const countReads = () => server.requests.to(leads).filter(({ query }) => isRead(query)).length;
    // Opening the page has already read the lead. The difference at the end leaves these reads out
    // and shows what the conversion caused.
    const before = countReads();
    await summary(page).locator('.header-actions').click();
    await page.locator('.vkm-modal').getByText('Convert to opportunity', { exact: true }).click();
    await summary(page).getByText('Converted').first().waitFor();
    // The phone also reads the lead with a separate request, to update lists.
    await expect.poll(() => server.requests.to(`${leads}/*`)).toHaveLength(1);
    await list.press('Back');
    // The lead is no longer open, so it leaves this list.
    await expect.poll(() => list.waitForTitles()).not.toContain(lead);
    // Checked last, after the return to the list, so that a second read caused by the conversion
    // or by going back would be noticed.
    expect(countReads() - before).toBe(1);
  }),
);

test("a record's page shows what colleagues changed while the phone had no connection", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Accounts');
    await list.search('kerrigan');
    await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
    await list.card('Kerrigan Cold Storage').click();
    // The page is complete before the connection ends, so the new text can't arrive with the first
    // load.
    await strip(page, 'Attachments').waitFor();
    // This cuts off the browser alone. The requests below come from the test itself and still
    // reach the server, like the change of a colleague.
    await page.context().setOffline(true);
    const accounts = `${server.url}/crmRestApi/resources/latest/accounts`;
    const { items } = await (
      await fetch(`${accounts}?q=OrganizationName='Kerrigan Cold Storage'`, { headers: signInHeaders })
    ).json();
    const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
    const body = JSON.stringify({ NextStep: 'Ring them on Monday' });
    await fetch(`${accounts}/${items[0].PartyId}`, { method: 'PATCH', headers, body });
    await page.context().setOffline(false);
    // Nothing is pressed after the connection returns, so the open page has to refresh itself.
    await summary(page).getByText('Ring them on Monday').waitFor();
  }),
);
