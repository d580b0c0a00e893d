/*
 * Changes records from the menus of their cards and checks both what the list shows and what the
 * server has stored. The tests use the app through `list` and `page`, and read the server past the
 * app with `findOnServer` or `fetch`. The same direct access plays the colleague who changes a
 * record at the same time. Several tests hold back a request, a connection or a confirmation,
 * because the order in which the user, the app and the server act is what matters here.
 */
import { type CrmServer, createSeed } from 'crm-server';
import type { Route } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { interruptConnection } from './support/journey.ts';
import { journeyTimeout, withList } from './support/listPage.ts';

const restPath = '/crmRestApi/resources/latest';

/** Old enough for the day's calls to be over at any time of day. */
const twoDaysAgo = () => new Date(Date.now() - 2 * 86_400_000);

/**
 * Asks the server without the app, so the answer shows what was really saved and not what the list
 * assumes. `condition` is a complete filter such as `Subject='Measure the door'` and gets encoded
 * here. If nothing matches, tests expect an empty array, which is how they recognize a deletion.
 */
async function findOnServer(
  server: CrmServer,
  type: string,
  condition: string,
): Promise<readonly { readonly LeadId?: number; readonly OptyId?: number }[]> {
  const answer = await fetch(`${server.url}${restPath}/${type}?q=${encodeURIComponent(condition)}`, {
    headers: signInHeaders,
  });
  return (await answer.json()).items;
}

test('a contact deleted on its page disappears from a searched list before the server answers', journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    await list.open('Contacts');
    const [contact = ''] = await list.waitForTitles();
    await list.search(contact);
    await expect.poll(() => list.titles()).toEqual([contact]);
    await list.card(contact).locator('.card-primary-item').click();
    // Keeps the answer away for two seconds, in which the contact can disappear only if the app
    // removes it without waiting.
    server.fail({ on: `DELETE ${restPath}/contacts/:key`, delay: 2000 });
    await page
      .locator('#summary-page')
      .getByRole('button', { name: /^(More|Actions)/ })
      .first()
      .click();
    // A locator is evaluated anew at each use. The first click finds the entry in the menu; when
    // the question is open, `last()` finds the button that confirms it.
    const deletion = page.locator('.vkm-modal:visible').getByText('Delete', { exact: true });
    await deletion.click();
    await page.getByText('Delete this record?').waitFor();
    await deletion.last().click();
    await list.waitForScreen('Contacts');
    await page.getByText('Nothing found').waitFor();
  }),
);

