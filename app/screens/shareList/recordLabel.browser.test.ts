import { expect, test } from 'vitest';
import { sampleRecord, startOffline } from '../../navigation/sampleRecord.ts';
import { getShortLabel } from './recordLabel.ts';

test('several records fit into one line', async () => {
  const runtime = await startOffline();
  const names = ['Acme Corporation Ltd', 'Jane Doe', 'Blast chiller, Adare'];
  const rows = await Promise.all(names.map((OrganizationName) => sampleRecord('accounts', { OrganizationName })));
  expect(rows.map(getShortLabel).join(', ')).toBe('Acme Corporatio, Jane Doe, Blast chiller');
  await runtime.end();
});
