/*
 * Checks number and time formats by reading the formatted text back and comparing the result with
 * the original value. Random numbers go through axis labels, value labels, tooltips and gauges in
 * several locales, and a reader built from the current locale's own formats turns each text into a
 * number and the weight of its last digit. The locale is global state, so a test has to switch it
 * before it creates the reader.
 */
import { afterEach, expect, it } from 'vitest';
import { Config } from '../../../kernel/l10n/config.ts';
import { IntlNumberConverter } from '../../../locale/numbers/intlNumberConverter.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import { randomFrom } from '../../../testing/random.testing.ts';
import { createAxisInfo } from '../../axis/axisInfo.ts';
import type { AxisOptions, Scaling } from '../../axis/axisOptions.ts';
import { getFormattedMetricLabel } from '../../gauge/gaugeTexts.ts';
import { PlainChart } from '../plainChart.testing.ts';
import { formatLabel, formatTime, formatVal } from './valueFormats.ts';

/**
 * Resolves once the locale is set, so tests must await it before they format anything.
 */
const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
afterEach(() => switchTo('en-US'));

/**
 * Gives each letter the same width, so the label layout doesn't depend on fonts.
 */
const measure = { getWidth: (text: string) => 6 * text.length, getLineHeight: () => 10 };
/**
 * The order matters: the reader takes the index times three as the power of ten.
 */
const scalings: readonly Scaling[] = ['none', 'thousand', 'million', 'billion', 'trillion', 'quadrillion'];

/** A number that was read from a text, with the value of its last digit. */
interface ReadNumber {
  readonly value: number;
  readonly unit: number;
}

/** Creates a reader for numbers of the current locale, such as "1.5K", "150万" and "1,5 Mio.". */
function createReader(): (text: string) => ReadNumber {
  const shortForms = scalings.map((_, index) => {
    const power = 10 ** (3 * index);
    // Latin digits are forced here because `\d` matches no others. If a million reads "100万", the
    // digits are "100" and the suffix "万" stands for 1,000,000 / 100 = 10,000.
    const text = new IntlNumberConverter({ decimalFormat: 'short', nu: 'latn', useGrouping: false }).format(power);
    const digits = /\d+/.exec(text)?.[0] ?? '';
    return { suffix: text.replace(digits, '').trim(), factor: power / Number(digits) };
  });
  const plain = new IntlNumberConverter({ useGrouping: false, minimumFractionDigits: 1 });
  // The locale's own digits from 0 to 9, so that the index of a character is its value.
  const digits = [...Array(10).keys()].map((digit) => plain.format(digit).at(0) ?? '');
  const decimal = plain.format(1.5).replaceAll(/\p{Nd}/gu, '');
  return (text) => {
    const latin = [...text].map((letter) => (digits.includes(letter) ? digits.indexOf(letter) : letter)).join('');
    // Takes everything from the first digit to the last, including separators, with a hyphen or a
    // real minus sign in front.
    const [, numberText = '', after = ''] = /([-\u2212]?\d(?:.*\d)?)(.*)/su.exec(latin) ?? [];
    const [whole = '', fraction = ''] = numberText.replace('\u2212', '-').split(decimal);
    // Some locales write the short form before the number, so both sides are joined. Invisible
    // direction marks would prevent a match with the known suffixes.
    const suffix = (latin.slice(0, latin.indexOf(numberText)) + after).replaceAll(/[\u200e\u200f\u061c]/g, '').trim();
    // An unknown suffix gives NaN, which fails each comparison in the tests instead of passing
    // unnoticed.
    const factor = shortForms.find((form) => form.suffix === suffix)?.factor ?? Number.NaN;
    const value = Number(`${whole.replaceAll(/[^\d-]/g, '')}.${fraction}`);
    // For "1.5K", the value is 1.5 * 1000 = 1500 and the unit is 1000 / 10 = 100.
    return { value: value * factor, unit: factor * 10 ** -fraction.length };
  };
}

/** Creates amounts, counts, prices, shares and results of calculations. */
function randomNumber(random: (below: number) => number): number {
  // Varies the count of digits first, since a single large range would hardly ever give short
  // numbers. Division by up to 30 adds endless fractions, and the last factor ranges from 10 ** -5
  // to 10 ** 6.
  const digits = random(10 ** (1 + random(7)));
  const number = random(4) ? digits : digits / (1 + random(30));
  return (random(5) ? number : -number) * 10 ** (random(12) - 5);
}

