/*
 * Logs calls and writes reports through the form, and checks that the server ends up with the
 * right records however the app was interrupted. A logged call consists of two records, an
 * interaction and a wrap-up with its notes, linked by `InteractionId`; a report is an activity
 * that refers to its appointment. The tests share one set of sample data, so `readNew` can tell
 * what a test has added. Typical steps are to fill the form, disturb the app by going offline,
 * reloading or refusing a request, and poll the server until the records fit together.
 */
import type { CrmServer } from 'crm-server';
import { createSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { runJourney } from './support/journey.ts';
import { journeyTimeout, ListPage, withList } from './support/listPage.ts';
import { signIn } from './support/signIn.ts';

/**
 * Each server that gets this seed starts from the same records, and `readNew` counts on that. The
 * date lies two days back, so that the sample calls are over.
 */
const seed = createSeed({ today: new Date(Date.now() - 2 * 86_400_000) });

/** Returns the records that aren't part of the sample data. */
async function readNew(server: CrmServer, type: string): Promise<readonly Record<string, unknown>[]> {
  // New records are expected behind the existing ones, so the offset skips the sample data. With
  // 40 sample records, reading starts at the 41st, and an empty result means that nothing was
  // added.
  const address = `${server.url}/crmRestApi/resources/latest/${type}?offset=${seed.resources[type]?.records.length}`;
  return (await (await fetch(address, { headers: signInHeaders })).json()).items;
}

/**
 * Limited to the form, because the list behind it can contain the same labels. The exact match
 * keeps longer labels that merely contain the text out.
 */
const field = (page: Page, label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });

/**
 * Fills in a call form that is already open and saves it. It doesn't wait for the result, so the
 * caller has to wait for the list, a message or the server.
 */
async function logCall(page: Page, notes: string): Promise<void> {
  await field(page, 'Notes').fill(notes);
  // The outcome can appear as a button or as a labelled field, so whichever is found first is
  // used.
  await page.locator('#edit-view').getByRole('button', { name: 'Outcome' }).or(field(page, 'Outcome')).first().click();
  await page.getByText('Left a message', { exact: true }).click();
  // The double click stands for an impatient user. It must not log the call twice, which the tests
  // notice by counting the records.
  await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
}

/**
 * Opens the page of pending changes through the app's own event, without going through a menu. The
 * event has to bubble to be noticed by listeners further up in the document.
 */
const openPendingChanges = (page: Page) =>
  page.evaluate(() =>
    document.querySelector('#globalBody')?.dispatchEvent(new CustomEvent('showPendingSync', { bubbles: true })),
  );

