/*
 * Tests filters through the public factory: rows go in, and the rows that are kept are compared
 * with the expected ones. Tables cover the operators on a single field, and separate tests cover
 * paths, text search, compound filters with their collation, and lists of records. Most cases
 * include values that must be dropped, such as null, undefined or text in another case.
 */
import { type FilterDefinition, FilterFactory, type FilterOptions } from 'kxs/kxdataprovider';
import { describe, expect, it } from 'vitest';

const filterRows = (filterDef: FilterDefinition, rows: readonly unknown[], filterOptions?: FilterOptions) => {
  // One filter serves all rows, so state that leaks from one row to the next would show up in the
  // results.
  const filter = FilterFactory.getFilter({ filterDef, filterOptions });
  return rows.filter((row) => filter.filter(row));
};

/** Returns the values that satisfy the filter when a row's field contains them. */
const filterValues = (filter: { op: string; value: unknown }, values: readonly unknown[]) =>
  filterRows(
    { ...filter, attribute: 'x' } as FilterDefinition,
    values.map((x) => ({ x })),
  ).map((row) => (row as { x: unknown }).x);

describe('attribute filters', () => {
  // Shared by the filter and the values, because `$eq` only accepts the same date object. The
  // equal date created in the table is dropped.
  const day = new Date(5);
  // Columns: operator, filter value, values of the field, and the values that are kept.
  it.each([
    ['$eq', 5, [5, '5', 6], [5]],
    ['$eq', null, [null, undefined, 0], [null]],
    ['$eq', day, [day, new Date(5)], [day]],
    ['$ne', 5, [5, '5', null], ['5', null]],
    ['$lt', 5, [4, 5, null, undefined], [4]],
    ['$ge', -5, [-5, -6, null, undefined], [-5]],
    ['$lt', 'b', ['a', 'b', null, undefined, 'B'], ['a', null, undefined, 'B']],
    ['$le', 5, [4, 5, 6], [4, 5]],
    ['$gt', new Date(5), [new Date(4), new Date(6)], [new Date(6)]],
    ['$ge', null, ['', 'a'], ['', 'a']],
    ['$sw', 'Jo', ['John', 'Ajo', 'jo', null], ['John']],
    ['$ew', 'hn', ['John', 'hno'], ['John']],
    ['$co', 'oh', ['John', 'Jan'], ['John']],
    ['$co', 'a+b', ['xa+by', 'aab'], ['xa+by']],
    ['$co', /^jo/i, ['John', 'ajo'], ['John']],
    ['$regex', '^[ab]$', ['a', 'ab', ['b'], 0], ['a', ['b']]],
    ['$regex', /\d/g, ['1', '2', 3, 0, { n: 1 }], ['1', '2', 3]],
    ['$pr', true, [0, '', null, undefined], [0, '']],
    ['$pr', false, [0, '', null, undefined], [null, undefined]],
    ['$exists', true, [0, '', null, undefined], [0, '']],
  ])('keep the matching values: %s %j', (op, value, values, kept) => {
    expect(filterValues({ op, value }, values)).toEqual(kept);
  });

  it('can use the path of a nested field, and compare several fields at once', () => {
    // The second row lacks an age, and in the third the path ends at null. Neither may throw.
    const rows = [{ owner: { name: 'Ann', age: 5 } }, { owner: { name: 'Ann' } }, { owner: null }];
    expect(filterRows({ op: '$eq', attribute: 'owner.name', value: 'Ann' }, rows)).toEqual([rows[0], rows[1]]);
    expect(filterRows({ op: '$eq', value: { owner: { name: 'Ann', age: 5 } } }, rows)).toEqual([rows[0]]);
  });

  it.each([
    ['attribute cannot be empty', { op: '$eq', attribute: 'x', value: undefined }],
    ['parsing error {"$sw":5}', { op: '$sw', attribute: 'x', value: 5 }],
    ['parsing error {"$no":5}', { op: '$no', attribute: 'x', value: 5 }],
    ['not a valid sensitivity! some', { op: '$eq', value: { x: 5 }, collationOptions: { sensitivity: 'some' } }],
  ])('throw "%s"', (message, filter) => {
    // The filter is compiled when it tests its first row, so without a row nothing would be
    // thrown.
    expect(() => filterRows(filter as FilterDefinition, [{ x: 5 }])).toThrow(message);
  });
});

