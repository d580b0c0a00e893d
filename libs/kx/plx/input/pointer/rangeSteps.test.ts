/*
 * Compares the edge movements for pans, wheel turns and pinches with fixed numbers. The steps are
 * computed while the table is built, so the shared callback only checks the results.
 */
import { describe, expect, it } from 'vitest';
import { Point } from '../../geom/point.ts';
import { Rectangle } from '../../geom/rectangle.ts';
import { type EdgeSteps, stepsOfPan, stepsOfPinch, stepsTowards } from './rangeSteps.ts';

const area = new Rectangle(0, 0, 400, 200);
const point = (x: number, y: number) => new Point(x, y);
/**
 * Adding 0 turns -0 into 0, because toEqual tells them apart: a share of -0.1 times a distance of
 * 0 gives -0.
 */
const toList = ({ dxMin, dxMax, dyMin, dyMax }: EdgeSteps) => [dxMin, dxMax, dyMin, dyMax].map((step) => step + 0);

describe('the edges of the visible range', () => {
  // In the last row, both spans double from 50 to 100, so the scale is 0.5. The center moves from
  // x = 75 to 110, which makes dxMin 0.5 * 110 + 75 - 110 = 20.
  it.each<[string, EdgeSteps, number[]]>([
    ['move in the opposite direction of a drag', stepsOfPan(point(10, 10), point(40, 20)), [-30, -30, -10, -10]],
    ['move closer together with the wheel', stepsTowards(point(200, 100), 0.1, area), [20, -20, 10, -10]],
    ['keep the point under the pointer in place', stepsTowards(point(0, 200), -0.1, area), [0, 40, -20, 0]],
    [
      'halve the width when fingers spread sideways',
      stepsOfPinch([point(150, 100), point(250, 100)], [point(100, 100), point(300, 100)], area),
      [100, -100, 0, 0],
    ],
    [
      'halve width and height when fingers spread diagonally, and follow them',
      stepsOfPinch([point(50, 50), point(100, 100)], [point(60, 50), point(160, 150)], area),
      [20, -180, 25, -75],
    ],
  ])('%s', (_what, steps, expected) => {
    expect(toList(steps)).toEqual(expected);
  });
});
