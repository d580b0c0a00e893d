/*
 * Edits records through the forms and compares what the page shows with what the server has
 * received or stored. Several journeys pass through a lost connection, where changes are saved on
 * the phone first and sent later. The last two act as a colleague too, by calling the server
 * directly while a form is open, which makes the timing of the requests part of the test. Request
 * lists are read through functions, so that polls see the current state.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { waitForLastRequest } from './support/lastRequest.ts';
import { journeyTimeout, strictServer, withList } from './support/listPage.ts';
import { salesperson } from './support/signIn.ts';

const form = (page: Page) => page.locator('#edit-view');
/**
 * Limited to visible headings, because screens beneath the current one can remain in the document
 * with headings of their own.
 */
const title = (page: Page) => page.locator('main h1:visible');
const field = (page: Page, label: string) => form(page).getByLabel(label, { exact: true });
const items = (page: Page, label: string) => form(page).locator('.vkm-strip').filter({ hasText: label });

test('a new account needs a name, and its creation is confirmed once', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const creations = () => server.requests.to('POST /crmRestApi/resources/latest/accounts');
    await list.open('Accounts');
    await list.press(/^Create/);
    // The focus is compared by the input's name attribute, which shows that typing can begin in
    // the name field without a tap.
    await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('name'))).toBe('OrganizationName');
    await expect.poll(() => title(page).innerText()).toBe('New account');
    // An empty required field isn't marked before the first attempt to save.
    expect(await form(page).locator('.vkm-form-eleme-invalid').count()).toBe(0);
    await list.press('Save');
    await form(page).getByText('1 field to correct').waitFor();
    expect(creations()).toEqual([]);
    await field(page, 'Name').fill('Harbour Ice');
    // The second click of the pair comes while the first save may still be running, and must not
    // create another account.
    await form(page).getByRole('button', { name: 'Save', exact: true }).dblclick();
    const confirmation = page.getByText('Harbour Ice was created');
    // The message disappears after ten seconds.
    await confirmation.first().waitFor();
    await list.waitForScreen('Accounts');
    // Zero is accepted as well as one, since the message may have gone by the time the list is
    // shown. Two would mean that the double click was confirmed twice.
    expect(await confirmation.count()).toBeLessThan(2);
    expect(creations()).toHaveLength(1);
  }, strictServer),
);

test(
  'a new opportunity gets an account, and a main contact that the user creates offline from the form',
  journeyTimeout,
  () =>
    withList(
      async (list, { page, context, server }) => {
        const picker = page.locator('#picker-view');
        const expectTitle = (name: string) => expect.poll(() => title(page).innerText()).toBe(name);
        const creations = (type: string) => server.requests.to(`POST /crmRestApi/resources/latest/${type}`);
        await waitUntilCached(page);
        await list.open('Opportunities');
        await list.press(/^Create/);
        await field(page, 'Name').fill('Ice for the quay');
        await list.press('Account');
        const account = picker.locator('.picker-list > li').first();
        // Read before the click, because choosing an account leaves the picker. The name serves to
        // recognise the account on later screens.
        const accountName = await account.locator('.selector-card-primary-item').innerText();
        await account.click();
        await form(page).getByText(accountName, { exact: true }).waitFor();

        // Forms don't explain a lost connection, but screens that are opened from them may.
        const closeNotice = page.getByRole('button', { name: 'OK', exact: true });
        // Playwright runs the handler whenever the notice is in the way of an action, so the steps
        // below needn't know when it appears. It has to be registered before the connection is
        // cut.
        await page.addLocatorHandler(closeNotice, () => closeNotice.click());
        await context.setOffline(true);
        await list.press('Main contact');
        // Opens a contact form on top of the unfinished opportunity, whose input has to survive
        // until the contact is saved.
        await picker.getByRole('button', { name: /^Create/ }).click();
        await expectTitle('New contact');
        // The account chosen for the opportunity is carried over to the new contact.
        await form(page).getByText(accountName, { exact: true }).waitFor();
        await field(page, 'First name').fill('Maeve');
        await field(page, 'Last name').fill('Tierney');
        await list.press('Save');
        await expectTitle('New opportunity');
        await form(page).getByText('Maeve Tierney', { exact: true }).waitFor();
        // Saving the contact returns to the opportunity form with the contact filled in and the
        // earlier input unchanged.
        expect(await field(page, 'Name').inputValue()).toBe('Ice for the quay');
        await list.press('Save');
        await list.card('Ice for the quay').click();
        await expectTitle('Ice for the quay');

        await context.setOffline(false);
        // Comparing the whole list also rules out a failed first attempt: statuses of 400 and then
        // 201 wouldn't pass. The contact has to be created first, because the opportunity refers
        // to it.
        await expect.poll(() => creations('opportunities').map(({ status }) => status)).toEqual([201]);
        expect(creations('contacts')).toHaveLength(1);
        // This must be the server's key, not the local one.
        expect(creations('opportunities')[0]?.body).toMatchObject({ PrimaryContactId: expect.any(Number) });
        for (const name of [accountName, 'Maeve Tierney'])
          await page.locator('#summary-page').getByText(name, { exact: true }).first().waitFor();
      },
      { phone: cachingPhone },
    ),
);

