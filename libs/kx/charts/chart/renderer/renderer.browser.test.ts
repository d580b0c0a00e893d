/*
 * Draws real charts in a browser and checks the resulting layout and behavior through the DOM. The
 * tests share one drawing area, in which `draw` creates a chart in the wanted reading direction.
 * Most checks compare the boxes of texts or buttons on the screen, so they depend on the fonts and
 * styles that are loaded. The rest look at the objects of the chart, to see which of them survive
 * a new viewport or react to touch.
 */
import { expect, it } from 'vitest';
import { Chart, type ChartOptions } from '../../../ids/kxchart-toolkit.ts';
import { Agent } from '../../../ids/kxplx-toolkit.ts';
import '../../elements/chart.css';
import { useDrawing } from '../../../testing/drawing.testing.ts';
import { rerenderAxisAndPlotArea } from './chartRenderer.ts';

const [WIDTH, HEIGHT] = [320, 240];
const months = ['October', 'November', 'December', 'January', 'February', 'March'];
/**
 * Both series have one value for each of the six months. Many samples spread this object and
 * override single fields.
 */
const lines: ChartOptions = {
  type: 'line',
  groups: months,
  series: [
    { id: 'now', name: 'This year', items: [92_000, 118_000, 75_000, 140_000, 128_000, 166_000] },
    { id: 'then', name: 'Last year', items: [80_000, 96_000, 102_000, 88_000, 120_000, 131_000] },
  ],
};

const drawing = useDrawing(WIDTH, HEIGHT);

/**
 * The direction is set on the host element as well as on the context, so that the browser and the
 * chart agree on it.
 */
function draw(options: ChartOptions, direction: 'ltr' | 'rtl' = 'ltr'): Chart {
  drawing.host.dir = direction;
  drawing.context.setReadingDirection(direction);
  const chart = new Chart(drawing.context);
  drawing.context.getStage().addChild(chart);
  chart.render(options, WIDTH, HEIGHT);
  return chart;
}

/**
 * Empty text elements are skipped, as they have no words that could be cut or covered.
 */
const getTexts = () => [...drawing.host.querySelectorAll('text')].filter((text) => text.textContent !== '');
/**
 * Without a matching text, this returns a box of zeros instead of throwing, so the expectations
 * have to notice it.
 */
const boxOf = (words: string) =>
  getTexts()
    .find((text) => text.textContent === words)
    ?.getBoundingClientRect() ?? new DOMRect();

/**
 * Forty groups in a chart 320 pixels wide leave at most 8 pixels for each, so the labels can't all
 * stand side by side.
 */
const many = Array.from({ length: 40 }, (_, index) => index);
const samples: Readonly<Record<string, ChartOptions>> = {
  'lines with all texts': {
    ...lines,
    title: { text: 'Won' },
    subtitle: { text: 'in both years' },
    footnote: { text: 'Without the branch in Cork' },
    xAxis: { title: 'Month' },
    yAxis: { title: 'Revenue' },
  },
  'bars beside long names': {
    type: 'bar',
    orientation: 'horizontal',
    groups: ['Qualification', 'Site survey', 'Negotiation with the board of directors'],
    series: [{ id: 'amount', items: [215_000, 432_000, 242_000] }],
  },
  'two value axes': {
    ...lines,
    type: 'combo',
    series: (lines.series ?? []).map((series, index) => ({ ...series, assignedToY2: index === 1 ? 'on' : 'off' })),
  },
  'two parts': {
    ...lines,
    splitDualY: 'on',
    series: (lines.series ?? []).map((series, index) => ({ ...series, assignedToY2: index === 1 ? 'on' : 'off' })),
  },
  'more groups than labels': {
    type: 'bar',
    groups: many.map((index) => `Customer ${index}`),
    series: [{ id: 'visits', items: many }],
  },
  'huge numbers below zero': {
    type: 'bar',
    groups: ['one', 'two'],
    series: [{ id: 'loss', items: [-98_765_432_100, 12_345_678_900] }],
  },
  circle: { ...lines, coordinateSystem: 'polar' },
  bubbles: {
    type: 'bubble',
    legend: { position: 'end' },
    groups: ['one', 'two'],
    series: ['Dairy', 'Meat'].map((id, index) => ({
      id,
      items: [
        { x: 100_000 * index, y: 24, z: 4 },
        { x: 900_000, y: 15 - index, z: 10 },
      ],
    })),
  },
};

// Eight samples in two directions make 16 tests.
for (const direction of ['ltr', 'rtl'] as const) {
  it.each(Object.keys(samples))(`neither cuts nor overlaps texts, ${direction}: %s`, (name) => {
    draw(samples[name] ?? {}, direction);
    const frame = drawing.host.getBoundingClientRect();
    const boxes = getTexts().map((text) => ({ text: text.textContent, box: text.getBoundingClientRect() }));
    // Without this, a chart that draws no texts at all would pass, since nothing could be cut or
    // overlap.
    expect(boxes.length).toBeGreaterThan(4);
    // One pixel of tolerance on each side absorbs fractions of pixels in the measured boxes.
    const cut = boxes.filter(
      ({ box }) =>
        box.left < frame.left - 1 ||
        box.right > frame.right + 1 ||
        box.top < frame.top - 1 ||
        box.bottom > frame.bottom + 1,
    );
    // The box of a line is slightly higher than its letters.
    const overlap = (one: DOMRect, other: DOMRect) =>
      Math.min(one.right, other.right) - Math.max(one.left, other.left) > 1 &&
      Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top) > 3;
    // Each box is only compared with the ones after it, so a pair is reported once and no box is
    // compared with itself.
    const overlapping = boxes.flatMap(({ text, box }, index) =>
      boxes.slice(index + 1).flatMap((other) => (overlap(box, other.box) ? [`${text} / ${other.text}`] : [])),
    );
    // Comparing lists of words rather than counts makes a failure name the texts concerned.
    expect({ cut: cut.map(({ text }) => text), covered: overlapping }).toEqual({ cut: [], covered: [] });
  });
}

