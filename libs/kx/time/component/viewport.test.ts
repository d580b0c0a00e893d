/*
 * Checks the viewport calculations with one shared range of 1000 ms. Expected values follow from
 * proportions between times and pixels, and from clamping at the ends of the range.
 */
import { expect, test } from 'vitest';
import { type PartialViewport, panViewport, prepareViewport, zoomViewport } from './viewport.ts';

const range = { start: 0, end: 1000 };
const shown = { viewStart: 100, viewEnd: 200, contentLength: 5000 };

test.each<[string, PartialViewport, [from: number, to: number, length: number]]>([
  ['both times', { viewStart: 100, viewEnd: 200, contentLength: 1 }, [100, 200, 5000]],
  ['both times, from the epoch on', { viewStart: 0, viewEnd: 500, contentLength: 1 }, [0, 500, 1000]],
  ['only the start', { viewStart: 900, contentLength: 1 }, [900, 1000, 5000]],
  ['only the end', { viewEnd: 100, contentLength: 1 }, [0, 100, 5000]],
  ['neither time', { contentLength: 2000 }, [0, 250, 2000]],
])('calculates a complete viewport from %s', (_, given, [viewStart, viewEnd, contentLength]) => {
  // With a canvas of 500 and a zoom level length of 2000, a missing time is filled in from 1000 *
  // 500 / 2000 = 250 ms.
  expect(prepareViewport(range, given, 500, 2000)).toEqual({ viewStart, viewEnd, contentLength });
});

test.each<[string, time: number, offset: number, isMirrored: boolean, expected: [number, number]]>([
  ['keeps its position', 150, 250, false, [125, 175]],
  ['stops at the start of the range', 10, 250, false, [0, 50]],
  ['stops at the end of the range', 995, 250, false, [950, 1000]],
  ['keeps its position from right to left', 150, 250, true, [125, 175]],
  ['stops at the start from right to left', 10, 250, true, [0, 50]],
])('zooms around a time: %s', (_, time, offset, isMirrored, [viewStart, viewEnd]) => {
  // The 500 visible pixels cover 50 ms at the new length, and the anchor at 250 pixels lies 25 ms
  // from the edge: 150 becomes 125 to 175.
  expect(zoomViewport(range, shown, 10_000, { time, offset }, isMirrored)).toEqual({
    viewStart,
    viewEnd,
    contentLength: 10_000,
  });
});

test('stops panning at both ends of the range', () => {
  // 250 pixels of 5000 are 50 ms.
  const spans = [250, 10_000, -10_000].map((pixels) => panViewport(range, shown, pixels));
  expect(spans.map(({ viewStart, viewEnd }) => [viewStart, viewEnd])).toEqual([
    [150, 250],
    [900, 1000],
    [0, 100],
  ]);
});