test("a form doesn't refer to a new contact that the user deletes before saving the form", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Opportunities');
    await list.press(/^Create/);
    await field(page, 'Name').fill('Ice for the quay');
    await list.press('Main contact');
    await page
      .locator('#picker-view')
      .getByRole('button', { name: /^Create/ })
      .click();
    await field(page, 'Last name').fill('Tierney');
    await list.press('Save');
    await form(page).getByText('Tierney', { exact: true }).waitFor();
    // Opens the new contact's own page from within the form, where it can be deleted while the
    // opportunity is still unsaved.
    await list.press('Open');
    await page.locator('#summary-page').getByRole('button', { name: 'Actions' }).first().click();
    await list.press('Delete');
    // The first press chooses the action, the second confirms it.
    await list.press('Delete');
    await expect.poll(() => title(page).innerText()).toBe('New opportunity');
    expect(await form(page).getByText('Tierney', { exact: true }).count()).toBe(0);
    await list.press('Save');
    const creations = () => server.requests.to('POST /crmRestApi/resources/latest/opportunities');
    await expect.poll(creations).toHaveLength(1);
    // expect.anything() matches every value except null and undefined. A body that omits the key
    // or sends null therefore passes, while one that sends a number fails.
    expect(creations()[0]?.body).not.toHaveProperty('PrimaryContactId', expect.anything());
  }),
);