test('a logged call creates one interaction with one wrap-up, online and offline', journeyTimeout, () =>
  withList(
    async (list, { page, server, context }) => {
      await list.open('Accounts');
      const [account = ''] = await list.waitForTitles();
      await list.act(account, 'Log a call');
      await field(page, 'Notes').waitFor();
      await logCall(page, 'Wants two more freezers');
      await list.waitForScreen('Accounts');
      // Builds one row per wrap-up: the number of new interactions, the account of the interaction
      // it belongs to, its notes and its outcome. Notes without a matching interaction would show
      // up with an undefined account.
      const readLogged = async () => {
        const [interactions, wrapUps] = await Promise.all(
          ['interactions', 'wrapUps'].map((type) => readNew(server, type)),
        );
        return wrapUps?.map(({ InteractionId, CallNotes, ResolutionCd }) => {
          const owners = interactions?.filter((each) => each.InteractionId === InteractionId) ?? [];
          return [interactions?.length, owners[0]?.AccountPartyUniqueName, CallNotes, ResolutionCd];
        });
      };
      const firstCall = [account, 'Wants two more freezers', 'MESSAGE'];
      // The leading 1 is the number of interactions, so the double click has created a single
      // call.
      await expect.poll(readLogged).toEqual([[1, ...firstCall]]);

      const [{ InteractionId = '' } = {}] = await readNew(server, 'interactions');
      const link = `vkm://?entity=interactions&key=${InteractionId}&action=edit`;
      // Opens the saved call for editing in the way a link from outside would, through the app's
      // global handler.
      await page.evaluate((address) => globalThis.handleOpenURL?.(address), link);
      await expect.poll(() => field(page, 'Notes').inputValue()).toBe('Wants two more freezers');
      expect(await field(page, 'Account').count()).toBe(0);
      await field(page, 'Notes').fill('Wants three more freezers');
      await list.press('Save');
      await list.waitForScreen('Accounts');
      // Changes the expected row for the rest of the test. The count stays 1, because editing must
      // change the existing records and not add new ones.
      firstCall[1] = 'Wants three more freezers';
      await expect.poll(readLogged).toEqual([[1, ...firstCall]]);

      // Offline, only pages that were opened before can be loaded here.
      await openPendingChanges(page);
      await page.getByText('No pending changes').waitFor();
      await list.press('Back');
      await list.open('Calls to log');
      const calls = await list.waitForTitles();
      const call = 'Compressor quote review';
      await list.goOffline();
      await list.act(call, 'Log a call');
      await expect.poll(() => field(page, 'Subject').inputValue()).toBe(call);
      // The form gets just the subject from the card's title, but has to show the opportunity of
      // the appointment as well, even offline.
      const appointment = seed.resources.activities?.records.find(({ Subject }) => Subject === call);
      await page.locator('#edit-view').getByText(String(appointment?.OpportunityName), { exact: true }).waitFor();
      await logCall(page, 'Nobody at the gate');
      await list.waitForScreen('Calls to log');
      const otherCalls = calls.filter((subject) => subject !== call);
      // The call is no longer offered, although the server hasn't heard of the log yet.
      await expect.poll(() => list.titles()).toEqual(otherCalls);

      await openPendingChanges(page);
      await page.locator('.sync-card').filter({ hasText: call }).waitFor();
      // The call contains its notes.
      expect(await page.locator('.sync-card').count()).toBe(1);
      await page.locator('.sync-card .card-contextual-actions').click();
      await page.getByText('Discard this change', { exact: true }).last().click();
      // Discarding needs two steps: the menu entry and then the confirmation.
      await page.getByText('Discard', { exact: true }).last().click();
      await page.getByText('No pending changes').waitFor();
      await list.press('Back');
      // With the change discarded, the appointment has to be offered again in its old place.
      await expect.poll(() => list.titles()).toEqual(calls);
      await list.act(call, 'Log a call');
      await logCall(page, 'Nobody at the gate');
      await expect.poll(() => list.titles()).toEqual(otherCalls);
      await list.open('Accounts');
      await context.setOffline(false);
      // Both rows begin with 2, the total number of interactions. If the discarded attempt had
      // been sent as well, they would begin with 3.
      await expect.poll(readLogged).toEqual([
        [2, ...firstCall],
        [2, expect.any(String), 'Nobody at the gate', 'MESSAGE'],
      ]);
      const sentBodies = () => JSON.stringify(server.requests.all.map(({ body }) => body));
      await expect.poll(sentBodies).toContain('"DismissFlag":true');
      const address = `${server.url}/crmRestApi/resources/latest/activities/${appointment?.ActivityId}`;
      // Apart from the notes, the appointment itself must be completed and linked to the second
      // new interaction, which has index 1.
      expect(await (await fetch(address, { headers: signInHeaders })).json()).toMatchObject({
        StatusCode: 'COMPLETE',
        InteractionId: (await readNew(server, 'interactions'))[1]?.InteractionId,
      });
      await list.open('Calls to log');
      // The call must stay away after the list has been loaded again with a connection, not just
      // while the change was waiting.
      await expect.poll(() => list.titles()).toEqual(otherCalls);
    },
    { server: { seed } },
  ),
);

