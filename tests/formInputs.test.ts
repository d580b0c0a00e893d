/*
 * Edits records through the phone's forms in a browser and compares the PATCH bodies that the
 * server receives with what was entered. Both journeys open a list, go from a card or calendar
 * item to its summary page, press Edit, change fields and save. The server's request log collects
 * the updates of a whole journey, so the checks read it by position and in order.
 */
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test('dates, times and choices reach the server correctly from a distant time zone', journeyTimeout, () =>
  withList(
    async (list, { page, server }) => {
      const form = page.locator('#edit-view');
      const fill = (label: string, text: string) => form.getByLabel(label, { exact: true }).fill(text);
      const sentUpdates = () => server.requests.all.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
      const edit = () =>
        page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();

      await list.open('Opportunities');
      const [name = ''] = await list.waitForTitles();
      await list.card(name).click();
      await edit();
      await fill('Expected close', '3/5/2027');
      await form.getByLabel('Stage', { exact: true }).click();
      await page.getByRole('row', { name: 'Negotiation' }).click();
      await form.getByRole('checkbox', { name: 'Critical opportunity' }).click();
      await list.press('Save');
      // Saving reaches the server some time after the press, so the check polls. The log keeps
      // growing: this update is entry 0, and the appointment's is entry 1 once the length is 2.
      await expect.poll(sentUpdates).toHaveLength(1);
      expect(sentUpdates()[0]).toMatchObject({
        SalesStage: 'NEGOTIATION',
        EffectiveDate: '2027-03-05',
        CriticalFlag: true,
      });

      await page.locator('#summary-page .summary-facts').first().waitFor();
      await list.open('Appointments');
      await page
        .locator('.calendar-vertical-strip-item')
        .filter({ hasText: 'Freezer retrofit, site walk' })
        .first()
        .click();
      await edit();
      await fill('Start', '3/5/2027, 2:30 PM');
      await fill('End', '3/5/2027, 3:15 PM');
      await list.press('Save');
      await expect.poll(sentUpdates).toHaveLength(2);
      // Auckland is 13 hours ahead of UTC in early March, so 2:30 PM becomes 01:30 UTC on the same
      // day. The exact comparison also proves that fields the user left alone are not sent.
      expect(sentUpdates()[1]).toEqual({
        ActivityStartDate: '2027-03-05T01:30:00.000Z',
        ActivityEndDate: '2027-03-05T02:15:00.000Z',
      });
    },
    { phone: { timezoneId: 'Pacific/Auckland' } },
  ),
);

test('several choices reach the server in order, and the back button closes only their list', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Accounts');
    const [name = ''] = await list.waitForTitles();
    await list.card(name).click();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    await page.getByRole('combobox', { name: 'Certificates' }).click();
    await page.getByRole('option', { name: 'Organic' }).click();
    await page.getByRole('option', { name: 'HACCP' }).click();
    // Going back must close the list of options and leave the form open, otherwise there would be
    // no Save to press and the two choices would be lost.
    await page.goBack();
    await page.getByRole('listbox', { name: 'Certificates' }).waitFor({ state: 'detached' });
    await list.press('Save');
    const sentUpdates = () => server.requests.all.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
    await expect.poll(sentUpdates).toEqual([{ Certificates: 'ORGANIC,HACCP' }]);
  }),
);
