/*
 * Renders a chart twice with different data under a fake clock and checks the animation between
 * the two renders. The draw helper makes the first render, a second render call starts the
 * animation, and advancing the timers plays its frames, so no test waits in real time. Looks are
 * compared as markup or as bar heights, both read from the live elements at the moment of the
 * check.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Chart, type ChartOptions } from '../../../ids/kxchart-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';

const DURATION = 1000;

const drawing = useDrawing(360, 260);

// Only frame callbacks and Date are faked, and they advance together. Other timers, such as
// setTimeout, keep running in real time.
beforeEach(() => vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date'] }));

afterEach(() => vi.useRealTimers());

function draw(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context);
  drawing.context.getStage().addChild(chart);
  chart.render(options, 360, 260);
  return chart;
}

/**
 * Returns the markup of the plot area without IDs and other details that don't affect the look. Opacity below 1 is
 * kept.
 */
const getPicture = (chart: Chart) =>
  chart
    .getPlotArea()
    ?.getElem()
    .outerHTML.replaceAll(/ (id|clip-path|cursor|aria-[a-z]+|opacity="1")(="[^"]*")?/g, '') ?? '';

const animationOptions: ChartOptions = {
  animationOnDataChange: 'auto',
  styleDefaults: { animationDuration: DURATION },
};
const groups = ['Mon', 'Tue', 'Wed'];
/**
 * These helpers derive a whole item from one number, so that changing the number moves each part
 * of the shape. For example, spread(5) gives low 5, q1 7, q2 9, q3 10 and high 14.
 */
const spread = (low: number) => ({ low, q1: low + 2, q2: low + 4, q3: low + 5, high: low + 9 });
const price = (open: number) => ({ open, close: open + 3, low: open - 1, high: open + 6 });
const point = (x: number) => ({ x, y: 20 - x, z: x });
const kinds: Readonly<Record<string, readonly [options: ChartOptions, item: (value: number) => object | number]>> = {
  bars: [{ type: 'bar' }, (value) => value],
  'polar bars': [{ type: 'bar', coordinateSystem: 'polar' }, (value) => value],
  lines: [{ type: 'line' }, (value) => value],
  areas: [{ type: 'area', stack: 'on' }, (value) => value],
  bubbles: [{ type: 'bubble' }, point],
  ranges: [{ type: 'area' }, (value) => ({ low: value, high: value + 5 })],
  funnel: [{ type: 'funnel' }, (value) => value],
  pyramid: [{ type: 'pyramid' }, (value) => value],
  boxes: [{ type: 'boxPlot' }, spread],
  prices: [{ type: 'stock' }, price],
};

it.each(Object.keys(kinds))(
  'animates %s to their new values, and ends with the same picture as a new render',
  (kind) => {
    // The fallback only satisfies the type checker, because kind comes from the keys of the same
    // record.
    const [options, createItem] = kinds[kind] ?? [{}, (value: number) => value];
    const newOptions = (values: Readonly<Record<string, readonly number[]>>): ChartOptions => ({
      ...options,
      ...animationOptions,
      groups,
      series: Object.entries(values).map(([id, itemValues]) => ({ id, items: itemValues.map(createItem) })),
    });
    const chart = draw(newOptions({ a: [5, 8, 6], b: [2, 3, 4] }));
    // Series a changes its values, b disappears and c is new, so one render covers updates,
    // deletions and insertions.
    chart.render(newOptions({ a: [9, 4, 7], c: [3, 6, 2] }));
    const pictures = [1, 2, 3].map(() => {
      vi.advanceTimersByTime(DURATION / 4);
      return getPicture(chart);
    });
    vi.advanceTimersByTime(2 * DURATION);
    const end = getPicture(chart);
    // The samples are taken at 250, 500 and 750 ms. A Set merges equal strings, so a size of 4
    // means that the picture differed at each sample and at the end.
    expect(new Set([...pictures, end]).size).toBe(4);
    // Rendering unchanged data gives the reference picture. Anything the animation left behind
    // would make the two differ.
    chart.render();
    expect(end).toBe(getPicture(chart));
  },
);

it('moves only the bars that change, for three quarters of the duration', () => {
  // The fixed axis range keeps the scale equal in both renders. Otherwise the first bar could
  // change its height although its value stays 5.
  const bars = (items: readonly number[]): ChartOptions => ({
    type: 'bar',
    groups: groups.slice(0, items.length),
    series: [{ id: 'a', items: [...items] }],
    yAxis: { min: 0, max: 10 },
    ...animationOptions,
  });
  const chart = draw(bars([5, 8]));
  chart.render(bars([5, 4]));
  const heightOf = (index: number) =>
    chart.getChartObjPeers()[index]?.getTargetElem?.()?.getBoundingClientRect().height ?? 0;
  // Read before the clock advances, so the second bar still has the height of its old value, 8.
  const [unchangedHeight, oldHeight] = [heightOf(0), heightOf(1)];
  vi.advanceTimersByTime(0.8 * DURATION);
  // The second bar has shrunk from 8 to 4, half of its height.
  expect([heightOf(0), Math.round((10 * heightOf(1)) / oldHeight)]).toEqual([unchangedHeight, 5]);
});

it('ends its animation when the user presses an item, and starts no new animation before the click', () => {
  const bars = (value: number): ChartOptions => ({
    type: 'bar',
    groups: ['Mon'],
    series: [{ id: 'a', items: [value] }],
    yAxis: { min: 0, max: 10 },
    selectionMode: 'single',
    ...animationOptions,
  });
  const chart = draw(bars(5));
  // Looks up the bar on each call, since a render may replace its shape, and returns the height
  // after the event was handled.
  const press = (type: string) => {
    const bar = chart.getChartObjPeers()[0]?.getTargetElem?.();
    bar?.dispatchEvent(new (type === 'click' ? MouseEvent : PointerEvent)(type, { bubbles: true }));
    return bar?.getBoundingClientRect().height ?? 0;
  };
  chart.render(bars(8));
  vi.advanceTimersByTime(DURATION / 4);
  press('pointerdown');
  const height = press('pointermove');
  chart.render(bars(4));
  // On the fixed axis, 4 is half as high as 8. The clock hasn't advanced since the render, so
  // reaching that height shows that the bar didn't animate.
  expect(press('pointerup')).toBeCloseTo(height / 2, 0);
  press('click');
  expect(chart.getSelectionHandler()?.getSelectedCount()).toBe(1);
});
