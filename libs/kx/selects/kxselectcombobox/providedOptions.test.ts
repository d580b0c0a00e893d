/*
 * Checks how options are found through a data provider: the fetch parameters, searches with and
 * without filtering by the provider, the preference for options already shown, groups, and lookup
 * by value. The tests share eight place names, with codes from T0 to T7 by position. Most compare
 * only labels and the flag for further matches.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { describe, expect, it } from 'vitest';
import type { OptionItem } from './optionItem.ts';
import { getFetchParameters, ProvidedOptions } from './providedOptions.ts';

const labels = ['Cork', 'Mallow', 'Limerick', 'Little Island', 'Clonmel', 'Listowel', 'Tralee', 'Ballymore'];
const rows = labels.map((name, index) => ({ name, code: `T${index}` }));
const keys = { label: 'name', value: 'code' };

/**
 * A group becomes a nested array that starts with its own name, such as ['List', 'Limerick',
 * 'Little Island'].
 */
const labelsOf = (items: readonly OptionItem[]): readonly unknown[] =>
  items.map(({ label, children }) => (children ? [label, ...labelsOf(children)] : label));

describe('a request to a provider', () => {
  // Replaces the capability of the provider. Undefined operators stand for a provider that can't
  // filter.
  const request = (operators: readonly string[] | undefined, text: string, maximum: number) =>
    getFetchParameters(
      Object.assign(new ArrayDataProvider(rows), { getCapability: () => operators && { operators } }),
      {
        text,
        maximum,
        attribute: 'name',
      },
    );

  it.each([
    ['a case-insensitive pattern', ['$regex', '$co'], { op: '$regex', attribute: 'name', value: /a\.b\(/i }],
    ['a contained text', ['$co'], { op: '$co', attribute: 'name', value: 'a.b(' }],
  ])('filters with %s', (_name, operators, filterCriterion) => {
    // With both operators on offer the pattern wins, and the special characters of the text must
    // be escaped in it. `$co` gets the text as it is.
    expect(request(operators, 'a.b(', 5)).toEqual({ size: 5, filterCriterion });
    // Empty text adds no criterion, and a maximum of 0 asks for all rows.
    expect(request(operators, '', 0)).toEqual({ size: -1 });
  });

  // Fetches five times as many rows as can be shown. If that isn't between 25 and 500, fetches 500. -1 means all.
  it.each([
    [5, 25],
    [2, 500],
    [200, 500],
    [0, -1],
  ])("fetches enough rows to find %i matches if the provider can't filter", (maximum, size) => {
    // 5 gives 25. 2 would give 10, which is too few, and 200 would give 1000, which is too many,
    // so both fetch 500.
    expect(request(undefined, 'a', maximum)).toEqual({ size });
  });
});

// "li" has exactly three matches, so a maximum of 3 leaves nothing over. "l" has seven, so more
// remain.
it.each([
  ['l', 3, ['Mallow', 'Limerick', 'Little Island'], true],
  ['li', 3, ['Limerick', 'Little Island', 'Listowel'], false],
  ['L', 0, ['Mallow', 'Limerick', 'Little Island', 'Clonmel', 'Listowel', 'Tralee', 'Ballymore'], false],
])('finds options for "%s", at most %i, even if the provider can\'t filter', async (text, maximum, found, hasMore) => {
  for (const canFilter of [true, false]) {
    const provider = new ArrayDataProvider(rows, { keyAttributes: 'code' });
    // Without the capability, the same answer has to come from matching the fetched rows.
    if (!canFilter) Object.assign(provider, { getCapability: () => null });
    const answer = await new ProvidedOptions(provider, keys).find(text, maximum);
    expect([labelsOf(answer.items), answer.hasMore], `filters: ${canFilter}`).toEqual([found, hasMore]);
  }
});

it.each([
  ['a new row waits while there is no room', ['Adare', ...labels], ['Cork', 'Mallow', 'Limerick']],
  ['a removed row makes room for a new one', ['Adare', 'Cork', 'Limerick', 'Tralee'], ['Adare', 'Cork', 'Limerick']],
])('prefers options that are already shown: %s', async (_name, names, expected) => {
  const shown = rows.slice(0, 3).map(({ name, code }) => ({ label: name, value: code }));
  // Known names keep their codes, so the shown options are recognized by value. "Adare" isn't in
  // the list and gets T-1.
  const changed = names.map((name) => ({ name, code: `T${labels.indexOf(name)}` }));
  const options = new ProvidedOptions(new ArrayDataProvider(changed, { keyAttributes: 'code' }), keys);
  const { items, hasMore } = await options.find('', 3, shown);
  // In the second case Mallow is gone, so Adare takes the free place and Tralee is left over. The
  // result follows the order of the rows, not that of the shown options.
  expect([labelsOf(items), hasMore]).toEqual([expected, true]);
});

it("finds options in groups, and doesn't count the groups", async () => {
  const children = [rows.slice(0, 2), rows.slice(2)];
  // East gets Cork and Mallow, List the other six.
  const groups = ['East', 'List'].map((name, index) => ({ name, code: name, children: children[index] ?? [] }));
  const options = new ProvidedOptions(new ArrayTreeDataProvider<object>(groups, { keyAttributes: 'code' }), keys);
  const find = async (text: string, maximum: number) => {
    const { items, hasMore } = await options.find(text, maximum);
    return [labelsOf(items), hasMore];
  };
  // Three options match, so one is left out. The group comes along without using up a place.
  expect(await find('li', 2)).toEqual([[['List', 'Limerick', 'Little Island']], true]);
  expect(await find('cork', 0)).toEqual([[['East', 'Cork']], false]);
  // Only the name of a group matches, which finds nothing.
  expect(await find('east', 0)).toEqual([[], false]);
});

it('finds options by their values, even if their rows have other keys', async () => {
  // No key attribute is set, so the codes can't serve as row keys. The unknown value is simply
  // missing in the answer.
  const options = new ProvidedOptions(new ArrayDataProvider(rows), keys);
  expect(await options.findByValues(['T3', 'gone'])).toEqual([{ label: 'Little Island', value: 'T3' }]);
});
