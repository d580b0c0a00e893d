/*
 * Checks the search for addresses and their positions with small seeds whose results can be worked
 * out by hand. The second test also writes a file of towns to a temporary site, so that the server
 * combines both sources of addresses.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startForTest } from '../server.testing.ts';

test('lists addresses that begin with the text first', async () => {
  // Only "Limerick, Ireland" begins with "limer", so it moves to the front. The two others that
  // contain such a word keep their order from this list, and Cork has none.
  const names = ['Adare, Co. Limerick', 'Dock Road, Limerick', 'Limerick, Ireland', 'Cork, Ireland'];
  const users = [{ name: 'ann', password: 'secret' }];
  const mapAddresses = { key: 'fullAddress', records: names.map((fullAddress) => ({ fullAddress })) };
  const { call } = await startForTest(onTestFinished, { seed: { users, resources: { mapAddresses } } });
  const { body } = await call('GET', '/code/geocoder/resources/gcsearch?q=limer');
  expect(body.addresses.map(({ fullAddress }: { fullAddress: string }) => fullAddress)).toEqual([
    'Limerick, Ireland',
    'Adare, Co. Limerick',
    'Dock Road, Limerick',
  ]);
});

test('finds the towns that the app’s map shows near known addresses', async () => {
  const site = await mkdtemp(join(tmpdir(), 'site-'));
  // Registered right after the directory is created, so that it's removed even if a later step
  // fails.
  onTestFinished(() => rm(site, { recursive: true }));
  await mkdir(join(site, 'towns'));
  // Blarney is close to the known address. Blarney Hill is too far away to be found, and Cork must
  // not appear a second time beside "Cork, Ireland".
  const towns = [
    ['Cork', 51.9, -8.47, 190000],
    ['Blarney', 51.93, -8.57, 2500],
    ['Blarney Hill', 56, -4, 10],
  ];
  await writeFile(join(site, 'towns/5_-1.json'), JSON.stringify(towns));
  const mapAddresses = { key: 'fullAddress', records: [{ fullAddress: 'Cork, Ireland', position: '51.9,-8.47' }] };
  const seed = { users: [{ name: 'ann', password: 'secret' }], resources: { mapAddresses } };
  const { call } = await startForTest(onTestFinished, { site, seed });
  const search = async (text: string) =>
    (await call('GET', `/code/geocoder/resources/gcsearch?q=${text}`)).body.addresses;
  expect(await search('blarn')).toEqual([{ fullAddress: 'Blarney' }]);
  expect(await search('cork')).toEqual([{ fullAddress: 'Cork, Ireland' }]);
  // The file has the latitude first, but the answer has the longitude as x.
  expect((await call('GET', '/code/geocoder/resources/geocode?q=Blarney')).body).toEqual([{ x: -8.57, y: 51.93 }]);
});
