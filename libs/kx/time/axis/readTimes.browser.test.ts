/*
 * Renders time axes with random ranges and widths in several time zones and locales, and reads the
 * result back: a label is traced from its position to a time, and that time has to produce the
 * same text. The first test reads the text elements of a `TimeAxis`, the second the ticks and
 * label levels of a `TimeAxisInfo`. Both take their ranges from `randomRange` and check distances
 * with `areEven`. Zone and locale have to be set before anything is rendered, and are reset after
 * each test.
 */
import type {} from '@vitest/browser-playwright';
import { Config } from 'kxs/kxconfig';
import { createDatedScaleConverters, createScaleConverters, TimeAxis } from 'kxs/kxtimeaxis-toolkit';
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { TimeAxisInfo } from '../../charts/axis/timeAxisInfo.ts';
import { TimeWriter } from '../../charts/axis/timeTexts.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { localOffset, toLocalTime } from '../../plx/time/localTime.ts';
import { getTypicalLength, TIME_UNITS, type TimeUnit } from '../../plx/time/timeSteps.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';
import { randomFrom } from '../../testing/random.testing.ts';

const setTimeZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
const setLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

const drawing = useDrawing(400, 400);

afterEach(async () => {
  await Promise.all([setTimeZone(''), setLocale('en')]);
});

const [HOUR, DAY] = [3_600_000, 86_400_000];

/** Returns the local time, as the converters of the axes expect it. */
const toIso = (time: number) => new Date(toLocalTime(time)).toISOString().slice(0, 19);

/**
 * Whether clocks and calendars show the same distance between all times. One time may be missing where the clocks go
 * forward. Months and years may differ in length.
 */
function areEven(times: readonly number[]): boolean {
  const pairs = times.slice(1).map((time, index) => [times[index] ?? time, time] as const);
  // Compares local times, so that a day with a clock change still counts as 24 hours.
  const getDistance = ([from, to]: readonly [number, number]) => toLocalTime(to) - toLocalTime(from);
  const step = Math.min(...pairs.map(getDistance));
  return pairs.every((pair) => {
    const distance = getDistance(pair);
    // The shortest month can set the step: 1.12 * 28 days are 31.36 days, which leaves room for a
    // month of 31.
    if (step >= 28 * DAY) return distance <= 1.12 * step;
    // A day begins at 1 AM if the clocks skip midnight.
    if (step >= DAY - HOUR) return distance <= step + 2 * HOUR;
    // If clocks skip from 2:00 to 3:00, hourly labels at 1:00 and 3:00 are neighbors, 2 hours
    // apart.
    return distance === step || (distance === 2 * step && localOffset(pair[1]) > localOffset(pair[0]));
  });
}

/** Creates a range near a clock change. It can begin and end at any time of day. */
function randomRange(
  random: (below: number) => number,
  unit: TimeUnit,
): { readonly start: number; readonly end: number } {
  const month = [2, 3, 8, 9][random(4)] ?? 2;
  const start = new Date(2026, month, 1 + random(30), random(24), random(2) * random(60)).getTime();
  // The upper limit is itself random, 10, 100 or 1000, so that short ranges come up often too.
  // Ranges in years stay at 101 or less.
  const count = 2 + random(10 ** (1 + random(unit === 'years' ? 2 : 3)));
  return { start, end: start + count * getTypicalLength({ unit, count: 1 }) };
}

/**
 * Clocks change by half an hour on Lord Howe Island, at midnight in Santiago, and not at all in
 * Kolkata and Tokyo.
 */
const places = [
  ['America/Los_Angeles', 'en-US'],
  ['Europe/Berlin', 'de-DE'],
  ['America/Santiago', 'es-ES'],
  ['Australia/Lord_Howe', 'fr-FR'],
  ['Africa/Cairo', 'ar-EG'],
  ['Asia/Kolkata', 'hi-IN'],
  ['Asia/Tokyo', 'ja-JP'],
] as const;

