/*
 * Checks the geometry of the shapes as plain numbers and text, without rendering a chart. Short
 * lists of heights are turned into coordinates, and the results of tracing, edge removal and
 * animation are compared with values that can be worked out by hand. Bars, whisker ends and range
 * markers have their own small cases at the end.
 */
import { describe, expect, it } from 'vitest';
import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import type { LineType } from '../chartOptions.ts';
import { type BarOptions, boxOfBar } from './bar.ts';
import { getWhiskerEndLength } from './boxAndWhisker.ts';
import { animParamsToCoords, coordsToAnimParams } from './lineAnimation.ts';
import { type ChartCoord, type LineOptions, removeAreaEdges, traceLine } from './linePoints.ts';
import { drawRangeMarker } from './rangeMarker.ts';

/**
 * Default options, which the cases override one by one. Coordinates grow downwards, so with the
 * baseline at 100 a point at 40 is higher than one at 50.
 */
const straight: LineOptions = {
  lineType: 'straight',
  isArea: false,
  isPolar: false,
  baseline: 100,
  groupWidth: 10,
  isGapless: false,
};

/**
 * A single number means that the line arrives and leaves at the same height. A pair makes a
 * vertical edge, and undefined makes a gap.
 */
type Height = number | readonly [arrival: number, leaving: number] | undefined;

/** Places the groups at 0, 10, 20 and so on. */
function coordsOf(heights: readonly Height[], groups = 'abcdefgh'): readonly ChartCoord[] {
  return heights.map((height, groupIndex) => {
    // Undefined isn't an object, so a gap gets heights of 0. They don't matter, because the
    // missing `x` is what marks the gap.
    const [y1, y2] = typeof height === 'object' ? height : [height ?? 0, height ?? 0];
    const x = height === undefined ? undefined : 10 * groupIndex;
    return { x, y1, y2, groupIndex, group: groups[groupIndex], filtered: false };
  });
}

/** Returns each piece as text: "0,50 10,50". */
const trace = (heights: readonly Height[], options: Partial<LineOptions> = {}) =>
  traceLine(coordsOf(heights), { ...straight, ...options })
    .map((runs) => runs.map((run) => run.map(([x, y]) => `${x},${y}`).join(' ')).join(' | '))
    .filter((piece) => piece !== '');

describe('a line', () => {
  // In the stepped case, the line starts at 0,50 and keeps that height up to the next group, at
  // 10,50. It then jumps to 10,40, and the last step is extended by the group width to 20,40.
  // Centered steps are the same line moved left by half a group, or 5. In the polar case, the
  // piece after the gap is put in front of the first one, so 30,30 leads on to 0,50.
  it.each<[what: string, heights: readonly Height[], options: Partial<LineOptions>, pieces: readonly string[]]>([
    ['breaks at a gap', [50, 40, undefined, 30], {}, ['0,50 10,40', '30,30']],
    ['continues if missing values are not gaps', [50, undefined, 30], { isGapless: true }, ['0,50 20,30']],
    ['ends a step with its group', [50, 40], { lineType: 'stepped' }, ['0,50 10,50 10,40 20,40']],
    ['ends a step before a gap', [50, undefined, 30], { lineType: 'stepped' }, ['0,50 10,50', '20,30 30,30']],
    ['centers steps on their groups', [50, 40], { lineType: 'centeredStepped' }, ['-5,50 5,50 5,40 15,40']],
    [
      'has no vertical parts between segments',
      [50, 40, 60, 30],
      { lineType: 'segmented' },
      ['0,50 10,50', '10,40 20,40', '20,60 30,60', '30,30 40,30'],
    ],
    [
      'connects its end with its start in a polar chart',
      [50, 40, undefined, 30],
      { isPolar: true },
      ['30,30 0,50 10,40'],
    ],
  ])('%s', (_, heights, options, pieces) => {
    expect(trace(heights, options)).toEqual(pieces);
  });
});

describe('an area', () => {
  const stepped = (lineType: LineType) => ({ lineType, isArea: true });
  it('rises at the start of a group and falls at its end', () => {
    // The first group rises from the baseline to 50, and the second one falls from 40 back to it.
    const heights = [
      [100, 50],
      [40, 100],
    ] as const;
    // The rise stays at the start of its group, at 0, and the fall moves to the end of its group,
    // at 10 + 10 = 20. The point 0,100 appears twice, because a step first continues at the old
    // height to the place of the jump, which is the same place here.
    expect(trace(heights, stepped('stepped'))).toEqual(['0,100 0,100 0,50 10,50 10,40 20,40 20,100']);
    expect(trace(heights, stepped('straight'))).toEqual(['0,100 0,50 10,40 10,100']);
    // Each jump starts a new run, shown by a bar, so the curve isn't bent around the vertical
    // edges.
    expect(trace(heights, stepped('curved'))).toEqual(['0,100 | 0,50 10,40 | 10,100']);
  });

  it('has no vertical edges at its sides if it is stacked on another one', () => {
    // The first coordinate arrives from the baseline and the last one leaves for it. Each takes
    // over its other height, while the middle one has no edge to lose.
    const [outline, base] = removeAreaEdges(
      coordsOf([[100, 50], 40, [30, 100]]),
      coordsOf([[100, 80], 70, [60, 100]]),
      100,
    );
    expect(outline.map(({ y1, y2 }) => [y1, y2])).toEqual([
      [50, 50],
      [40, 40],
      [30, 30],
    ]);
    expect(base.map(({ y1, y2 }) => [y1, y2])).toEqual([
      [80, 80],
      [70, 70],
      [60, 60],
    ]);
  });
});

