/*
 * Checks the conversions between colors, shades and thumb positions, and the speed of a held key.
 * The key tests turn a percentage into pixels, move the point and convert it back, so they cover
 * toPoint, pointForKey and toShade together.
 */
import { describe, expect, it } from 'vitest';
import { Color } from '../../locale/color/color.ts';
import { KeyAcceleration, pointForKey, toComponents, toPoint, toShade } from './spectrumModel.ts';

describe('a color', () => {
  it.each([
    { h: 0, s: 100, l: 50, a: 1 },
    { h: 90, s: 50, l: 25, a: 0.5 },
    { h: 210, s: 40, l: 80, a: 1 },
    { h: 330, s: 100, l: 50, a: 0 },
    { h: 0, s: 0, l: 100, a: 1 },
  ])('stays the same when it is converted to components and back: %j', (components) => {
    const color = new Color(components);
    const converted = toComponents(color);
    for (const name of ['h', 's', 'l'] as const) expect(Math.abs(converted[name] - components[name])).toBeLessThan(1.5);
    expect(String(new Color(converted))).toBe(String(color));
  });
});

/**
 * Positions run from 0 to width - 1 and height - 1, so there are 200 by 100 steps. A move of 2
 * pixels is then 1% of saturation but 2% of lightness.
 */
const area = { width: 201, height: 101 };

describe('the thumb', () => {
  it.each([
    ['ArrowRight', { s: 51, l: 50 }],
    ['ArrowLeft', { s: 49, l: 50 }],
    ['ArrowUp', { s: 50, l: 52 }],
    ['ArrowDown', { s: 50, l: 48 }],
    ['Home', { s: 0, l: 100 }],
    ['End', { s: 100, l: 0 }],
    ['PageUp', { s: 50, l: 100 }],
    ['PageDown', { s: 50, l: 0 }],
  ])('moves with %s', (key, expected) => {
    const point = pointForKey(key, toPoint({ s: 50, l: 50 }, area), area, 2);
    expect(point && toShade(point, area)).toEqual(expected);
  });

  it('stays within its area', () => {
    expect(toShade({ x: 500, y: -3 }, area)).toEqual({ s: 100, l: 100 });
  });
});

it('a held key moves the thumb faster after 25 moves or 1.4 seconds, until it is released', () => {
  const acceleration = new KeyAcceleration();
  const steps = Array.from({ length: 27 }, (_, index) => acceleration.next(index));
  expect([steps.indexOf(3), steps.at(-1)]).toEqual([25, 3]);
  acceleration.end();
  // The time now counts from 5000. Exactly 1400 ms later the distance is still 1, since the limit
  // must be exceeded.
  expect([acceleration.next(5000), acceleration.next(6400), acceleration.next(6401)]).toEqual([1, 1, 3]);
});
