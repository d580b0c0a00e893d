/*
 * Drags scrollbars and the overview window with simulated mouse events and checks which range the
 * chart ends up with. `draw` creates the chart and records the finished viewport changes, and
 * `drag` plays the events while fake timers control when delayed work runs. The chart and the
 * recorded ranges are shared variables that are reset around each test, so every test has to call
 * `draw` before the cleanup destroys the chart.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Chart, type ChartOptions } from '../../../ids/kxchart-toolkit.ts';
import { Agent } from '../../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';

const [WIDTH, HEIGHT] = [300, 150];
/**
 * The indices run from 0 to 100, so a share of the plot area translates directly into groups: 0.3
 * of the length is about 30 groups.
 */
const days = Array.from({ length: 101 }, (_, index) => index);
const options: ChartOptions = {
  type: 'line',
  zoomAndScroll: 'live',
  groups: days.map((day) => `Day ${day}`),
  series: [{ id: 'visits', items: days }],
  xAxis: { viewportMin: 0, viewportMax: 50 },
};

/** Rounds to 5, because the mouse only moves in whole pixels. */
const roundToFive = (end: unknown) => 5 * Math.round(Number(end) / 5);

const drawing = useDrawing(WIDTH, HEIGHT);
let chart: Chart;
let reportedRanges: readonly (readonly number[])[];

// The timers are replaced before a chart exists, so that those it starts are under the control of
// the test.
beforeEach(() => {
  vi.useFakeTimers();
  Agent.setTouchDevice(false);
  reportedRanges = [];
});

afterEach(() => {
  chart.destroy();
  vi.useRealTimers();
});

/**
 * The options are merged one level deep: an own `xAxis` replaces the shared viewport as a whole.
 */
function draw(ownOptions: ChartOptions = {}): void {
  chart = new Chart(drawing.context, (event) => {
    // Steps during a drag are ignored, and only the final event is recorded.
    if (event.type !== 'viewportChange' || !('complete' in event) || !event.complete || !('xMin' in event)) return;
    reportedRanges = [...reportedRanges, [event.xMin, event.xMax].map(roundToFive)];
  });
  drawing.context.getStage().addChild(chart);
  chart.render({ ...options, ...ownOptions }, WIDTH, HEIGHT);
}

/** Drags from the middle of a node, by shares of the plot area. Calls `meanwhile` halfway. */
function drag(selector: string, shareX: number, shareY: number, meanwhile?: () => void): void {
  const { x, y, width, height } = drawing.host.querySelector(selector)?.getBoundingClientRect() ?? new DOMRect();
  const { w, h } = chart.__getPlotAreaSpace();
  const [fromX, fromY] = [x + width / 2, y + height / 2];
  // The target is looked up again for each event, because the node under the pointer can change
  // when the chart is rendered halfway.
  const fire = (type: string, clientX: number, clientY: number) => {
    const init = { clientX, clientY, buttons: 1, bubbles: true, cancelable: true };
    document.elementFromPoint(clientX, clientY)?.dispatchEvent(new MouseEvent(type, init));
  };
  fire('mousedown', fromX, fromY);
  fire('mousemove', fromX + (shareX * w) / 2, fromY + (shareY * h) / 2);
  // Fake time stands still by itself. This lets the work scheduled by the first move run before
  // `meanwhile` interferes.
  vi.advanceTimersByTime(20);
  meanwhile?.();
  fire('mousemove', fromX + shareX * w, fromY + shareY * h);
  fire('mouseup', fromX + shareX * w, fromY + shareY * h);
  vi.advanceTimersByTime(100);
}

const thumb = '.kx-plx-scrollbar rect:nth-of-type(2)';

it.each<[string, ChartOptions, string, readonly [number, number], readonly number[]]>([
  ['scrollbar below it', {}, thumb, [0.3, 0], [30, 80]],
  ['scrollbar beside it', { type: 'line', orientation: 'horizontal' }, thumb, [0, 0.3], [30, 80]],
  ['window of the overview chart', { overview: { rendered: 'on' } }, '.kx-plx-overview-window', [0.3, 0], [30, 80]],
])(
  'scrolls a chart by the %s, even if new data arrives in the meantime',
  (_what, ownOptions, selector, [x, y], range) => {
    draw(ownOptions);
    const countBars = () => drawing.host.querySelectorAll('.kx-plx-scrollbar, .kx-plx-overview-window').length;
    // The overview window takes the place of the scrollbar, so there is one or the other, never
    // both.
    expect(countBars()).toBe(1);
    drag(selector, x, y, () => {
      // Rendering in the middle of the drag must reuse the dragged control. A second one would
      // show up in this count.
      chart.render({ ...options, ...ownOptions, series: [{ id: 'visits', items: days.toReversed() }] }, WIDTH, HEIGHT);
      expect(countBars()).toBe(1);
    });
    // Moving 0 to 50 by 0.3 of about 100 gives 30 to 80. The outer list also proves that the drag
    // was completed just once.
    expect(reportedRanges).toEqual([range]);
    expect([chart.xAxis?.getViewportMin(), chart.xAxis?.getViewportMax()].map(roundToFive)).toEqual(range);
  },
);

// A height of 0 stands for an overview chart that gets no room, which must not bring back the
// scrollbar.
it.each<[string, ChartOptions]>([
  ['does not scroll', { zoomAndScroll: 'off' }],
  ['has no room for the overview chart', { overview: { rendered: 'on', height: 0 } }],
])('adds neither a scrollbar nor an overview window to a chart that %s', (_what, ownOptions) => {
  draw(ownOptions);
  expect(drawing.host.querySelector('.kx-plx-scrollbar, .kx-plx-overview-window')).toBeNull();
});

it('marks selected items in the overview chart too', () => {
  draw({
    type: 'bar',
    groups: days.slice(0, 10),
    series: [{ id: 'visits', items: days.slice(1, 11) }],
    xAxis: { viewportMin: 0, viewportMax: 5 },
    overview: { rendered: 'on' },
    selectionMode: 'single',
  });
  const countShapes = () => drawing.host.querySelectorAll('[aria-hidden="true"] path').length;
  // The number of shapes itself doesn't matter, only that selecting a bar adds some.
  const before = countShapes();
  const bar = chart.getChartObjPeers()[3]?.getDisplayables?.()[0]?.getElem();
  bar?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(chart.getOptions().selection).toHaveLength(1);
  expect(countShapes()).toBeGreaterThan(before);
});
