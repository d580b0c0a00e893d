/*
 * Checks the conversion in both directions with limits small enough to calculate by hand; the
 * calls within a test build on each other, since the scale remembers its last position and offset.
 */
import { expect, it } from 'vitest';
import { ScrollScale } from './scrollScale.ts';

const view = 600;

it("doesn't scale short data", () => {
  const scale = new ScrollScale(10_000);
  expect([
    scale.scrollLengthOf(9000),
    scale.toDataPosition(1234, 9000, view),
    scale.toScrollPosition(777, 9000, view),
  ]).toEqual([9000, 1234, 777]);
});

it('scrolls pixel by pixel over short distances, and proportionally over long ones', () => {
  const total = 1_000_600;
  const scale = new ScrollScale(10_600);
  expect(scale.scrollLengthOf(total)).toBe(10_600);
  expect(scale.toDataPosition(5000, total, view)).toBe(500_000);
  // 100 px is within three views (1800 px), so the offset of 495,000 stays; proportionally, this
  // would be 510,000.
  expect(scale.toDataPosition(5100, total, view)).toBe(500_100);
  expect(scale.toDataPosition(10_000, total, view)).toBe(1_000_000);
  expect(scale.toDataPosition(0, total, view)).toBe(0);
});

it("finds the browser's scroll position for a position in the data", () => {
  const total = 1_000_600;
  const scale = new ScrollScale(10_600);
  const position = scale.toScrollPosition(700_000, total, view);
  expect([position, scale.toDataPosition(position, total, view)]).toEqual([7000, 700_000]);
  // Keeps the offset of 693,000 from the calls above; a new scale would return 7002.
  expect(scale.toScrollPosition(700_200, total, view)).toBe(7200);
});
