/*
 * Checks the labels of place options and the changes that an entry in one address field causes in
 * the others. A higher GeographyLevel means a smaller place: here 2 is the state, 3 the city and 4
 * the postal code. The expected lists compare order as well as content, because smaller places are
 * cleared before larger ones are filled in.
 */
import { observable } from 'kxs/kxobservable';
import { describe, expect, it } from 'vitest';
import { findPlaceChanges, getListOfOptions } from './addressUtils.ts';

/**
 * The place's own name comes from GeographyValue, so no GeographyLevel4Value is needed. At level 4
 * the label adds levels 3 and 2, and stops before the country at level 1.
 */
const place = { GeographyIdentifierId: 7, GeographyValue: 'A', GeographyLevel3Value: 'B', GeographyLevel2Value: 'C' };

it.each([
  [place, 4, 'A, B, C'],
  [place, 3, 'A, C'],
  [place, 2, 'A'],
  [place, undefined, 'A'],
  [{ ...place, GeographyLevel3Value: '' }, 4, 'A, C'],
  [{ ...place, GeographyValue: undefined }, 4, ''],
])('labels a place with the larger places around it: %o at level %s', (row, GeographyLevel, label) => {
  const value = row.GeographyValue;
  expect(getListOfOptions([row], { GeographyLevel })).toEqual([
    { MappedLookupCode: 7, value, addressGeoRow: row, label },
  ]);
});

// Without a previous value nothing is cleared, so both cases only fill in larger places. City
// already holds Barnstable: a typed postal code leaves it alone, while a chosen one replaces it
// with Boston.
it.each([
  [true, ['State']],
  [false, ['City', 'State']],
])('a postal code only fills empty fields if it was typed (%s), since towns can share it', (isTyped, names) => {
  const levels = { GeographyLevel2Value: 'Massachusetts', GeographyLevel3Value: 'Boston' };
  const fields = [
    { name: 'City', GeographyLevel: 3, value: observable<unknown>('Barnstable') },
    { name: 'State', GeographyLevel: 2, value: observable<unknown>(null) },
    { name: 'PostalCode', GeographyLevel: 4, value: observable<unknown>('02110') },
  ];
  const changes = findPlaceChanges(fields, { name: 'PostalCode', value: '02110', rowValue: levels, isTyped });
  expect(changes.map(({ field }) => field.name)).toEqual(names);
});

describe('choosing a place', () => {
  const fields = [
    { name: 'Address1' },
    { name: 'City', GeographyLevel: 3 },
    { name: 'State', GeographyLevel: 2 },
    { name: 'PostalCode', GeographyLevel: 4 },
  ];
  const fresno = { GeographyLevel1Value: 'United States', GeographyLevel2Value: 'California' };

  // These entries have no new value, so the default previous value always counts as another place.
  // Without a row, smaller places are still cleared, but larger ones stay. Address1 has no level
  // and Country isn't among the fields, so neither changes anything.
  it.each([
    [
      'City',
      fresno,
      [
        ['PostalCode', null],
        ['State', 'California'],
      ],
    ],
    ['City', undefined, [['PostalCode', null]]],
    [
      'State',
      undefined,
      [
        ['City', null],
        ['PostalCode', null],
      ],
    ],
    [
      'PostalCode',
      { ...fresno, GeographyLevel3Value: 'Fresno' },
      [
        ['City', 'Fresno'],
        ['State', 'California'],
      ],
    ],
    ['State', undefined, [], ''],
    ['Address1', fresno, []],
    ['Country', fresno, []],
  ])(
    'in %s updates the fields for larger and smaller places',
    (name, rowValue, expected, previousValue: string = 'Other') => {
      expect(
        findPlaceChanges(fields, { name, rowValue, previousValue }).map(({ field, value }) => [field.name, value]),
      ).toEqual(expected);
    },
  );

  // Skibbereen and Skibereen share 4 letters at the start and 5 at the end. That leaves 1 of 10,
  // within the limit of a fifth, so it counts as a correction and clears nothing.
  it.each([
    [{ value: 'Skibbereen', previousValue: 'Killarney' }, [], ['PostalCode']],
    [{ value: 'Skibbereen', previousValue: 'Killarney' }, ['PostalCode'], []],
    [{ value: 'Skibbereen', previousValue: 'Skibereen' }, [], []],
    [{ value: 'Kerry', previousValue: 'Co. Kerry', name: 'State' }, [], []],
    [{ value: 'Skibbereen', previousValue: 'Killarney', rowValue: fresno }, ['State'], ['PostalCode', 'State']],
    // Found after the user has gone on to the next fields.
    [{ value: 'Fresno', previousValue: 'Fresno', rowValue: fresno }, ['State'], []],
    [{ value: 'Fresno', rowValue: fresno, isTyped: true }, ['State'], []],
    [{ value: 'Fresno', rowValue: fresno, isTyped: true }, [], ['State']],
  ])(
    '%o, after the user has typed %o, changes %o in a country without a list of postal codes',
    (entry, typed, names) => {
      // Without a level, the postal code is found by its name, and is cleared only if the user
      // hasn't typed it.
      const irishFields = [...fields.slice(0, 3), { name: 'PostalCode' }];
      const changes = findPlaceChanges(irishFields, { name: 'City', rowValue: undefined, ...entry }, new Set(typed));
      expect(changes.map(({ field }) => field.name)).toEqual(names);
    },
  );
});
