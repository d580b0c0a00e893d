/*
 * Checks that names joined into one line stay short: 20 characters are cut to 15, and a comma or
 * space left at the cut is removed.
 */
import { expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { getShortLabel } from './recordLabel.ts';

useOfflineApp();

test('shortens the names of records, so that several fit into one line', async () => {
  const names = ['Acme Corporation Ltd', 'Jane Doe', 'Blast chiller, Adare'];
  const rows = await Promise.all(names.map((OrganizationName) => sampleRecord('accounts', { OrganizationName })));
  expect(rows.map(getShortLabel).join(', ')).toBe('Acme Corporatio, Jane Doe, Blast chiller');
});
