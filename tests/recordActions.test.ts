/*
 * Presses the buttons of a developer workbench, each of which runs one action on a record, and
 * checks the effect on the server. `press` returns the key that the workbench logs, and that key
 * goes into the REST path that `read` fetches or into the request body that is expected. The steps
 * share one page and one server, so they run in order.
 */
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { runJourney } from './support/journey.ts';

const restPath = '/crmRestApi/resources/latest';

test('actions on records reach the server', () =>
  runJourney(async ({ page, server }) => {
    await page.goto('/dev/#core/bootstrap');
    await page.getByLabel('Password').fill('perch-on-wire');
    await page.getByRole('button', { name: 'Start', exact: true }).click();
    await page.getByText('Niamh Doyle').waitFor();
    await page.evaluate(() => location.assign('#actions/records'));

    /** Presses a button, and returns the key of the record that the workbench logs. */
    const press = async (name: string) => {
      // The comma ends the action's name in the log entry, so a longer name that merely starts the
      // same way doesn't count.
      const entries = page.locator('.workbench-log li', { hasText: `${name},` });
      // Counted before the click, since `nth` starts at 0: with 2 earlier entries, `nth(2)`
      // appears once the third is logged. The key is then taken from the top entry.
      const before = await entries.count();
      await page.getByRole('button', { name, exact: true }).click();
      await entries.nth(before).waitFor();
      return /\((\d+)\)/.exec(await entries.first().innerText())?.[1];
    };
    // Returns the bare status if the request fails, which lets the deletion below be checked as
    // 404.
    const read = async (path: string) => {
      const answer = await fetch(`${server.url}${restPath}/${path}`, { headers: signInHeaders });
      return answer.ok ? answer.json() : answer.status;
    };
    // Reads again until the matcher passes, because an action may be logged before its change is
    // on the server.
    const expectOnServer = (path: string) => expect.poll(() => read(path));

    await expectOnServer(`leads/${await press('Qualify a lead')}`).toMatchObject({
      StatusCode: 'QUALIFIED',
      QualifiedDate: expect.any(String),
    });
    await expectOnServer(`leads/${await press('Unqualify a lead')}`).toMatchObject({
      StatusCode: 'UNQUALIFIED',
      QualifiedDate: null,
    });

    const lead = await press('Call a method of the server');
    await expect
      .poll(() => server.requests.to(`POST ${restPath}/leads/action/scoreLead`)[0])
      .toMatchObject({ status: 200, body: { parameters: [{ leadId: Number(lead) }] } });

    const invitees = `activities/${await press('Set the main contact')}/child/ActivityContact`;
    // The new main contact has to be sent before the invitees are counted. Otherwise the count
    // could change for another reason than the removal.
    await expect.poll(() => JSON.stringify(server.requests.to(`POST ${restPath}`))).toContain('PrimaryContactFlag');
    // This is the count before the removal, so it must be read before the button is pressed.
    const { items } = await read(invitees);
    await press('Remove an invitee');
    await expectOnServer(invitees).toHaveProperty('items.length', items.length - 1);

    await expectOnServer(`activities/${await press('Delete a task')}`).toBe(404);

    const account = await press('Dismiss a recommendation');
    await expect
      .poll(() => server.requests.to(`POST ${restPath}/recommendations/:id/feedback`))
      .toMatchObject([
        {
          status: 200,
          body: { RecommendationFeedbackType: 'DISMISSED', ObjectType: 'accounts', ObjectId: Number(account) },
        },
      ]);

    const report = await press('Submit a call report');
    await page.getByText(/Submitted by Niamh Doyle/).waitFor();
    await expectOnServer(`activities/${report}`).toMatchObject({ SubmittedDate: expect.any(String) });
    await page.getByRole('button', { name: 'OK' }).click();

    await press('Reminders of this week');
    await page.getByText(/Starts in 15 minutes/).waitFor();
  }));
