/*
 * Checks with plain numbers how values are held within optional limits, and how recorded moves
 * become a speed that fades out.
 */
import { describe, expect, it } from 'vitest';
import { calculateFling, remainingSpeedAt } from './fling.ts';
import { constrain } from './limits.ts';

describe('constrain', () => {
  it('returns the nearest allowed value, or exceeds an elastic limit by less than the overshoot', () => {
    const limits = { min: -100, max: 0 };
    expect([-150, -50, 20].map((value) => constrain(value, limits))).toEqual([-100, -50, 0]);
    expect([constrain(-150, {}), constrain(20, { min: -100 }), constrain(20, { max: 0 }, 0)]).toEqual([-150, 20, 0]);
    const [near, far, veryFar] = [10, 100, 10_000].map((value) => constrain(value, limits, 300));
    expect(near).toBeGreaterThan(0);
    expect(near).toBeLessThan(10);
    expect(far).toBeLessThan(100);
    expect(veryFar).toBeLessThan(300);
    // An overshoot of 10 below the minimum gives the same excess as 10 above the maximum.
    expect(constrain(-110, limits, 300)).toBeCloseTo(-100 - (near ?? 0));
  });
});

describe('calculateFling', () => {
  it('returns the average speed of the last moves, which then decreases to zero', () => {
    const steps = [
      { dt: 10, dx: 20, dy: -5 },
      { dt: 15, dx: 30, dy: 0 },
    ];
    // 50 / 25 ms is 2, and -5 / 25 ms is -0.2. The average step of 12.5 ms is reported as 13.
    expect(calculateFling(steps)).toEqual({ vx: 2, vy: -0.2, interval: 13 });
    // Both values fit (1 - n / 25)²: 0.96² is 0.9216, and 0.04² is 0.0016.
    expect([remainingSpeedAt(1), remainingSpeedAt(24)]).toEqual([expect.closeTo(0.9216), expect.closeTo(0.0016)]);
  });

  it.each([[[]], [[{ dt: 0, dx: 20, dy: 0 }]]])('returns undefined if the moves took no time: %j', (steps) => {
    expect(calculateFling(steps)).toBeUndefined();
  });
});