test('tasks are completed and deleted, online and offline, and a refusal is reported', journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    await list.open('Tasks');
    const titles = await list.waitForTitles();
    // Cards and server records are looked up by title, so titles that occur more than once are
    // left out. The first of the rest is the task that gets refused, and the others are used for
    // the actions that succeed.
    const [refused = '', ...others] = titles.filter((title) => titles.indexOf(title) === titles.lastIndexOf(title));
    // Returns the unfinished assertion, so the caller adds what it expects and awaits that.
    const expectOnServer = (title: string) =>
      expect.poll(() => findOnServer(server, 'activities', `Subject='${title}'`));
    const tick = (title: string) => list.card(title).locator('.card-task-box').click();
    const completeAndDelete = async (completed = '', deleted = '') => {
      await tick(completed);
      await list.card(completed).locator('.card-task-done').waitFor();
      await list.act(deleted, 'Delete', 'Delete');
      await expect.poll(() => list.titles()).not.toContain(deleted);
    };

    // Ticks the task, runs `leaveBefore`, and only then lets the refusal arrive. This decides
    // where the user is when the bad news comes. It can run twice with the same task, because a
    // refused task is open again afterwards.
    const refuseAfter = async (leaveBefore: () => Promise<void>) => {
      const heldRequests: Route[] = [];
      const address = `**${restPath}/activities/*`;
      // A held PATCH is neither continued nor answered until the test fulfills its route. Other
      // requests to the same address go on to the server.
      await page.route(address, (route) =>
        route.request().method() === 'PATCH' ? heldRequests.push(route) : route.continue(),
      );
      await tick(refused);
      await list.card(refused).locator('.card-task-done').waitFor();
      await leaveBefore();
      // The change has to be under way before it can be refused, and it must have been sent just
      // once.
      await expect.poll(() => heldRequests).toHaveLength(1);
      await heldRequests[0]?.fulfill({ status: 400, json: { 'o:errorDetails': [{ detail: 'The task is locked' }] } });
      // Without this, the handler would also hold back the completions that are meant to reach the
      // server later.
      await page.unroute(address);
      await page.getByText('The task is locked').waitFor();
      // Closes the message, so that the next round can't mistake it for its own.
      await page.locator('kx-message').getByRole('button').click();
    };
    // The user stays on the list here, and the tick has to be taken back.
    await refuseAfter(async () => {});
    await list.card(refused).locator('.card-task-done').waitFor({ state: 'detached' });
    // Here the user has moved on to another list, and still has to learn about the refusal.
    await refuseAfter(() => list.open('Accounts'));
    await list.open('Tasks');

    const [completed = '', deleted = '', completedOffline = '', deletedOffline = ''] = others;
    await completeAndDelete(completed, deleted);
    await list.goOffline();
    await completeAndDelete(completedOffline, deletedOffline);
    // Opens the list again without a connection, so it has to leave out the changes that the
    // server doesn't know yet.
    await list.open('Tasks');
    const openTitles = await list.waitForTitles();
    for (const title of [deleted, deletedOffline, completedOffline]) expect(openTitles).not.toContain(title);
    await list.choose('Saved search', 'My completed tasks');
    // The task has moved to the completed ones although its completion is still waiting to be
    // sent.
    await list.card(completedOffline).locator('.card-sync').waitFor();
    await context.setOffline(false);
    for (const title of [completed, completedOffline])
      await expectOnServer(title).toMatchObject([{ StatusCode: 'COMPLETE' }]);
    for (const title of [deleted, deletedOffline]) await expectOnServer(title).toEqual([]);
  }),
);

test('a call can be dismissed without a report, and a lead can be converted into an opportunity', journeyTimeout, () =>
  withList(
    async (list, { page, server }) => {
      await list.open('Calls to log');
      const calls = await list.waitForTitles();
      await page.getByRole('button', { name: 'Saved search: My calls to log' }).waitFor();
      await list.act(calls[0] ?? '', 'No report needed');
      // The remaining calls have to move up: after dismissing A from A, B, C, the first two titles
      // are B and C. Just that many are compared, because the list may have added another card at
      // the end.
      await expect.poll(async () => (await list.titles()).slice(0, calls.length - 1)).toEqual(calls.slice(1));
      // Looks through the bodies of all requests, so it doesn't matter which of them carried the
      // flag.
      expect(JSON.stringify(server.requests.all.map(({ body }) => body))).toContain('"DismissFlag":true');

      await list.open('Leads');
      const [lead = '', convertedByColleague = ''] = await list.waitForTitles();
      await list.act(lead, 'Convert to opportunity');
      await list.card(lead).getByText('Converted').waitFor();
      expect(await findOnServer(server, 'opportunities', `Name='${lead}'`)).toHaveLength(1);
      // Retiring or rejecting it now would contradict the opportunity.
      await list.act(lead, 'More');
      const menu = page.locator('.vkm-modal');
      // A menu that hasn't opened yet wouldn't contain the forbidden entries either, so the count
      // below means something only after this wait.
      await menu.getByText('Delete', { exact: true }).waitFor();
      expect(await menu.getByText(/^(Retire|Reject)$/).count()).toBe(0);
      await page.keyboard.press('Escape');

      // A colleague converts the next lead first.
      const [{ LeadId = 0 } = {}] = await findOnServer(server, 'leads', `Name='${convertedByColleague}'`);
      // Goes to the server directly, so the list still offers the conversion when the user asks
      // for it.
      const converted = await fetch(`${server.url}${restPath}/leads/${LeadId}`, {
        method: 'PATCH',
        headers: { ...signInHeaders, 'Content-Type': 'application/json' },
        body: JSON.stringify({ StatusCode: 'CONVERTED' }),
      });
      // Makes sure that the colleague's change was accepted, since the message expected below
      // depends on it.
      expect(converted.status).toBe(200);
      await list.act(convertedByColleague, 'Convert to opportunity');
      await page.getByText('This lead is already an opportunity').waitFor();
    },
    { server: { seed: createSeed({ today: twoDaysAgo() }) } },
  ),
);

