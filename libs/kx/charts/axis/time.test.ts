/*
 * Checks how the time axis picks, writes and places its labels, first through the functions it
 * builds on and then through `TimeAxisInfo` as a whole. The tests of these functions read their
 * times as UTC, and those that depend on the clocks pass an offset for Dublin instead of using the
 * machine's zone. The axis is created without such an offset, so its tests build their dates in
 * local time. Its texts are measured with a fixed width per letter, which makes the expected
 * coordinates a matter of arithmetic.
 */
import { describe, expect, it } from 'vitest';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { randomFrom } from '../../testing/random.testing.ts';
import type { AxisOptions } from './axisOptions.ts';
import { TimeAxisInfo } from './timeAxisInfo.ts';
import {
  fillGaps,
  getGranularity,
  getRegularTimes,
  getStepFor,
  TIME_DAY,
  TIME_HOUR,
  TIME_MINUTE,
  TIME_MONTH_MIN,
  TIME_YEAR_MIN,
} from './timeSteps.ts';
import { convertTime, TimeWriter } from './timeTexts.ts';

/**
 * The Z makes the text UTC. Without it, a date with a time of day would be read in the machine's
 * time zone.
 */
const utc = (text: string) => Date.parse(`${text}Z`);
/** Offset of the clocks in Dublin in 2026. */
const dublin = (time: number) => (time >= utc('2026-03-29T01:00') && time < utc('2026-10-25T01:00') ? TIME_HOUR : 0);
/**
 * Reverses `utc` to the minute, so results can be compared with texts of the same form as the
 * input.
 */
const textOf = (time: number) => new Date(time).toISOString().slice(0, 16);

describe('regular time labels', () => {
  // The number of steps varies with the range: 20 minutes have 20 steps of a minute, 45 minutes
  // have 9 steps of 5 minutes, and two days have 16 steps of 3 hours.
  it.each([
    [20 * TIME_MINUTE, TIME_MINUTE],
    [45 * TIME_MINUTE, 5 * TIME_MINUTE],
    [2 * TIME_DAY, 3 * TIME_HOUR],
    [6 * TIME_DAY - TIME_HOUR, TIME_DAY],
    [400 * TIME_DAY, TIME_MONTH_MIN],
  ])('for a range of %d ms have a step of %d ms', (range, step) => expect(getStepFor(range)).toBe(step));

  // Range and expected times are in UTC. In summer, midnight in Dublin is 23:00 UTC on the day
  // before, so a step of a day isn't always 24 hours: 2026-03-29T00:00 to 2026-03-29T23:00 are 23
  // hours, and 2026-10-24T23:00 to 2026-10-26T00:00 are 25. Times that equal the start or the end
  // of the range are included.
  it.each<[string, string, string, number, string[]]>([
    [
      'midnight, even after daylight saving time starts',
      '2026-03-28T06:00',
      '2026-03-30T23:00',
      TIME_DAY,
      ['2026-03-29T00:00', '2026-03-29T23:00', '2026-03-30T23:00'],
    ],
    [
      'midnight, even after daylight saving time ends',
      '2026-10-24T00:00',
      '2026-10-26T12:00',
      TIME_DAY,
      ['2026-10-24T23:00', '2026-10-26T00:00'],
    ],
    [
      'full hours, even if the clocks skip one',
      '2026-03-29T00:00',
      '2026-03-29T02:00',
      TIME_HOUR,
      ['2026-03-29T00:00', '2026-03-29T01:00', '2026-03-29T02:00'],
    ],
    [
      'full hours, even if the clocks show one twice',
      '2026-10-25T00:00',
      '2026-10-25T02:00',
      TIME_HOUR,
      ['2026-10-25T00:00', '2026-10-25T01:00', '2026-10-25T02:00'],
    ],
    [
      'the first of a month',
      '2026-02-10T00:00',
      '2026-05-01T00:00',
      TIME_MONTH_MIN,
      ['2026-03-01T00:00', '2026-03-31T23:00', '2026-04-30T23:00'],
    ],
    ['New Year', '2024-06-01T00:00', '2026-06-01T00:00', TIME_YEAR_MIN, ['2025-01-01T00:00', '2026-01-01T00:00']],
  ])('fall on %s', (_name, from, to, step, expected) => {
    expect(getRegularTimes(utc(from), utc(to), step, dublin).map(textOf)).toEqual(expected);
  });
});

