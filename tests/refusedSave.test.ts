/*
 * Checks that input isn't lost when the server refuses a save after the user has already left the
 * form. `leaveBeforeRefusal` holds back the write, leaves the form, lets the refusal through and
 * returns the button that reopens the input. The tests then compare the reopened form with what
 * was typed and save again, this time successfully. They cover an opportunity, a note, a file and
 * the reason for retiring a lead.
 */
import type { Page, Request } from 'playwright';
import { expect, test } from 'vitest';
import { journeyTimeout, type ListPage, withList } from './support/listPage.ts';

/** Goes back during a save, which the server then refuses. Returns the button that reopens the unsaved input. */
async function leaveBeforeRefusal(page: Page, list: ListPage, save: string) {
  const address = '**/crmRestApi/resources/**';
  const isWrite = (request: Request) => request.method() !== 'GET';
  // The promise runs its callback at once, so `refuse` already resolves `formLeft` when it's
  // called below. The empty function is just there to give the variable a value first.
  let refuse = () => {};
  const formLeft = new Promise<void>((resolve) => {
    refuse = resolve;
  });
  await page.route(address, async (route) => {
    // Reads go on to the server as usual, so the page that the user returns to can load while the
    // write is held.
    if (!isWrite(route.request())) {
      await route.fallback();
      return;
    }
    // Holds the write until `refuse` is called. The answer is made up here, so the refused write
    // never reaches the server.
    await formLeft;
    await route.fulfill({ status: 400, contentType: 'text/plain', body: '' });
    // Removed after the refusal, so that the second attempt to save gets through.
    await page.unroute(address);
  });
  // Starts listening before the button is pressed, because a request that is sent earlier would be
  // missed.
  const writeSent = page.waitForRequest((request) => isWrite(request) && request.url().includes('/crmRestApi/'));
  await list.press(save);
  await writeSent;
  // Nothing can be edited during a save, because the changes would be lost.
  expect(
    await page.locator('main :is(input, textarea, [contenteditable]):visible:not([inert], [inert] *)').count(),
  ).toBe(0);
  await list.press('Back');
  // Waits until the saving form is gone before the refusal arrives. If it came sooner, the form
  // would still be open and there would be nothing to reopen.
  await expect.poll(() => page.getByRole('button', { name: 'Saving' }).count()).toBe(0);
  refuse();
  // A locator isn't looked up until it's used, so the message may still be on its way when this
  // returns.
  return page.locator('kx-message').getByRole('button', { name: 'Edit', exact: true });
}

test('a form that the user left during a refused save can be reopened with all input', journeyTimeout, () =>
  withList(async (list, { page }) => {
    const summary = page.locator('#summary-page');
    const field = (label: string) => page.locator('#edit-view').getByLabel(label, { exact: true });
    const expectTitle = (name: string) => expect.poll(() => page.locator('main h1:visible').innerText()).toBe(name);

    await list.open('Opportunities');
    const [name = ''] = await list.waitForTitles();
    await list.card(name).click();
    await summary.getByRole('button', { name: 'Edit', exact: true }).first().click();
    await field('Name').fill('Ice for the ferry');
    await field('Comments').fill('They want it before the summer');

    const editButton = await leaveBeforeRefusal(page, list, 'Save');
    await editButton.waitFor();
    // The page still shows the old name, since the new one wasn't saved.
    await expectTitle(name);
    await page.getByText('Ice for the ferry: Couldn’t save your changes.').waitFor();

    await list.press('Back');
    await list.waitForScreen('Opportunities');
    // Closing the message would drop the input, so the app asks first, and "Keep editing" leads
    // back to the form.
    await page.locator('kx-message').getByRole('button', { name: 'Close' }).click();
    await list.press('Keep editing');
    await expect.poll(() => field('Name').inputValue()).toBe('Ice for the ferry');
    expect(await field('Comments').inputValue()).toBe('They want it before the summer');
    await list.press('Save');
    await list.waitForScreen('Opportunities');
    await list.card('Ice for the ferry').waitFor();
  }),
);

test('notes, files and reasons for ending a lead can also be reopened if the server refuses them', journeyTimeout, () =>
  withList(async (list, { page }) => {
    const strip = (title: string) => page.locator('#summary-page .vkm-strip').filter({ hasText: title }).first();
    const add = (title: string) => strip(title).getByRole('button', { name: 'Add', exact: true }).click();

    await list.open('Accounts');
    const [account = ''] = await list.waitForTitles();
    await list.card(account).click();
    await add('Notes');
    const editor = page.getByRole('textbox', { name: 'Note text' });
    await editor.fill('Behind the second gate');
    await list.press('Shared');
    // The inner `await` runs the refused save and yields the button, the outer one waits for the
    // click.
    await (await leaveBeforeRefusal(page, list, 'Create')).click();
    await expect.poll(() => editor.innerText()).toBe('Behind the second gate');
    await page.getByRole('button', { name: 'Private' }).waitFor();
    await list.press('Create');
    await strip('Notes').getByText('Behind the second gate').waitFor();

    await add('Attachments');
    // The event must be awaited before the press that triggers it, or the chooser could open
    // unnoticed.
    const chooser = page.waitForEvent('filechooser');
    await list.press('Add a photo or file');
    await (await chooser).setFiles({ name: 'offer.txt', mimeType: 'text/plain', buffer: Buffer.from('Ice') });
    await page.getByLabel('Title').fill('Our offer');
    await (await leaveBeforeRefusal(page, list, 'Save')).click();
    await expect.poll(() => page.getByLabel('Title').inputValue()).toBe('Our offer');
    // No file is chosen again, so this save depends on the reopened form still holding the file.
    await list.press('Save');
    await strip('Attachments').getByText('Our offer').waitFor();

    await list.open('Leads');
    const [lead = ''] = await list.waitForTitles();
    await list.act(lead, 'More', 'Retire');
    const field = (label: string) => page.locator('#lead-reason-view').getByLabel(label, { exact: true });
    const comment = field('Comment');
    await comment.fill('Called five times');
    // Leaving the form and choosing to keep editing must not lose the comment either, even before
    // any save.
    await list.press('Back');
    await list.press('Keep editing');
    await field('Reason').click();
    await page.getByText('No answer', { exact: true }).last().click();
    await (await leaveBeforeRefusal(page, list, 'Retire')).click();
    await expect.poll(() => comment.inputValue()).toBe('Called five times');
    await expect.poll(() => field('Reason').inputValue()).toBe('No answer');
    await list.press('Retire');
    await list.waitForScreen('Leads');
  }),
);
