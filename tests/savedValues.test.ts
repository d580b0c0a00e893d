/*
 * Checks that forms and pages go on from what was really saved, even when the phone is offline or
 * another user changes the same record. The tests work in the app through the helpers for the form
 * and the record's page, and compare the result with `readRecord`, which asks the server directly
 * and bypasses the app. Most offline steps end by restoring the connection and polling until the
 * queued changes arrive. Screens that are needed offline are opened beforehand.
 */
import type { CrmServer } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { waitForLastRequest } from './support/lastRequest.ts';
import { journeyTimeout, type ListPage, withList } from './support/listPage.ts';

/** Returns the server's first record that meets the condition. */
async function readRecord(server: CrmServer, path: string, condition: string): Promise<Record<string, unknown>> {
  // `URLSearchParams` encodes the quotes, commas and spaces that the conditions contain.
  const address = `${server.url}/crmRestApi/resources/latest/${path}?${new URLSearchParams({ q: condition })}`;
  // Without a match the result is an empty object. Its values are undefined, so a poll goes on
  // waiting for the record instead of failing on a missing one.
  return (await (await fetch(address, { headers: signInHeaders })).json()).items[0] ?? {};
}

const form = (page: Page) => page.locator('#edit-view');
/**
 * The label must match exactly, which separates "Revenue" from "Revenue (total of products)"
 * below.
 */
const field = (page: Page, label: string) => form(page).getByLabel(label, { exact: true });
const recordPage = (page: Page) => page.locator('#summary-page');

const edit = (page: Page) => recordPage(page).getByRole('button', { name: 'Edit', exact: true }).first().click();

/**
 * For forms that return to the record's page. If the form stays open, for example because a value
 * is refused, the wait fails here.
 */
async function save(list: ListPage, page: Page): Promise<void> {
  await list.press('Save');
  await recordPage(page).waitFor();
}

/** Opens the form or the choices for a new entry in a section of the record's page. */
const addTo = (page: Page, section: string) =>
  recordPage(page)
    .locator('.vkm-strip')
    .filter({ has: page.getByRole('heading', { name: section }) })
    .getByRole('button', { name: 'Add', exact: true })
    .click();

async function choosePerson(page: Page, name: string): Promise<void> {
  const picker = page.locator('#picker-view');
  await picker.getByText(name, { exact: true }).click();
  // The button is matched by the start of its name, so further text after "Add" doesn't matter.
  await picker.getByRole('button', { name: /^Add/ }).click();
}