test('a discarded edit changes nothing, and an offline edit is sent once', journeyTimeout, () =>
  withList(
    async (list, { page, context, server }) => {
      // Leaves the form open with the new value in it; saving or discarding is up to the caller.
      const change = async (label: string, value: string) => {
        await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
        await field(page, label).fill(value);
      };
      const save = async () => {
        await list.press('Save');
        await page.locator('#summary-page .summary-facts').first().waitFor();
      };
      const expectTitle = (name: string) => expect.poll(() => title(page).innerText()).toBe(name);
      // A request that has no status yet counts as 0 and so as accepted. That makes the checks for
      // an empty list stricter, as a PATCH still under way fails them too. One refused with 400 is
      // left out.
      const acceptedUpdates = () =>
        server.requests.all.filter(({ method, status = 0 }) => method === 'PATCH' && status < 300);

      await list.open('Opportunities');
      const [name = ''] = await list.waitForTitles();
      await list.card(name).click();
      await expectTitle(name);
      await change('Name', 'Ice for everyone');
      await items(page, 'Products').locator('.card-secondary-item').first().click();
      await field(page, 'Quantity').fill('3');
      // Saves the product's form, which lies on top of the opportunity's. The new quantity goes
      // into the outer form and not to the server, so discarding that form drops both changes.
      await list.press('Save');
      await expect.poll(() => field(page, 'Name').inputValue()).toBe('Ice for everyone');
      await list.press('Back');
      await list.press('Discard');
      await expectTitle(name);
      expect(acceptedUpdates()).toEqual([]);
      await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
      // Saving a form in which nothing was changed must close it without sending a PATCH, even
      // when clicked twice.
      await form(page).getByRole('button', { name: 'Save', exact: true }).dblclick();
      await expectTitle(name);
      expect(acceptedUpdates()).toEqual([]);

      await waitUntilCached(page);
      // The two edits that follow touch different fields and are both made before anything can be
      // sent.
      await list.goOffline();
      await change('Name', 'Ice in the lift');
      await save();
      await expectTitle('Ice in the lift');
      await change('Comments', 'Still in the lift');
      await save();
      // Reloading while offline discards what the page holds in memory, so the title found
      // afterwards must come from storage on the phone.
      await page.reload();
      await list.waitForHome();
      await list.open('Opportunities');
      await list.card('Ice in the lift').click();
      await expectTitle('Ice in the lift');

      await context.setOffline(false);
      // After the reload the app needs the password again before it can send the waiting changes.
      await page.getByLabel('Password', { exact: true }).fill(salesperson.password);
      await list.press('Continue');
      // Searching the combined text of the bodies works whether the changes arrive in one request
      // or in two.
      await expect.poll(() => JSON.stringify(acceptedUpdates().map(({ body }) => body))).toContain('Still in the lift');
      // Flattens the bodies into pairs of field and value. One PATCH with Name and Comments and
      // two PATCHes with one field each both give one pair per field, whereas a repeated change
      // would give a second pair.
      const sentValues = acceptedUpdates().flatMap(({ body }) => Object.entries(Object(body)));
      expect(sentValues.filter(([name]) => name === 'Name')).toEqual([['Name', 'Ice in the lift']]);
      expect(sentValues.filter(([name]) => name === 'Comments')).toEqual([['Comments', 'Still in the lift']]);
    },
    { phone: cachingPhone },
  ),
);

test('a new start time applies to the day to which a colleague has moved the appointment', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const activities = `${server.url}/crmRestApi/resources/latest/activities`;
    // Plays the colleague by calling the server from the test process, outside the page. Without
    // values, JSON.stringify gives undefined and the request has no body, as GET requires.
    const send = async (method: string, path = '', values?: object) => {
      const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
      return (await fetch(`${activities}${path}`, { method, headers, body: JSON.stringify(values) })).json();
    };
    // setHours accepts more than 23 hours and moves on to later days. Day 1 at 9 is hour 33 of
    // today, so tomorrow at 9:00 local time, with the end at hour 34, one hour later. This holds
    // across the end of a month too.
    const toTimes = (day: number, hour: number) => {
      const [start, end] = [hour, hour + 1].map((each) => new Date(new Date().setHours(24 * day + each, 0, 0, 0)));
      return { ActivityStartDate: start?.toISOString(), ActivityEndDate: end?.toISOString() };
    };
    const visit = { ActivityFunctionCode: 'APPOINTMENT', Subject: 'Visit the quay' };
    const { ActivityId } = await send('POST', '', { ...visit, ...toTimes(1, 9) });
    const readTimes = async () => {
      const { ActivityStartDate, ActivityEndDate } = await send('GET', `/${ActivityId}`);
      // Compares points in time, so a different way of writing the same time doesn't matter.
      return [ActivityStartDate, ActivityEndDate].map((time) => Date.parse(time));
    };
    await list.open('Appointments');
    await list.search(visit.Subject);
    await page.locator('main').getByText(visit.Subject, { exact: true }).click();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    const start = await field(page, 'Start').inputValue();
    // A form that is still loading shows the new day.
    await waitForLastRequest(server);
    // The colleague moves the visit from tomorrow at 9 to the day after at 15, while the form
    // still shows the old day.
    await send('PATCH', `/${ActivityId}`, toTimes(2, 15));
    // Replaces just the time at the end of the field's value, so what the user enters is still
    // tomorrow, at 11:00.
    await field(page, 'Start').fill(start.replace(/\d\d:\d\d$/, '11:00'));
    await list.press('Save');
    await page.getByText('Another user has changed the times').first().waitFor();
    // The first save stops at the message without changing the times; the second accepts the
    // combined result.
    await list.press('Save');
    // The day comes from the colleague and the hour from the user: the day after tomorrow, from 11
    // to 12.
    const expected = Object.values(toTimes(2, 11)).map((time) => Date.parse(String(time)));
    await expect.poll(readTimes).toEqual(expected);
  }),
);

