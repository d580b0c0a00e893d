import { ArrayDataGridDataSource } from 'kxs/kxarraydatagriddatasource';
import { Cube } from 'kxs/kxcube';
import { Collection } from 'kxs/kxmodel';
import { measure } from './harness.ts';

// Measures the data sources and models of older components.
const cities = ['Berlin', 'Bern', 'Ulm', 'Oslo', 'Rome'];
const regions = ['North', 'South', 'West'];
const customers = Array.from({ length: 10_000 }, (_, id) => ({
  id,
  name: `Customer ${(id * 7919) % 10_000}`,
  city: cities[id % 5],
  region: regions[id % 3],
  year: 2020 + (id % 7),
  sales: (id * 379) % 5000,
}));

// Baseline: sorting the array itself in the same way.
measure({
  name: 'collections/older: sort 10,000 rows',
  goal: 1.8,
  prepare: () => new ArrayDataGridDataSource(customers),
  work: (source) => source.sort({ axis: 'column', key: 'name', direction: 'ascending' }),
  baseline: () => customers.toSorted((one, other) => (one.name < other.name ? -1 : Number(one.name > other.name))),
});

// Baseline: filtering the array itself. Both sides search ten times, because a single search is too fast to measure.
const tenTimes = (search: () => unknown) => Array.from({ length: 10 }, search);
const collection = new Collection(customers);

measure({
  name: 'collections/older: search 10,000 models',
  goal: 7,
  work: () => tenTimes(() => collection.where({ city: 'Ulm', region: 'West' })),
  baseline: () => tenTimes(() => customers.filter(({ city, region }) => city === 'Ulm' && region === 'West')),
});

const layout = () => [
  { axis: 0, levels: [{ attribute: 'year' }] },
  { axis: 1, levels: [{ attribute: 'region' }, { attribute: 'city' }] },
];

// Baseline: calculating sums by the same three attributes in a map.
measure({
  name: 'collections/older: turn a pivot table of 10,000 rows',
  limit: 100,
  prepare: () => new Cube(customers, layout(), [{ attribute: 'sales' }]),
  work: (cube) => cube.pivot(1, 1, 0, 1),
  baseline: () => {
    const sums = new Map<string, number>();
    for (const { year, region, city, sales } of customers) {
      const key = `${year}|${region}|${city}`;
      sums.set(key, (sums.get(key) ?? 0) + sales);
    }
    return sums;
  },
});