test("a product's page and form continue with the saved values, online and offline", journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    const [deal, product] = ['Compressor exchange, store 3', 'Freezer room, 40 m²'];
    // Looks up the deal's key on each call, then the product below it. The result is quantity,
    // price and amount, in that order.
    const readProduct = async () => {
      const { OptyId } = await readRecord(server, 'opportunities', `Name='${deal}'`);
      const products = `opportunities/${OptyId}/child/ChildRevenue`;
      const { Quantity, UnitPrice, RevnAmount } = await readRecord(server, products, `Description='${product}'`);
      return [Quantity, UnitPrice, RevnAmount];
    };
    const change = async (label: string, value: string) => {
      await edit(page);
      await field(page, label).fill(value);
      await save(list, page);
    };
    await list.open('Opportunities');
    await list.search('compressor');
    await list.card(deal).locator('.card-primary-item').click();
    await recordPage(page).getByText(product).first().click();
    // The whole text of the element must be the label and the value. Outer elements with more text
    // don't match, and a wait for 7 isn't met by 17.
    const waitForQuantity = (value: string) =>
      recordPage(page)
        .locator('div')
        .filter({ hasText: new RegExp(`^\\s*Quantity\\s*${value}\\s*$`) })
        .first()
        .waitFor();

    await waitForQuantity('1');
    await change('Quantity', '7');
    await waitForQuantity('7');
    // Starts from the form that opens after the quantity was saved. If it still held the old
    // quantity 1, the amount would become 100 instead of 7 × 100 = 700.
    await change('Price', '100');
    await expect.poll(readProduct).toEqual([7, 100, 700]);
    await edit(page);
    // An empty price is refused although 0 is allowed, so the form has to tell "nothing" from
    // "zero".
    await field(page, 'Price').fill('');
    await list.press('Save');
    await page.getByText('Enter a price. It can be 0.').waitFor();
    await field(page, 'Price').fill('5');
    await field(page, 'Quantity').fill('-1');
    await list.press('Save');
    await page.getByText('Enter a quantity above 0.').waitFor();
    // Discards the refused input, so the product keeps quantity 7 and price 100 for the next
    // steps.
    await list.press('Back');
    await list.press('Discard');

    await list.goOffline();
    // Two separate changes wait on the phone. The second form has to build on the first one's
    // quantity, so that 8 × 200 = 1600 arrives after reconnecting.
    await change('Quantity', '8');
    await waitForQuantity('8');
    await change('Price', '200');
    await list.press('Back');
    await context.setOffline(false);
    await expect.poll(readProduct).toEqual([8, 200, 1600]);
    await recordPage(page).getByText(product).first().click();
    await waitForQuantity('8');

    // Another user changes the price while the product's page is open.
    const { OptyId } = await readRecord(server, 'opportunities', `Name='${deal}'`);
    const products = `opportunities/${OptyId}/child/ChildRevenue`;
    const { RevnId } = await readRecord(server, products, `Description='${product}'`);
    // Sends the price as the amount too, regardless of the quantity. The 2700 expected below is
    // therefore 9 × 300, and not something that this request stored.
    const changePrice = (UnitPrice: number) =>
      fetch(`${server.url}/crmRestApi/resources/latest/${products}/${RevnId}`, {
        method: 'PATCH',
        headers: { ...signInHeaders, 'Content-Type': 'application/json' },
        body: JSON.stringify({ UnitPrice, RevnAmount: UnitPrice }),
      });
    // If the page is still loading, the form shows that answer, and the new price only appears after saving.
    await waitForLastRequest(server);
    await changePrice(300);
    await edit(page);
    // Typed before the other user's price is awaited, so the update of the price must leave the
    // entered quantity alone.
    await field(page, 'Quantity').fill('9');
    await expect.poll(() => field(page, 'Price').inputValue()).toContain('300');
    await save(list, page);
    await expect.poll(readProduct).toEqual([9, 300, 2700]);

    // Another user also changes the price while the user edits the product in the deal's form.
    await list.press('Back');
    await recordPage(page)
      .getByRole('heading', { name: /^Products/ })
      .waitFor();
    await edit(page);
    const total = field(page, 'Revenue (total of products)');
    // Drops everything but digits and the decimal point: "€2,700.00" becomes 2700.
    const readTotal = async () => Number((await total.inputValue()).replaceAll(/[^\d.]/g, ''));
    await expect.poll(readTotal).toBe(2700);
    await form(page).getByText(product, { exact: true }).click();
    await field(page, 'Quantity').fill('10');
    // Closes just the product's form and returns to the deal's form, as the wait for its name
    // shows. The total is now 10 × 300 = 3000.
    await list.press('Save');
    await field(page, 'Name').waitFor();
    await expect.poll(readTotal).toBe(3000);
    // The deal's form still counts with 300 at this point. Saving it must take over the new price
    // and store 10 × 400 = 4000.
    await changePrice(400);
    await save(list, page);
    await expect.poll(readProduct).toEqual([10, 400, 4000]);
    const readRevenue = async () => (await readRecord(server, 'opportunities', `Name='${deal}'`)).Revenue;
    // Read once without polling, as the product already has its final amount. The deal's revenue
    // has to agree with it.
    expect(await readRevenue(), 'includes the new price').toBe(4000);

    await context.setOffline(true);
    await edit(page);
    await form(page).getByText(product, { exact: true }).click();
    await field(page, 'Quantity').fill('11');
    await list.press('Save');
    // The total is calculated on the phone, with the price that the other user set: 11 × 400 =
    // 4400.
    await expect.poll(readTotal).toBe(4400);
    await save(list, page);
    await recordPage(page).locator('.header-content').getByText('€4,400').waitFor();
    await edit(page);
    await form(page).locator('.card').filter({ hasText: product }).locator('.card-contextual-actions').click();
    const menu = page.locator('.vkm-modal:visible');
    await menu.getByText('Delete', { exact: true }).click();
    await menu.getByText('Delete this when you save?').waitFor();
    // The confirmation repeats the word "Delete", so the last match is the one that confirms.
    await menu.getByText('Delete', { exact: true }).last().click();
    // Without products, users can enter a revenue.
    await expect.poll(() => field(page, 'Revenue').inputValue()).toBe('');
    await field(page, 'Revenue').fill('5000');
    await save(list, page);
    // The header shows the entered amount while the phone is still offline.
    await recordPage(page).locator('.header-content').getByText('€5,000').waitFor();
    await context.setOffline(false);
    // Two saves were made offline, first with 4400 and then with 5000. The later one must win.
    await expect.poll(readRevenue).toBe(5000);
  }),
);

