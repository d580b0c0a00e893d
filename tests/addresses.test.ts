/*
 * Checks how addresses are edited, sent and protected from mixing with other people's changes. The
 * helpers at the top find the edit form and its fields, pick a suggestion and open the first
 * record of a type, and the three tests combine them. The tests compare what the form shows with
 * the requests that the server recorded or the records that it returns. Accounts keep addresses in
 * a form of their own below the account form, while a lead has the address fields in its own form.
 */
import { createSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, type ListPage, withList } from './support/listPage.ts';

const form = (page: Page) => page.locator('#edit-view');
/**
 * The exact match matters, since a short label such as "Name" would otherwise also match longer
 * labels that contain it.
 */
const box = (page: Page, label: string) => form(page).getByRole('textbox', { name: label, exact: true });

/** Returns the label and the value of each field in the address form. */
const read = (page: Page) =>
  form(page)
    .locator('kx-vkm-input-address, kx-vkm-input-form kx-vkm-input-form')
    .locator('input.kx-text-field-input:not([role=combobox])')
    .evaluateAll((inputs: HTMLInputElement[]) =>
      inputs.map((input): readonly [string, string] => [
        input.closest('.kx-text-field-container')?.querySelector('.kx-label')?.textContent?.trim() ?? '',
        input.value,
      ]),
    );

/**
 * Typing only narrows the suggestions. The value is taken over by the click on the suggestion,
 * whose full text must be passed as the choice.
 */
async function choose(page: Page, label: string, text: string, choice: string): Promise<void> {
  await box(page, label).fill(text);
  await form(page).getByRole('button', { name: choice, exact: true }).click();
}

/**
 * Opens whichever record comes first in the list, so callers must read its name from the form if
 * they need it. Without titles, the name is empty.
 */
async function editFirst(list: ListPage, page: Page, type: string): Promise<void> {
  await list.open(type);
  const [first = ''] = await list.waitForTitles();
  await list.card(first).click();
  await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
}

test('an address form shows the fields of its country, and a ZIP code fills in city and state', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const card = form(page).locator('.vkm-strip').filter({ hasText: 'Addresses' }).locator('.card').first();
    // Lists the bodies of the requests that carry saved changes. It's a function because the polls
    // below need the current list each time.
    const sentChanges = () => server.requests.to('POST /crmRestApi/resources/latest').map(({ body }) => body);
    await editFirst(list, page, 'Accounts');
    const before = await card.innerText();
    await card.click();
    await box(page, 'Eircode').waitFor();
    const irish = await read(page);
    // Visits each field without typing. Saving afterwards must leave the card's text as it was, so
    // merely passing through a field may not reformat or clear its value.
    for (const [label] of irish) await box(page, label).focus();
    await list.press('Save');
    expect(await card.innerText()).toBe(before);

    await card.click();
    const countErrors = () => form(page).getByText('This field is required').count();
    // Switching to another country and back leaves two required fields empty, the town and the
    // first address line, although a city was entered in between.
    await choose(page, 'Country', 'united', 'United States');
    await box(page, 'City').fill('Boston');
    await choose(page, 'Country', 'irel', 'Ireland');
    await expect.poll(countErrors).toBe(2);
    await box(page, 'Town').fill('Ballycotton');
    await box(page, 'Address line 1').fill('Cliff Road');
    // An error goes away when its field loses focus. Filling the address line takes the focus from
    // the town, so the count falls from 2 to 1, and the blur below brings it to 0.
    await expect.poll(countErrors).toBe(1);
    await box(page, 'Address line 1').blur();
    await expect.poll(countErrors).toBe(0);

    await choose(page, 'Country', 'united', 'United States');
    // The suggestion for 937 sets the ZIP code, the city and the state together. The test itself
    // enters neither Fresno nor California.
    await choose(page, 'ZIP code', '937', '93721, Fresno, California');
    await box(page, 'Street address').fill('1200 Van Ness Avenue');
    await expect
      .poll(() => read(page))
      .toEqual([
        ['Country', 'United States'],
        ['Street address', '1200 Van Ness Avenue'],
        ['Suite or unit', ''],
        ['City', 'Fresno'],
        ['State', 'California'],
        ['ZIP code', '93721'],
      ]);
    // The first save closes the address form and updates the card. The second one saves the
    // account, and the server must have received exactly one change after it.
    await list.press('Save');
    await card.getByText('1200 Van Ness Avenue, Fresno, California, 93721').waitFor();
    await list.press('Save');
    await expect.poll(sentChanges).toHaveLength(1);
    // The server gets all parts, so that it never combines them with those of another address.
    const payload = {
      Address1: '1200 Van Ness Avenue',
      Address2: null,
      City: 'Fresno',
      State: 'California',
      PostalCode: '93721',
      Country: 'US',
    };
    expect(sentChanges()).toMatchObject([{ parts: [{ operation: 'update', payload }] }]);
    // The match above tolerates additional properties. This comparison doesn't, so the payload
    // must consist of these six parts.
    expect(Object(sentChanges()[0]).parts[0].payload).toEqual(payload);
  }),
);

