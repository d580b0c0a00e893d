/*
 * Draws whole charts in a real browser and checks what ends up in the page. Most tests pass
 * options to `draw`, then read colors, coordinates or text from the resulting elements, often by
 * way of the shapes associated with data items. Expected positions come from the chart's own axis
 * instead of fixed numbers, so they don't depend on the exact layout. The charts of a test share
 * one stage, which matters when a test draws more than once.
 */
import { describe, expect, it } from 'vitest';
import { Chart, type ChartOptions } from '../../../ids/kxchart-toolkit.ts';
import { Rectangle } from '../../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';
import { ChartBoxAndWhisker } from '../shapes/boxAndWhisker.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import { getSelectedInnerColor, getSelectedOuterColor } from '../style/colors.ts';
import { getMarkerSize } from '../style/markers.ts';
import { calcBubbleSizes } from './bubbles.ts';

const drawing = useDrawing(360, 260);

/**
 * Each call adds another chart to the stage and leaves earlier ones in place.
 */
function draw(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context);
  drawing.context.getStage().addChild(chart);
  chart.render(options, 360, 260);
  return chart;
}

/**
 * Peers without displayables contribute nothing, so the list contains only shapes that stand for
 * data.
 */
const shapesOf = (chart: Chart) => chart.getChartObjPeers().flatMap((peer) => peer.getDisplayables?.() ?? []);
const groupsOf = (count: number) => Array.from({ length: count }, (_, index) => `${index}`);

it('sizes bubbles by their values, from 6 px to half of the plot area', () => {
  const items = [1, 10_000, null].map((z, index) => ({ x: index, y: index, z }));
  const chart = draw({ type: 'bubble', groups: groupsOf(3), series: [{ name: 'Deals', items }] });
  // Sizes are calculated for a known area, independent of the space that axes take up. The largest
  // bubble is then half of the shorter side: 300 / 2 = 150.
  calcBubbleSizes(chart, new Rectangle(0, 0, 400, 300));
  // A bubble without a value has the size of a normal marker.
  expect([0, 1, 2].map((group) => getMarkerSize(chart, 0, group))).toEqual([6, 150, 9]);
});

it("keeps the range of a polar bubble chart's axis when the chart is drawn again", () => {
  const items = [8, 42, 23].map((y, index) => ({ x: index, y, z: 3 }));
  const options: ChartOptions = { type: 'bubble', coordinateSystem: 'polar', groups: groupsOf(3), series: [{ items }] };
  const chart = draw(options);
  const getRange = () => [chart.yAxis?.getGlobalMin(), chart.yAxis?.getGlobalMax()];
  const firstRange = getRange();
  // The highest value is 42, so a limit of 200 leaves room for padding but catches an axis that is
  // stretched far beyond the data.
  expect(firstRange[1]).toBeLessThan(200);
  chart.render(options, 360, 260);
  expect(getRange()).toEqual(firstRange);
});

it('draws points without borders when they are close together', () => {
  const getStrokeWidths = (count: number) => {
    const items = groupsOf(count).map((_, index) => ({ x: index, y: index }));
    draw({ type: 'scatter', groups: groupsOf(count), series: [{ name: 'Won', items }] });
    const borders = [...drawing.host.querySelectorAll('.kx-plx-default-border-width')];
    return new Set(borders.map((border) => getComputedStyle(border).strokeWidth));
  };
  expect(getStrokeWidths(10)).toEqual(new Set(['3px']));
  // The query covers the whole host. If the first chart stayed, its 3 px borders would be found
  // again along with those of the second.
  drawing.context.getStage().removeChildren();
  expect(getStrokeWidths(300)).toEqual(new Set(['0px']));
});

it('labels the point in front of a bar, rather than the bar behind it', () => {
  const series = [
    { name: 'Won', type: 'bar' as const, items: [{ value: 50, label: 'behind' }] },
    { name: 'Goal', type: 'line' as const, items: [{ value: 50, label: 'in front' }] },
  ];
  draw({ type: 'combo', groups: ['Jan'], series });
  expect(drawing.host.textContent).toContain('in front');
  expect(drawing.host.textContent).not.toContain('behind');
});

it('draws only the highest and lowest points of a line with more points than pixels', () => {
  // All values lie between 20 and 30, except for a single peak of 90 at index 503. A filter that
  // merely skipped points at regular intervals could lose it.
  const items = Array.from({ length: 1000 }, (_, index) => (index === 503 ? 90 : 20 + (index % 11)));
  const chart = draw({ type: 'line', groups: groupsOf(1000), series: [{ name: 'Cold room', items }] });
  const line = shapesOf(chart).find((shape) => shape instanceof ChartLineArea);
  // Splitting at spaces gives x and y in turn, so there are two entries per point, and those with
  // an odd index are the y values.
  const points = line?.getElem().querySelector('polyline')?.getAttribute('points')?.split(' ') ?? [];
  expect(points.length / 2).toBeGreaterThan(200);
  expect(points.length / 2).toBeLessThanOrEqual(334);
  const heights = points.filter((_, index) => index % 2 === 1).map(Number);
  // Pixel coordinates grow downward, so the smallest y belongs to the highest value. It must match
  // the position of 90, which proves that the peak was kept.
  expect(Math.min(...heights)).toBeCloseTo(chart.yAxis?.getCoordAt(90) ?? 0, 3);
});