it.each([
  { subtitle: 'in both years', direction: 'ltr', isBeside: true },
  { subtitle: 'in both years', direction: 'rtl', isBeside: true },
  { subtitle: 'in both years, without all the orders that wait', direction: 'ltr', isBeside: false },
] as const)(
  'places the subtitle "$subtitle" beside the title if there is room, or below it, $direction',
  ({ subtitle, direction, isBeside }) => {
    draw({ ...lines, title: { text: 'Won by all' }, subtitle: { text: subtitle } }, direction);
    const [title, subtitleBox] = [boxOf('Won by all'), boxOf(subtitle)];
    // Beside each other, the two texts share their lower edge, although their heights can differ.
    expect(Math.abs(title.bottom - subtitleBox.bottom) < 2).toBe(isBeside);
    // Negating the right edge mirrors the comparison for right-to-left. If the title ends at 300
    // and the subtitle at 250, -300 is below -249, so the title still comes first.
    const start = direction === 'ltr' ? title.left : -title.right;
    expect(start).toBeLessThanOrEqual((direction === 'ltr' ? subtitleBox.left : -subtitleBox.right) + 1);
    // A subtitle below must start where the title ends, give or take a pixel. One beside the title
    // must start higher than that.
    expect(subtitleBox.top >= title.bottom - 1).toBe(!isBeside);
  },
);

it('redraws only the axes and the plot area when the viewport changes', () => {
  const chart = draw({
    ...lines,
    zoomAndScroll: 'live',
    selectionMode: 'single',
    selection: [{ series: 'now', group: 'March' }],
  });
  // These references are taken before the redraw, to tell by identity what was kept and what was
  // replaced.
  const legend = chart.legend;
  const [axis, plotArea] = [chart.xAxis, chart.getPlotArea()];
  const root = chart.getRootContainer();
  // The options are changed in place instead of by `render`, so that only the partial redraw below
  // can bring the new viewport to the screen.
  Object.assign(chart.getOptions().xAxis ?? {}, { viewportMin: 2, viewportMax: 5 });
  if (root) rerenderAxisAndPlotArea(chart, root);
  expect(chart.legend).toBe(legend);
  expect(chart.xAxis).not.toBe(axis);
  expect(chart.getPlotArea()).not.toBe(plotArea);
  // The new plot area must take the same place among the children, because the order of children
  // decides what is painted on top.
  expect(root?.getChildAt(1)).toBe(chart.getPlotArea());
  expect([chart.xAxis?.getViewportMin(), chart.xAxis?.getViewportMax()]).toEqual([2, 5]);
  // The viewport starts at index 2, which is December, so the label of October at index 0 must be
  // gone.
  expect(getTexts().some((text) => text.textContent === 'October')).toBe(false);
  // The selection must carry over to the new plot area.
  expect(chart.getSelectionHandler()?.getSelectedCount()).toBe(1);
});

it('moves the data cursor to the nearest item when a finger is beside a line', () => {
  Agent.setTouchDevice(true);
  const chart = draw({ ...lines, selectionMode: 'none' });
  const space = chart.__getPlotAreaSpace();
  const handler = chart.getEventManager()?.getDataCursorHandler();
  // The center lies between the third and the fourth of the six months, so either neighbor is a
  // correct answer.
  handler?.processMove(space.getCenter());
  const tip = () => document.querySelector('[id^="_plxDataCursor"]');
  expect(tip()?.textContent).toMatch(/December|January/);
  // The tip may be hidden or removed from the document. A missing element counts as not visible.
  handler?.processEnd();
  expect(tip()?.checkVisibility({ visibilityProperty: true }) ?? false).toBe(false);
});

it('lets users of touch devices choose between panning and selecting, with large enough buttons', () => {
  Agent.setTouchDevice(true);
  const icons = { pan: 'kx-chart-pan-icon', select: 'kx-chart-select-icon' };
  const chart = draw({ ...lines, zoomAndScroll: 'live', selectionMode: 'multiple', _resources: icons });
  const manager = chart.getEventManager();
  const buttons = [...drawing.host.querySelectorAll('.kx-plx-button-outlined')].map((button) => ({
    isOn: button.classList.contains('kx-selected'),
    box: button.getBoundingClientRect(),
  }));
  // This also proves that there are exactly two buttons, without which the loop and the fallbacks
  // of 0 below could pass on nothing.
  expect(buttons.map(({ isOn }) => isOn)).toEqual([true, false]);
  expect(manager?.getDragMode()).toBe('pan');
  for (const { box } of buttons) expect(Math.min(box.width, box.height)).toBeGreaterThanOrEqual(38);
  // The enlarged buttons may touch, but overlap by no more than half a pixel.
  expect((buttons[0]?.box.right ?? 0) - (buttons[1]?.box.left ?? 0)).toBeLessThanOrEqual(0.5);
});
