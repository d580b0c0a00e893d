/*
 * Checks that the server and the app agree on when a recurring series takes place. Seeded random
 * series go through the server's startsOf, and its last start and length are compared with what
 * findEndDate and countOccurrences derive from the same values. A table of fixed series then pins
 * exact UTC starts around clock changes, for both the server and the calendar's findSeriesStarts.
 */
import { findSeriesStarts } from 'app/templates/plannedSeries.ts';
import { countOccurrences, findEndDate } from 'app/templates/seriesRule.ts';
import { startsOf } from 'crm-server';
import { expect, test } from 'vitest';

/** Generates the same numbers in each run. */
function* randomNumbers(seed: number): Generator<number, never> {
  // The state stays below 2^31, so the yielded quotient is at least 0 and below 1.
  let state = seed;
  while (true) {
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    yield state / 2_147_483_648;
  }
}

/**
 * All draws share this one generator, so adding, removing or reordering a draw changes every
 * series generated after it.
 */
const numbers = randomNumbers(7);
/**
 * Both bounds are included: for 1 to 12, a draw of 0.99 gives 1 + floor(11.88) = 12.
 */
const randomInteger = (from: number, to: number) => from + Math.floor(numbers.next().value * (to - from + 1));
const pick = <Value>(values: readonly Value[]) => values[randomInteger(0, values.length - 1)];
const weekdays = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

function makeSeries() {
  const type = pick(['DAILY', 'WEEKLY', 'MONTHLY', 'YEARLY']);
  const isPattern = randomInteger(0, 1) === 1;
  // Each flag is true in about one of three draws. The entry appended in the result below
  // overrides its earlier namesake, so at least one weekday is set.
  const flags = weekdays.map((day) => [`Recur${day}Flag`, randomInteger(0, 2) === 0] as const);
  return {
    ActivityStartDate: new Date(2024, randomInteger(0, 30), randomInteger(1, 31), 10).toISOString(),
    RecurTypeCode: type ?? '',
    RecurFrequency: randomInteger(1, type === 'YEARLY' ? 2 : 4),
    RecurNumberOfInstances: randomInteger(1, 12),
    RecurEveryOptionFlag: type === 'DAILY' ? randomInteger(0, 1) === 1 : String(!isPattern),
    ...Object.fromEntries([...flags, [`Recur${pick(weekdays)}Flag`, true] as const]),
    RecurMonth: pick(['JANUARY', 'FEBRUARY', 'JUNE', 'NOVEMBER']) ?? '',
    ...(isPattern
      ? {
          RecurPattern: pick(['FIRST', 'SECOND', 'FOURTH', 'LAST']) ?? '',
          RecurWeekday: pick(['MONDAY', 'SUNDAY', 'DAY', 'WEEKDAY', 'WEEKENDDAY']) ?? '',
        }
      : { RecurDay: randomInteger(1, 31) }),
  };
}

test('forms calculate the same end and number of appointments for a series as the server', () => {
  for (let attempt = 0; attempt < 400; attempt++) {
    const series = makeSeries();
    const starts = startsOf(series);
    const rule = {
      values: series,
      start: new Date(series.ActivityStartDate),
      frequency: series.RecurFrequency,
    };
    const end = findEndDate(rule, series.RecurNumberOfInstances);
    const description = JSON.stringify(series);
    // The series is part of both strings, so a failed comparison shows which input caused it.
    expect(`${end?.toString()} ${description}`).toBe(`${starts.at(-1)?.toString()} ${description}`);
    expect(`${end && countOccurrences(rule, end)} ${description}`).toBe(`${starts.length} ${description}`);
  }
});

// Los Angeles moves from UTC-8 to UTC-7 on 14 March 2027, so 18:00 there shifts from 02:00 to
// 01:00 UTC. Auckland goes from UTC+13 to UTC+12 on 4 April, which moves 08:00 from 19:00 to 20:00
// UTC.
test.each([
  {
    of: 'on Tuesday evenings in Los Angeles, also when summer time begins',
    series: { RecurTimeZone: 'America/Los_Angeles', RecurTypeCode: 'WEEKLY', RecurTueFlag: true },
    starts: ['2027-03-03T02:00', '2027-03-10T02:00', '2027-03-17T01:00'],
  },
  {
    of: 'on Monday mornings in Auckland, also when summer time ends',
    series: { RecurTimeZone: 'Pacific/Auckland', RecurTypeCode: 'WEEKLY', RecurMonFlag: true },
    starts: ['2027-03-28T19:00', '2027-04-04T20:00', '2027-04-11T20:00'],
  },
  {
    of: 'on whole days, whatever the time zone',
    series: {
      ...{ RecurTimeZone: 'Europe/Dublin', RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true },
      ActivityEndDate: '2027-03-27T23:59:59+00:00',
    },
    starts: ['2027-03-27T00:00', '2027-03-28T00:00', '2027-03-29T00:00'],
  },
])('the server and the calendar plan series $of', ({ series, starts }) => {
  const ActivityStartDate = `${starts[0]}:00+00:00`;
  const values = { ...series, ActivityStartDate, RecurRecType: 'S', RecurNumberOfInstances: starts.length };
  const read = (planned: readonly Date[]) => planned.map((start) => start.toISOString().slice(0, 16));
  expect(read(startsOf(values))).toEqual(starts);
  // The date passed here lies after all listed starts, so it cuts none of them off.
  expect(read(findSeriesStarts({ currentValues: values }, new Date('2028-01-01')))).toEqual(starts);
});
