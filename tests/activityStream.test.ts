/*
 * Drives the activity stream of an account from opening it to working offline. The test first
 * replaces the content of one sample email through the REST interface, so that the stream has to
 * display markup with scripts and a remote image. It then opens the account, scrolls, reads an
 * email thread, searches for calls and goes to a task and back. The last part logs a call while
 * the browser is offline and expects it in the stream both before and after the connection
 * returns. The steps build on each other, because they share one page and one server.
 */
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { journeyTimeout, withList } from './support/listPage.ts';

/**
 * The markup tries to run a script in three ways: a failing image, a script element and a link.
 * Each would set the page title to "Caught", so one look at the title covers all three. The image
 * address contains "tracker", which makes a request for it easy to find.
 */
const hostileHtml = `<p>The new price works</p><img src="https://tracker.example/seen.png" onerror="document.title='Caught'">
<script>document.title='Caught'</script><a href="javascript:document.title='Caught'">Open</a>`;

test(
  "a salesperson reads a customer's activity stream, searches it for calls, and returns to it from a task",
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      const messages = `${server.url}/crmRestApi/resources/latest/conversationMessages`;
      const { items } = await (await fetch(messages, { headers: signInHeaders })).json();
      // The latest email of the sample data was sent between 4 and 5 p.m.
      const isLast = ({ SentDate }: Record<string, unknown>) => new Date(String(SentDate)).getHours() === 16;
      const last = items.find(isLast);
      // The server holds message content as Base64, so plain HTML has to be encoded before it's
      // sent.
      const MessageContent = Buffer.from(hostileHtml).toString('base64');
      const headers = { ...signInHeaders, 'Content-Type': 'application/json' };
      await fetch(`${messages}/${last.MessageId}`, {
        method: 'PATCH',
        headers,
        body: JSON.stringify({ MessageContent }),
      });
      // Recording starts before the account is opened. A listener that is added later would miss
      // requests that were already sent.
      const loaded: string[] = [];
      page.on('request', (request) => loaded.push(request.url()));

      await list.open('Accounts');
      await list.card('Ballymore Creamery').click();
      await list.press('Activities');
      const feed = page.locator('#activity-stream-view-container');
      await feed.getByRole('list', { name: 'Past' }).getByText('Account created').waitFor({ state: 'attached' });
      await feed.hover();
      // Each poll turns the wheel by another 300 pixels and then reads the position, so a turn
      // that comes too early for the list to move is simply repeated.
      const scroll = () => page.mouse.wheel(0, 300).then(() => feed.evaluate(({ scrollTop }) => scrollTop));
      await expect.poll(scroll).toBeGreaterThan(0);
      await list.press('Read “Revised quote (3)”');
      const emails = page.locator('.activity-email');
      await expect.poll(() => emails.count()).toBe(3);
      expect(await emails.first().innerText()).toContain('The new price works');
      // The script in the link could run only on a click, so the title is checked after this one.
      await emails.first().getByText('Open').click();
      expect(await page.title()).not.toBe('Caught');
      expect(loaded.filter((address) => address.includes('tracker'))).toEqual([]);

      await list.press('Search activities');
      await list.press('Calls');
      const activities = page.locator('kx-vkm-activity-item');
      await expect.poll(() => activities.count()).toBe(1);
      expect(await activities.innerText()).toContain('Outbound call by Niamh Doyle');
      await list.press('Cancel');
      await list.press('Send revised quote');
      await page.locator('#summary-page').getByRole('heading', { name: 'Send revised quote' }).waitFor();
      await list.press('Back');
      await page.getByRole('button', { name: 'Send revised quote' }).waitFor();

      await list.press('Back');
      const summary = page.locator('#summary-page');
      await summary.getByRole('button', { name: 'Actions', exact: true }).first().click();
      await page.getByText('Log a call', { exact: true }).click();
      await page.locator('#edit-view').getByLabel('Notes', { exact: true }).fill('Asks for two more doors');
      await page.locator('#edit-view').getByLabel('Outcome', { exact: true }).click();
      await page.getByText('Left a message', { exact: true }).click();
      // The call is saved without a connection, so what the stream shows next can't have come from
      // the server.
      await page.context().setOffline(true);
      await list.press('Save');
      await list.press('OK');
      await list.press('Activities');
      await feed.getByText('Outbound call by Niamh Doyle').waitFor();
      await list.press('Search activities');
      await list.press('Calls');
      await page.getByText('You can’t search activities offline').waitFor();
      await list.press('Cancel');
      await feed.getByText('Outbound call by Niamh Doyle').waitFor();
      await page.context().setOffline(false);
      // The notes are looked for after reconnecting, which shows that the call is still in the
      // stream with its details then.
      await feed.getByText('Asks for two more doors').waitFor();
    }),
);
