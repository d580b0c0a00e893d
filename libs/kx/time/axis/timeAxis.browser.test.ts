/*
 * Draws `TimeAxis` in a browser and checks what comes out: the label texts, the number of ticks in
 * each path, the dates it calculates and the scale it selects. Most tests go through `draw`, which
 * adds a new axis to the shared stage, and then read the document with `labels` and `ticks`. Both
 * readers search the whole host, so an axis left on the stage would mix its texts into a later
 * reading of the same test. Time zone, locale and clock belong to the page and not to a test,
 * which is why they are reset after each one.
 */
import type {} from '@vitest/browser-playwright';
import { Config } from 'kxs/kxconfig';
import {
  createDatedScaleConverters,
  createScaleConverters,
  createVerticalScaleConverters,
  TimeAxis,
  type TimeAxisOptions,
} from 'kxs/kxtimeaxis-toolkit';
import { afterEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { useDrawing } from '../../testing/drawing.testing.ts';

/**
 * The month counts from 0, as in the `Date` constructor: [2026, 2, 29] is March 29.
 */
type Day = readonly [year: number, month: number, day: number];

const HOUR = 3_600_000;

const setTimeZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
/**
 * Turns the callback into a promise, so that a test can wait for the locale before it draws.
 */
const setLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

const drawing = useDrawing(400, 400);

afterEach(async () => {
  // The panning test installs fake timers and leaves it to this hook to remove them.
  vi.useRealTimers();
  await Promise.all([setTimeZone(''), setLocale('en')]);
});

/**
 * A height of 0 keeps the size across a horizontal axis that `render` has just measured from its
 * labels, since only a positive size replaces it.
 */
function draw(options: TimeAxisOptions, width = 800, height = 0): TimeAxis {
  const axis = new TimeAxis(drawing.context);
  drawing.context.getStage().addChild(axis);
  const _resources = {
    converter: createScaleConverters(),
    converterVert: createVerticalScaleConverters(),
    datedConverter: createDatedScaleConverters(),
  };
  // The options are spread last, so a test can pass its own `_resources`.
  axis.render({ _resources, ...options }, width, height);
  return axis;
}

/**
 * Time formats may put a no-break space before AM or PM. Plain spaces let the expected texts be
 * typed normally.
 */
const labels = () =>
  [...drawing.host.querySelectorAll('text')].map(({ textContent }) => textContent?.replace(/\s/g, ' '));
/**
 * Reads the labels before it removes the axis, so that several calls in one test don't see each
 * other's texts.
 */
const bandLabels = (options: TimeAxisOptions, length?: number) => {
  const axis = draw(options, length);
  const texts = labels();
  axis.removeFromParent();
  axis.destroy();
  return texts;
};
/** Number of ticks in each path. The first path is the band, which has none. */
const ticks = () =>
  [...drawing.host.querySelectorAll('path')].slice(1).map((path) => path.getAttribute('d')?.match(/M/g)?.length);
/**
 * Uses the time zone in force at the moment of the call. Days past the end of a month carry over,
 * so callers can write `day + 1`.
 */
const at = (...[year, month, ...others]: [number, number, ...number[]]) => new Date(year, month, ...others).getTime();

// `missingHour` is the label of the hour that `forwardDay` skips: 2 AM in Berlin and Sydney, but
// 12 AM in Santiago, where that day begins at 1 AM.
test.each<{
  readonly zone: string;
  readonly forwardDay: Day;
  readonly missingHour: string;
  readonly backDay: Day;
}>([
  { zone: 'Europe/Berlin', forwardDay: [2026, 2, 29], missingHour: '٢ ص', backDay: [2026, 9, 25] },
  {
    zone: 'Australia/Sydney',
    forwardDay: [2026, 9, 4],
    missingHour: '٢ ص',
    backDay: [2026, 3, 5],
  },
  {
    zone: 'America/Santiago',
    forwardDay: [2026, 8, 6],
    missingHour: '١٢ ص',
    backDay: [2026, 3, 4],
  },
] as const)(
  'shows the right hours and days in $zone when the clocks change',
  async ({ zone, forwardDay, missingHour, backDay }) => {
    // Must finish before the first call of `at`, which depends on the zone.
    await Promise.all([setTimeZone(zone), setLocale('ar-EG')]);
    // At a length of 2000 there is room to label every hour. A shorter band would skip some, and
    // the comparisons below would fail.
    const hoursOf = ([year, month, day]: Day) =>
      bandLabels({ start: at(year, month, day), end: at(year, month, day + 1), scale: 'hours' }, 2000);
    // None of the three zones changes its clocks on January 10, so this day serves as the
    // reference.
    const usualHours = hoursOf([2026, 0, 10]);
    expect(usualHours).toHaveLength(24);
    expect(hoursOf(forwardDay)).toEqual(usualHours.filter((hour) => hour !== missingHour));
    // The repeated hour has a single label.
    expect(hoursOf(backDay)).toEqual(usualHours);

    const axis = draw({ start: at(2026, 0, 1), end: at(2027, 0, 1), scale: 'days' });
    const days = axis.getViewportDates('days', at(2026, 0, 1), at(2027, 0, 1));
    // The 365 days of 2026, plus the end of the last one.
    expect(days).toHaveLength(366);
    const lateStarts = days.filter((day) => day.getHours() !== 0).map((day) => day.getHours());
    // If a day begins an hour late, it has no midnight.
    expect(lateStarts).toEqual(zone === 'America/Santiago' ? [1] : []);
    const [year, month, day] = forwardDay;
    const noon = at(year, month, day - 1, 12);
    // A step of a day keeps the time of day, so noon to noon across the skipped hour takes 23
    // hours.
    expect(axis.getAdjacentDate(noon, 'days').getTime() - noon).toBe(23 * HOUR);
    // Santiago has no midnight on this day, so `at` gives 1 AM and this is 11 PM. The next hour
    // must still start 3,600,000 ms later.
    const before = at(year, month, day) - HOUR;
    expect(axis.getNextDate(before, 'hours').getTime() - before).toBe(HOUR);
  },
);

/**
 * Ten days, since the end is exclusive. Calculated when the module loads, before a test changes
 * the zone.
 */
const march: TimeAxisOptions = { start: at(2026, 2, 1), end: at(2026, 2, 11), scale: 'days' };

test('hides labels and ticks under the label of a reference line, on horizontal axes', () => {
  // Only the first entry hides anything: '3/06' and '3/07' stay, although an area and a line
  // without a label lie there.
  const referenceObjects = [
    { value: at(2026, 2, 4, 18), label: 'Today' },
    { value: at(2026, 2, 6), label: 'Area', type: 'area' as const },
    { value: at(2026, 2, 7) },
  ];
  const options = { ...march, _referenceObjects: { referenceObjects } };
  const axis = draw(options);
  // A day takes about 80 pixels, so the line is near 300 and March 5 starts near 320, under its
  // label. That removes '3/05' and one of 11 ticks.
  expect(labels().slice(2, 6)).toEqual(['3/03', '3/04', '3/06', '3/07']);
  expect([labels().at(-1), ticks()]).toEqual(['Today', [10]]);
  axis.destroy();
  axis.render({ ...options, orientation: 'vertical' }, 0, 400);
  expect(labels()).not.toContain('Today');
});

test("shows every second or third label if there isn't room for all, and keeps them while the user pans", () => {
  const axis = draw(march, 150);
  expect([labels(), ticks()]).toEqual([['3/01', '3/04', '3/07'], [4]]);
  // With a viewport, `render` doesn't measure again and keeps the earlier options. The labels stay
  // on March 4 and 7 instead of restarting from March 2.
  axis.render({ _viewStartTime: at(2026, 2, 2), _viewEndTime: at(2026, 2, 11) }, 150, 24);
  expect(labels()).toEqual(['3/04', '3/07']);
});

test('prefers labels at round minutes and hours', () => {
  // Counting from the start would give 9:58, 10:03 and so on. The labels fall on multiples of five
  // minutes instead.
  const range = { start: at(2026, 2, 1, 9, 58), end: at(2026, 2, 1, 10, 23) };
  expect(bandLabels({ ...range, scale: 'minutes' }, 400)).toEqual(['10:00 AM', '10:05 AM', '10:10 AM', '10:15 AM']);
  const day = { start: at(2026, 2, 1, 7), end: at(2026, 2, 2, 7) };
  expect(bandLabels({ ...day, scale: 'hours' }, 250)).toEqual(['12 PM', '6 PM', '12 AM']);
});

test('draws heavier ticks where the intervals of a secondary axis start, if both axes have ticks there and the theme allows it', () => {
  const secondary = new TimeAxis(drawing.context);
  const theme = vi.spyOn(drawing.context, 'getThemeBehavior').mockReturnValue('fernwick');
  const tickCounts = (scale: 'weeks' | 'hours') => {
    // The secondary axis is never drawn. Measuring it is enough to set the scale that the main
    // axis reads.
    secondary.getPreferredLength({ ...march, scale }, 400);
    const axis = draw({ ...march, _secondaryAxis: secondary });
    const counts = ticks();
    axis.removeFromParent();
    axis.destroy();
    return counts;
  };
  // The outermost ticks are outside the range.
  expect(tickCounts('weeks')).toEqual([9, 3]);
  // Hours also start at every midnight, but no tick becomes heavier: all 11 remain in one path.
  expect(tickCounts('hours')).toEqual([11]);
  theme.mockReturnValue('mirel');
  expect(tickCounts('weeks')).toEqual([11]);
});

test('draws once per frame while the user pans, with the latest viewport', () => {
  const axis = draw(march, 4000);
  // Comes after the first drawing but before the throttled ones, so that their frame waits for the
  // fake clock.
  vi.useFakeTimers();
  // Drawing asks for the viewport dates, so calls of this method reveal when the axis draws.
  const drawn = vi.spyOn(axis, 'getViewportDates');
  for (const day of [2, 5]) {
    const view = { _viewStartTime: at(2026, 2, day), _viewEndTime: at(2026, 2, day + 1), _throttle: true };
    axis.render(view, 4000, 24);
  }
  // The first call schedules a frame, and the second merely replaces what that frame will draw.
  expect(drawn).not.toHaveBeenCalled();
  vi.advanceTimersToNextFrame();
  expect(drawn).toHaveBeenCalledOnce();
  expect(labels()).toEqual(['3/05']);
});

test('switches to the next scale while zooming, together with the other axis', () => {
  const zoomOrder = ['months', 'weeks', 'days'] as const;
  const [minor, major] = [new TimeAxis(drawing.context), new TimeAxis(drawing.context)];
  const _resources = { converter: createScaleConverters() };
  const range = { start: at(2026, 0, 1), end: at(2027, 0, 1), _resources };
  const length = minor.getPreferredLength({ ...range, scale: 'months', zoomOrder }, 400);
  major.getPreferredLength({ ...range, scale: 'years', zoomOrder: ['years', 'months'] }, 400);
  // Lengths are ordered finest first, the reverse of `zoomOrder`, so months have index 2.
  const [days = 0, weeks = 0, months] = minor.getZoomLevelLengths();
  expect([months, minor.getZoomLevelOrder()]).toEqual([length, 2]);
  expect(days).toBeGreaterThan(weeks);
  const scales = () => [minor.getScale(), major.getScale()];
  minor.fitScaleToLength(weeks, true, [major]);
  expect(scales()).toEqual(['weeks', 'months']);
  // The major axis has no finer scale.
  minor.fitScaleToLength(days, true, [major]);
  expect(scales()).toEqual(['weeks', 'months']);
  // Without the major axis in the call, nothing holds the minor one back.
  minor.fitScaleToLength(days, true);
  expect(scales()).toEqual(['days', 'months']);
  minor.fitScaleToLength(400, false);
  expect(minor.getScale()).toBe('months');
});

test("can zoom a year to its minutes, even though there isn't room for all labels", () => {
  const axis = new TimeAxis(drawing.context);
  const converter = { format: () => 'A wide label of a minute' };
  const zoomOrder = ['years', 'hours', 'minutes', 'seconds'] as const;
  axis.getPreferredLength({ start: at(2026, 0, 1), end: at(2027, 0, 1), scale: 'years', zoomOrder, converter }, 400);
  // A year has 525,600 minutes. Even at the greatest length, zooming stops there and doesn't reach
  // seconds.
  axis.fitScaleToLength(axis.getMaxContentLength(), true);
  expect(axis.getScale()).toBe('minutes');
});

// 'fortnights' is no built-in scale and draws nothing, until `_cts` supplies its times; the last
// of these ends the second interval. An interval that begins before the range is labelled too:
// December 1, 2025 lies in the quarter labelled 'Oct 2025'. A converter without the scale falls
// back to the default ones from `draw`.
test.each<[string, TimeAxisOptions, readonly string[]]>([
  ['an empty range', { ...march, end: march.start }, []],
  ['an unknown scale', { ...march, scale: 'fortnights' }, []],
  [
    'a predefined list of times',
    {
      ...march,
      scale: 'fortnights',
      _cts: { fortnights: { times: [at(2026, 2, 1), at(2026, 2, 6), at(2026, 2, 11)], labels: ['One', 'Two', ''] } },
    },
    ['One', 'Two'],
  ],
  ['a custom scale', { ...march, end: at(2026, 2, 2), scale: { name: 'days', formatter: () => 'Day' } }, ['Day']],
  [
    'seconds of several days, if only half days have room',
    { ...march, end: at(2026, 2, 4), scale: 'seconds' },
    ['3/01', '3/02', '3/03'].flatMap((day) => [`${day}, 12 AM`, `${day}, 12 PM`]),
  ],
  [
    'quarters of several years',
    { ...march, end: at(2026, 11, 1), start: at(2025, 11, 1), scale: 'quarters' },
    ['Oct 2025', 'Jan 2026', 'Apr 2026', 'Jul 2026', 'Oct 2026'],
  ],
  [
    'a dense custom scale',
    {
      ...march,
      end: at(2026, 5, 1),
      scale: { name: 'days', formatter: (date) => `Shift that begins on ${date.slice(0, 10)}` },
    },
    ['2026-03-01', '2026-03-22', '2026-04-12', '2026-05-03'].map((date) => `Shift that begins on ${date}`),
  ],
  ['a single converter for all scales', { ...march, end: at(2026, 2, 2), converter: { format: () => 'Any' } }, ['Any']],
  [
    'a converter that lacks the scale',
    { ...march, end: at(2026, 2, 2), converter: { years: { format: () => 'Year' } } },
    ['3/01'],
  ],
])('determines the labels for %s', (_, options, expected) => {
  draw(options);
  expect(labels()).toEqual(expected);
});