test('a new lead is saved as it was entered, and offline it can be converted only once', journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    const lead = 'Ice for the new quay';
    const readLead = () => readRecord(server, 'leads', `Name='${lead}'`);
    const readNames = async () => {
      const { CustomerId, CustomerPartyName, PrimaryContactPartyName } = await readLead();
      // A missing key and a null key both become null, because `toEqual` treats null and undefined
      // as different inside an array.
      return [CustomerId ?? null, CustomerPartyName, PrimaryContactPartyName];
    };
    await list.open('Leads');
    await list.press(/^Create/);
    await field(page, 'Name').fill(lead);
    await field(page, 'Account').fill('Neue Firma GmbH');
    await field(page, 'Main contact').fill('Petra Müller');
    await form(page).getByText('Warm', { exact: true }).click();
    await list.press('Save');
    await list.waitForScreen('Leads');
    // The account and contact were typed as plain names, so the lead has their names but no key of
    // an account.
    await expect.poll(readNames).toEqual([null, 'Neue Firma GmbH', 'Petra Müller']);
    // The form was saved after a click on "Warm", yet no rank is stored: the click took the rank
    // away rather than choosing it.
    expect(await readLead()).toMatchObject({ Rank: null });

    await list.search(lead);
    await list.card(lead).locator('.card-primary-item').click();
    await edit(page);
    await field(page, 'Account').fill('Neue Firma AG');
    await save(list, page);
    await recordPage(page).getByText('Neue Firma AG').first().waitFor();
    // Changing the account's name must leave the contact untouched.
    await expect.poll(readNames).toEqual([null, 'Neue Firma AG', 'Petra Müller']);

    const convert = page.getByText('Convert to opportunity', { exact: true });
    const openMenu = () =>
      recordPage(page)
        .getByRole('button', { name: /^(More|Actions)/ })
        .first()
        .click();
    // Loads the screen with pending changes while online, because this page doesn't cache the app.
    await page.evaluate(() =>
      document.querySelector('#globalBody')?.dispatchEvent(new CustomEvent('showPendingSync', { bubbles: true })),
    );
    await page.getByText('No pending changes').waitFor();
    await list.press('Back');
    // The connection may be cut only once the lead is shown again, as the next steps start from
    // its page.
    await recordPage(page).getByText('Neue Firma AG').first().waitFor();
    await list.goOffline();
    await openMenu();
    await convert.click();
    const pendingChange = page.locator('kx-vkm-sync-banner').getByText('1 pending change');
    await pendingChange.waitFor();
    await openMenu();
    // Proves that the menu is open. Without it, the counts below would also be 0 if the menu
    // hadn't appeared yet.
    await page.getByText('New task', { exact: true }).waitFor();
    // Another decision would overwrite the conversion when both are sent.
    for (const decision of ['Convert to opportunity', 'Qualify', 'Retire', 'Reject'])
      expect(await page.getByText(decision, { exact: true }).count()).toBe(0);
    await page.keyboard.press('Escape');
    await pendingChange.click();
    // The list of pending changes names the conversion.
    await convert.waitFor();
    await context.setOffline(false);
    // The opportunity appears after reconnecting, with the lead's latest account name rather than
    // the one it was created with.
    await expect
      .poll(() => readRecord(server, 'opportunities', `Name='${lead}'`))
      .toMatchObject({ TargetPartyName: 'Neue Firma AG', PrimaryContactPartyName: 'Petra Müller' });
  }),
);