// In the first row, 2026-03-29T23:00 is midnight of the 30th in Dublin. The missing midnight is
// that of the 29th at 00:00 UTC, an hour before the clocks change.
it.each<[string, string[], string[], unit?: 'months']>([
  // On the 29th, the clocks go forward.
  ['the missing day', ['2026-03-27T00:00', '2026-03-28T00:00', '2026-03-29T23:00'], ['2026-03-29T00:00']],
  [
    'every missing day if the intervals have no common divisor',
    ['2026-01-01T00:00', '2026-01-03T00:00', '2026-01-06T00:00'],
    ['2026-01-02T00:00', '2026-01-04T00:00', '2026-01-05T00:00'],
  ],
  // The middle between their neighbors isn't always in the missing month.
  ['the missing month', ['2025-12-01T00:00', '2026-01-01T00:00', '2026-03-01T00:00'], ['2026-02-01T00:00'], 'months'],
  ['nothing if the data are regular', ['2026-01-01T00:00', '2026-01-03T00:00', '2026-01-05T00:00'], []],
])('gaps in the data are filled with %s', (_name, times, added, unit) => {
  const knownTimes = times.map(utc);
  // Drops the given times, so that only the added ones are compared.
  expect(
    fillGaps(knownTimes, unit ?? 'days', dublin)
      .filter((time) => !knownTimes.includes(time))
      .map(textOf),
  ).toEqual(added);
});

describe('time labels', () => {
  // Writes each time with the one before it as the previous label. The first time has none, so it
  // shows all its parts.
  const writeLabels = (locale: string, times: readonly string[], range: number, step: number, isUpright = false) => {
    const writer = new TimeWriter({ locale, isRightToLeft: locale === 'ar', isUpright, offset: dublin });
    return times.map((time, index) => {
      const previous = times[index - 1];
      const { first, second } = writer.write(
        utc(time),
        previous === undefined ? undefined : utc(previous),
        getGranularity(range, step),
      );
      return second === undefined ? first : `${first} / ${second}`;
    });
  };
  const days = ['2025-12-31T00:00', '2026-01-01T00:00', '2026-01-02T00:00'];
  const months = ['2025-12-01T00:00', '2026-01-01T00:00', '2026-02-01T00:00'];
  // In Dublin's summer time, these are 00:00, 12:00 and 13:30 on 1 July.
  const hours = ['2026-06-30T23:00', '2026-07-01T11:00', '2026-07-01T12:30'];

  // The Arabic hours start with a right-to-left mark, which is invisible unless it's written as an
  // escape.
  it.each<[string, string, readonly string[], number, (string | undefined)[]]>([
    ['years', 'en-IE', ['2025-01-01T00:00', '2026-01-01T00:00'], TIME_YEAR_MIN, ['2025', '2026']],
    ['months', 'en-IE', months, TIME_MONTH_MIN, ['Dec / 2025', 'Jan / 2026', 'Feb']],
    ['months', 'de', months, TIME_MONTH_MIN, ['Dez / 2025', 'Jan / 2026', 'Feb']],
    ['months', 'ar', months, TIME_MONTH_MIN, ['ديسمبر / 2025', 'يناير / 2026', 'فبراير']],
    ['days', 'en-IE', days, TIME_DAY, ['31 / Dec 2025', '1 / Jan 2026', '2']],
    ['days', 'ja', days, TIME_DAY, ['31日 / 2025年 12月', '1日 / 2026年 1月', '2日']],
    ['hours', 'en-IE', hours, TIME_HOUR, ['00:00 / 1 Jul 2026', '12:00', '13:30']],
    ['hours', 'en-us', hours, TIME_HOUR, ['12 AM / Jul 1 2026', '12 PM', '1:30 PM']],
    ['hours', 'ar', hours, TIME_HOUR, ['\u200F12 ص / 1 يوليو 2026', '\u200F12 م', '\u200F1:30 م']],
  ])('omit the parts that the previous label shows: %s in %s', (_name, locale, times, step, expected) => {
    // The range is 0 for all rows, so their units can differ only because of the step.
    expect(writeLabels(locale, times, 0, step)).toEqual(expected);
  });

  it("omit texts of the application's converter that repeat the previous label", () => {
    const converter = {
      format: (date: unknown) => new Date(Number(date)).toISOString().slice(0, 7),
      resolvedOptions: () => ({ month: 'short' }),
    };
    // The unit is days although the converter only shows months, so neighboring times can get the
    // same text.
    const rules = { unit: 'days', toDate: (time: number) => time } as const;
    const [first, second, third] = ['2026-01-30T00:00', '2026-01-31T00:00', '2026-02-01T00:00'].map(utc);
    // The fallbacks to 0 only satisfy the type checker, because the list has three times.
    expect(convertTime(converter, first ?? 0, undefined, rules)).toBe('2026-01');
    expect(convertTime(converter, second ?? 0, first, rules)).toBeUndefined();
    expect(convertTime(converter, third ?? 0, second, rules)).toBe('2026-02');
  });
});

