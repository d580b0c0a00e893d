/*
 * Checks that unfinished forms come back after the phone ends the app, and that finishing them has
 * its effect once. Journeys start signed in on the home screen, fill in a form, end the app with
 * endInBackground or endBeforeStoring, sign in again and answer the question about the draft.
 * Several tests rely on the app asking about the oldest draft first: they leave a newer draft, and
 * if that one is offered, the older one is gone. Where the server's content matters, the tests
 * read it with requests of their own, not through the app.
 */
import { type CrmServer, createSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { endInBackground, watchDatabases } from './support/background.ts';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { type Journey, runJourney } from './support/journey.ts';
import { journeyTimeout, ListPage } from './support/listPage.ts';
import { salesperson, signIn } from './support/signIn.ts';

/** Two days old, so that several calls are over at any time of day. */
const seed = createSeed({ today: new Date(Date.now() - 2 * 86_400_000) });
/**
 * The test with two users needs two different people here, so the seed must have a second user.
 */
const administrator = seed.users[1] ?? salesperson;

const runFromHome = (walk: (list: ListPage, journey: Journey) => Promise<void>, phone = {}) =>
  runJourney(
    async (journey) => {
      // Set up before the sign-in, so that the watch is in place before a walk calls
      // endInBackground.
      await watchDatabases(journey.page);
      const list = new ListPage(journey.page);
      await list.signIn();
      await walk(list, journey);
    },
    { phone, server: { seed } },
  );

/**
 * The match is exact because labels overlap: "Name" would otherwise also find "First name" and
 * "Last name" on a contact's form.
 */
const field = (page: Page, label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
const restoreQuestion = (page: Page) => page.locator('.vkm-modal').filter({ hasText: 'Pick up where you left off?' });

/** Starts a call report, and has the phone end the app before it is saved. */
async function writeReport(page: Page, list: ListPage, text: string): Promise<void> {
  await list.open('Calls to log');
  await list.waitForTitles();
  await list.cards.first().click();
  await field(page, 'Description').fill(text);
  await endInBackground(page);
}

/**
 * Asks the server and not the app, so reports that still wait on the device don't count. The text
 * goes between single quotes in the query and therefore must not contain an apostrophe.
 */
async function countReports({ url }: CrmServer, text: string): Promise<number> {
  const query = `q=${encodeURIComponent(`ActivityDescription='${text}'`)}`;
  const address = `${url}/crmRestApi/resources/latest/activities?${query}`;
  return (await (await fetch(address, { headers: signInHeaders })).json()).items.length;
}

test.for(['online', 'offline'])(
  'a call report that was interrupted because the phone ended the app is restored and saved once, %s',
  journeyTimeout,
  (network) =>
    runFromHome(async (list, { page, context, server }) => {
      const text = 'Two freezers before the summer';
      await list.open('Calls to log');
      await list.waitForTitles();
      if (network === 'offline') {
        // The app has to start again without a network, so the cache must be complete before the
        // connection goes.
        await waitUntilCached(page);
        await list.goOffline();
      }
      await writeReport(page, list, text);
      // Offline, the app doesn't ask the user to sign in.
      if (network === 'online') await signIn(page);
      await restoreQuestion(page).getByText('New call report').waitFor();
      await list.press('Continue');
      await expect.poll(() => field(page, 'Description').inputValue()).toBe(text);
      // Trying to leave and then staying must not cost the restored draft its content or its later
      // save.
      await list.press('Back');
      await list.press('Keep editing');
      await list.press('Save');
      await list.waitForHome();
      if (network === 'offline') {
        await context.setOffline(false);
        await page.reload();
        await signIn(page);
      }
      // The poll ends as soon as one report has arrived, so it can't notice a second one that
      // comes later. The count at the end of the test does that, after another restart.
      await expect.poll(() => countReports(server, text), { timeout: 60_000 }).toBe(1);

      // The app asks about the oldest draft first, so this fails if the saved report still had one.
      await writeReport(page, list, 'And a cold room');
      await signIn(page);
      await list.press('Continue');
      await expect.poll(() => field(page, 'Description').inputValue()).toBe('And a cold room');
      expect(await countReports(server, text)).toBe(1);
    }, cachingPhone),
);

test('a recommendation that the user was following is done after a restart', journeyTimeout, () =>
  runFromHome(async (list, { page, server }) => {
    await list.press('Act on this');
    await field(page, 'Description').fill('Ask about the compressor');
    await endInBackground(page);
    await signIn(page);
    await list.press('Continue');
    await list.press('Save');
    // The form that is saved is a call report, but the recommendation needs a PATCH of its own.
    // The draft must therefore remember across the restart which recommendation it came from.
    const answers = () => server.requests.to('PATCH /crmRestApi/*').map(({ body }) => body);
    await expect.poll(answers).toContainEqual(expect.objectContaining({ RecipientResponseCode: 'ACTED_ON' }));
  }, cachingPhone),
);

test('the assistant knows that a form it had opened was saved after a restart', journeyTimeout, () =>
  runFromHome(async (list, { page }) => {
    await list.press('Assistant');
    const words = page.getByRole('textbox', { name: 'Ask about your records' });
    await words.fill('log a call with Marta Silva, she needs the warranty papers');
    await words.press('Enter');
    // Replaces the description after the assistant has opened the form, so the draft holds an edit
    // by the user as well as the link to the conversation.
    await field(page, 'Description').fill('Papers for both compressors');
    await endInBackground(page);
    await signIn(page);
    await list.press('Continue');
    await list.press('Save');
    await list.press('Assistant');
    // The message must appear in the conversation, although the form was opened before the restart
    // and saved after it.
    await page.getByRole('log', { name: 'Assistant' }).getByText('The call report was saved.').waitFor();
  }, cachingPhone),
);

test('a discarded draft is gone, and so is the draft of a user who has signed out', journeyTimeout, () =>
  runFromHome(async (list, { page }) => {
    const restoreDescription = async (user = salesperson) => {
      await signIn(page, user);
      await restoreQuestion(page).waitFor();
      await list.press('Continue');
      await field(page, 'Description').waitFor();
      return field(page, 'Description').inputValue();
    };
    await writeReport(page, list, 'Discarded');
    await signIn(page);
    await restoreQuestion(page).getByRole('button', { name: 'Discard' }).click();

    await writeReport(page, list, 'Left with a sign-out');
    await signIn(page);
    // Without an answer, the app asks again at the next start.
    await restoreQuestion(page).waitFor();
    // Escape closes the question without discarding the draft, so it's left to the sign-out to
    // remove it.
    await page.keyboard.press('Escape');
    await list.open('Settings');
    await list.press('Sign out');
    await signIn(page);

    await writeReport(page, list, 'Of the salesperson');
    await signIn(page, administrator);
    await writeReport(page, list, 'Of the administrator');
    // The administrator's draft is the newest of those written here. If an older one were offered
    // to this user, it would come first and its text would appear instead.
    expect(await restoreDescription(administrator)).toBe('Of the administrator');
  }),
);

test('a draft is offered again on its form, but not after the same call was reported', journeyTimeout, () =>
  runFromHome(async (list, { page, server }) => {
    // Declines the question at the start, then opens the first call, where the question must come
    // up a second time.
    const openAgain = async () => {
      await signIn(page);
      await restoreQuestion(page).waitFor();
      await page.keyboard.press('Escape');
      // Without this wait, the last waitFor could find the first question while it is still
      // closing, and pass although the form never asked.
      await restoreQuestion(page).waitFor({ state: 'detached' });
      await list.open('Calls to log');
      await list.waitForTitles();
      await list.cards.first().click();
      await restoreQuestion(page).waitFor();
    };
    await writeReport(page, list, 'Two freezers');
    await openAgain();
    await list.press('Continue');
    await expect.poll(() => field(page, 'Description').inputValue()).toBe('Two freezers');
    // Goes back and stays once more before the next end, to show that a continued draft is still
    // kept when the app ends again.
    await list.press('Back');
    await list.press('Keep editing');
    await endInBackground(page);

    await openAgain();
    await page.keyboard.press('Escape');
    // Declining the question on the form leaves an empty report, so the user can write a different
    // one for the same call.
    expect(await field(page, 'Description').inputValue()).toBe('');
    await field(page, 'Description').fill('Three freezers');
    await list.press('Save');
    await list.waitForTitles();
    await page.reload();
    await signIn(page);
    // The app asks about the oldest draft first.
    await writeReport(page, list, 'Another call');
    await signIn(page);
    await list.press('Continue');
    // The draft "Two freezers" is older than this one. If saving "Three freezers" had left it in
    // place, it would be offered here.
    await expect.poll(() => field(page, 'Description').inputValue()).toBe('Another call');
    expect(await countReports(server, 'Two freezers')).toBe(0);
  }),
);

test("an unfinished address is restored, with the account's form below it", journeyTimeout, () =>
  runFromHome(async (list, { page }) => {
    // Polls the visible heading, because the account's form stays below the address and would have
    // a heading of its own.
    const expectTitle = (name: string) => expect.poll(() => page.locator('main h1:visible').innerText()).toBe(name);
    await list.open('Accounts');
    await list.waitForTitles();
    await list.cards.first().click();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
    await field(page, 'Name').fill('Quay Ice');
    await list.press('Add address');
    await expectTitle('New address');
    await field(page, 'Address line 1').fill('7 Quay Street');
    // The second time, the account's form hasn't been visible since the first restart.
    for (let kills = 0; kills < 2; kills++) {
      await endInBackground(page);
      await signIn(page);
      // The question names both forms, from the bottom to the top. Both show the new name "Quay
      // Ice", which hasn't been saved anywhere but in the draft.
      await restoreQuestion(page).getByText('Edit account: Quay Ice New address: Quay Ice').waitFor();
      await list.press('Continue');
      await expect.poll(() => field(page, 'Address line 1').inputValue()).toBe('7 Quay Street');
    }
    await list.press('Back');
    // Discards only the address. The account's form must then appear with its own unsaved name,
    // which shows that the two forms were restored separately.
    await list.press('Discard');
    await expectTitle('Edit account');
    expect(await field(page, 'Name').inputValue()).toBe('Quay Ice');
  }),
);

test(
  'a contact that is created for an opportunity becomes its main contact, even after a restart',
  journeyTimeout,
  () =>
    runFromHome(async (list, { page }) => {
      await list.open('Opportunities');
      await list.press(/^Create/);
      await field(page, 'Name').fill('Ice for the quay');
      await list.press('Main contact');
      // Limits the search to the picker, because the list of opportunities has a button that
      // starts with the same word.
      await page
        .locator('#picker-view')
        .getByRole('button', { name: /^Create/ })
        .click();
      await field(page, 'First name').fill('Maeve');
      await field(page, 'Last name').fill('Tierney');
      // The second round ends an app that was itself restored, so the draft must be kept again
      // from restored forms.
      for (let kills = 0; kills < 2; kills++) {
        await endInBackground(page);
        await signIn(page);
        await restoreQuestion(page).waitFor();
        await list.press('Continue');
        await expect.poll(() => field(page, 'Last name').inputValue()).toBe('Tierney');
      }
      await list.press('Save');
      // Saving the contact returns to the opportunity, which must have received the new contact
      // and kept the name typed before the restarts.
      await page.locator('#edit-view').getByText('Maeve Tierney', { exact: true }).waitFor();
      expect(await field(page, 'Name').inputValue()).toBe('Ice for the quay');
    }),
);

test('people who are created or found within a call report are added to it, even after a restart', journeyTimeout, () =>
  runFromHome(async (list, { page }) => {
    const contacts = page.locator('#edit-view .vkm-strip').filter({ hasText: 'Contacts' }).locator('.card');
    // Leaves the contact's form open and unsaved, so that the caller can end the app or save in
    // its own way.
    const create = async (firstName: string, lastName: string) => {
      await list.press('Add contacts');
      await page.locator('.vkm-modal:visible').getByText('Create a new one').click();
      await field(page, 'First name').fill(firstName);
      await field(page, 'Last name').fill(lastName);
    };
    await list.open('Calls to log');
    await list.waitForTitles();
    // It has no account, which the new contact would get.
    // In the evening, there's also today's call.
    await list.cards.filter({ hasText: 'Team call' }).first().click();
    await field(page, 'Description').fill('Two freezers');
    await create('Maeve', 'Tierney');
    await endInBackground(page);
    await signIn(page);
    await list.press('Continue');
    await expect.poll(() => field(page, 'Last name').inputValue()).toBe('Tierney');
    // The call has no account to pass on, so the test picks one for the contact before saving it.
    await list.press('Account');
    await page.locator('#picker-view .picker-list > li').first().click();
    await list.press('Save');
    await contacts.getByText('Maeve Tierney').waitFor();

    // Saving a name that exists brings up the duplicates, and the existing person is chosen there.
    // The first round adds Aoife to Maeve, which makes two cards. The second chooses Aoife again,
    // and the count must stay at two.
    for (let times = 0; times < 2; times++) {
      await create('Aoife', 'Brennan');
      await list.press('Save');
      await page
        .locator('.edit-duplicates')
        .getByRole('button', { name: 'Aoife Brennan', exact: true })
        .first()
        .press('Enter');
      await contacts.getByText('Aoife Brennan').waitFor();
      expect(await contacts.count()).toBe(2);
    }
    expect(await field(page, 'Description').inputValue()).toBe('Two freezers');
  }),
);

/** Ends the app once when it's about to queue a change that contains the text. */
async function endBeforeStoring(page: Page, text: string): Promise<void> {
  // The function runs in the page, where variables of the test don't exist, so the text is handed
  // over as an argument. The script takes effect from the next load on, hence the reload at the
  // end.
  await page.addInitScript((part) => {
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (...message: readonly unknown[]) {
      // JSON.stringify returns undefined for a message that is undefined, and includes would then
      // throw.
      const content = JSON.stringify(message[0]) ?? '';
      const isChange = content.includes('INSERT INTO pending_transaction_q') && content.includes(part);
      if (!isChange || window.name === 'restarted') return Reflect.apply(postMessage, this, message);
      // The window's name outlasts a reload, unlike variables of the page. It marks that the app
      // was ended, so the same change goes through after the restart.
      window.name = 'restarted';
      // The message isn't passed on to the worker, so this change never reaches the database.
      location.reload();
    };
  }, text);
  await page.reload();
  await signIn(page);
}

test("a call whose notes the device couldn't store in time is offered again, and logged once", journeyTimeout, () =>
  runFromHome(async (list, { page, server }) => {
    const text = 'Two freezers before the summer';
    // The call is stored before its notes, so the app ends between the two.
    await endBeforeStoring(page, text);
    const interactions = 'POST /crmRestApi/resources/latest/interactions';
    // Keeps the stored call on the device until restoreServer is called, so that the pending
    // changes can be counted before any of them is sent.
    const restoreServer = server.fail({ on: interactions, drop: 'before the work', times: Number.POSITIVE_INFINITY });
    await list.open('Accounts');
    const [account = ''] = await list.waitForTitles();
    await list.act(account, 'Log a call');
    await field(page, 'Notes').fill(text);
    await field(page, 'Outcome').click();
    await page.getByText('Left a message', { exact: true }).click();
    // The page reloads in the middle of this click, so Playwright must not wait for what follows
    // it.
    await page.getByRole('button', { name: 'Save', exact: true }).click({ noWaitAfter: true });
    await signIn(page);
    await restoreQuestion(page).getByText('Log a call').waitFor();
    await list.press('Continue');
    await expect.poll(() => field(page, 'Notes').inputValue()).toBe(text);
    await list.press('Save');
    await list.waitForHome();
    // The device continues with the stored call, instead of storing it twice.
    await page.evaluate(() =>
      document.querySelector('#globalBody')?.dispatchEvent(new CustomEvent('showPendingSync', { bubbles: true })),
    );
    // One card means that the second save continued the stored call. A call stored twice would
    // show as two.
    await expect.poll(() => page.locator('.sync-card').count()).toBe(1);
    restoreServer();
    const readNew = async (type: string) => {
      // Skips as many records as the seed has, so that only those created during the test come
      // back.
      const offset = seed.resources[type]?.records.length;
      const address = `${server.url}/crmRestApi/resources/latest/${type}?offset=${offset}`;
      return (await (await fetch(address, { headers: signInHeaders })).json()).items;
    };
    await expect.poll(() => readNew('wrapUps'), { timeout: 60_000 }).toMatchObject([{ CallNotes: text }]);
    // The notes have arrived by now, so the call that they belong to must be there too, and only
    // once.
    expect(await readNew('interactions')).toHaveLength(1);
  }),
);

test("a note that the device couldn't store in time is offered again, and saved once", journeyTimeout, () =>
  runFromHome(async (list, { page, server }) => {
    const text = 'Two freezers before the summer';
    // Notes are stored and sent in base64, so both the trigger for the restart and the count on
    // the server look for the encoded text.
    const encoded = Buffer.from(text).toString('base64');
    await endBeforeStoring(page, encoded);
    await list.open('Accounts');
    const [account = ''] = await list.waitForTitles();
    await list.card(account).click();
    const notes = page.locator('#summary-page .vkm-strip').filter({ hasText: 'Notes' }).first();
    await notes.getByRole('button', { name: 'Add', exact: true }).click();
    const editor = page.getByRole('textbox', { name: 'Note text' });
    await editor.fill(text);
    await page.getByRole('button', { name: 'Create', exact: true }).click({ noWaitAfter: true });
    await signIn(page);
    await restoreQuestion(page).getByText(`New note: ${account}`).waitFor();
    await list.press('Continue');
    await expect.poll(() => editor.innerText()).toBe(text);
    await list.press('Create');
    const countNotes = async () => {
      const address = `${server.url}/crmRestApi/resources/latest/accounts?expand=Note&limit=500`;
      // Splitting at the encoded text gives one part more than it has occurrences: a single note
      // yields two parts, and so 1.
      return (await (await fetch(address, { headers: signInHeaders })).text()).split(encoded).length - 1;
    };
    await expect.poll(countNotes, { timeout: 60_000 }).toBe(1);
  }),
);

test('the draft of a new account is offered until the user chooses the existing one instead', journeyTimeout, () =>
  runFromHome(async (list, { page }) => {
    const create = async (name: string) => {
      await list.open('Accounts');
      await list.waitForTitles();
      await list.press(/^Create/);
      await field(page, 'Name').fill(name);
    };
    await list.open('Accounts');
    const [existing = ''] = await list.waitForTitles();
    // Uses the name of an existing account on purpose, so that saving brings up the duplicates
    // instead of creating a record.
    await create(existing);
    await list.press('Save');
    const duplicate = page.locator('.edit-duplicates').getByRole('button', { name: existing, exact: true });
    await duplicate.waitFor();
    await endInBackground(page);
    await signIn(page);
    await restoreQuestion(page).getByText(`New account: ${existing}`).waitFor();
    await list.press('Continue');
    // Saves the restored form again to get back to the list of duplicates, where the user now
    // takes the existing account.
    await list.press('Save');
    await duplicate.press('Enter');
    await page.getByRole('heading', { level: 1, name: existing, exact: true }).waitFor();
    // The app asks about the oldest draft first.
    await endInBackground(page);
    await signIn(page);
    await create('Quay Ice');
    await endInBackground(page);
    await signIn(page);
    // The draft with the existing name would be the older one, so it would be offered here if
    // choosing the duplicate hadn't removed it.
    await restoreQuestion(page).getByText('New account: Quay Ice').waitFor();
  }),
);
