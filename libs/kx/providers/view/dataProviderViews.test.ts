/*
 * Checks that a view's mutation event describes rows as the mapping shows them, with mapped data
 * and keys. The source rows have no label, so a label in the event proves that the mapping ran.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { MutationDetail } from 'kxs/kxdataprovider';
import { type DataMapping, ListDataProviderView } from 'kxs/kxlistdataproviderview';
import { observableArray } from 'kxs/kxobservable';
import { expect, it } from 'vitest';

interface Option {
  readonly value: string;
  readonly label?: string;
}

const dataMapping: DataMapping<Option> = {
  mapFields: ({ data }) => ({ data: { ...data, label: data.value.toUpperCase() }, metadata: { key: data.value } }),
};

it('a view reports changes with the mapped rows and keys', async () => {
  const rows = observableArray<Option>([{ value: 'a' }, { value: 'b' }]);
  const view = new ListDataProviderView(new ArrayDataProvider(rows), { dataMapping });
  const details: MutationDetail<unknown, Option>[] = [];
  view.addEventListener('mutate', ({ detail }) => detail && details.push(detail));
  // A key that differs from the provider's is recorded when its row is mapped. The event names b
  // only in addBeforeKeys, without its data, so b has to be read first.
  await view.fetchByOffset({ offset: 0 });
  rows.splice(0, 1, { value: 'c' });
  expect(details).toEqual([
    {
      remove: { keys: new Set(['a']), data: [{ value: 'a', label: 'A' }], metadata: [{ key: 'a' }], indexes: [0] },
      add: {
        keys: new Set(['c']),
        data: [{ value: 'c', label: 'C' }],
        metadata: [{ key: 'c' }],
        indexes: [0],
        addBeforeKeys: ['b'],
      },
    },
  ]);
});
