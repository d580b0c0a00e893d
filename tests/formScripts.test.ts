/*
 * Checks two forms in which one entry affects other fields, comparing what the form shows with
 * what the server receives or stores. The first journey leaves an opportunity's form to create a
 * contact and returns to it, so the results of the form's scripts must survive the detour. The
 * second prepares a lead directly on the server, then edits it in the app and reads it back from
 * the server.
 */
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, withList } from './support/listPage.ts';

test(
  'a form keeps the results of its scripts while the user tries to add a contact that is already linked',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      const form = page.locator('#edit-view');
      const field = (label: string) => form.getByLabel(label, { exact: true });
      const contacts = form.locator('.vkm-strip').filter({ hasText: 'Contacts' });
      const names = () => contacts.locator('.card-primary-item').allInnerTexts();
      // Runs once before the detour to the new contact and once after it. The count at the end
      // doesn't wait, so it comes after the waits for the other two effects of the status.
      const expectScriptResults = async () => {
        await expect.poll(() => field('Status').inputValue()).toBe('Won');
        await field('Reason').waitFor();
        expect(await field('Win probability').count()).toBe(0);
      };

      await list.open('Opportunities');
      const [first = ''] = await list.waitForTitles();
      await list.card(first).click();
      await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
      await field('Comments').fill('They signed');
      await field('Status').click();
      await page.getByText('Won', { exact: true }).click();
      await expectScriptResults();
      const [linked = ''] = await names();

      await form.getByRole('button', { name: 'Add contacts' }).click();
      await list.press('Choose from a list');
      await page.locator('#picker-view').getByRole('button', { name: 'Create Contact' }).click();
      // The new contact gets the linked contact's own name, which is what brings up the list of
      // duplicates. The split takes the first two words, so it needs a name made of a first and a
      // last name.
      const [firstName = '', lastName = ''] = linked.split(' ');
      await field('First name').fill(firstName);
      await field('Last name').fill(lastName);
      await list.press('Save');
      // Choosing the duplicate would link the same contact a second time, so the form answers with
      // a message and its list still holds one name.
      await page.locator('.edit-duplicates').getByRole('button', { name: linked, exact: true }).press('Enter');
      await page.getByText(`${linked} is already linked`).waitFor();

      await list.press('Back');
      await expectScriptResults();
      expect([await field('Comments').inputValue(), await names()]).toEqual(['They signed', [linked]]);
      // The Save above must stop at the duplicates without creating a contact on the server.
      expect(server.requests.to('POST /crmRestApi/resources/latest/contacts')).toEqual([]);
    }),
);

test("another customer replaces a lead's contact, even if the phone doesn't have this person yet", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const name = 'Service for Tramore Creamery';
    const leads = `${server.url}/crmRestApi/resources/latest/leads`;
    const readLead = async () => {
      const answer = await fetch(`${leads}?q=${encodeURIComponent(`Name='${name}'`)}`, { headers: signInHeaders });
      return (await answer.json()).items[0];
    };
    const { LeadId: key, PrimaryContactPartyName: contact } = await readLead();
    const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
    // Removes the lead's customer on the server but leaves its contact, before the app opens the
    // lead. The form then starts with a contact and no account, and the contact can change only
    // through the choice of an account.
    const body = JSON.stringify({ CustomerId: null, CustomerPartyName: null });
    await fetch(`${leads}/${key}`, { method: 'PATCH', headers, body });

    await list.open('Leads');
    await list.search(name);
    await list.card(name).locator('.card-primary-item').click();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    expect(await page.locator('#edit-view').getByLabel('Main contact', { exact: true }).inputValue()).toBe(contact);
    await list.press('Account Choose from a list');
    const account = page.locator('.picker-list .selector-card-primary-item').first();
    const customer = (await account.innerText()).trim();
    await account.click();
    await list.press('Save');
    // The poll reads the lead again until the saved customer arrives. The contact is compared
    // after that, because an earlier read could still return the old one.
    await expect.poll(readLead).toMatchObject({ CustomerPartyName: customer });
    expect((await readLead()).PrimaryContactPartyName).not.toBe(contact);
  }),
);
