/*
 * Logs emails through the app's form in a browser, then checks what the CRM server has stored.
 * `withList` hands each test a signed-in list page and the server; the test works on the form
 * through `field` and reads the result back through `findMessage`, which joins three REST reads
 * into one object. A closed form doesn't prove that the records have arrived, so the tests poll
 * the server before they rely on them.
 */
import type { CrmServer } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { journeyTimeout, withList } from './support/listPage.ts';
import { salesperson, signIn } from './support/signIn.ts';

/**
 * The request comes from the test process, not from the page, so it still reaches the server while
 * the browser is offline. `path` includes its own query string.
 */
async function readRecords(server: CrmServer, path: string): Promise<readonly Record<string, unknown>[]> {
  const address = `${server.url}/crmRestApi/resources/latest/${path}`;
  return (await (await fetch(address, { headers: signInHeaders })).json()).items;
}

/** Type of an account in the references of a conversation. */
const accountReference = ['CRV_QZ_ORGANIZATION_PROFILES'];

/**
 * Returns undefined until a message has this title, so a poll simply tries again. Only the first
 * match counts, which means that a duplicate goes unnoticed here. Recipients belong to the
 * message, but references belong to its conversation, hence the two different keys.
 */
async function findMessage(server: CrmServer, subject: string) {
  const [message] = await readRecords(server, `conversationMessages?q=MessageTitle='${subject}'`);
  if (!message) return undefined;
  const recipients = await readRecords(server, `conversationMessages/${message.MessageId}/child/recipients`);
  const references = await readRecords(server, `conversations/${message.ConversationId}/child/conversationReferences`);
  return {
    key: message.MessageId,
    sender: message.SenderPartyName,
    to: recipients.map(({ RecipientTypeCd, FreeFormAddress }) => `${RecipientTypeCd} ${FreeFormAddress}`),
    about: references.map(({ ObjectTypeCd }) => ObjectTypeCd),
  };
}

/**
 * Without `exact`, 'To' would match any label that contains those letters in either case.
 */
const field = (page: Page, label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });

test(
  'an email to two contacts is logged, online and offline, and its conversation refers to their account once',
  journeyTimeout,
  () =>
    withList(
      async (list, { page, server, context }) => {
        const find = (subject: string) => findMessage(server, subject);
        await waitUntilCached(page);
        await list.open('Contacts');
        const [contact = ''] = await list.waitForTitles();
        const [{ EmailAddress } = {}] = await readRecords(server, `contacts?q=ContactName='${contact}'`);

        // Returns the recipients that the server should hold, in the order in which they are
        // compared: the contact whom the form proposes, then the colleague picked from the
        // suggestions for '@'.
        const logEmail = async (subject: string) => {
          await list.act(contact, 'Log an email');
          await field(page, 'Subject').fill(subject);
          await field(page, 'To').fill('@');
          const options = page.getByRole('option');
          // Keep the text, not the locator: `last()` is resolved again at each use and could then
          // point at another colleague than the one in the expected recipients.
          const colleagueAddress = (await options.last().innerText()).trim();
          // The server may add other options in the meantime.
          await options.filter({ hasText: colleagueAddress }).click();
          // The second click tests that an impatient user logs only one email; the count at the
          // end of this test checks it for the offline email.
          await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
          // The message disappears after ten seconds.
          await page.getByText('The email was logged.').waitFor();
          await list.waitForScreen('Contacts');
          return [`CRV_WQP_TO ${EmailAddress}`, `CRV_WQP_TO ${colleagueAddress}`];
        };
        const recipients = await logEmail('New prices');
        // `toMatchObject` compares arrays by length too, so a second reference to the same
        // account, one for each contact, would fail.
        await expect.poll(() => find('New prices')).toMatchObject({ to: recipients, about: accountReference });

        const { key } = (await find('New prices')) ?? {};
        const link = `vkm://?entity=conversationMessages&key=${key}&action=edit`;
        // The link is passed as an argument because the function runs in the browser, where the
        // test's variables don't exist.
        await page.evaluate((target) => globalThis.handleOpenURL?.(target), link);
        await expect.poll(() => field(page, 'Subject').inputValue()).toBe('New prices');
        // `count` doesn't wait. It has to follow the poll for the subject, or it would also be 0
        // for a form that hasn't been drawn yet.
        expect(await field(page, 'Account').count()).toBe(0);
        await field(page, 'Cc').fill('boss@corvane.example,');
        await list.press('Save');
        // The unchanged key shows that the edit updated the message instead of creating another.
        // The comma typed after the address isn't stored.
        await expect
          .poll(() => find('New prices'))
          .toMatchObject({ key, to: [...recipients, 'CRV_WQP_CC boss@corvane.example'] });

        await list.waitForScreen('Contacts');
        await list.goOffline();
        const offlineRecipients = await logEmail('From the car park');
        // The reload comes before the connection does, so the unsent email has to survive in the
        // phone's storage and not just in the page's memory. It's expected on the server only
        // after the password has been entered again.
        await page.reload();
        await list.waitForHome();
        await context.setOffline(false);
        await page.getByLabel('Password', { exact: true }).fill(salesperson.password);
        await list.press('Continue');
        await expect
          .poll(() => find('From the car park'))
          .toMatchObject({ to: offlineRecipients, about: accountReference });
        // `findMessage` would hide a second copy, so the messages are counted directly.
        expect(await readRecords(server, "conversationMessages?q=MessageTitle='From the car park'")).toHaveLength(1);
      },
      { phone: cachingPhone },
    ),
);