test.each(places)(
  'places each label of gantts and timelines at the time that it names, without duplicates: %s, %s',
  async (zone, locale) => {
    await Promise.all([setTimeZone(zone), setLocale(locale)]);
    const random = randomFrom(11);
    const _resources = { converter: createScaleConverters(), datedConverter: createDatedScaleConverters() };
    const formats = Object.values(_resources);
    for (let run = 0; run < 40; run++) {
      const scale = TIME_UNITS[random(TIME_UNITS.length)] ?? 'days';
      const range = randomRange(random, scale);
      const width = 400 + random(1400);
      const axis = new TimeAxis(drawing.context);
      drawing.context.getStage().addChild(axis);
      axis.render({ _resources, ...range, scale }, width, 0);
      const labels = [...drawing.host.querySelectorAll('text')];
      const texts = labels.map(({ textContent }) => textContent ?? '');
      const what = `${scale} from ${new Date(range.start)} to ${new Date(range.end)} in ${width} px: ${texts.join(' | ')}`;
      expect(new Set(texts).size, what).toBe(texts.length);

      const timePerPixel = (range.end - range.start) / width;
      const tolerance = 2 * timePerPixel;
      const times = labels.map((label) => {
        // Converts the left edge of the text, less 4 px, to a time. With 10 days in 1000 px, a
        // label at 104 px belongs to the time one day after the start.
        const time = range.start + (label.getBBox().x - 4) * timePerPixel;
        // Rounding can put a label slightly before its interval, where `adjustDate` would find the
        // preceding one, so times 1 and 2 px later are tried too.
        const nearTimes = [time, time + tolerance / 2, time + tolerance];
        return TIME_UNITS.flatMap((unit) =>
          nearTimes.map((near) => ({ unit, start: axis.adjustDate(near, unit).getTime() })),
        ).find(
          ({ unit, start }) =>
            formats.some((converters) => converters[unit]?.format?.(toIso(start)) === label.textContent) &&
            // The label of an interval that began earlier is at the start of the axis.
            (start >= time - tolerance || time <= range.start + tolerance),
        )?.start;
      });
      expect(times, what).not.toContain(undefined);
      expect(areEven(times.map(Number)), what).toBe(true);
      // The next run queries all text elements of the host, so labels left behind by this axis
      // would mix with its own.
      axis.removeFromParent();
      axis.destroy();
    }
  },
);

const measure = { getWidth: (text: string) => 6 * text.length, getLineHeight: () => 10 };

test.each(places)(
  'places each label of a chart at the time that it names, without duplicates: %s, %s',
  async (zone, locale) => {
    await Promise.all([setTimeZone(zone), setLocale(locale)]);
    const random = randomFrom(5);
    const writer = new TimeWriter({ locale, isRightToLeft: false, isUpright: false });
    for (let run = 0; run < 60; run++) {
      const unit = TIME_UNITS[random(TIME_UNITS.length)] ?? 'days';
      const { start, end } = randomRange(random, unit);
      const timeAxisType = (['enabled', 'mixedFrequency', 'skipGaps'] as const)[random(3)] ?? 'enabled';
      const count = 2 + random(60);
      // Spreads the times evenly from start to end, then rounds them to seconds. Short ranges can
      // repeat a time: 5 groups in 2 seconds are at 0, 1, 1, 2 and 2 seconds.
      const groups = Array.from(
        { length: count },
        (_, index) => start + Math.round((index * (end - start)) / (count - 1) / 1000) * 1000,
      );
      const width = 250 + random(1000);
      const options = { position: 'bottom', timeAxisType, groups, _locale: locale, isRTL: false } as const;
      const info = new TimeAxisInfo(options, new Rectangle(0, 0, width, 60), { measure, depth: 60, levelGap: 0 });
      const ticks = info.getMajorTickCoords();
      const [smaller, larger] = info.getLabelLevels();
      const texts = smaller?.labels.map(({ text }) => text) ?? [];
      // Converting a coordinate back to a time isn't exact, so this rounds to whole seconds, as
      // the groups do.
      const times = ticks.map((tick) => Math.round((info.getUnboundedValAt(tick) ?? 0) / 1000) * 1000);
      const what = `${timeAxisType}, ${count} times from ${new Date(start)} to ${new Date(end)} in ${width} px: ${texts.join(' | ')}`;
      expect(texts.length, what).toBeGreaterThan(0);
      expect(texts, what).toHaveLength(times.length);
      // `measure` gives each character 6 px, so half a text is 3 px per character: 12 characters
      // centered at 100 begin at 64.
      const dates = larger?.labels.map(({ text, coord }) => ({ text, start: coord - 3 * text.length })) ?? [];
      const fullTexts = times.map((time, index) => {
        const stated = TIME_UNITS.map((one) => writer.write(time, undefined, one)).find(
          ({ first }) => first === texts[index],
        );
        expect(stated, `${texts[index]} at ${new Date(time)}: ${what}`).toBeDefined();
        // Takes the last date that begins at or before the tick, with 1 px to spare for rounding.
        const date = dates.findLast(({ start }) => start <= (ticks[index] ?? 0) + 1)?.text ?? '';
        expect(stated?.second ?? '', `${texts[index]} of ${date} at ${new Date(time)}: ${what}`).toContain(date);
        // The second level shows the day of a time, the month of a day, and the year of a month.
        return `${texts[index]} ${writer.write(time, undefined, 'years').first} ${stated?.second ?? ''}`;
      });
      // The same hour may appear on two days, as long as the year and the second level tell the
      // two apart.
      expect(new Set(fullTexts).size, what).toBe(times.length);
      if (timeAxisType === 'mixedFrequency') expect(areEven(times), what).toBe(true);
    }
  },
);