describe('a time axis', () => {
  // The axis is 300 wide, and a text is as long as its number of letters times `letterWidth`.
  // Options of a test replace the defaults.
  const create = (times: readonly string[], otherOptions: AxisOptions = {}, letterWidth = 6) => {
    const measure = { getWidth: (text: string) => letterWidth * text.length, getLineHeight: () => 10 };
    // Texts without a zone are read as local time, which is also what the axis displays. Midnight
    // thus stays midnight on any machine.
    const groups = times.map((time) => new Date(time).getTime());
    const options: AxisOptions = {
      position: 'bottom',
      timeAxisType: 'enabled',
      zoomAndScroll: 'off',
      groups,
      _locale: 'en-IE',
      ...otherOptions,
    };
    return new TimeAxisInfo(options, new Rectangle(0, 0, 300, 60), { measure, depth: 60, levelGap: 0 });
  };
  // Gives one string per level, with each text followed by the rounded center of its label.
  const read = (info: TimeAxisInfo) =>
    info
      .getLabelLevels()
      .map(({ labels }) => labels.map(({ text, coord }) => `${text} ${Math.round(coord)}`).join(', '));
  const irregularDays = ['2026-03-01T00:00', '2026-03-02T00:00', '2026-03-04T00:00', '2026-03-07T00:00'];

  it('has two levels of labels, and fills gaps in the data', () => {
    // Six days on a length of 300 are 50 apart. "Mar 2026" has 8 letters of 6, so it's 48 long,
    // and its center is at 24 if it starts at 0.
    expect(read(create(irregularDays))).toEqual(['1 0, 2 50, 3 100, 4 150, 5 200, 6 250, 7 300', 'Mar 2026 24']);
  });

  it('skips gaps in the data if the application wants it', () => {
    const info = create(irregularDays, { timeAxisType: 'skipGaps' });
    expect(read(info)[0]).toBe('1 0, 2 100, 4 200, 7 300');
    // The four times are 100 apart, so 150 is halfway between 2 and 4 March, although these are
    // two days apart.
    expect(info.getValAt(150)).toBe(new Date('2026-03-03T00:00').getTime());
  });

  // The month counts from 0. Days beyond its end run on into the next months: 9 days from 24
  // January end on 1 February.
  const createDays = (year: number, month: number, firstDay: number, count: number) =>
    Array.from({ length: count }, (_, index) => new Date(year, month, firstDay + index).toISOString());

  // In the first row, years are about 63 apart but their labels are 80 long, so every second year
  // is left out. The label of 2018 moves from 0 to 30 to stay within the permitted overhang. In
  // the French row, "févr." would be 50 long and have to move back to 285, below the 31 at 263, so
  // 1 February gets no label at all.
  it.each<[string, readonly string[], number, AxisOptions, readonly string[]]>([
    [
      "only the larger unit if the smaller one doesn't fit",
      Array.from({ length: 20 }, (_, index) => new Date(2018, 3 * index, 1).toISOString()),
      20,
      { step: TIME_MONTH_MIN },
      ['2018 30, 2020 126, 2022 253'],
    ],
    [
      'months at their first day, also within a week',
      createDays(2026, 0, 20, 142),
      15,
      {},
      ['Feb 26, Mar 85, Apr 151, May 215, Jun 281', '2026 30'],
    ],
    [
      'no name of a month below the last day of the previous month',
      createDays(2026, 0, 24, 9),
      10,
      { _locale: 'fr' },
      ['24 0, 25 38, 26 75, 27 113, 28 150, 29 188, 30 225, 31 263', 'janv. 2026 50'],
    ],
    [
      'months instead of days if not all months have space',
      createDays(2026, 2, 2, 150),
      10,
      {},
      ['Apr 60, May 121, Jun 183, Jul 244', '2026 20'],
    ],
    [
      'no last day of a month above the name of the next month',
      createDays(2025, 11, 31, 121),
      7,
      { timeAxisType: 'mixedFrequency' },
      ['14 35, 28 70, 11 105, 25 140, 11 175, 25 210, 8 245, 22 280', 'Jan 2026 31, Feb 91, Mar 161, Apr 238'],
    ],
    [
      'no day that seems to be in a later month',
      [...createDays(2026, 4, 31, 1), ...createDays(2026, 6, 28, 4)],
      10,
      { timeAxisType: 'skipGaps' },
      ['28 75, 29 150, 30 225, 31 300', 'Jul 2026 115'],
    ],
    [
      'most days, even if there is no space for the name of a month with a single day',
      [...createDays(2026, 0, 25, 6), ...createDays(2026, 2, 1, 1), ...createDays(2026, 4, 4, 9)],
      7,
      { timeAxisType: 'skipGaps' },
      [
        '25 0, 26 20, 27 40, 28 60, 29 80, 30 100, 4 140, 5 160, 6 180, 7 200, 8 220, 9 240, 10 260, 11 280, 12 300',
        'Jan 2026 28, May 151',
      ],
    ],
    [
      "days for which the application's converter has no larger unit",
      createDays(2026, 1, 27, 7),
      7,
      {
        tickLabel: {
          converter: [
            { format: (time) => String(new Date(Number(time)).getDate()) },
            { format: (time) => (new Date(Number(time)).getDate() === 4 ? 'Spring' : '') },
          ],
        },
      },
      ['27 0, 28 50, 1 100, 2 150, 3 200, 4 250, 5 300', 'Spring 271'],
    ],
  ])('shows %s', (_name, times, letterWidth, options, expected) => {
    expect(read(create(times, options, letterWidth))).toEqual(expected);
  });

  it('labels days, months and years so that each is read as its date, at any width', () => {
    const random = randomFrom(7);
    const writer = new TimeWriter({ locale: 'en-IE', isRightToLeft: false, isUpright: false });
    // Collects all failures as texts, so that the final comparison with an empty list shows which
    // dates were misread.
    const misread: string[] = [];
    for (let run = 0; run < 1500; run++) {
      const isBusy = random(2) === 0;
      // Busy runs keep all days. The others drop some at random, which creates gaps.
      const days = createDays(2026, random(12), 1 + random(28), 8 + random(200)).filter(() => isBusy || random(3) > 0);
      const letterWidth = 3 + random(11);
      const timeAxisType = (['enabled', 'mixedFrequency', 'skipGaps'] as const)[random(3)] ?? 'enabled';
      const info = create(days, { timeAxisType }, letterWidth);
      const [smaller, larger] = info.getLabelLevels();
      // A larger label omits the year if an earlier one shows it, so the last year seen is carried
      // along: "Feb" after "Jan 2026" is read as Feb 2026.
      let year = '';
      const dates = (larger?.labels ?? []).map(({ text, coord }) => {
        year = /\d{4}/.exec(text)?.[0] ?? year;
        return { parts: [...text.split(' '), year], start: coord - (letterWidth * text.length) / 2 };
      });
      // Ticks and smaller labels have the same order and number, so an index finds the label of
      // its tick.
      for (const [index, tick] of info.getMajorTickCoords().entries()) {
        const time = info.getUnboundedValAt(tick) ?? 0;
        // The hour keeps a time that was rounded to just before midnight from being written as the
        // previous day.
        const parts = (['days', 'months', 'years'] as const).map(
          (unit) => writer.write(time + TIME_HOUR, undefined, unit).first,
        );
        const { text, coord = tick } = smaller?.labels[index] ?? {};
        // The first label can be to the right of its tick, and the last one to the left.
        const stated = dates.findLast(({ start }) => start <= Math.max(tick, coord) + 0.01)?.parts ?? [];
        // A reader combines the day with the last larger label that starts at or before it. Each
        // part read this way must belong to the real date. A tick without a text also fails.
        if (![text, ...stated].every((part) => parts.includes(part)))
          misread.push(`${parts.join(' ')} on ${timeAxisType}: ${read(info).join(' / ')}`);
      }
    }
    expect(misread).toEqual([]);
  });

  // Each inner array is a list of arguments, so the second case passes an empty list of times.
  it.each([[['2026-03-01T00:00']], [[]]])('shows labels for %j', (times) => {
    const info = create(times, { startGroupOffset: 0.5, endGroupOffset: 0.5 });
    expect(info.getLabelLevels().length).toBeGreaterThan(0);
    // Without a span, the interval is 6 minutes. Both margins are half of it, so the time is 3
    // minutes from either end, in the middle of 300.
    expect(info.getUnboundedCoordAt(info.getDataMin())).toBe(150);
  });
});
