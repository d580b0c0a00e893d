import { expect, test } from 'vitest';
import { type GivenViewport, panViewport, prepareViewport, zoomViewport } from './viewport.ts';

const range = { start: 0, end: 1000 };
const shown = { viewStart: 100, viewEnd: 200, contentLength: 5000 };

test.each<[string, GivenViewport, [from: number, to: number, length: number]]>([
  ['both times', { viewStart: 100, viewEnd: 200, contentLength: 1 }, [100, 200, 5000]],
  ['the epoch', { viewStart: 0, viewEnd: 500, contentLength: 1 }, [0, 500, 1000]],
  ['the start', { viewStart: 900, contentLength: 1 }, [900, 1000, 5000]],
  ['the end', { viewEnd: 100, contentLength: 1 }, [0, 100, 5000]],
  ['no time', { contentLength: 2000 }, [0, 250, 2000]],
])('Given %s, the rest follows from the labels', (_, given, [viewStart, viewEnd, contentLength]) => {
  expect(prepareViewport(range, given, 500, 2000)).toEqual({ viewStart, viewEnd, contentLength });
});

test.each<[string, time: number, offset: number, isMirrored: boolean, expected: [number, number]]>([
  ['where it is', 150, 250, false, [125, 175]],
  ['up to the start of the range', 10, 250, false, [0, 50]],
  ['up to the end of the range', 995, 250, false, [950, 1000]],
  ['where it is from right to left', 150, 250, true, [125, 175]],
  ['up to the start from right to left', 10, 250, true, [0, 50]],
])('Zooming leaves the time %s', (_, time, offset, isMirrored, [viewStart, viewEnd]) => {
  expect(zoomViewport(range, shown, 10_000, { time, offset }, isMirrored)).toEqual({
    viewStart,
    viewEnd,
    contentLength: 10_000,
  });
});

test('Panning stops at both ends of the range', () => {
  const spans = [250, 10_000, -10_000].map((pixels) => panViewport(range, shown, pixels));
  expect(spans.map(({ viewStart, viewEnd }) => [viewStart, viewEnd])).toEqual([
    [150, 250],
    [900, 1000],
    [0, 100],
  ]);
});