describe('text filters', () => {
  // "abc" would match if the dot were a wildcard. The third row has the text only in a nested
  // record, and the last one in a list.
  const rows = [
    { name: 'A.C' },
    { name: 'abc' },
    { inside: { name: 'a.c' } },
    { other: 'a.c' },
    { list: ['x', 'a.c'] },
  ];

  it('find literal text in any case, in any top-level field', () => {
    expect(filterRows({ text: 'a.c' }, rows)).toEqual([rows[0], rows[3], rows[4]]);
  });

  it('search the fields that the provider names, including nested ones', () => {
    // Named fields replace the default of all top-level fields, so the rows with `other` and
    // `list` are no longer found.
    const options = { textFilterAttributes: ['name', 'inside.name'] };
    expect(filterRows({ text: 'a.c' }, rows, options)).toEqual([rows[0], rows[2]]);
    // The fields also have to reach a text filter inside a compound one.
    expect(filterRows({ op: '$or', criteria: [{ text: 'a.c' }] }, rows, options)).toEqual([rows[0], rows[2]]);
  });
});

describe('compound filters', () => {
  const rows = [
    { a: 1, b: 1 },
    { a: 1, b: 2 },
    { a: 2, b: 2 },
  ];
  const a1: FilterDefinition = { op: '$eq', attribute: 'a', value: 1 };
  const b2: FilterDefinition = { op: '$eq', attribute: 'b', value: 2 };

  it('combine the results of the filters inside', () => {
    expect(filterRows({ op: '$and', criteria: [a1, b2] }, rows)).toEqual([rows[1]]);
    expect(filterRows({ op: '$or', criteria: [a1, { filter: (row) => row === rows[2] }] }, rows)).toEqual(rows);
    // Without criteria there is nothing to compare, so both operators reject each row.
    expect(filterRows({ op: '$and', criteria: [] }, rows)).toEqual([]);
    expect(filterRows({ op: '$or', criteria: [] }, rows)).toEqual([]);
  });

  it('apply their collation to the filters inside', () => {
    const criteria: readonly FilterDefinition[] = [{ op: '$eq', attribute: 't', value: 'resume' }];
    // They differ from "resume" by accents and case, by case only, and by an additional letter.
    const texts = [{ t: 'Résumé' }, { t: 'Resume' }, { t: 'resumes' }];
    const filterWithSensitivity = (sensitivity: 'base' | 'accent' | 'variant') =>
      filterRows({ op: '$and', criteria, collationOptions: { sensitivity } }, texts);
    expect(filterWithSensitivity('base')).toEqual([texts[0], texts[1]]);
    expect(filterWithSensitivity('accent')).toEqual([texts[1]]);
    // Case counts here, so even "Resume" is different.
    expect(filterWithSensitivity('variant')).toEqual([]);
    // For a search, the accent is ignored in the filter value as well: "sumé" is found in "Resume"
    // and "resumes".
    const search = { op: '$co', attribute: 't', value: 'sumé' } as const;
    expect(filterRows({ op: '$and', criteria: [search], collationOptions: { sensitivity: 'base' } }, texts)).toEqual(
      texts,
    );
  });

  it('can test the records of a list', () => {
    // An empty list and a missing one both fail, because no record satisfies the criterion.
    const companies = [{ people: [{ a: 2 }, { a: 1 }] }, { people: [] }, {}];
    expect(filterRows({ op: '$exists', attribute: 'people', criterion: a1 }, companies)).toEqual([companies[0]]);
  });
});
