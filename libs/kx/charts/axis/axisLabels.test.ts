/*
 * Checks which labels an axis shows, and where, without drawing anything. `create` supplies a
 * simple text measure, so each expected coordinate can be worked out by hand. `readLabels` turns
 * the resulting levels into short texts: "20 60" is the label "20" at coordinate 60.
 */
import { describe, expect, it } from 'vitest';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { createAxisInfo } from './axisInfo.ts';
import type { AxisOptions, ChartGroup } from './axisOptions.ts';

/** Measures each letter as 6 pixels wide, and each line as 10 pixels high. */
const measure = { getWidth: (text: string) => 6 * text.length, getLineHeight: () => 10 };

function create(options: AxisOptions, { width = 300, height = 60 } = {}) {
  // Depth is the space across the axis, which is the width if the axis is vertical.
  const depth = options.position === 'left' ? width : height;
  return createAxisInfo({ position: 'bottom', ...options }, new Rectangle(0, 0, width, height), {
    measure,
    depth,
    levelGap: 4,
  });
}

/** Returns a text for each level, with each label and its rounded coordinate. */
const readLabels = (options: AxisOptions, size?: { width?: number; height?: number }) =>
  create(options, size)
    .getLabelLevels()
    .map(({ labels }) => labels.map(({ text, coord }) => `${text} ${Math.round(coord)}`).join(', '));

/**
 * The offsets add half a group at both ends. Three groups then span the values -0.5 to 2.5, so on
 * 300 pixels each is 100 wide and the first label is at 50.
 */
const grouped = (groups: readonly ChartGroup[], otherOptions: AxisOptions = {}): AxisOptions => ({
  _isGroupAxis: true,
  groups,
  startGroupOffset: 0.5,
  endGroupOffset: 0.5,
  ...otherOptions,
});
const manyNames = Array.from({ length: 30 }, (_, index) => `Customer ${index + 1}`);
const years = ['2025', '2026'].map((name) => ({ name, groups: ['Won', 'Lost', 'Open'] }));

// The range 0 to 87 is extended to 100, so a step of 20 takes 60 of the 300 pixels. A logarithmic
// axis from 2 to 5000 is extended to 1 and 10K, which gives four steps of 75 pixels.
describe('the labels of a numeric axis', () => {
  // Without buffers, the values run from 10 to 290 pixels. The label "450,000" is 42 pixels wide
  // and would extend beyond 300 if centred at 290, so it is at 279. In the zoomed case, 30 units
  // fill 300 pixels, which puts 15 at (15 - 13) * 10 = 20.
  it.each<[string, AxisOptions, string[]]>([
    ['all values if there is space', { dataMin: 0, dataMax: 87 }, ['0 0, 20 60, 40 120, 60 180, 80 240, 100 300']],
    [
      'values from right to left',
      { dataMin: 0, dataMax: 87, isRTL: true },
      ['0 300, 20 240, 40 180, 60 120, 80 60, 100 0'],
    ],
    [
      'every third value, so that the last one is kept',
      { dataMin: 0, dataMax: 432_000, tickLabel: { scaling: 'none' } },
      ['0 0, 150,000 100, 300,000 200, 450,000 300'],
    ],
    [
      'all values between the ends if there is no space beyond them',
      { dataMin: 0, dataMax: 432_000, tickLabel: { scaling: 'none' }, leftBuffer: 0, rightBuffer: 0 },
      ['0 10, 150,000 103, 300,000 197, 450,000 279'],
    ],
    [
      'powers of ten on a logarithmic axis',
      { scale: 'log', dataMin: 2, dataMax: 5000 },
      ['1 0, 10 75, 100 150, 1K 225, 10K 300'],
    ],
    [
      'round values after zooming',
      { dataMin: 0, dataMax: 87, viewportMin: 13, viewportMax: 43 },
      ['15 20, 20 70, 25 120, 30 170, 35 220, 40 270'],
    ],
    [
      'only values that need no rounding by the converter',
      { dataMin: 0, dataMax: 2, tickLabel: { converter: new IntlNumberConverter({ maximumFractionDigits: 0 }) } },
      ['0 0, 2 250'],
    ],
    [
      'all values except the highest one',
      { dataMin: 0, dataMax: 87, _skipHighestTick: true },
      ['0 0, 20 60, 40 120, 60 180, 80 240'],
    ],
  ])('show %s', (_name, options, expected) => {
    const info = create({ baselineScaling: 'zero', ...options });
    expect(readLabels({ baselineScaling: 'zero', ...options })).toEqual(expected);
    // Expects one gridline per label. Splitting at a comma with a space keeps numbers such as
    // "150,000" whole.
    expect(info.getMajorTickCoords()).toHaveLength(expected[0]?.split(', ').length ?? 0);
  });
});