const locales = ['en-US', 'de-DE', 'fr-FR', 'ar-EG', 'ja-JP', 'hi-IN', 'sw', 'es-ES'];

it.each(locales)('axis labels show their exact values, and are all different: %s', async (locale) => {
  await switchTo(locale);
  const [read, random] = [createReader(), randomFrom(7)];
  for (let run = 0; run < 400; run++) {
    const [one, other] = [randomNumber(random), randomNumber(random)];
    const [dataMin, dataMax] = [Math.min(one, other), Math.max(one, other)];
    // The power of ten within the data range: a range of 350 gives 100, and so steps such as 25.
    // The lower limit avoids the logarithm of zero if both numbers are equal.
    const unit = 10 ** Math.floor(Math.log10(Math.max(1e-9, dataMax - dataMin)));
    const options: AxisOptions = {
      position: 'left',
      dataMin,
      dataMax,
      baselineScaling: random(2) ? 'zero' : 'min',
      ...(random(3) === 0 && { _majorTickCount: 2 + random(6) }),
      ...(random(4) === 0 && { step: ([0.15, 0.25, 0.2, 0.125][random(4)] ?? 0) * unit }),
      ...(random(4) === 0 && { min: dataMin, max: dataMax + unit }),
      ...(random(5) === 0 && { scale: 'log' }),
      tickLabel: { scaling: (random(3) ? 'auto' : scalings[random(3)]) ?? 'auto' },
    };
    const info = createAxisInfo(options, new Rectangle(0, 0, 300, 400), { measure, depth: 300, levelGap: 4 });
    const labels = info.getLabelLevels()[0]?.labels ?? [];
    // Reads the value at the label's position, so a text is checked against the place where it's
    // shown.
    const values = labels.map(({ coord }) => info.getUnboundedValAt(coord) ?? Number.NaN);
    const isLog = options.scale === 'log' && dataMin > 0;
    const step = Math.abs((values[1] ?? 1) - (values[0] ?? 0));
    // Shown when an expectation fails, to make the random case reproducible.
    const what = JSON.stringify({ options, texts: labels.map(({ text }) => text) });
    expect(new Set(labels.map(({ text }) => text)).size, what).toBe(labels.length);
    for (const [index, { text }] of labels.entries()) {
      const value = values[index] ?? Number.NaN;
      // Labels may be off by about half a percent of a step: less than 0.1275 for steps of 25.
      // Steps on a logarithmic axis grow with the value, so there the value itself is the measure.
      const size = isLog ? value : step;
      expect(Math.abs(read(text).value - value) / size, `${text} for ${value}: ${what}`).toBeLessThan(0.0051);
    }
  }
});

it.each(locales)('labels, tooltips and gauges show all digits of a value that has few: %s', async (locale) => {
  await switchTo(locale);
  const [read, random] = [createReader(), randomFrom(3)];
  for (let run = 0; run < 2000; run++) {
    const value = randomNumber(random);
    const texts = [
      formatVal({}, value),
      formatVal({ scaling: 'auto' }, value),
      formatLabel({}, value),
      getFormattedMetricLabel({ value }),
    ];
    for (const text of texts) {
      const { value: readValue, unit } = read(text);
      const difference = Math.abs(readValue - value);
      const what = `${value} as ${text}`;
      // Rounding may move a value by half of its last digit, plus a little for floating-point
      // errors. "1.23M" for 1,234,567 has a unit of 10,000 and is off by 4,567, so it passes.
      // "1.2M" would fail the next check, as its unit is 8% of the value.
      expect(difference, what).toBeLessThanOrEqual(0.5001 * unit);
      // A rounded text has at least three digits, and doesn't look like an exact one.
      if (difference > 1e-9 * Math.abs(value)) expect(unit / Math.abs(value), what).toBeLessThanOrEqual(0.01);
    }
  }
});

it('tooltips show a point in time exactly, to the second', () => {
  const random = randomFrom(5);
  // English texts are used because the `Date` constructor has to parse them again.
  const chart = new PlainChart({ _locale: 'en-US' });
  for (let run = 0; run < 500; run++) {
    const unit = [1, 60, 3600, 86_400][random(4)] ?? 1;
    // `Date` carries excess seconds over into minutes, hours and days. Units of whole days produce
    // midnights, for which the text has no time, and units of one second cover texts with seconds.
    const time = new Date(2026, 0, 1, 0, 0, random(10_000) * unit).getTime();
    expect(new Date(formatTime(chart, {}, time)).getTime()).toBe(time);
  }
});
