/*
 * Checks which changes become payload values, how items and files are included, and how the
 * payload is written as text. The expected results depend on the attributes, types and
 * dependencies in `sampleShape`, so changing that definition can break these tests.
 */
import { expect, test } from 'vitest';
import { useCore } from '../../../definition/server.testing.ts';
import { sampleShape } from '../../../model/library.testing.ts';
import { Row } from '../../../model/row.ts';
import { DocumentStoreRegistry } from '../../../stores/documentStoreRegistry.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import { createPayload, createPayloadWithItems } from './payload.ts';
import { toParameterText, toPayloadText } from './payloadText.ts';

useCore();

const set = (value: unknown) => ({ change: 'updated', value }) as const;

// Each case has a title, the changes, and the payloads for an existing and for a new record. They
// differ for removed values: an existing record needs null to clear `Name`, but a new one can
// leave it out.
test.for<[string, ChangeTree, RecordValues, RecordValues]>([
  ['no attributes that only the server writes', { DealId: set(2), Name: set('B') }, { Name: 'B' }, { Name: 'B' }],
  ['no attributes that the definition lacks', { links: set([]) }, {}, {}],
  ['null for a value that was removed', { Name: { change: 'deleted' } }, { Name: null }, {}],
  ['null for a default that was removed', { Amount: set(null) }, { Amount: null }, { Amount: null }],
  ['null for a list without a choice', { Country: set('(none)') }, { Country: null }, {}],
  ['the same text in other attributes', { Name: set('(none)') }, { Name: '(none)' }, { Name: '(none)' }],
  ['text that looks like the link of a file', { Name: set('%%a%%') }, { Name: '%%a%%' }, { Name: '%%a%%' }],
])('sends only values that the server can use: %s', async ([, changes, forExistingRecord, forNewRecord]) => {
  expect(await createPayload(new Row(sampleShape()), changes)).toEqual(forExistingRecord);
  expect(await createPayload(new Row(sampleShape(), {}, true), changes)).toEqual(forNewRecord);
});

test('sends a new record with its items, and with the files that still exist', async () => {
  const store = await DocumentStoreRegistry.getAttachmentUploadTempStore();
  // Only this file is stored. The link to `gone.txt` therefore leads nowhere, and its item is
  // expected without `Text`, but still with its `Rank`.
  await store?.upsert('a.txt', undefined, new Blob(['Hello']));
  const row = new Row(sampleShape(), { Name: 'Boat' }, true);
  for (const Text of ['%%a.txt%%', '%%gone.txt%%']) {
    Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { Text, Rank: 1 });
  }
  const payload = await createPayloadWithItems(row, row.getChanges());
  // The content of the file is sent as Base64 in place of its link: "Hello" becomes "SGVsbG8=".
  expect(payload.Note).toEqual([{ Text: btoa('Hello'), Rank: 1 }, { Rank: 1 }]);
});

test('sends attributes before those that depend on them, and lists last', () => {
  const { typeDefinition } = sampleShape();
  const values = { Region: 'R', Note: [{ Rank: 1 }, 2], Country: 'C', Name: undefined, Amount: 1 };
  // `Region` comes first in the values but must follow `Country`. `Note` moves to the end, and the
  // undefined `Name` is left out.
  expect(toPayloadText(values, typeDefinition)).toBe('{"Country":"C","Amount":1,"Region":"R","Note":[{"Rank":1},2]}');
  // The definition has none of these names, so they keep their order, except that the list still
  // goes last.
  expect(toPayloadText({ b: 1, a: [], c: 2 }, typeDefinition)).toBe('{"b":1,"c":2,"a":[]}');
});

test('sends long keys with all digits, and as numbers if the attribute is numeric', () => {
  const { typeDefinition } = sampleShape();
  // Larger than `Number.MAX_SAFE_INTEGER`, so a conversion to a number would round the last
  // digits. That is why the tests compare text and not parsed objects.
  const long = '300100000000000123';
  const values = { DealId: long, Name: long, Amount: '7 or so', Note: [{ NoteId: long, Text: long }] };
  // `DealId` loses its quotes but `Name` doesn't, although both have the same digits. `Amount`
  // keeps them because its value isn't a number.
  expect(toPayloadText(values, typeDefinition)).toBe(
    `{"DealId":${long},"Name":"${long}","Amount":"7 or so","Note":[{"NoteId":${long},"Text":"${long}"}]}`,
  );
  // Parameter names start with a small letter, yet `dealId` is treated like `DealId`. Digits alone
  // aren't enough to drop the quotes, as `comment` shows.
  const parameters = [{ dealId: long, name: long, contact: long, comment: '17', none: undefined }, null];
  expect(toParameterText(parameters, typeDefinition)).toBe(
    `[{"dealId":${long},"name":"${long}","contact":${long},"comment":"17"},null]`,
  );
});
