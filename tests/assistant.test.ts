/*
 * Holds conversations with the assistant and checks both its replies and what reaches the server.
 * Helpers open the chat, send a message and find the log, and the tests wait for a certain reply
 * before they go on. The first test is one long conversation in which later messages refer to
 * earlier records, and which continues across two reloads. The second delays a request to check
 * what the chat reports about a save that finishes after the form was left.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { ListPage } from './support/listPage.ts';
import { acceptLicence, signIn } from './support/signIn.ts';

/**
 * Matches the whole name, so that "Save" or "Back" can't pick a button whose name merely contains
 * the word.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const conversation = (page: Page) => page.getByRole('log', { name: 'Assistant' });
const field = (page: Page) => page.getByRole('textbox', { name: 'Ask about your records' });

/**
 * The licence must have been accepted before. After a reload the user has to sign in again, so the
 * tests call this once more each time.
 */
async function openChat(page: Page): Promise<void> {
  await signIn(page);
  await button(page, 'Assistant').click();
}

/** Playwright waits until the field is editable, which means that the assistant is connected. */
async function say(page: Page, text: string): Promise<void> {
  await field(page).fill(text);
  await field(page).press('Enter');
}

test('a salesperson finds records and creates a task by chat, and the chat is still there after a restart', () =>
  runJourney(async ({ page, context, server }) => {
    // The pattern ends with the collection's name, so requests to a single activity or to its
    // children aren't counted.
    const createdActivities = () =>
      server.requests.all.filter(
        ({ method, path }) => method === 'POST' && /\/resources\/latest\/activities$/.test(path),
      );

    await page.goto('/');
    await acceptLicence(page);
    await openChat(page);
    await conversation(page).getByText('Niamh. Ask about your records').waitFor();

    await say(page, 'Show me creamery accounts');
    await page.getByRole('button', { name: 'Choice #2' }).click();
    await conversation(page).getByText('Here’s the account.').waitFor();
    // "Their" has to be understood as the account that was just chosen.
    await say(page, 'their opportunities');
    await conversation(page).getByText('Here are 2 opportunities for ').waitFor();

    await context.setOffline(true);
    await conversation(page).getByText('You’re offline.').waitFor();
    expect(await field(page).isDisabled()).toBe(true);
    // No wait is needed after this. The next message can't be typed until the field is editable
    // again.
    await context.setOffline(false);

    await say(page, 'Create a task');
    await conversation(page).getByText('Subject?').waitFor();
    await say(page, 'Send the price list');
    await conversation(page).getByText('Save it?').waitFor();
    // The assistant has asked for confirmation, and until then it mustn't create anything.
    expect(createdActivities()).toEqual([]);
    // Restarts the app while the question is unanswered. The draft must survive, because the next
    // step saves it with the button in the restored chat.
    await page.reload();
    await openChat(page);
    await button(page, 'Save').click();
    await conversation(page).getByText('The task was saved.').waitFor();
    await say(page, 'Add a note to Kerrigan Cold Storage: closed on Monday');
    await page.locator('#note-page').getByText('Kerrigan Cold Storage').waitFor();
    await page.getByRole('textbox', { name: 'Note text' }).waitFor();
    await button(page, 'Back').click();
    // Leaving the note asks first, and this answer must bring back the text that the assistant had
    // filled in.
    await button(page, 'Keep editing').click();
    await button(page, 'Save').click();
    await conversation(page).getByText('The note was added to the account.').waitFor();
    const writtenText = Buffer.from('closed on Monday').toString('base64');
    // Note text is sent as Base64, so the encoded form is searched for. The 16 characters end in
    // padding, so a match also means that nothing follows them in the note. Requests without a
    // body give undefined here, hence the optional call.
    expect(server.requests.all.some(({ body }) => JSON.stringify(body)?.includes(writtenText))).toBe(true);

    await say(page, 'Change the reference visit');
    await page.getByRole('textbox', { name: 'Subject' }).waitFor();
    await button(page, 'Save').click();
    await conversation(page).getByText('Nothing was changed.').waitFor();
    // The message doesn't name an appointment, so it has to apply to the visit that was opened
    // just before.
    await say(page, 'Invite Marta Silva');
    await page.getByText('Marta Silva').waitFor();
    await button(page, 'Save').click();
    await conversation(page).getByText('The appointment was updated.').waitFor();
    await say(page, 'Take Eoin Gleeson and Marta off the visit');
    await page.getByRole('textbox', { name: 'Subject' }).waitFor();
    await button(page, 'Save').click();
    // The same reply is already in the log from the invitation. Waiting for the second occurrence
    // makes sure that this save is the one being reported.
    await conversation(page).getByText('The appointment was updated.').nth(1).waitFor();
    // Matches the removal of a participant: the path of the link with its numeric ID, directly
    // followed by the delete operation.
    const removal = /child\/ActivityContact\/\d+","operation":"delete"/;
    expect(server.requests.all.some(({ body }) => removal.test(JSON.stringify(body)))).toBe(true);

    await say(page, 'Meeting with Aoife Brennan tomorrow at 2');
    await page.getByRole('textbox', { name: 'Subject' }).waitFor();
    await button(page, 'Back').click();
    await button(page, 'Discard').click();
    await conversation(page).getByText('Nothing was saved.').waitFor();

    await page.reload();
    await openChat(page);
    await conversation(page).getByText('The task was saved.').waitFor();
    // Questions from before the restart no longer expect an answer.
    await say(page, 'yes');
    await conversation(page).getByText('What are you looking for?').waitFor();
    // Checked after the "yes" above, so a second task would show that the old question had been
    // answered again. The discarded meeting mustn't appear either.
    expect(createdActivities().map(({ body }) => body)).toEqual([
      expect.objectContaining({ Subject: 'Send the price list' }),
    ]);

    await button(page, 'Back').click();
    await button(page, 'Menu').click();
    await page.getByRole('dialog', { name: 'Menu' }).getByRole('button', { name: 'Tasks' }).click();
    // Tasks without a due date come last.
    await new ListPage(page).search('price list');
    await page.locator('.record-list').getByText('Send the price list').click();
    // From a record's page, questions are about that record.
    await page.getByRole('heading', { name: 'Send the price list' }).waitFor();
    await button(page, 'Assistant').click();
    // "It" is the task whose page the chat was opened from, not a record from the earlier
    // conversation.
    await say(page, 'When is it due?');
    await conversation(page).getByText('“Due date” is empty for this task.').waitFor();
  }));

test('the assistant reports that a task it started is saved, even if the user has left the form by then', () =>
  runJourney(async ({ page }) => {
    await page.goto('/');
    await acceptLicence(page);
    await openChat(page);
    await say(page, 'Create a task');
    await conversation(page).getByText('Subject?').waitFor();
    await say(page, 'Send the price list');
    await conversation(page).getByText('Save it?').waitFor();
    await button(page, 'Open the form').click();
    // The chat must be gone before the route is set up. Its field is the signal that lets the held
    // request continue, and a field that is still there would release it too early.
    await field(page).waitFor({ state: 'detached' });
    await page.route('**/crmRestApi/resources/latest/activities', async (route) => {
      // Holds the request until the user is back in the chat.
      if (route.request().method() === 'POST') await field(page).waitFor();
      await route.continue();
    });
    // Starts listening before the click, because a request that is sent earlier isn't noticed.
    const sentRequest = page.waitForRequest(
      (request) => request.method() === 'POST' && /activities$/.test(request.url()),
    );
    await button(page, 'Save').click();
    // Going back before the request has started would test leaving an unsaved form instead of
    // leaving during a save.
    await sentRequest;
    await button(page, 'Back').click();
    await conversation(page).getByText('The task was saved.').waitFor();
  }));
