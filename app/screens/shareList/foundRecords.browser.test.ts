import { expect, test } from 'vitest';
import { startOffline } from '../../navigation/sampleRecord.ts';
import { takesShared } from './foundRecords.ts';

test('offers what is shared only to types that can hold it', async () => {
  const runtime = await startOffline();
  const types = ['accounts', 'salesOrders', 'resources'];
  const withFiles = await Promise.all(types.map((type) => takesShared(type, false)));
  const withNotes = await Promise.all(types.map((type) => takesShared(type, true)));
  expect({ withFiles, withNotes }).toEqual({ withFiles: [true, true, false], withNotes: [true, false, false] });
  await runtime.end();
});