test("the notes of a call aren't lost if the app ends while they are being saved", journeyTimeout, () =>
  withList(
    async (list, { page, server, context }) => {
      const interactions = 'POST /crmRestApi/resources/latest/interactions';
      await list.open('Accounts');
      const [account = ''] = await list.waitForTitles();
      // The form opens while the server refuses its lookups. They become available again only when
      // `restoreResponses` is called.
      const restoreResponses = server.fail({
        on: 'GET /crmRestApi/resources/latest/lookups',
        status: 503,
        times: Number.POSITIVE_INFINITY,
      });
      await list.act(account, 'Log a call');
      await field(page, 'Notes').waitFor();
      // In a form, a lost connection shows no alert that would have to be closed.
      await context.setOffline(true);
      await page.locator('kx-vkm-sync-banner').getByText('Offline', { exact: true }).waitFor();
      restoreResponses();
      await context.setOffline(false);
      // The form has to recover by itself when the connection returns. Its default direction shows
      // that this has happened, and the call is filled in only afterwards.
      await expect.poll(() => field(page, 'Direction').inputValue()).toBe('Outbound');
      // Holds the answer to the interaction back for five seconds, which leaves time to end the
      // app in between.
      server.fail({ on: interactions, delay: 5000 });
      await logCall(page, 'Wants two more freezers');
      // The reload has to come after the request has reached the server and before its answer,
      // which is the moment when the notes could get lost.
      await expect.poll(() => server.requests.to(interactions)).toHaveLength(1);
      await page.reload();
      await signIn(page);
      // Lists for each note which of the new calls it belongs to. `[true]` stands for a single
      // call that owns the note, while a call that was sent twice would give two entries.
      const readLogged = async () => {
        const calls = await readNew(server, 'interactions');
        const notes = await readNew(server, 'wrapUps');
        return notes.map(({ InteractionId, CallNotes }) => [
          CallNotes,
          calls.map((call) => call.InteractionId === InteractionId),
        ]);
      };
      // The app sends the rest after the restart by itself, so this gets more time than usual.
      await expect.poll(readLogged, { timeout: 90_000 }).toEqual([['Wants two more freezers', [true]]]);
    },
    { server: { seed } },
  ),
);

test(
  'a call that the server refuses leaves no notes on the server, and is logged only once when the user saves it again',
  journeyTimeout,
  () =>
    withList(
      async (list, { page, server }) => {
        const reason = 'The month is closed';
        // Nothing is said about repetition here, and the second attempt below is expected to
        // succeed.
        server.fail({
          on: 'POST /crmRestApi/resources/latest/interactions',
          status: 400,
          body: { 'o:errorDetails': [{ detail: reason }] },
        });
        await list.open('Accounts');
        const [account = ''] = await list.waitForTitles();
        await list.act(account, 'Log a call');
        await logCall(page, 'Wants two more freezers');
        await page.getByText(reason).waitFor();
        // Notes without their call would be useless, so they must not have been sent.
        await expect.poll(() => readNew(server, 'wrapUps')).toEqual([]);
        // The form stays open with the user's text, so that it can be saved again without typing.
        expect(await field(page, 'Notes').inputValue()).toBe('Wants two more freezers');
        await list.press('Save');
        await list.waitForScreen('Accounts');
        const readLogged = async () => {
          const [calls, notes] = [await readNew(server, 'interactions'), await readNew(server, 'wrapUps')];
          return [calls.length, notes.map(({ CallNotes, InteractionId }) => [CallNotes, InteractionId])];
        };
        // One call with one note: the refused attempt has left nothing behind, and the second one
        // wasn't doubled.
        await expect.poll(readLogged).toEqual([1, [['Wants two more freezers', expect.any(Number)]]]);
      },
      { server: { seed } },
    ),
);