test('a changed status clears its reason, and asks for another one, also offline', journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    const deal = 'Compressor exchange, store 3';
    const choose = async (label: string, choice: string) => {
      await field(page, label).click();
      // The chosen text can also occur elsewhere on the page, so the last match is clicked, which
      // is the one in the open list.
      await page.getByText(choice, { exact: true }).last().click();
    };
    const readOutcome = async () => {
      const { StatusCode, ReasonWonLostCode } = await readRecord(server, 'opportunities', `Name='${deal}'`);
      return [StatusCode, ReasonWonLostCode];
    };
    await list.open('Opportunities');
    await list.search('compressor');
    await list.card(deal).locator('.card-primary-item').click();
    await edit(page);
    await choose('Status', 'Lost');
    await choose('Reason', 'Chose a competitor');
    await save(list, page);
    // The server stores codes, not the labels that were chosen.
    await expect.poll(readOutcome).toEqual(['LOST', 'RIVAL']);

    await list.goOffline();
    await edit(page);
    await choose('Status', 'Won');
    // The reason for "Lost" doesn't fit "Won", so the form must have cleared it. If it were kept,
    // the save would go through without the message.
    await list.press('Save');
    await form(page).getByText('This field is required').waitFor();
    await choose('Reason', 'Long-standing relationship');
    // A day name means the last such day, since nobody has already won a deal next week.
    const [nextDay, lastDay] = [1, -6].map((days) => new Date(Date.now() + days * 86_400_000));
    await field(page, 'Expected close').fill(new Intl.DateTimeFormat('en', { weekday: 'long' }).format(nextDay));
    await save(list, page);
    await context.setOffline(false);
    await expect.poll(readOutcome).toEqual(['WON', 'TRUST']);
    // The Swedish format writes a date as year, month and day with hyphens, like the server's
    // field. It uses the local day, as the user would see it.
    expect((await readRecord(server, 'opportunities', `Name='${deal}'`)).EffectiveDate).toBe(
      lastDay?.toLocaleDateString('sv'),
    );
  }),
);

test("offline, a deal's new main contact has a phone number, and gets the next appointment", journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    const [deal, person] = ['Compressor exchange, store 3', 'Lucia Ferreira'];
    const add = (section: string) => addTo(page, section);
    // Waits for the person to be listed, so that the first, online call loads the list as well as
    // the screen.
    const openPicker = async () => {
      await add('Contacts');
      await page.locator('.vkm-modal:visible').getByText('Choose from a list').click();
      await page.locator('#picker-view').getByText(person, { exact: true }).waitFor();
    };
    await list.open('Opportunities');
    await list.search('compressor');
    await list.card(deal).locator('.card-primary-item').click();
    // Loads the screens while online, because this page doesn't cache the app.
    await openPicker();
    await list.press('Back');
    await add('Appointments');
    await field(page, 'Subject').waitFor();
    await list.press('Back');

    await list.goOffline();
    await openPicker();
    await choosePerson(page, person);
    const card = recordPage(page).locator('.card').filter({ hasText: person });
    // The contact was added offline, so the link in the card's actions has to come from data that
    // the phone already has.
    await card.locator('.card-action-container a').first().waitFor();
    await card.locator('.card-contextual-actions').click();
    await page.locator('.vkm-modal:visible').getByText('Make main contact', { exact: true }).click();
    // The page has to show the new main contact before the appointment is added, because the form
    // takes the person from there.
    await recordPage(page).getByRole('button', { name: 'Main contact', exact: true }).getByText(person).waitFor();
    await add('Appointments');
    // The person is already filled in, without being chosen for this appointment.
    await form(page).getByText(person, { exact: true }).waitFor();
    await field(page, 'Subject').fill('Meet Lucia');
    await save(list, page);
    await context.setOffline(false);
    await expect
      .poll(() => readRecord(server, 'activities', "Subject='Meet Lucia'"))
      .toMatchObject({ PrimaryContactName: person });
    // Checked without polling: the contact was changed before the appointment was added, so its
    // change should have arrived by the time the appointment has.
    expect(await readRecord(server, 'opportunities', `Name='${deal}'`)).toMatchObject({
      PrimaryContactPartyName: person,
    });
  }),
);

test("the contact who is marked in a new deal's form becomes its main contact", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Accounts');
    await list.search('Shannon Valley Meats');
    await list.card('Shannon Valley Meats').locator('.card-primary-item').click();
    // The deal is created from the account's page, so it doesn't exist on the server yet when its
    // contacts are chosen.
    await addTo(page, 'Opportunities');
    await field(page, 'Name').fill('Hanger rails');
    await list.press('Add contacts');
    await page.locator('.vkm-modal:visible').getByText('Choose from a list').click();
    await choosePerson(page, 'Ana Popescu');
    const card = form(page).locator('.card').filter({ hasText: 'Ana Popescu' });
    await card.locator('.card-contextual-actions').click();
    // Nothing can be sent for an unsaved deal, so the form has to remember the mark and include it
    // in the save.
    await page.locator('.vkm-modal:visible').getByText('Make main contact', { exact: true }).click();
    await list.press('Save');
    // Polls because the deal isn't found until the save is finished. Until then the record is
    // empty and doesn't match.
    await expect
      .poll(() => readRecord(server, 'opportunities', "Name='Hanger rails'"))
      .toMatchObject({ PrimaryContactPartyName: 'Ana Popescu' });
  }),
);