test(
  'a new task or appointment belongs to the customer of the record from whose menu it was created',
  journeyTimeout,
  () =>
    withList(async (list, { page }) => {
      await list.open('Opportunities');
      const deal = 'Compressor exchange, store 3';
      await list.waitForTitles();
      await list.act(deal, 'New task');
      // The form has to show the account, the contact and the opportunity. The list may contain
      // the same texts, so the last match is taken.
      for (const name of ['Kerrigan Cold Storage', 'Ronan Kerrigan', deal]) await page.getByText(name).last().waitFor();
      // With a subject filled in, going back asks what to do with the input, and the answer has to
      // be `Discard`.
      await page.getByLabel('Subject').fill('Measure the door');
      await list.press('Back');
      await list.press('Discard');
      await list.open('Accounts');
      const [customer = ''] = await list.waitForTitles();
      await list.act(customer, 'New appointment');
      await page.getByLabel('Subject').waitFor();
      await page.getByText(customer).last().waitFor();
    }),
);

test(
  'a confirmed deletion is for the record whose menu was opened, whatever syncs in the meantime',
  journeyTimeout,
  () =>
    withList(async (list, { page, server, context }) => {
      const [{ OptyId } = {}] = await findOnServer(server, 'opportunities', "Name='Freezer retrofit, Mallow plant'");
      // The address of the notes that belong to this one opportunity. Both helpers below use it,
      // to add a note like a colleague and to read what is left.
      const notes = `${server.url}${restPath}/opportunities/${OptyId}/child/Note`;
      const addNote = (NoteTxt: string) =>
        fetch(notes, {
          method: 'POST',
          headers: { ...signInHeaders, 'Content-Type': 'application/json' },
          body: JSON.stringify({ NoteTxt }),
        });
      const readNotes = async () => {
        const answer = await fetch(notes, { headers: signInHeaders });
        return (await answer.json()).items.map(({ NoteTxt }: { readonly NoteTxt: string }) => NoteTxt);
      };
      const confirmDeletion = () => page.locator('.vkm-modal').getByText('Delete', { exact: true }).last().click();

      await list.open('Tasks');
      await list.waitForTitles();
      await list.press('Create Task');
      await page.getByLabel('Subject').fill('Count the pallets');
      // The task is created without a connection, so the server doesn't know it when its menu is
      // opened.
      await context.setOffline(true);
      await list.press('Save');
      // Opens the question but doesn't answer it yet. The task is sent to the server while the
      // question is on the screen.
      await list.act('Count the pallets', 'Delete');
      const findTask = () => findOnServer(server, 'activities', "Subject='Count the pallets'");
      await context.setOffline(false);
      await expect.poll(findTask).toHaveLength(1);
      // The server having the task isn't enough. The app must also have processed the answer,
      // which it shows by removing the mark.
      await list.card('Count the pallets').locator('.card-sync').waitFor({ state: 'detached' });
      await confirmDeletion();
      // The confirmation has to reach the record that the server now has, even though the question
      // was asked before the task existed there.
      await expect.poll(findTask).toEqual([]);

      await addNote('Wrong');
      await list.open('Opportunities');
      await list.card('Freezer retrofit, Mallow plant').locator('.card-primary-item').click();
      const note = page.locator('kx-vkm-card').filter({ hasText: 'Wrong' });
      await note.locator('.card-contextual-actions').click();
      await page.locator('.vkm-modal').getByText('Delete', { exact: true }).click();
      // Arrives while the question about the other note is open, so the cards on the page change
      // behind it.
      await addNote("A colleague's");
      // The page is expected to show the colleague's note after the connection was interrupted.
      await interruptConnection(page);
      await page.locator('kx-vkm-card').filter({ hasText: "A colleague's" }).waitFor();
      await confirmDeletion();
      // The remaining note proves that the deletion went by the record and not by its place on the
      // page.
      await expect.poll(readNotes).toEqual(["A colleague's"]);
    }),
);
