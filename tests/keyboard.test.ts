/*
 * Creates an opportunity without touch or mouse and checks the record that the server receives.
 * Each step moves with Tab or opens a picker, and then waits until the expected field has the
 * focus. These waits also keep the order right, because keys go to whatever is focused at that
 * moment.
 */
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

test(
  'an opportunity can be created with the keyboard alone, and the focus returns to its field after a selection',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      const waitForFocus = (role: 'button' | 'combobox' | 'textbox' | 'slider', name: string | RegExp) =>
        page.getByRole(role, { name }).and(page.locator(':focus')).waitFor();
      const press = async (...keys: readonly string[]) => {
        for (const key of keys) await page.keyboard.press(key);
      };

      await list.open('Opportunities');
      await list.waitForTitles();
      await page.getByRole('button', { name: /^Create/ }).press('Enter');
      await page.locator('#edit-view').getByRole('button', { name: 'Save' }).waitFor();
      // The cursor is in the first field.
      await waitForFocus('textbox', 'Name');
      await page.keyboard.type('Ice for the quay');
      await press('Tab', 'Enter');
      await page.locator('#picker-view').getByRole('checkbox').first().press('Enter');
      await waitForFocus('button', /^Account/);

      // The number of Tabs follows the order of the form's fields, so a field added in between
      // changes it.
      await press('Tab', 'Tab', 'Tab', 'Tab');
      await waitForFocus('combobox', 'Stage');
      await page.keyboard.type('Nego');
      await page.getByRole('row', { name: 'Negotiation' }).waitFor();
      await press('ArrowDown', 'Enter');
      await waitForFocus('combobox', 'Stage');
      await press('Tab', 'Tab', 'Tab');
      await waitForFocus('slider', 'Win probability');
      await press('Tab');
      // The typed text means 3 May 2027. Arrow down opens the calendar on that month, and arrow
      // right moves one day on, which is why the server must get 2027-05-04.
      await page.keyboard.type('5/3/2027');
      await press('ArrowDown');
      await page.getByRole('grid', { name: 'May 2027' }).and(page.locator(':focus')).waitFor();
      await press('ArrowRight', 'Enter');
      await waitForFocus('textbox', 'Expected close');

      await page.locator('#edit-view').getByRole('button', { name: 'Save' }).press('Enter');
      await waitForFocus('button', /^Create/);
      const [created] = server.requests.to('POST /crmRestApi/resources/latest/opportunities');
      const expected = { Name: 'Ice for the quay', SalesStage: 'NEGOTIATION', EffectiveDate: '2027-05-04' };
      // The account was the first in the picker, whichever that is, so its key just has to be a
      // number.
      expect(created?.body).toMatchObject({ ...expected, TargetPartyId: expect.any(Number) });
    }),
);