it('redraws with the new groups when the same array is passed again after a change', () => {
  const groups = ['North', 'South'];
  const options: ChartOptions = { type: 'bar', groups, series: [{ name: 'Won', items: [1, 2, 3] }] };
  const chart = draw(options);
  // The array is changed in place, so the old and the new options hold the same reference.
  // Comparing references alone would miss the change. The third item has no group until 'West' is
  // added, after which three bars are expected.
  groups[1] = 'East';
  groups.push('West');
  chart.render(options, 360, 260);
  expect([drawing.host.textContent, shapesOf(chart).length]).toEqual([expect.stringMatching(/North.*East.*West/), 3]);
});

it('draws fallen prices differently from risen ones', () => {
  const items = [
    { open: 4, close: 6 },
    { open: 6, close: 5 },
    { open: 5, close: 7 },
  ];
  const chart = draw({ type: 'stock', groups: groupsOf(3), series: [{ name: 'Corvane', items }] });
  // Takes the first fill color in the markup of each shape. The first and third prices rise, from
  // 4 to 6 and from 5 to 7, and the second falls from 6 to 5.
  const [first, fallen, risen] = shapesOf(chart).map((shape) => shape.getElem().innerHTML.match(/fill="([^"]+)"/)?.[1]);
  expect(first).toBe(risen);
  expect(fallen).not.toBe(risen);
});

describe('an item', () => {
  it.each<[what: string, items: readonly (number | null)[], visible: number]>([
    ['has a point if there is room', [5, 6, 7], 3],
    ['has a point if no line reaches it', [5, ...groupsOf(40).map(() => null), 7], 2],
    ['has no point if points would hide the line', groupsOf(60).map(Number), 0],
  ])('%s', (_, items, visible) => {
    // Three groups are far enough apart for markers. In the second case, both values have only
    // empty neighbors, so they count as isolated. In the third, 60 groups share at most 360 px,
    // which leaves no more than 6 px for each, and every value has a neighbor.
    const chart = draw({ type: 'line', groups: groupsOf(items.length), series: [{ name: 'Won', items }] });
    // Only markers that are shown have the series color as their own fill attribute, so hidden
    // ones aren't counted.
    const filled = shapesOf(chart).filter((shape) => shape.getElem().getAttribute('fill') === '#8a2b62');
    expect(filled).toHaveLength(visible);
  });

  it('gets its own colors back when it is neither selected nor hovered', () => {
    const item = { low: 1, q1: 3, q2: 5, q3: 7, high: 9 };
    const chart = draw({ type: 'boxPlot', groups: ['a'], series: [{ name: 'Days', items: [item] }] });
    const box = shapesOf(chart).find((shape) => shape instanceof ChartBoxAndWhisker);
    const getFills = () =>
      [...(box?.getElem().querySelectorAll('polygon') ?? [])].map((part) => part.getAttribute('fill'));
    const originalFills = getFills();
    box?.setSelected(true);
    // The first two polygons show the selection, the outer color before the inner one.
    expect(getFills().slice(0, 2)).toEqual([getSelectedOuterColor(chart), getSelectedInnerColor(chart)]);
    box?.showHoverEffect();
    // The selection ends while the item is still hovered, so the original colors must not return
    // yet. They are expected only once the hover effect is gone too.
    box?.setSelected(false);
    expect(getFills()).not.toEqual(originalFills);
    box?.hideHoverEffect();
    expect(getFills()).toEqual(originalFills);
  });
});

it('the outline of a stacked area drops to the area below at a gap', () => {
  const chart = draw({
    type: 'area',
    stack: 'on',
    groups: groupsOf(4),
    series: [
      { name: 'Lower', items: [1, 1, 1, 1] },
      { name: 'Upper', items: [2, 2, null, 2] },
    ],
  });
  const areas = shapesOf(chart).filter((shape) => shape instanceof ChartLineArea && shape.isArea());
  // Rounding both the expected and the drawn coordinates hides small differences in precision.
  const coordAt = (value: number) => Math.round(chart.yAxis?.getCoordAt(value) ?? 0);
  const heights = areas.map((area) => {
    const points = area.getElem().querySelector('polygon')?.getAttribute('points')?.split(' ') ?? [];
    // A set reduces each outline to the distinct heights that it touches.
    return new Set(points.filter((_, index) => index % 2 === 1).map((y) => Math.round(Number(y))));
  });
  // The upper area is stacked on 1, so its values of 2 reach up to 3. At the gap it must fall to
  // 1, the top of the lower area. If it fell to the axis, its set would also contain the
  // coordinate of 0.
  expect(heights).toEqual([new Set([coordAt(0), coordAt(1)]), new Set([coordAt(1), coordAt(3)])]);
});