test(
  'a logged call opens offline, and a refused call is sent again when the user corrects only its notes',
  journeyTimeout,
  () =>
    withList(
      async (list, { page, server, context }) => {
        // Opens a call by its key, like a link from outside the app.
        const show = (call: string) =>
          page.evaluate((link) => globalThis.handleOpenURL?.(link), `vkm://?entity=interactions&key=${call}`);
        // Appends the action to the key. For the key 7, the link ends with `key=7&action=edit`.
        const edit = (key: unknown) => show(`${key}&action=edit`);
        const expectNotes = (notes: string) => expect.poll(() => field(page, 'Notes').inputValue()).toBe(notes);
        await list.open('Accounts');
        const [account = ''] = await list.waitForTitles();
        await list.act(account, 'Log a call');
        await logCall(page, 'Wants two more freezers');
        await list.waitForScreen('Accounts');
        // Waits for the notes because they depend on the call: when they have arrived, the
        // interaction can be read as well.
        await expect.poll(async () => (await readNew(server, 'wrapUps')).length).toBe(1);
        const [{ InteractionId } = {}] = await readNew(server, 'interactions');
        // Opens the form, then the details and the pending changes while there is a connection,
        // since these pages are needed offline later.
        await edit(InteractionId);
        await expectNotes('Wants two more freezers');
        await list.press('Back');
        await show(String(InteractionId));
        await page.locator('#summary-page').getByText('Wants two more freezers').waitFor();
        await list.press('Back');
        await openPendingChanges(page);
        await page.getByText('No pending changes').waitFor();
        await list.press('Back');

        await list.goOffline();
        await edit(InteractionId);
        // The notes have to come from the phone now, though they belong to a record that is
        // already on the server.
        await expectNotes('Wants two more freezers');
        await list.press('Back');
        await list.act(account, 'Log a call');
        await logCall(page, 'No');
        await list.waitForScreen('Accounts');
        const reason = 'These notes are too short';
        const body = { 'o:errorDetails': [{ detail: reason }] };
        // Set before the connection returns, so that the first attempt to send the waiting call is
        // the one that gets refused.
        server.fail({ on: 'POST /crmRestApi/resources/latest/interactions', status: 400, body });
        await context.setOffline(false);
        await page.locator('kx-vkm-sync-banner').getByText('1 change didn’t sync').click();
        // Finds the card by the reason for the refusal, which it has to show together with the
        // account.
        const refused = page.locator('.sync-card').filter({ hasText: reason });
        await refused.getByText(account, { exact: true }).waitFor();
        await refused.locator('.card-contextual-actions').click();
        await list.press('Edit');
        await expectNotes('No');
        // Nothing but the notes is changed, and these belong to the wrap-up, while it was the
        // interaction that was refused. Saving still has to send both.
        await field(page, 'Notes').fill('Nobody at the gate');
        await list.press('Save');
        await page.getByText('No pending changes').waitFor();
        const notes = (await readNew(server, 'wrapUps')).map(({ CallNotes }) => CallNotes);
        // The rejected text isn't among the notes, so the correction has replaced it before
        // anything was stored.
        expect(notes).toEqual(['Wants two more freezers', 'Nobody at the gate']);
      },
      { server: { seed } },
    ),
);

test('a call logged offline can be moved to another account if a colleague has deleted its own', journeyTimeout, () =>
  withList(
    async (list, { page, server, context }) => {
      await list.open('Accounts');
      const [deleted = '', account = ''] = await list.waitForTitles();
      // Offline, only pages that were opened before can be loaded here.
      await openPendingChanges(page);
      await page.getByText('No pending changes').waitFor();
      await list.press('Back');
      // Opens the form and its list of accounts once and leaves both without a change, so that
      // they can be used offline.
      await list.act(deleted, 'Log a call');
      await field(page, 'Notes').waitFor();
      await page.locator('#edit-view').getByText(deleted, { exact: true }).click();
      await list.card(account).waitFor();
      await list.press('Back');
      await field(page, 'Notes').waitFor();
      await list.press('Back');
      await list.goOffline();
      await list.act(deleted, 'Log a call');
      await logCall(page, 'Wants two more freezers');
      await list.waitForScreen('Accounts');
      // The list shows names, but the server is addressed by key, so the key is looked up in the
      // sample data.
      const key = seed.resources.accounts?.records.find(
        ({ OrganizationName }) => OrganizationName === deleted,
      )?.PartyId;
      // Happens while the phone is offline, so the app still believes that the account exists when
      // the call is logged.
      await fetch(`${server.url}/crmRestApi/resources/latest/accounts/${key}`, {
        method: 'DELETE',
        headers: signInHeaders,
      });
      await context.setOffline(false);
      await page.locator('kx-vkm-sync-banner').getByText('1 change didn’t sync').click();
      // Waits for the reason, since the call has to be kept with an explanation and not dropped.
      const refused = page.locator('.sync-card').filter({ hasText: 'Another user has deleted' });
      await refused.locator('.card-contextual-actions').click();
      await list.press('Edit');
      // The form itself can't show what has to be corrected.
      await page.locator('#edit-view').waitFor();
      await page.getByText('Another user has deleted').last().waitFor();
      // Opens the choice of accounts from within the form. The click on the other account's card
      // then replaces the deleted one.
      await page.locator('#edit-view').getByText(deleted, { exact: true }).click();
      await list.card(account).click();
      await list.press('Save');
      await page.getByText('No pending changes').waitFor();
      // Exactly one call may exist, under the new account, and the notes have to be there too.
      expect(await readNew(server, 'interactions')).toMatchObject([{ AccountPartyUniqueName: account }]);
      expect(await readNew(server, 'wrapUps')).toMatchObject([{ CallNotes: 'Wants two more freezers' }]);
    },
    { server: { seed } },
  ),
);

