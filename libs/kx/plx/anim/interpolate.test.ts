/*
 * Checks the easing curves at single points, then the interpolation of each kind of value, mostly
 * halfway between two values. The cases focus on the edges: lists of unequal length, paths that
 * don't match, progress outside 0 to 1 and undefined values.
 */
import { describe, expect, it } from 'vitest';
import { Point } from '../geom/point.ts';
import { SolidFill } from '../scene/solidFill.ts';
import { Stroke } from '../scene/stroke.ts';
import { Easing } from './easing.ts';
import { interpolate } from './interpolate.ts';

// The second half of cubicInOut maps 0.75 to 0.5 on the cubicOut curve, which gives 0.875, and (1
// + 0.875) / 2 is 0.9375. The back curves leave the range from 0 to 1 by design.
it.each([
  ['cubicIn', Easing.cubicIn(0.5), 0.125],
  ['quadraticOut', Easing.quadraticOut(0.5), 0.75],
  ['the first half of cubicInOut', Easing.cubicInOut(0.25), 0.0625],
  ['the second half of cubicInOut', Easing.cubicInOut(0.75), 0.9375],
  ['backIn', Easing.backIn(0.5), -0.0876975],
  ['backOut', Easing.backOut(0.5), 1.0876975],
  ['backOut with its own overshoot', Easing.backOut(0.5, 2.5), 1.1875],
  ['the start of elasticIn', Easing.elasticIn(0), 0],
  ['the end of elasticIn', Easing.elasticIn(1), 1],
  ['elasticOut', Easing.elasticOut(0.5), 0.976061],
])('computes %s', (_name, value, expected) => {
  expect(value).toBeCloseTo(expected, 5);
});

describe('interpolate', () => {
  // The 5 stands in for all three items, so the pairs are 1 and 5, 2 and 5, 3 and 5.
  it('repeats the last number of a shorter list', () => {
    expect(interpolate('typeNumberArray', [1, 2, 3], [5], 0.5)).toEqual([3, 3.5, 4]);
  });

  it('starts additional points of a line at its last point, and ends with only the points of the new line', () => {
    // The missing third point starts at 10, 0, and is halfway to 20, 10 at 15, 5.
    expect(interpolate('typePolyline', [0, 0, 10, 0], [0, 0, 10, 0, 20, 10], 0.5)).toEqual([0, 0, 10, 0, 15, 5]);
    // Progress 1 returns the target itself. Mixing would keep three points, with the last one
    // repeated.
    expect(interpolate('typePolyline', [0, 0, 10, 0, 20, 10], [0, 0, 10, 0], 1)).toEqual([0, 0, 10, 0]);
  });

  // A mismatch returns the whole target, even if numbers before it have already been mixed.
  it.each([
    { name: 'moves the points of a path', to: ['M', 0, 0, 'L', 20, 10], expected: ['M', 0, 0, 'L', 15, 5] },
    {
      name: 'replaces a path immediately if the commands differ',
      to: ['M', 0, 0, 'T', 20, 10],
      expected: ['M', 0, 0, 'T', 20, 10],
    },
    {
      name: 'replaces a path immediately if the new one is longer',
      to: ['M', 0, 0, 'L', 1, 1, 'Z'],
      expected: ['M', 0, 0, 'L', 1, 1, 'Z'],
    },
  ])('$name', ({ to, expected }) => {
    expect(interpolate('typePath', ['M', 0, 0, 'L', 10, 0], to, 0.5)).toEqual(expected);
  });

  // The path is 20 long. At 0.75, 15 remain: the first line uses 10, and the other 5 are half of
  // the second line.
  it.each([
    { progress: -0.1, expected: ['M', 0, 0] },
    { progress: 0, expected: ['M', 0, 0] },
    { progress: 0.75, expected: ['M', 0, 0, 'L', 10, 0, 'L', 10, 5] },
    { progress: 1, expected: ['M', 0, 0, 'L', 10, 0, 'L', 10, 10] },
  ])('draws a path up to $progress of its length', ({ progress, expected }) => {
    expect(interpolate('typeGrowPath', [], ['M', 0, 0, 'L', 10, 0, 'L', 10, 10], progress)).toEqual(expected);
    // The polyline must give the same coordinates as the path, just without the command letters.
    const points = expected.filter((piece) => typeof piece === 'number');
    expect(interpolate('typeGrowPolyline', [], [0, 0, 10, 0, 10, 10], progress)).toEqual(points);
  });

  it('shortens a curve by moving its control points too', () => {
    // Length is measured straight from 10, 0 to 30, 0, so half of it moves both points halfway
    // towards the start.
    const grown = interpolate('typeGrowPath', [], ['M', 10, 0, 'Q', 20, 20, 30, 0], 0.5);
    expect(grown).toEqual(['M', 10, 0, 'Q', 15, 10, 20, 0]);
  });

  it('interpolates solid fills and strokes, and replaces an undefined stroke immediately', () => {
    const fill = interpolate('typeFill', new SolidFill('#000000', 0), new SolidFill('#c80000'), 0.5);
    expect(fill).toEqual(new SolidFill('rgba(100,0,0,1)', 0.5));
    const dash = { dashArray: '4' };
    const stroke = interpolate('typeStroke', new Stroke('#000', 1, 1), new Stroke('#000', 0, 3, true, dash), 0.5);
    // Color, alpha and width are mixed, but the fixed width and the dashes come from the new
    // stroke at once.
    expect(stroke?.equals(new Stroke('rgba(0,0,0,1)', 0.5, 2, true, dash))).toBe(true);
    expect(interpolate('typeStroke', undefined, new Stroke('red'), 0.5)).toEqual(new Stroke('red'));
  });

  it('extrapolates if the progress exceeds 1', () => {
    expect(interpolate('typePoint', new Point(0, 10), new Point(10, 0), 1.5)).toEqual(new Point(15, -5));
  });
});