// Width ratios of 1, 2 and 1 divide 400 pixels into groups of 100, 200 and 100, whose centres are
// 50, 200 and 350.
describe('groups', () => {
  // "October" is 42 pixels wide, so half of it needs 21 pixels. The left buffer provides 1, and
  // the axis has to start at 20. Of the 30 customers, each has 10 pixels for a label of at least
  // 60, so only every tenth is shown. The first would be centred at 5, but is at 30 to stay
  // inside.
  it.each<[string, AxisOptions, { width?: number; height?: number }, string[]]>([
    ['are side by side', grouped(['Oct', 'Nov', 'Dec']), {}, ['Oct 50, Nov 150, Dec 250']],
    ['start on the right in Arabic', grouped(['Oct', 'Nov', 'Dec'], { isRTL: true }), {}, ['Oct 250, Nov 150, Dec 50']],
    [
      'are as wide as their bars',
      grouped(['a', 'b', 'c'], { _groupWidthRatios: [1, 2, 1] }),
      { width: 400 },
      ['a 50, b 200, c 350'],
    ],
    [
      'shorten the axis if their labels extend beyond its ends',
      grouped(['October', 'Nov'], { startGroupOffset: 0, endGroupOffset: 0, leftBuffer: 1, rightBuffer: 99 }),
      {},
      ['October 20, Nov 300'],
    ],
    [
      "skip labels evenly if they can't be rotated",
      grouped(manyNames, { tickLabel: { rotation: 'none' }, leftBuffer: 0, rightBuffer: 0 }),
      {},
      ['Customer 1 30, Customer 11 105, Customer 21 205'],
    ],
    [
      'skip every other label if rotated ones would be truncated',
      grouped(['January', 'February', 'March', 'April'], { leftBuffer: 9, rightBuffer: 9 }),
      { width: 160, height: 40 },
      ['January 20, March 100'],
    ],
    [
      'have a level of labels for each level of nesting',
      grouped(years),
      {},
      ['Won 25, Lost 75, Open 125, Won 175, Lost 225, Open 275', '2025 75, 2026 225'],
    ],
    ['show only the outer level if there is no space for all', grouped(years), { height: 12 }, ['2025 75, 2026 225']],
    ['are below each other on a vertical axis', grouped(['Oct', 'Nov'], { position: 'left' }), {}, ['Oct 15, Nov 45']],
  ])('%s', (_name, options, size, expected) => {
    // Two levels need 10 + 4 + 10 = 24 pixels, so at a height of 12 only the outer one remains.
    expect(readLabels(options, size)).toEqual(expected);
  });

  it("wrap their labels, or rotate them if wrapping isn't enough", () => {
    // Returns whether the first level is rotated, how many lines its first label may have, and how
    // many labels it shows.
    const shape = (options: AxisOptions, size?: { width?: number; height?: number }) => {
      const [level] = create(options, size).getLabelLevels();
      return [level?.isRotated, level?.labels[0]?.maxLines, level?.labels.length];
    };
    const names = ['Site survey', 'Price proposal', 'Closed'];
    // Each group has 60 pixels here. "Price proposal" takes 84, but its longest word only 48, so
    // wrapping is enough.
    expect(shape(grouped(names), { width: 180 })).toEqual([false, 3, 3]);
    // With 40 pixels per group, even the word "proposal" doesn't fit, so the labels are rotated.
    expect(shape(grouped(names), { width: 120 })).toEqual([true, 3, 3]);
    // Groups of 10 pixels leave room for one rotated line each, and every other label is skipped.
    expect(shape(grouped(manyNames), { width: 300 })).toEqual([true, 1, 15]);
    const days = Array.from({ length: 100 }, (_, index) => index + 1);
    expect(shape(grouped(days), { width: 300 })[0]).toBe(false);
  });

  it('have a gridline between each two, and one more on a circular axis', () => {
    const coordsOf = (otherOptions: AxisOptions) =>
      create(grouped(['a', 'b', 'c'], otherOptions))
        .getMajorTickCoords()
        .map(Math.round);
    // Gridlines are on the borders between groups, or at their centres with `_renderGridAtLabels`.
    // On a circle the last group also borders on the first, which adds a third line.
    expect(coordsOf({})).toEqual([100, 200]);
    expect(coordsOf({ _renderGridAtLabels: true })).toEqual([50, 150, 250]);
    expect(coordsOf({ position: 'tangential' })).toHaveLength(3);
  });

  it.each([{}, { isRTL: true }, { _groupWidthRatios: [1, 2, 1] }, { _groupWidthRatios: [1, 2, 1], isRTL: true }])(
    'convert values to coordinates and back: %j',
    (otherOptions) => {
      const info = create(grouped(['a', 'b', 'c'], otherOptions));
      // Covers both ends of the range, centres of groups, and values between them.
      for (const value of [-0.5, 0, 0.7, 1, 1.5, 2, 2.5]) {
        expect(info.getValAt(info.getCoordAt(value))).toBeCloseTo(value);
      }
      // Values and coordinates outside the axis give undefined instead of being moved to its
      // nearest end.
      expect([info.getCoordAt(2.6), info.getValAt(-1)]).toEqual([undefined, undefined]);
    },
  );

  it('can be set as the ends of the visible range by their IDs', () => {
    const info = create(grouped(years, { viewportStartGroup: ['2025', 'Lost'], viewportEndGroup: ['2026', 'Won'] }));
    // Inner groups are numbered across all years, so "Lost" of 2025 is 1 and "Won" of 2026 is 3.
    // The visible range includes both groups entirely, hence half a group more on each side.
    expect([info.getViewportMin(), info.getViewportMax()]).toEqual([0.5, 3.5]);
  });
});
