/*
 * Follows the notes of one account through a browser journey: creating, reopening, abandoning and,
 * without a network, creating again. The page shows what the user sees, while the server's
 * recorded requests show what was really sent. The online steps come first, because the offline
 * ones need an account that was already opened and an app that is already cached.
 */
import { expect, test } from 'vitest';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { journeyTimeout, withList } from './support/listPage.ts';
import { salesperson } from './support/signIn.ts';

test('a note is saved as it was written, also offline', journeyTimeout, () =>
  withList(
    async (list, { page, context, server }) => {
      // Without `SHOTS` this yields a falsy value and awaiting it does nothing. With `SHOTS=out`,
      // the name `1-new` is stored as `out/note-1-new.png`.
      const takeScreenshot = (name: string) =>
        process.env.SHOTS && page.screenshot({ path: `${process.env.SHOTS}/note-${name}.png`, animations: 'disabled' });
      const notes = page.locator('#summary-page .vkm-strip').filter({ hasText: 'Notes' }).first();
      const card = (text: string) => notes.locator('.card-strip-item').filter({ hasText: text });
      const editor = page.getByRole('textbox', { name: 'Note text' });
      // Offline, lists only know records that they have shown before.
      const openAccount = async () => {
        await list.open('Accounts');
        const [title = ''] = await list.waitForTitles();
        await list.card(title).click();
      };
      const write = async (text: string) => {
        await notes.getByRole('button', { name: 'Add', exact: true }).click();
        // Keys go to whatever has the focus, so typing any earlier could lose the first letters.
        await expect.poll(() => editor.evaluate((each) => each === document.activeElement)).toBe(true);
        await page.keyboard.type(text);
      };
      // Note texts are searched for as Base64 of their UTF-8 bytes. `Zürich €` has 11 bytes, so
      // its code ends in one `=`, and a longer text such as `Zürich € Süd` doesn't match it.
      const sentNotes = (text: string) => {
        const encoded = Buffer.from(text).toString('base64');
        // A request without a recorded status counts as 0 and passes.
        return server.requests.all.filter(
          ({ body, status = 0 }) => status < 300 && JSON.stringify(body)?.includes(encoded),
        );
      };

      await openAccount();
      await write('Zürich €');
      await page.getByRole('button', { name: 'General' }).click();
      await list.press('Special');
      await list.press('Shared');
      await takeScreenshot('1-new');
      await list.press('Create');
      await card('Zürich €').click();
      await expect.poll(() => editor.innerText()).toBe('Zürich €');
      await page.getByRole('button', { name: 'Special' }).waitFor();
      await takeScreenshot('2-edit');
      // With a keyboard, users continue at the end of the text.
      await expect.poll(() => editor.evaluate((each) => each === document.activeElement)).toBe(true);
      await page.keyboard.type(' Süd');
      expect(await editor.innerText()).toBe('Zürich € Süd');
      await list.press('Back');
      await list.press('Discard');
      expect(sentNotes('Zürich €')).toHaveLength(1);
      await write('Half a thought');
      await list.press('Back');
      await list.press('Keep editing');
      expect(await editor.innerText()).toBe('Half a thought');
      await list.press('Back');
      await list.press('Discard');

      // The reload below happens without a network, so everything it needs must be in the cache by
      // now.
      await waitUntilCached(page);
      await list.goOffline();
      await write('Behind the second gate');
      await list.press('Create');
      await card('Behind the second gate').waitFor();
      await takeScreenshot('3-offline');
      // Drops all that the page holds in memory, so the card can only come back from what was
      // stored on the device.
      await page.reload();
      await list.waitForHome();
      await openAccount();
      await card('Behind the second gate').waitFor();
      await page.locator('#summary-page .header-sync').waitFor();

      await context.setOffline(false);
      // The browser doesn't store the password, so the user has to enter it again after a restart.
      await page.getByLabel('Password', { exact: true }).fill(salesperson.password);
      await list.press('Continue');
      await expect.poll(() => sentNotes('Behind the second gate')).toHaveLength(1);
    },
    { phone: cachingPhone },
  ),
);
