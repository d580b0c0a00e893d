/*
 * Checks the search of the activity stream as a chain: typed text gives suggestions, choices turn
 * into chips, and chips become one query.
 */
import { expect, test } from 'vitest';
import { choose, type FilterOption, suggest, toQuery } from './filterOptions.ts';

const labels = (options: readonly FilterOption[]) => options.map(({ label }) => label);
/** Chooses the first suggestion for each text, as the Enter key does. */
const chooseAll = (...typed: readonly string[]) =>
  typed.flatMap((text) => suggest(text).slice(0, 1)).reduce<readonly FilterOption[]>(choose, []);

test('suggests types of activities by name, and always the typed text itself', () => {
  expect(labels(suggest(''))).toEqual(['Emails and calls', 'Emails', 'Calls']);
  // Case and the trailing space don't matter for matching, but the label keeps the capitals as
  // typed.
  expect(labels(suggest('CALLS '))).toEqual(['Emails and calls', 'Calls', 'Search for CALLS']);
  expect(labels(suggest('quote'))).toEqual(['Search for quote']);
});

test('combines all chips into one query', () => {
  // Chooses "Calls", and then "Emails and calls", which adds both types.
  const communications = [...suggest('').slice(2), ...suggest('').slice(0, 1)].reduce<readonly FilterOption[]>(
    choose,
    [],
  );
  // "Calls" was there first, but is replaced rather than repeated, so it now follows "Emails".
  expect(labels(communications)).toEqual(['Emails', 'Calls']);
  expect(toQuery(communications)).toEqual({
    activityStreamQuery: {
      entityLookUpList: ['ConversationMessage', 'Interaction'],
      entitySubFilter: { ChannelTypeCd: 'CRV_WQP_PHONE' },
    },
  });
  // 'quote' and 'Quote' share an id in lower case, so the second adds no chip.
  expect(toQuery(chooseAll('O’Brien & Co', 'quote', 'Quote'))).toEqual({
    keyword: [encodeURIComponent('O’Brien & Co'), 'quote'],
    activityStreamQuery: {},
  });
  expect(toQuery([])).toEqual({});
});