describe('the animation of a line', () => {
  // Gives the parameters of the first line for an animation to or from the second one, with a
  // baseline of 100.
  const params = (heights: readonly Height[], groups: string, other: readonly Height[], otherGroups: string) =>
    coordsToAnimParams(coordsOf(heights, groups), coordsOf(other, otherGroups), 100);

  // Every four numbers are `x`, `y1`, `y2` and the group index, which is -1 for a placeholder.
  // Between "a" and "c", the missing "b" is placed on "a", at 0,50. Before "b", the missing "a"
  // has no previous group and is placed on "b" instead. In the last case, "a" keeps 50 and the
  // placeholder takes over the jump from 50 to 90, so the jump is drawn once.
  it.each<[what: string, numbers: readonly number[], expected: readonly number[]]>([
    ['starts on the baseline if the line is new', params([], '', [50], 'a'), [0, 100, 100, 0]],
    [
      'starts a new group at the previous one',
      params([50, 40], 'ac', [9, 9, 9], 'abc'),
      [0, 50, 50, 0, 0, 50, 50, -1, 10, 40, 40, 1],
    ],
    ['starts a new first group at the next one', params([50], 'b', [9, 9], 'ab'), [0, 50, 50, -1, 0, 50, 50, 0]],
    ['does not repeat a jump beside a new group', params([[50, 90]], 'a', [9, 9], 'ab'), [0, 50, 50, 0, 0, 50, 90, -1]],
  ])('%s', (_, numbers, expected) => {
    expect(numbers).toEqual(expected);
  });

  it('keeps gaps', () => {
    // A gap travels as infinity among the numbers and must come back as an undefined `x`.
    const coords = animParamsToCoords(coordsToAnimParams(coordsOf([50, undefined]), [], 100));
    expect(coords.map(({ x }) => x)).toEqual([0, undefined]);
  });
});

describe('a bar', () => {
  const options: BarOptions = { axisCoord: 100, isHorizontal: false, gap: 2, hasFreeEnd: true, isRange: false };
  // The bar takes up 10 to 30 across, and half of the gap of 2 is cut off at each side, which
  // leaves 11 to 29. A bar from 60 to 40 doesn't start on the axis at 100, so it also loses 2 of
  // its length of 20. The one from 60 to 57 is short and keeps all 3.
  it.each<[what: string, ends: readonly [number, number], options: Partial<BarOptions>, box: readonly number[]]>([
    ['starts on the baseline', [100, 40], {}, [11, 40, 18, 60]],
    ['leaves a gap to the bar below it', [60, 40], {}, [11, 40, 18, 18]],
    ['has no gap when it is short', [60, 57], {}, [11, 57, 18, 3]],
    ['is horizontal in a horizontal chart', [100, 160], { isHorizontal: true }, [100, 11, 60, 18]],
  ])('%s', (_, [baseline, end], change, box) => {
    const { x, y, w, h } = boxOfBar({ baseline, end, x1: 10, x2: 30 }, { ...options, ...change });
    expect([x, y, w, h]).toEqual(box);
  });
});

// A length of 30 is limited by the box width of 20, and 50% of that width is 10. Even results lose
// one pixel: 20 becomes 19, and 10 becomes 9.
it.each([
  { length: 10, width: 20, drawn: 9 },
  { length: 30, width: 20, drawn: 19 },
  { length: '50%', width: 20, drawn: 9 },
])(
  'a whisker end of length $length is $drawn px long on a box of $width px, always an odd number',
  ({ length, width, drawn }) => {
    expect(getWhiskerEndLength(length, width)).toBe(drawn);
  },
);

it('draws a range marker as two circles joined by a waist', () => {
  const path = PathUtils.createPathArray(drawRangeMarker({ x: 0, y: 0 }, { x: 0, y: -50 }, 10));
  const { x, y, w, h } = PathUtils.getDimensions(path);
  // The circles have a radius of 5 around 0 and -50, so the marker reaches from -55 to 5.
  expect([x, y, w, h].map(Math.round)).toEqual([-5, -55, 10, 60]);
  // The array starts with the move command and its two numbers. The arc command follows with its
  // seven, of which the sixth, at index 9, is the `x` where the first arc ends.
  const [, startX, , , , , , , , endX] = path;
  // The waist is as wide as the chord of its angle: 10 * sin(π / 8).
  expect(Math.abs(Number(startX) - Number(endX))).toBeCloseTo(3.83, 2);
});
