/*
 * Attaches files to an account under bad conditions and then compares what the server stores with
 * the original bytes. One test attaches a photo offline, reloads the app and reconnects, while the
 * other lets first the device's storage and then the server refuse the file. Both use the same
 * helpers to choose a file and to read back the attachments with a title. The result is a list
 * with one entry per attachment, so a single true proves that the file arrived once and
 * completely.
 */
import type { CrmServer } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { signInHeaders } from './core/signIn.ts';
import { cachingPhone, waitUntilCached } from './support/cachingPhone.ts';
import { journeyTimeout, withList } from './support/listPage.ts';
import { salesperson } from './support/signIn.ts';

/** The content isn't a real image. No test needs to display it. */
const makeFile = (name: string, size = 1000) => ({
  name,
  mimeType: 'image/png',
  buffer: Buffer.from(Uint8Array.from({ length: size }, (_, at) => at % 251)),
});

const stripOf = (page: Page) => page.locator('#summary-page .vkm-strip').filter({ hasText: 'Attachments' }).first();

/**
 * Leaves the form open with the file chosen. The caller still has to save it.
 */
async function attach(page: Page, file: ReturnType<typeof makeFile>): Promise<void> {
  await stripOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  // The wait for the file chooser must begin before the click that opens it, or the event would be
  // missed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add a photo or file' }).click();
  await (await chooser).setFiles(file);
  await page.getByLabel('Title').waitFor();
}

/** Finds the attachments with this title in all accounts. Returns for each whether its content is complete. */
async function readAttached(server: CrmServer, title: string, { buffer }: ReturnType<typeof makeFile>) {
  const get = async (address: string) => fetch(address, { headers: signInHeaders });
  const root = `${server.url}/crmRestApi/resources/latest/accounts`;
  const { items } = await (await get(`${root}?expand=Attachment&limit=500`)).json();
  // The children arrive either as a plain list or wrapped in an object with items, and accounts
  // without the property count as having none. Each match is turned into the address of the file's
  // content.
  const addresses = items.flatMap(({ PartyId, Attachment = [] }: Record<string, Record<string, unknown>[]>) =>
    (Array.isArray(Attachment) ? Attachment : (Attachment as { items: Record<string, unknown>[] }).items)
      .filter(({ Title }) => Title === title)
      .map(
        ({ AttachedDocumentId }) => `${root}/${PartyId}/child/Attachment/${AttachedDocumentId}/enclosure/FileContents`,
      ),
  );
  // Compares all bytes. No attachment gives an empty list, and a file attached twice gives two
  // entries, so neither equals [true].
  return Promise.all(
    addresses.map(async (address: string) => Buffer.from(await (await get(address)).arrayBuffer()).equals(buffer)),
  );
}

test('a photo attached offline survives a restart, and is uploaded once and completely', journeyTimeout, () =>
  withList(
    async (list, { page, context, server }) => {
      // FILE_SIZE allows a run with a larger photo. The bytes count from 0 to 250 and start again,
      // so parts in the wrong order would usually change the content.
      const photo = makeFile('evaporators.png', Number(process.env.FILE_SIZE ?? 1000));
      const openAccount = async () => {
        await list.open('Accounts');
        const [title = ''] = await list.waitForTitles();
        await list.card(title).click();
      };
      const card = stripOf(page).getByText('evaporators').first();
      await openAccount();
      await stripOf(page).waitFor();
      // The page is reloaded without a connection further down, so the app itself has to be in the
      // cache before the phone goes offline.
      await waitUntilCached(page);
      await list.goOffline();
      await attach(page, photo);
      // The second click of the double click must not attach the photo again.
      await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
      await card.waitFor();
      await page.reload();
      await list.waitForHome();
      await openAccount();
      await card.click();
      // The offer to save a copy appears while still offline, after the restart.
      await page.getByRole('button', { name: 'Save a copy' }).waitFor();

      await context.setOffline(false);
      // The browser doesn't store the password, so the user has to enter it again after a restart.
      await page.getByLabel('Password', { exact: true }).fill(salesperson.password);
      await list.press('Continue');
      // The upload starts some time after signing in and may be large, hence the longer limit.
      await expect.poll(() => readAttached(server, 'evaporators', photo), { timeout: 60_000 }).toEqual([true]);
    },
    { phone: cachingPhone },
  ),
);

/** Runs in the page. Makes all writes to IndexedDB fail as on a full device. Returns a function that undoes this. */
const fillDevice = () => {
  // Keeps the real methods, because they are needed to undo the change.
  const { add, put } = IDBObjectStore.prototype;
  const refuse = () => {
    throw new DOMException('Full', 'QuotaExceededError');
  };
  // Replacing the methods on the prototype affects all object stores of the page, including those
  // that are already open.
  Object.assign(IDBObjectStore.prototype, { add: refuse, put: refuse });
  return () => Object.assign(IDBObjectStore.prototype, { add, put });
};

test(
  'a file that the device has no room for, or that the server refuses, can be saved again and is attached once',
  journeyTimeout,
  () =>
    withList(async (list, { page, server }) => {
      await list.open('Accounts');
      const [title = ''] = await list.waitForTitles();
      await list.card(title).click();
      const file = makeFile('offer.png');
      // The app stores the file as soon as it's chosen.
      const makeRoom = await page.evaluateHandle(fillDevice);
      await attach(page, file);
      await list.press('Save');
      await page.getByText('Make sure your device has enough space').waitFor();
      // Undoing returns the prototype, which is of no use outside the page, so void drops it.
      await makeRoom.evaluate((undo) => void undo());
      await list.press('OK');
      // Now the device has room, but the server answers the save with status 400. The form must
      // stay usable, since the same file is saved again after the refusal ends.
      const stopFailing = server.fail({ on: 'POST /crmRestApi/resources/latest', status: 400 });
      await list.press('Save');
      await page.getByText('Couldn’t save').first().waitFor();
      stopFailing();
      await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
      await stripOf(page).getByText('offer').first().waitFor();
      // Three attempts to save and a double click must still result in one complete attachment.
      expect(await readAttached(server, 'offer', file)).toEqual([true]);
    }),
);
