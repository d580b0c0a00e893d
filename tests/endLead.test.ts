/*
 * Ends leads with a reason and checks the exact requests that result. Retiring and reopening go
 * out as field changes, whereas rejecting goes out as a call of an action. The first journey
 * collects the bodies of its writes in one growing list, so every comparison also shows that
 * nothing was sent twice. The others cover a reload during a slow rejection and a refused status
 * on a small screen.
 */
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, withList } from './support/listPage.ts';
import { signIn } from './support/signIn.ts';

test('a lead can be retired by its owner and reopened, or rejected offline, with a reason', journeyTimeout, () =>
  withList(async (list, { page, server, context }) => {
    const form = page.locator('#lead-reason-view');
    // Takes the last match, because the reason's text can be on the page more than once.
    const choose = async (reason: string) => {
      await form.getByLabel('Reason', { exact: true }).click();
      await page.getByText(reason, { exact: true }).last().click();
    };
    // Reads are left out, so opening leads or loading lists doesn't disturb the comparison. What
    // remains is in the order in which it was sent.
    const sentBodies = () =>
      server.requests.all.flatMap(({ method, path, body }) => (method !== 'GET' && /leads/.test(path) ? [body] : []));

    // The form opens before its reasons have arrived.
    server.fail({ on: 'GET /crmRestApi/resources/latest/lookups', delay: 6000, asks: 'RETIRE' });
    await list.open('Leads');
    const [retired = '', rejected = ''] = await list.waitForTitles();
    await list.card(retired).click();
    const leadPage = page.locator('#summary-page');
    await leadPage.getByRole('button', { name: 'Actions', exact: true }).first().click();
    await page.locator('.vkm-modal').getByText('Retire', { exact: true }).click();
    await form.getByRole('button', { name: 'Retire', exact: true }).click();
    await form.getByText('This field is required').waitFor();
    // Without a reason the form shows its message and sends nothing.
    expect(sentBodies()).toEqual([]);
    await choose('No answer');
    await form.getByLabel('Comment', { exact: true }).fill('Called five times');
    // Two quick clicks have to result in a single body in the list below.
    await form.getByRole('button', { name: 'Retire', exact: true }).dblclick();
    const retirement = { StatusCode: 'RETIRED', RetireReasonCode: 'NO_ANSWER', ReasonComment: 'Called five times' };
    await expect.poll(sentBodies).toEqual([retirement]);

    await leadPage.getByRole('button', { name: 'Edit', exact: true }).first().click();
    await page.getByLabel('Status', { exact: true }).click();
    await page.getByText('Unqualified', { exact: true }).last().click();
    await list.press('Save');
    // Reopening clears the reason and the comment together with the status. Left in place, they
    // would describe a lead that is open again.
    const reopening = { StatusCode: 'UNQUALIFIED', RetireReasonCode: null, ReasonComment: null };
    await expect.poll(sentBodies).toEqual([retirement, reopening]);
    // The page beneath has a Back button as well, so the form must be gone before Back is pressed.
    await page.locator('#edit-view').waitFor({ state: 'detached' });
    await list.press('Back');
    await list.waitForScreen('Leads');

    await list.goOffline();
    await list.act(rejected, 'More', 'Reject');
    await choose('Not my area');
    // While offline, the form closes and the list returns without an answer from the server.
    await form.getByRole('button', { name: 'Reject', exact: true }).click();
    await list.waitForScreen('Leads');
    await context.setOffline(false);
    // The comment was left empty and is sent as null. The lead's key isn't known to the test, so
    // any number will do.
    const parameters = [{ leadId: expect.any(Number), RejectReasonCode: 'NOT_MINE', ReasonComment: null }];
    await expect.poll(sentBodies).toEqual([retirement, reopening, { name: 'rejectLead', parameters }]);
    // Besides the request, the stored lead is checked, which shows that the action reached the
    // lead picked in the list.
    const address = `${server.url}/crmRestApi/resources/latest/leads?q=StatusCode='REJECTED'`;
    const { items } = await (await fetch(address, { headers: signInHeaders })).json();
    expect(items).toContainEqual(expect.objectContaining({ Name: rejected, RejectReasonCode: 'NOT_MINE' }));
  }),
);

test("the reason for rejecting a lead isn't lost if the app ends before the server has answered", journeyTimeout, () =>
  withList(async (list, { page, server }) => {
    const form = page.locator('#lead-reason-view');
    await list.open('Leads');
    const [rejected = ''] = await list.waitForTitles();
    await list.act(rejected, 'More', 'Reject');
    await form.getByLabel('Reason', { exact: true }).click();
    await page.getByText('Not my area', { exact: true }).last().click();
    await form.getByLabel('Comment', { exact: true }).fill('They are in Wales');
    const rejection = 'POST /crmRestApi/resources/latest/leads/action/rejectLead';
    // The delay of 30 seconds keeps the rejection unanswered while the page is reloaded, so the
    // app can't learn whether it succeeded.
    server.fail({ on: rejection, status: 503, delay: 30_000 });
    // On phones, a tap on a button can leave the focus in the text field.
    await form.getByRole('button', { name: 'Reject', exact: true }).dispatchEvent('click');
    // The reload must wait until the request has arrived; otherwise the test would cover a
    // rejection that was never sent.
    await expect.poll(() => server.requests.to(rejection)).toHaveLength(1);
    expect(server.requests.to(rejection)[0]?.body).toMatchObject({
      parameters: [{ ReasonComment: 'They are in Wales' }],
    });
    await page.reload();
    await signIn(page);
    // After signing in again the user is taken back to the unfinished form, comment included.
    await list.press('Continue');
    await expect.poll(() => form.getByLabel('Comment', { exact: true }).inputValue()).toBe('They are in Wales');
  }),
);

test(
  "the message that a lead can't be converted in its form doesn't cover the question about discarding the change",
  journeyTimeout,
  () =>
    withList(
      async (list, { page }) => {
        await list.open('Leads');
        const [lead = ''] = await list.waitForTitles();
        await list.act(lead, 'More', 'Edit');
        await page.getByLabel('Status', { exact: true }).click();
        // The form offers this status but refuses to save it, and points to the menu instead.
        await page.getByText('Converted', { exact: true }).last().click();
        await list.press('Save');
        await page.getByText('To convert a lead, choose “Convert to opportunity” in the menu of its page.').waitFor();
        // Pressed while the message may still be visible. On a screen of 360 by 640 pixels there
        // is little room for both, so a badly placed message would keep the next press from
        // reaching Discard.
        await list.press('Back');
        await list.press('Discard');
        await list.waitForScreen('Leads');
      },
      { phone: { viewport: { width: 360, height: 640 } } },
    ),
);
