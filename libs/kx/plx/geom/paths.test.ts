/*
 * Checks the path and polygon functions with small shapes whose results can be worked out by hand.
 * Most cases start as path text, which `createPathArray` turns into commands for the function
 * under test, so a parsing error can also fail the tests for boxes, scaling and simplifying.
 * Computed coordinates are compared with a tolerance, while generated path text has to match
 * exactly.
 */
import { describe, expect, it } from 'vitest';
import { lineHermite, lineMonotoneTangents } from './lineCurves.ts';
import { PathUtils } from './pathUtils.ts';
import { PolygonUtils } from './polygonUtils.ts';

const { createPathArray } = PathUtils;

/**
 * Tolerates rounding errors from sines, cosines and arcs. The lengths of the lists still have to
 * match.
 */
const expectNear = (actual: readonly unknown[], expected: readonly unknown[]) => {
  expect(actual).toEqual(expected.map((value) => (typeof value === 'number' ? expect.closeTo(value, 6) : value)));
};

it.each([
  ['M1,2L-3-4.5.5 1e-7z', ['M', 1, 2, 'L', -3, -4.5, 0.5, 1e-7, 'z']],
  ['m 1 2 a5 5 0 0110 0 5,5,0,1,0,-10,0 h+3', ['m', 1, 2, 'a', 5, 5, 0, 0, 1, 10, 0, 5, 5, 0, 1, 0, -10, 0, 'h', 3]],
  ['', []],
])('parses the path "%s", and writes an equivalent one', (path, commands) => {
  expect(createPathArray(path)).toEqual(commands);
  // The text may differ from the original in separators, so the commands are compared after
  // parsing again.
  expect(createPathArray(PathUtils.getPathString(commands))).toEqual(commands);
});

// The third case depends on "z" returning to the start: "m-2 0" then leads to (-2, 0). From the
// last corner (-1, 7) it would lead to (-3, 7) and widen the box.
it.each([
  ['M 0 0 C 100 100 200 -100 300 0', [0, 0, 300, 0]],
  ['m 10 10 l 5 0 l 0 5 z', [10, 10, 5, 5]],
  ['M0 0 H5 V7 h-6 z m-2 0 l1 1', [-2, 0, 7, 7]],
  ['M0 0 Q5 9 10 0 S 20 9 30 4', [0, 0, 30, 4]],
  ['M 0 0 A 10 10 0 0 1 20 0', [0, -10, 20, 10]],
  ['M 0 0 A 10 10 0 0 0 20 0', [0, 0, 20, 10]],
  ['M 10 0 a 10 10 0 1 1 -10 10', [0, 0, 20, 20]],
  ['M 0 0 A 1 1 0 0 1 20 0', [0, -10, 20, 10]],
  ['M 0 -20 A 20 10 90 0 1 0 20', [0, -20, 10, 40]],
  ['M 0 0 A 0 10 0 0 1 20 0', [0, 0, 20, 0]],
  ['', [0, 0, 0, 0]],
])('finds the box around %s', (path, box) => {
  // Relies on `Rectangle` creating its fields in the order x, y, w, h.
  expectNear(Object.values(PathUtils.getDimensions(createPathArray(path))), box);
});

it('scales, then moves a path', () => {
  expect(PathUtils.transformPath(['M', 1, 2, 'l', 3, 4], 10, 20, 2, 2)).toBe('M 12 24 l 6 8');
  const path = createPathArray('m1 1 2 2 H5 v6 A1 2 30 0 1 5 6 z');
  // The first pair is a position despite the lowercase "m": 1 · 2 + 10 = 12 and 1 · 3 + 20 = 23.
  // The second pair is only scaled, to 4 and 6. The arc keeps its rotation and flags, 30 0 1.
  expect(PathUtils.transformPath(path, 10, 20, 2, 3)).toBe('m 12 23 4 6 H 20 v 18 A 2 6 30 0 1 20 38 z');
});

it.each([
  ['keeps everything visible', 'm 10 10 l 5 0 l 0 5 z', 'm10 10l5 0 0 5z'],
  ['combines short steps', 'm0 0 l.5 0 .5 0 h.6 v.6 h1 z', 'm0 0l1 0 1.6 0.6z'],
  ['includes the move to a removed island in the next one', 'm5 5 l.1 0z m1 1 h9z m2 2 h9z', 'm6 6h9zm2 2h9z'],
  ['starts from the position of a removed island', 'M50 50 h9z M10 10 h.1z m5 5 h9z', 'M50 50h9zM15 15h9z'],
  ['keeps the other axis when a line turns back', 'm0 0 h.5 v-2 h-.5 z', 'm0 0l0.5 -2z'],
  ['removes an open outline', 'm0 0 h9', ''],
])('simplifies an outline: %s', (_, path, expected) => {
  // At scale 1, a step has to reach 1 in x or y to be drawn. Shorter ones add up: .5 and .5 become
  // 1, and the later .6, .6 and 1 become the single step 1.6 0.6.
  expect(PathUtils.simplifyPath(createPathArray(path), 1)).toBe(expected);
});

