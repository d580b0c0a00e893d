/*
 * Packs two screens that share a record into text, unpacks them and checks that identities,
 * parameters, form state and changes survive. Further cases damage the same text and expect no
 * screens back.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { packDraft, titleOfDraft, unpackDraft } from './screenDraft.ts';

const state = { effects: { isSaveDisabled: false, properties: [] }, editsBegan: '{}' };
const title = 'New address: Cold room';

useOfflineApp();

/** Packs two open forms: one for an account, and one for a new address of this account. */
async function packSampleDraft(): Promise<string> {
  const links = [{ rel: 'self', href: 'https://crm.example/accounts/7/child/Address/8' }];
  const Address = { items: [{ AddressId: 8, links }], count: 1 };
  const row = await sampleRecord('accounts', { PartyId: 7, OrganizationName: 'Cold room', Address });
  row.setIsNewRow(false);
  row.createSnapshot(true);
  row.put('OrganizationName', 'Colder room');
  // An observable isn't plain data, so packing leaves it out and the parameters come back without
  // count.
  const parameters = { objectName: 'accounts', childObject: { name: 'Address', count: observable(3) } };
  const commonProperties = { name: 'edit', isUnsaved: true } as const;
  // The opener is the same object as the first form's row, while the inner form gets a copy.
  // Packing therefore writes index 0 for both uses of the row and index 1 for the copy.
  return packDraft([
    {
      ...commonProperties,
      title: 'Edit account',
      parameters: { objectName: 'accounts' },
      opener: undefined,
      form: { row, state },
    },
    { ...commonProperties, title, parameters, opener: row, form: { row: row.copy(), state } },
  ]);
}

it('restores screens with their records, including a record that two screens share', async () => {
  const text = await packSampleDraft();
  const [outer, inner] = (await unpackDraft(text)) ?? [];
  expect([titleOfDraft(text), inner?.title]).toEqual([title, title]);
  expect(inner?.parameters).toEqual({ objectName: 'accounts', childObject: { name: 'Address' } });
  expect(inner?.opener).toBe(outer?.form?.row);
  expect(inner?.form?.row).not.toBe(inner?.opener);
  expect(inner?.form?.state).toEqual(state);
  expect(outer?.form?.row.isNewRow()).toBe(false);
  // Saving the inner form gives its values to the outer one.
  outer?.form?.row.setCurrentValues(inner?.form?.row.currentValues ?? {});
  // A value that came back as different from the outer one would show up here as a second change.
  expect(outer?.form?.row.getChanges()).toEqual({
    OrganizationName: expect.objectContaining({ value: 'Colder room' }),
  });
});

it.each<[string, (text: string) => string]>([
  ['of another version', (text) => text.replace(/"edition":\d+/, '"edition":0')],
  [
    'with a record of a type that no longer exists',
    (text) => text.replace(/("shapedTypeDefinition":")[^"]+/, '$1gone'),
  ],
  ['that is truncated', (text) => text.slice(0, -9)],
])("doesn't open a draft %s", async (_, damage) => {
  // Damage to the edition or type makes unpackDraft resolve to undefined. Truncated text is
  // invalid JSON, so it rejects, and the catch maps that to the same result.
  expect(await unpackDraft(damage(await packSampleDraft())).catch(() => undefined)).toBeUndefined();
});