test("an amount never gets a colleague's currency without a word", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const path = `${server.url}/crmRestApi/resources/latest/opportunities`;
    const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
    await list.open('Opportunities');
    const [title = ''] = await list.waitForTitles();
    const query = new URLSearchParams({ q: `Name='${title}'` });
    // Finds the deal by its title, which this test leaves unchanged, and so always reads the
    // server's current values.
    const read = async () => (await (await fetch(`${path}?${query}`, { headers })).json()).items[0];
    const { OptyId } = await read();
    // The revenue of a deal with products can't be changed.
    const products = `${path}/${OptyId}/child/ChildRevenue`;
    for (const { RevnId } of (await (await fetch(products, { headers })).json()).items)
      await fetch(`${products}/${RevnId}`, { method: 'DELETE', headers });
    const setCurrency = (CurrencyCode: string) =>
      fetch(`${path}/${OptyId}`, { method: 'PATCH', headers, body: JSON.stringify({ CurrencyCode }) });
    const edit = () => page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    await list.card(title).click();
    // With the page's own requests finished, the route below catches the one that the form makes.
    await waitForLastRequest(server);
    const message = page.getByText('Another user has changed Currency').first();
    let isAnswered = false;
    // The answer to the form's first request arrives after the answer to the save's.
    await page.route(
      (url) => url.search.includes(`OptyId%3D${OptyId}`),
      async (route) => {
        // Fetches the answer right away, while the currency is still the old one, but holds it
        // until the message is shown. The form thus receives outdated data after newer data. Later
        // requests pass freely, because the route applies once.
        const response = await route.fetch();
        await message.waitFor();
        await route.fulfill({ response });
        isAnswered = true;
      },
      { times: 1 },
    );
    await edit();
    // The form already shows the currency from the phone, although its request is being held.
    await expect.poll(() => field(page, 'Currency').inputValue()).toBe('Euro');
    // The held answer has to be fetched before the currency changes, or it would contain the new
    // one and prove nothing.
    await waitForLastRequest(server);
    await setCurrency('GBP');
    await field(page, 'Revenue').fill('125000');
    await list.press('Save');
    await message.waitFor();
    await expect.poll(() => isAnswered).toBe(true);
    // Checked after the late answer has been delivered: it must not bring the euro back.
    await expect.poll(() => field(page, 'Currency').inputValue()).toBe('British pound');
    // The first save is stopped by the message, so the amount isn't stored until the user has seen
    // the new currency and saves again.
    expect(await read()).not.toMatchObject({ Revenue: 125_000 });
    await list.press('Save');
    await expect.poll(read).toMatchObject({ Revenue: 125_000, CurrencyCode: 'GBP' });

    await list.goOffline();
    await edit();
    await field(page, 'Revenue').fill('130000');
    await list.press('Save');
    // The user's amount was entered in pounds and is waiting on the phone when the colleague
    // switches to dollars.
    await setCurrency('USD');
    await page.context().setOffline(false);
    // The amount takes its currency along: the server ends up with 130000 in pounds, not with the
    // same figure in dollars.
    await expect.poll(read).toMatchObject({ Revenue: 130_000, CurrencyCode: 'GBP' });
  }),
);