describe('a rectangle with round corners', () => {
  const radiiOf = (path: string) => [...path.matchAll(/A(\S+) (\S+)/g)].map(([, rx, ry]) => [Number(rx), Number(ry)]);

  // Clockwise from the upper right corner, in drawing order.
  it.each([
    [
      '10px 20px / 5px',
      [
        [20, 5],
        [10, 5],
        [20, 5],
        [10, 5],
      ],
    ],
    [
      '1 2 3',
      [
        [2, 2],
        [3, 3],
        [2, 2],
        [1, 1],
      ],
    ],
    [
      '30',
      [
        [30, 20],
        [30, 20],
        [30, 20],
        [30, 20],
      ],
    ],
    [
      '50%',
      [
        [20, 20],
        [20, 20],
        [20, 20],
        [20, 20],
      ],
    ],
    [
      'auto',
      [
        [4, 4],
        [4, 4],
        [4, 4],
        [4, 4],
      ],
    ],
    [
      '1 2 3 4 5',
      [
        [4, 4],
        [4, 4],
        [4, 4],
        [4, 4],
      ],
    ],
    ['0', []],
    [undefined, []],
  ])('has the border radius %s', (borderRadius, radii) => {
    // The reference 40 makes "50%" a radius of 20 and the default "10%" a radius of 4. A radius of
    // 30 is cut to 20 vertically, half of the height.
    const path = PathUtils.rectangleWithBorderRadius(5, 6, 100, 40, borderRadius, 40, '10%');
    expect(radiiOf(path)).toEqual(radii);
    // Round corners must not change the box, since each arc ends on the sides.
    expectNear(Object.values(PathUtils.getDimensions(createPathArray(path))), [5, 6, 100, 40]);
  });
});

describe('a curve through points', () => {
  const points = [0, 0, 10, 0, 20, 30, 30, 30];

  it.each([
    [PathUtils.SPLINE_TYPE_MONOTONE_VERTICAL, 'MCSS'],
    [PathUtils.SPLINE_TYPE_MONOTONE_HORIZONTAL, 'MCSS'],
    [PathUtils.SPLINE_TYPE_CARDINAL, 'MQCQ'],
    [PathUtils.SPLINE_TYPE_CARDINAL_CLOSED, 'MCSSS'],
  ])('supports the type %s', (type, letters) => {
    const path = PathUtils.curveThroughPoints(points, false, type);
    // Four points need three curve segments after the move. The closed type has a fourth, back to
    // the start.
    expect(path.replace(/[^A-Z]/g, '')).toBe(letters);
    for (let at = 0; at < points.length; at += 2) expect(path).toContain(`${points[at]},${points[at + 1]}`);
  });

  it('is flat between points of the same height', () => {
    const tangents = lineMonotoneTangents(
      [
        [0, 0],
        [10, 0],
        [20, 30],
      ],
      false,
    );
    // With a slope of zero at both ends, the curve can't dip below or rise above the two equal
    // heights.
    expect(tangents.slice(0, 2).map(([, dy]) => dy)).toEqual([0, 0]);
  });

  it('is straight if the number of tangents is wrong, and empty without points', () => {
    expect(
      lineHermite(
        [
          [0, 0],
          [10, 5],
          [20, 0],
        ],
        [
          [1, 1],
          [1, 1],
        ],
      ),
    ).toBe('L10,5L20,0');
    // A single point leaves nothing to curve, so only the connecting line remains.
    expect(PathUtils.curveThroughPoints([1, 2], true)).toBe('L1,2');
    expect(PathUtils.curveThroughPoints([], true)).toBe('');
  });
});

it('computes the points of a polygon', () => {
  expectNear(PolygonUtils.getRegularPolygonPoints(0, 0, 4, 1, 0), [0, -1, 1, 0, 0, 1, -1, 0]);
  expectNear(PolygonUtils.getRegularPolygonPoints(0, 0, 4, 1, 0, 0), [0, -1, -1, 0, 0, 1, 1, 0]);
  // The unpaired 5 is dropped. Scaling gives 2, 6, 6, 12, and moving then adds 10 and 20.
  expect(PolygonUtils.translate(PolygonUtils.scale([1, 2, 3, 4, 5], 2, 3), 10, 20)).toEqual([12, 26, 16, 32]);
  expect(Object.values(PolygonUtils.getDimensions([3, 4, -1, 9]))).toEqual([-1, 4, 4, 5]);
});