test("a reported call isn't offered again if the app ends before the server has answered", journeyTimeout, () =>
  withList(
    async (list, { page, server }) => {
      const activities = 'POST /crmRestApi/resources/latest/activities';
      await list.open('Calls to log');
      // The first call gets its report, and the others are what the list should offer afterwards.
      const [call, ...others] = await list.waitForTitles();
      await list.cards.first().click();
      await field(page, 'Description').fill('Signed for one year');
      // Keeps the app waiting for the answer, so that it can be ended while the report is under
      // way.
      server.fail({ on: activities, delay: 5000 });
      await page.getByRole('button', { name: 'Save', exact: true }).click({ noWaitAfter: true });
      // Reloading before the request was sent would test something else, so the server must have
      // received it first.
      await expect.poll(() => server.requests.to(activities)).toHaveLength(1);
      await page.reload();
      await signIn(page);
      await list.open('Calls to log');
      // The list must leave the call out although the app was ended before it got the
      // confirmation.
      await expect.poll(() => list.titles()).toEqual(others);
      // The appointment links to its report, and no longer offers to write one.
      const readReported = async () => {
        const query = encodeURIComponent(`CallReportName='${call}'`);
        const address = `${server.url}/crmRestApi/resources/latest/activities?q=${query}`;
        return (await (await fetch(address, { headers: signInHeaders })).json()).items;
      };
      // A single report has to exist, with the subject of the appointment and the number that
      // links the two, so sending it again after the restart must not have created a copy.
      await expect.poll(readReported).toMatchObject([{ Subject: call, CallReportId: expect.any(Number) }]);
    },
    { server: { seed } },
  ),
);

test(
  "the calendar shows reported appointments as completed, and doesn't offer to report them again",
  journeyTimeout,
  () =>
    withList(
      async (list, { page, server }) => {
        const find = (subject: string) => page.locator('.calendar-vertical-strip-item').filter({ hasText: subject });
        const report = page.locator('.vkm-modal').getByText('Write a report', { exact: true });
        const openMenu = (subject: string) => find(subject).getByRole('button', { name: 'Actions' }).click();
        // Reports an appointment from its menu and checks that the calendar marks it as completed.
        // It then opens the menu again to see that the entry is gone, and closes it so that the
        // next step isn't covered.
        const reportAppointment = async (subject: string) => {
          await openMenu(subject);
          await report.click();
          await list.press('Save');
          await list.waitForScreen('Appointments');
          await find(subject).getByText('Completed').waitFor();
          await openMenu(subject);
          expect(await report.isVisible()).toBe(false);
          await page.keyboard.press('Escape');
        };
        await list.open('Appointments');
        // A colleague moves the appointment to next week while the user writes the report.
        const activities = `${server.url}/crmRestApi/resources/latest/activities`;
        // Reads the appointment from the server each time it is called: first for its key, and
        // later for its status.
        const readMoved = async () =>
          (
            await (
              await fetch(`${activities}?q=Subject='Freezer retrofit, site walk'`, { headers: signInHeaders })
            ).json()
          ).items[0];
        await openMenu('Freezer retrofit, site walk');
        // The form is open before the appointment moves, so it works with dates that are no longer
        // right.
        await report.click();
        // Seven days from now, used for both the start and the end.
        const ActivityStartDate = new Date(Date.now() + 7 * 86_400_000).toISOString();
        await fetch(`${activities}/${(await readMoved()).ActivityId}`, {
          method: 'PATCH',
          headers: { ...signInHeaders, 'content-type': 'application/json' },
          body: JSON.stringify({ ActivityStartDate, ActivityEndDate: ActivityStartDate }),
        });
        await list.press('Save');
        await list.waitForScreen('Appointments');
        await reportAppointment('Compressor quote review');
        // The report was written for the old date, so it must not complete the appointment that
        // now lies in the future. Another report has been finished in the meantime, which gives a
        // wrong completion time to show up.
        expect(await readMoved()).toMatchObject({ StatusCode: 'NOT_STARTED' });
        // The last report has to change the calendar without any help from the server.
        await list.goOffline();
        await reportAppointment('Service plan for next year');
      },
      { server: { seed } },
    ),
);