test('a lead stores the address of its main contact, which can also be changed offline', journeyTimeout, () =>
  withList(async (list, { page, context, server }) => {
    // The app sends changes to a lead as PATCH requests, unlike the account's changes above, which
    // arrive in a POST with several parts.
    const sentChanges = () => server.requests.all.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
    // Waits for the record's page, so that the next step doesn't start while the form is still
    // closing.
    const save = async () => {
      await list.press('Save');
      await page.locator('#summary-page .summary-facts').first().waitFor();
    };
    const edit = () => page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    await editFirst(list, page, 'Leads');
    await choose(page, 'Country', 'jap', 'Japan');
    // Until Japan's format has loaded, the form may have a plain field for the postal code.
    await form(page).locator('[name=PrimaryContactPostalCode].kx-vkm-input-text-select-geography-input').waitFor();
    await choose(page, 'Postal code', '100', '100-0005, Chiyoda, Tokyo');
    await box(page, 'Address line 1').fill('Marunouchi 1-9-1');
    // The state is filled in by the chosen postal code. Saving before it has arrived could send an
    // incomplete address.
    await expect.poll(() => box(page, 'State or county').inputValue()).toBe('Tokyo');
    await save();
    await expect.poll(sentChanges).toMatchObject([
      {
        PrimaryContactCountry: 'JP',
        PrimaryContactAddress1: 'Marunouchi 1-9-1',
        PrimaryContactAddress2: null,
        PrimaryContactCity: 'Chiyoda',
        PrimaryContactState: 'Tokyo',
        PrimaryContactPostalCode: '100-0005',
      },
    ]);

    await list.goOffline();
    await edit();
    // Only the town changes here, but the request must also contain the unchanged address line, as
    // the last check shows.
    await box(page, 'Town').fill('Minato');
    await save();
    await context.setOffline(false);
    // The offline change is sent after reconnecting. A total of two requests means that the first
    // one wasn't repeated.
    await expect.poll(sentChanges).toHaveLength(2);
    expect(sentChanges()[1]).toMatchObject({
      PrimaryContactAddress1: 'Marunouchi 1-9-1',
      PrimaryContactCity: 'Minato',
    });
  }),
);

// Each half follows the same pattern: the user edits, a colleague changes the same record on the
// server, and the user saves and keeps her own version. The server is seeded with a conflict
// policy at the end of the call, so that the second change is reported as a conflict.
test("an address and the progress of a deal are never combined with a colleague's", journeyTimeout, () =>
  withList(
    async (list, { page, server }) => {
      const path = `${server.url}/crmRestApi/resources/latest`;
      const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
      // Plays the colleague. It writes directly to the server, so the open form knows nothing of
      // the change.
      const write = (url: string, body: object) => fetch(url, { method: 'PATCH', headers, body: JSON.stringify(body) });
      const readAll = async (url: string) => (await (await fetch(url, { headers })).json()).items;
      // Opens the one conflict, waits until the given values are shown on its card, and decides
      // for the user's version. It returns only when nothing is pending, so the server can be read
      // right after it.
      const keepChanges = async (...values: readonly (string | RegExp)[]) => {
        await page.locator('kx-vkm-sync-banner').getByText('1 change didn’t sync').click();
        for (const value of values) await page.locator('.sync-card').getByText(value, { exact: true }).waitFor();
        await page.locator('.sync-card .card-contextual-actions').click();
        await list.press(/^Keep my changes/);
        await page.getByText('No pending changes').waitFor();
      };
      await editFirst(list, page, 'Accounts');
      const name = await box(page, 'Name').inputValue();
      // The form doesn't show the record's ID, so the name is used to look it up.
      const [{ PartyId }] = await readAll(`${path}/accounts?q=OrganizationName='${name}'`);
      const addresses = `${path}/accounts/${PartyId}/child/Address`;
      const [{ AddressId }] = await readAll(addresses);
      await form(page).locator('.vkm-strip').filter({ hasText: 'Addresses' }).locator('.card').first().click();
      await box(page, 'Address line 1').fill('44 High Street');
      await list.press('Save');
      // The order is essential: the address form is already closed with the user's entry, but the
      // account isn't saved yet. The colleague's write in between makes the user's copy outdated.
      await write(`${addresses}/${AddressId}`, { Address2: 'Second floor', City: 'Lisburn' });
      await list.press('Save');
      // The card must show both addresses in full, the user's own and the colleague's with the
      // second floor in Lisburn.
      await keepChanges(/^44 High Street, /, /, Second floor, Lisburn, /);
      const [address] = await readAll(addresses);
      // The server may leave out an empty part or return null, and both count as empty. "Second
      // floor" here would mean that the two addresses had been mixed.
      expect([address.Address1, address.Address2 ?? null]).toEqual(['44 High Street', null]);
      expect(address.City).not.toBe('Lisburn');

      await editFirst(list, page, 'Opportunities');
      const deal = await box(page, 'Name').inputValue();
      const [{ OptyId }] = await readAll(`${path}/opportunities?q=Name='${deal}'`);
      await form(page).getByLabel('Stage', { exact: true }).click();
      await page.getByText('Negotiation', { exact: true }).last().click();
      // The colleague closes the deal as lost while the user has a new stage in the form.
      await write(`${path}/opportunities/${OptyId}`, { StatusCode: 'LOST', SalesStage: 'LOST', WinProb: 0 });
      await list.press('Save');
      await keepChanges('Negotiation');
      const [saved] = await readAll(`${path}/opportunities?q=OptyId=${OptyId}`);
      // The user changed only the stage, yet the status must be open again as well. A deal in
      // negotiation with the status "LOST" would be a mixture of both versions.
      expect(saved).toMatchObject({ StatusCode: 'OPEN', SalesStage: 'NEGOTIATION' });
    },
    { server: { seed: createSeed({ conflictPolicy: 'conflictResolution' }) } },
  ),
);
