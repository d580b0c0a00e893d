import { expect, onTestFinished, test } from 'vitest';
import { startForTest } from '../server.testing.ts';

test('lists addresses that begin with the text first', async () => {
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