test('the home page no longer shows an appointment whose report was finished after a restart', journeyTimeout, () =>
  runJourney(async ({ page, context }) => {
    // Users can only report appointments of today, and there are none left in the evening.
    await page.clock.setSystemTime(new Date().setHours(10, 0, 0, 0));
    const list = new ListPage(page);
    await list.signIn();
    const nextAppointment = page.locator('.appt-subject');
    // Remembered before the report, because the home page has to show something else in its place
    // at the end.
    const subject = await nextAppointment.innerText();
    await page.getByRole('button', { name: /^Appointments that need attention/ }).press('Enter');
    await page.locator('#summary-page').getByRole('button', { name: 'Actions', exact: true }).first().click();
    await page.locator('.vkm-modal').getByText('Write a report', { exact: true }).click();
    await field(page, 'Description').fill('Signed for one year');
    // The report isn't saved yet, so its text has to survive the restart as a draft.
    await page.reload();
    await signIn(page);
    // Resumes the unfinished report, which must still contain the description.
    await list.press('Continue');
    await expect.poll(() => field(page, 'Description').inputValue()).toBe('Signed for one year');
    // Without a connection, the home page can learn about the report only from the phone.
    await context.setOffline(true);
    await page.getByText('Offline', { exact: true }).waitFor();
    await list.press('Save');
    await list.waitForHome();
    await expect.poll(() => nextAppointment.innerText()).not.toBe(subject);
  }),
);

test.for([
  ['when the user returns', false],
  ['after a restart if the phone has ended the app during the call', true],
] as const)('asks whether to log a call %s', journeyTimeout, ([, isRestarted]) =>
  withList(
    async (list, { page, context }) => {
      await list.open('Contacts');
      const [name = ''] = await list.waitForTitles();
      await list.cards.first().locator('a[href^="tel:"]').first().click();
      await page.getByRole('button', { name: 'Call', exact: true }).click({ noWaitAfter: true });
      // After opening a phone number, Chromium without a window no longer delivers input to this page.
      const current = isRestarted ? await context.newPage() : page;
      // A new page in the same context shares the storage of the old one but not its memory.
      // Closing the old page is what ends the app here.
      if (isRestarted) {
        await current.goto(page.url());
        await page.close();
        await signIn(current);
      } else {
        // Tells the app that the user is back. The event is dispatched by hand because the page
        // doesn't really get hidden in the test.
        await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      }
      const question = current.getByRole('alertdialog', { name: 'Log this call?' });
      await question.getByText(name, { exact: true }).waitFor();
      // Dispatches the event straight to the button, which works without real input to the page.
      await question.getByRole('button', { name: 'Log', exact: true }).dispatchEvent('click');
      // The form has to know whom the user called, also when that was remembered across the
      // restart.
      await expect.poll(() => field(current, 'Subject').inputValue()).toBe(`Call with ${name}`);
    },
    { server: { seed } },
  ),
);
