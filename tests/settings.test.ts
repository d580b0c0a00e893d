/*
 * Checks the settings page from the user's side: signing out, the list of licenses, the exported
 * log and the reset. The first test signs in one user after another in the same browser and
 * searches the page and its storage for the first one's name. The second test ends where it began,
 * with the licence and a new sign-in.
 */
import { buffer } from 'node:stream/consumers';
import { sampleSeed } from 'crm-server';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, salesperson, signIn } from './support/signIn.ts';

const [niamh] = sampleSeed.users;
/**
 * Copies the first user, so that both have the same settings apart from their names and party. The
 * server must know both, as the test signs in one after the other.
 */
const colleague = {
  ...niamh,
  name: 'kim.lee',
  password: 'wire-on-perch',
  settings: { ...niamh?.settings, UserName: 'kim.lee', PartyName: 'Kim Lee', PartyId: '77' },
};
const server = { seed: { ...sampleSeed, users: [...sampleSeed.users, colleague] } };

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const greeting = (page: Page, name: string) => page.getByRole('heading', { name: `, ${name}` });

/** Returns all texts on the page and in its storage. */
const readEverything = (page: Page) =>
  page.evaluate(async () => {
    const texts = [
      document.body.textContent,
      JSON.stringify({ ...localStorage }),
      JSON.stringify({ ...sessionStorage }),
    ];
    // IndexedDB reports results through events. This turns a request into a promise, so that the
    // stores can be read one by one.
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await answer(indexedDB.open(name));
      for (const store of database.objectStoreNames) {
        const values = await answer(database.transaction(store).objectStore(store).getAll());
        // The names of database and store come first, so a failed test shows where a trace was
        // found.
        texts.push(...values.map((value) => `${name}/${store}: ${JSON.stringify(value)}`));
      }
      // An open connection could block the app from deleting or upgrading the database.
      database.close();
    }
    return texts;
  });

test('signing out leaves no data for the next user', () =>
  runJourney(
    async ({ page }) => {
      await page.goto('/');
      await acceptLicence(page);
      await signIn(page);
      await greeting(page, 'Niamh').waitFor();
      await press(page, 'Menu');
      await press(page, 'Settings');
      await press(page, 'Sign out');
      expect(await page.getByLabel('User name').inputValue()).toBe('');

      await signIn(page, colleague);
      await greeting(page, 'Kim').waitFor();
      const traces = (await readEverything(page)).filter((text) => text.includes(salesperson.name));
      // Comparing shortened texts instead of a count shows what was left behind, without printing
      // whole records.
      expect(traces.map((text) => text.slice(0, 300))).toEqual([]);
    },
    { server },
  ));

test('the settings show the licenses, export the log, and reset the app', () =>
  runJourney(async ({ page }) => {
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await greeting(page, 'Niamh').waitFor();
    await press(page, 'Menu');
    await press(page, 'Settings');
    await press(page, 'System');
    await page.getByText('Open-source software', { exact: true }).click();
    const licences = await page.getByRole('region', { name: 'Open-source software' }).textContent();
    // The first one is a dependency of the app, the second one is used by the build.
    expect(licences).toMatch(/^preact \d/m);
    expect(licences).toMatch(/^bootstrap-icons \d/m);
    // The wait starts before the click, as the event could otherwise be missed.
    const download = page.waitForEvent('download');
    await press(page, 'Export app log');
    const archive = await buffer(await (await download).createReadStream());
    // Size and name of the first file in the archive.
    expect([archive.readUInt32LE(22) > 0, archive.toString('latin1', 30, 37)]).toEqual([true, 'export_']);
    await press(page, 'Reset app');
    await press(page, 'Reset');
    // After a reset, the app asks for the licence again, as on its first start.
    await acceptLicence(page);
    await signIn(page);
    await greeting(page, 'Niamh').waitFor();
  }));
