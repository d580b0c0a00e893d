/*
 * Measures filtering and sorting 10,000 rows with an array data provider, and adding 10,000
 * structured keys to a key set one by one. The first is compared with the same steps on the array,
 * the second with ten smaller sets.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import { measure } from './harness.ts';

const cities = ['Berlin', 'Bern', 'Ulm', 'Oslo', 'Rome'];
const customers = Array.from({ length: 10_000 }, (_, index) => ({
  id: index,
  name: `Customer ${(index * 7919) % 10_000}`,
  address: { city: cities[index % 5] ?? '' },
}));

// Baseline: the same steps on the array itself.
measure({
  name: 'providers/filter and sort 10,000 rows',
  goal: 1.6,
  prepare: () => new ArrayDataProvider(customers, { keyAttributes: 'id' }),
  work: async (provider) => {
    const blocks = provider.fetchFirst({
      size: 25,
      filterCriterion: { op: '$ne', attribute: 'address.city', value: 'Rome' },
      sortCriteria: [{ attribute: 'name', direction: 'ascending' }],
    });
    // Takes only the first block of 25 rows, like the slice in the baseline.
    return (await blocks[Symbol.asyncIterator]().next()).value.data;
  },
  baseline: () => {
    const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
    return customers
      .filter(({ address }) => address.city !== 'Rome')
      .sort((one, other) => collator.compare(one.name, other.name))
      .slice(0, 25);
  },
});

const keys = Array.from({ length: 10_000 }, (_, index) => ({ type: 'Contact', id: index }));

/**
 * Adds a copy of each key, so that the set can't recognize it by identity.
 */
const selectEach = (from: number, to: number) =>
  keys.slice(from, to).reduce((selected, key) => selected.add([{ ...key }]), new KeySetImpl());

// Baseline: as many keys in ten separate selections. The time for a key must not depend on the number of selected keys.
measure({
  name: 'providers/select 10,000 structured keys one by one',
  goal: 1.5,
  work: () => selectEach(0, 10_000),
  // Ten sets of 1,000 keys. If adding a key took time in proportion to the set's size, the single
  // large set would take about ten times as long.
  baseline: () => Array.from({ length: 10 }, (_, part) => selectEach(part * 1000, (part + 1) * 1000)),
});