test('the conversation of an email refers to its account even if the app ends during the save', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const messages = 'POST /crmRestApi/resources/latest/conversationMessages';
    await list.open('Contacts');
    const [contact = ''] = await list.waitForTitles();
    await list.act(contact, 'Log an email');
    await field(page, 'Subject').fill('New prices');
    // Has to be set before the save. The delay leaves time to reload the page after the server has
    // received the message, but before the app can go on to the account reference.
    server.fail({ on: messages, delay: 5000 });
    await list.press('Save');
    await expect.poll(() => server.requests.to(messages)).toHaveLength(1);
    await page.reload();
    await signIn(page);
    // The app has to start first, and then send its pending writes.
    const find = () => findMessage(server, 'New prices');
    await expect.poll(find, { timeout: 90_000 }).toMatchObject({ about: accountReference });
  }),
);

test("an email logged on a lead's page is addressed to the lead's contact", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const leads = await readRecords(server, 'leads?limit=50');
    // Not every lead needs to have a contact's address, and the expected recipient depends on one.
    const lead = leads.find(({ PrimaryContactEmailAddress }) => PrimaryContactEmailAddress);
    const link = `vkm://?entity=leads&key=${lead?.LeadId}&action=view`;
    await page.evaluate((target) => globalThis.handleOpenURL?.(target), link);
    const logEmail = async () => {
      await page.locator('.header-actions').click();
      await page.locator('.vkm-modal').getByText('Log an email', { exact: true }).click();
    };
    await logEmail();
    await field(page, 'Subject').fill('Our visit');
    await list.press('Save');
    await expect
      .poll(() => findMessage(server, 'Our visit'))
      .toMatchObject({ to: [`CRV_WQP_TO ${lead?.PrimaryContactEmailAddress}`] });

    // The next click needs the lead's own page, which is back only after the form has closed.
    await page.locator('#summary-page').waitFor();
    await logEmail();
    await field(page, 'Type').click();
    await page.getByText('Inbound', { exact: true }).click();
    // The app fills in the sender after the type has changed. Reading the field at once could give
    // an empty string as the expected sender.
    await expect.poll(() => field(page, 'From').inputValue()).not.toBe('');
    const sender = await field(page, 'From').inputValue();
    await field(page, 'Subject').fill('Their answer');
    await list.press('Save');
    await expect
      .poll(() => findMessage(server, 'Their answer'))
      .toMatchObject({ sender, to: ['CRV_WQP_TO niamh.doyle@corvane.example'] });
  }),
);

test('a file can be attached to a logged email, whose form keeps its text in the meantime', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Contacts');
    const [contact = ''] = await list.waitForTitles();
    await list.act(contact, 'Log an email');
    await field(page, 'Subject').fill('Our offer');
    await list.press('Add attachment');
    // Start waiting before the click that opens the chooser, and don't await it yet: the event
    // would otherwise be missed, or the click never reached.
    const chooser = page.waitForEvent('filechooser');
    await list.press('Add a photo or file');
    await (await chooser).setFiles({ name: 'offer.txt', mimeType: 'text/plain', buffer: Buffer.from('Ice') });
    await page.getByLabel('Title').fill('Price list');
    await list.press('Save');
    // The first save closes only the attachment's form. Its title in the email's form shows that
    // the second save will apply to the email.
    await page.locator('#edit-view').getByText('Price list').first().waitFor();
    expect(await field(page, 'Subject').inputValue()).toBe('Our offer');
    await list.press('Save');
    await list.waitForScreen('Contacts');
    await expect.poll(() => findMessage(server, 'Our offer')).toMatchObject({ about: accountReference });
    const { key } = (await findMessage(server, 'Our offer')) ?? {};
    const files = await readRecords(server, `conversationMessages/${key}/child/Attachments`);
    expect(files).toMatchObject([{ Title: 'Price list', FileName: 'offer.txt' }]);
  }),
);

test("an email's proposed recipient follows the corrected account", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const accounts = await readRecords(server, 'accounts?limit=50');
    // Both accounts need a contact's address, so that the recipient visibly changes with the
    // account.
    const [wrong, right] = accounts.filter(({ PrimaryContactEmail }) => PrimaryContactEmail);
    const link = `vkm://?entity=accounts&key=${wrong?.PartyId}&action=view`;
    await page.evaluate((target) => globalThis.handleOpenURL?.(target), link);
    await page.locator('.header-actions').click();
    await page.locator('.vkm-modal').getByText('Log an email', { exact: true }).click();
    await page.locator('#edit-view').getByText(String(wrong?.OrganizationName), { exact: true }).click();
    await page.getByLabel('Search', { exact: true }).fill(String(right?.OrganizationName));
    await page.locator('.picker-list li').getByText(String(right?.OrganizationName), { exact: true }).click();
    // Wait for the new address before saving, or the email could still go to the first account's
    // contact. The one-element `to` below also rules out that both are kept.
    await page.locator('#edit-view').getByText(String(right?.PrimaryContactEmail)).waitFor();
    await field(page, 'Subject').fill('Our prices');
    await list.press('Save');
    await expect
      .poll(() => findMessage(server, 'Our prices'))
      .toMatchObject({ to: [`CRV_WQP_TO ${right?.PrimaryContactEmail}`] });
  }),
);
