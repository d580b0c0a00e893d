/*
 * Checks the geometry behind a diagram layout with small hand-computed cases. Routes and labels
 * are reduced to bounding boxes, links report themselves to a shared context once positioned, and
 * pan limits follow from content size, view size and zoom. Cases share only constant settings, so
 * their order doesn't matter.
 */
import { expect, it } from 'vitest';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { DiagramLayoutContext } from './layoutContext.ts';
import { DiagramLayoutContextLink } from './layoutLink.ts';
import { getPanLimits } from './panLimits.ts';
import { getLabelBox, getRouteBounds, getRouteEnd, toCommands } from './routes.ts';

it.each([
  ['coordinates', [10, 0, 10, 20], [10, 0, 0, 20], Math.PI / 2],
  ['a path', ['M', 10, 0, 'L', 10, 20], [10, 0, 0, 20], Math.PI / 2],
  ['a curve, measured by its control points', ['M', 0, 0, 'C', 5, 0, 5, 10, 20, 10], [0, 0, 20, 10], 0],
  ['relative commands', ['m', 5, 5, 'h', -5, 'v', 10], [0, 5, 5, 10], Math.PI / 2],
  ['a line with a duplicate end point', [0, 0, 4, 0, 4, 0], [0, 0, 4, 0], 0],
] as const)('finds the bounds and the direction of a route: %s', (_, points, [x, y, w, h], angle) => {
  expect(getRouteBounds(points)).toEqual(new Rectangle(x, y, w, h));
  // The angle comes from the nearest earlier point that differs from the tip, so the repeated 4, 0
  // is skipped and the curve is measured from 5, 10 to 20, 10.
  expect(getRouteEnd(points, 'end').angle).toBeCloseTo(angle);
  expect(toCommands(points)[0]).toMatch(/m/i);
});

it('finds the bounds of a rotated label', () => {
  const { x, y, w, h } = getLabelBox({ x: 0, y: 0, w: 40, h: 10 }, { x: 100, y: 50 }, Math.PI / 2, { x: 0, y: 0 });
  // The quarter turn maps corner (0, 10) to x = 100 - 10 = 90. Rounding absorbs the floating-point
  // error of the cosine.
  expect([x, y, w, h].map(Math.round)).toEqual([90, 50, 10, 40]);
});

it('marks positioned items, and accepts path data as text', () => {
  const context = new DiagramLayoutContext();
  const link = new DiagramLayoutContextLink('a');
  // Must precede `setPoints`, which marks the link only if a context is set.
  link.LayoutContext = context;
  link.setLinkWidth(3);
  expect(context.getDirtyContext().size).toBe(0);
  link.setPoints('M0 0L5 5');
  expect(link.getPoints()).toEqual(['M', 0, 0, 'L', 5, 5]);
  expect([...context.getDirtyContext().keys()]).toEqual(['a']);
});

const commonSettings = {
  bounds: { x: 0, y: 0, w: 400, h: 200 },
  width: 200,
  height: 200,
  minZoom: 0.5,
  offset: { x: 0, y: 0 },
};

it.each([
  ['every point of the content can be moved to the center', { zoom: 1, isFixed: false }, [-300, 100, -100, 100]],
  ['at the smallest zoom, fixed content does not move', { zoom: 0.5, isFixed: true }, [0, 0, 50, 50]],
  [
    'at other zooms, fixed content stays within the area that the smallest zoom shows',
    { zoom: 1, isFixed: true },
    [-200, 0, -100, 100],
  ],
  [
    'a requested center can be reached, even if it is far outside the content',
    { zoom: 1, isFixed: false, state: { zoom: 1, centerX: 900 } },
    [-800, 600, -100, 100],
  ],
] as const)('limits panning: %s', (_, settings, [minX, maxX, minY, maxY]) => {
  // For center 900, 100 - 900 = -800 lies 500 below the minimum of -300, so the maximum also grows
  // by 500, from 100 to 600.
  expect(getPanLimits({ ...commonSettings, ...settings })).toEqual({ minX, maxX, minY, maxY });
});
