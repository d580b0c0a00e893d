/*
 * Draws real charts in a browser and checks the resulting elements, positions and events of pies.
 * Most tests vary one set of products, find slices by the name of their series, and send DOM
 * events to them. Animation frames and the date are simulated, so a test moves an animation
 * forward by advancing the timers. The event mock is shared, and is cleared before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Chart, type ChartOptions } from '../../../ids/kxchart-toolkit.ts';
import { Agent, type ComponentEvent } from '../../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';

const SIZE = { width: 360, height: 240 };
const onEvent = vi.fn<(event: ComponentEvent) => void>();
const drawing = useDrawing(SIZE.width, SIZE.height);

beforeEach(() => {
  // Only the clock of the animations is simulated. Other timers, such as `setTimeout`, stay real.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date'] });
  onEvent.mockClear();
});

afterEach(() => vi.useRealTimers());

/**
 * Turns each entry into a series with a single item, and so into a candidate for one slice.
 */
const seriesOf = (values: Readonly<Record<string, number | null>>) =>
  Object.entries(values).map(([id, value]) => ({ id, items: [{ value }] }));

/**
 * The values add up to 100, so each is also its percentage. Parts, Service and Training are below
 * the threshold of 10% and are combined into a slice of 20%. Without a legend, the texts in the
 * drawing are those of the pie.
 */
const products: ChartOptions = {
  type: 'pie',
  groups: ['Sales'],
  drilling: 'on',
  otherThreshold: 0.1,
  legend: { rendered: 'off' },
  series: seriesOf({ Rooms: 50, Compressors: 30, Parts: 8, Service: 7, Training: 5 }),
};

function draw(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context, onEvent);
  drawing.context.getStage().addChild(chart);
  chart.render(options, SIZE.width, SIZE.height);
  return chart;
}

const slicesOf = (chart: Chart) => chart.pieChart?.__getSlices() ?? [];
/**
 * `Object` turns a missing id into an empty object, so the name is undefined instead of an
 * exception being thrown.
 */
const namesOf = (chart: Chart) =>
  slicesOf(chart)
    .map((slice) => slice.getId?.())
    .map((id) => Reflect.get(Object(id), 'series'));
const sliceOf = (chart: Chart, series: string) => {
  // An unknown name has the index -1, which leads to the error below rather than to a confusing
  // failure later.
  const element = slicesOf(chart)[namesOf(chart).indexOf(series)]?.getTargetElem?.();
  if (!element) throw new Error(`There is no slice for ${series}`);
  return element;
};
/**
 * The events have to bubble to reach listeners on ancestors of the slice.
 */
const mouse = (target: Element, type: string, init: MouseEventInit = {}) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...init }));
const eventsOf = (type: string) => onEvent.mock.calls.map(([event]) => event).filter((event) => event.type === type);
const getTexts = () => [...drawing.host.querySelectorAll('text')].filter((text) => text.textContent);

describe('small slices', () => {
  it('share one slice, which drills into all of them at once', () => {
    const chart = draw(products);
    expect(namesOf(chart)).toEqual(['Rooms', 'Compressors', '_plxOther']);
    expect(getTexts().map((text) => text.textContent)).toEqual(['50.0%', '30.0%', '20.0%']);
    // A browser sends this sequence for a double click. The combined slice must answer it with
    // exactly one event, because matching arrays also compares their lengths.
    for (const type of ['click', 'click', 'dblclick']) mouse(sliceOf(chart, '_plxOther'), type);
    expect(eventsOf('drill')).toMatchObject([{ subType: 'multiSeries', series: ['Parts', 'Service', 'Training'] }]);
    // Without this, the events of the combined slice would be counted for Rooms too.
    onEvent.mockClear();
    for (const type of ['click', 'click', 'dblclick']) mouse(sliceOf(chart, 'Rooms'), type);
    expect(eventsOf('drill')).toMatchObject([
      { subType: 'item', series: 'Rooms' },
      { series: 'Rooms', group: 'Sales' },
    ]);
  });

  it('are hidden and shown together', () => {
    const chart = draw({ ...products, hideAndShowBehavior: 'withRescale' });
    chart.filter('_plxOther', 'out');
    expect(namesOf(chart)).toEqual(['Rooms', 'Compressors']);
    // The remaining values are rescaled to their sum of 80: 50 / 80 = 62.5% and 30 / 80 = 37.5%.
    expect(getTexts().map((text) => text.textContent)).toEqual(['62.5%', '37.5%']);
    chart.filter('_plxOther', 'in');
    expect(namesOf(chart)).toHaveLength(3);
  });

  it.each([
    ['combined in one slice', 0.1, ['Parts', 'Service', 'Training', 'Rooms']],
    ['as separate slices', 0, ['Parts', 'Service', 'Training', 'Rooms']],
  ])('stay selected, %s', (_, otherThreshold, expected) => {
    const selection = ['Parts', 'Service', 'Training'].map((series) => ({ series, group: 'Sales' }));
    const chart = draw({ ...products, drilling: 'off', otherThreshold, selectionMode: 'multiple', selection });
    // With the control key, the click adds Rooms to the three selected series instead of replacing
    // them.
    mouse(sliceOf(chart, 'Rooms'), 'click', { ctrlKey: true });
    const [event] = eventsOf('selection');
    const selected: unknown = Reflect.get(event ?? {}, 'selection');
    // The length rules out duplicates and an extra entry for the combined slice. The order of the
    // entries doesn't matter.
    expect(selected).toHaveLength(expected.length);
    expect(selected).toEqual(expect.arrayContaining(expected.map((series) => expect.objectContaining({ series }))));
  });
});

it.each<[string, ChartOptions, number]>([
  ['three slices', { series: seriesOf({ a: 1, b: 1, c: 2 }) }, 3],
  ['one slice', { series: seriesOf({ a: 1 }) }, 1],
  ['a ring', { series: seriesOf({ a: 1, b: 1, c: 2 }), styleDefaults: { pieInnerRadius: 0.6 } }, 3],
  [
    'names beside the pie',
    { styleDefaults: { dataLabelPosition: 'outsideSlice', sliceLabelType: 'textAndPercent' } },
    5,
  ],
  [
    'a slice that is moved out at the top',
    { series: seriesOf({ a: 5, b: 90, c: 5 }).map((series) => ({ ...series, pieSliceExplode: 1 })) },
    3,
  ],
  ['a solid pie', { styleDefaults: { threeDEffect: 'on', dataLabelPosition: 'outsideSlice' } }, 4],
  [
    '200 slices',
    { series: seriesOf(Object.fromEntries(Array.from({ length: 200 }, (_, index) => [`s${index}`, 1 + (index % 9)]))) },
    10,
  ],
])('neither cuts nor overlaps labels: %s', (_, options, minCount) => {
  // A threshold of 0 keeps small slices separate, which makes the layout harder. The options of
  // the case come last, so they can replace the products.
  draw({ ...products, otherThreshold: 0, ...options });
  const frame = drawing.host.getBoundingClientRect();
  const boxes = getTexts().map((text) => text.getBoundingClientRect());
  // Labels without room are omitted, so the checks below would also pass for an empty drawing. Of
  // the 200 slices, the largest has 9 of 993 parts, about 3.3 degrees, so far fewer labels than
  // slices are required.
  expect(boxes.length).toBeGreaterThanOrEqual(minCount);
  for (const [index, box] of boxes.entries()) {
    expect(
      box.left >= frame.left && box.right <= frame.right && box.top >= frame.top - 1 && box.bottom <= frame.bottom + 1,
    ).toBe(true);
    // Comparing with later boxes only covers each pair once.
    const overlapping = boxes.slice(index + 1).filter((other) => {
      const isBeside = other.left >= box.right || box.left >= other.right;
      // Boxes may overlap vertically by 3 pixels. One from 0 to 14 and another from 11 to 25 still
      // pass.
      return !isBeside && other.top < box.bottom - 3 && box.top < other.bottom - 3;
    });
    expect(overlapping).toEqual([]);
  }
});

it('a pie without positive values shows a text instead', () => {
  // Zero, negative and missing values each give no slice.
  const chart = draw({ ...products, series: seriesOf({ a: 0, b: -3, c: null }) });
  expect([slicesOf(chart).length, getTexts().map((text) => text.textContent)]).toEqual([0, ['Nothing to show']]);
});

describe('an animated pie', () => {
  const animated = { ...products, animationOnDisplay: 'auto', animationOnDataChange: 'auto' };
  const widthOf = (chart: Chart, series: string) => sliceOf(chart, series).getBoundingClientRect().width;

  it('grows with its first data, and makes room for new slices', () => {
    const chart = draw(animated);
    // Stops during the first animation, when the slice hasn't reached its final size.
    vi.advanceTimersByTime(200);
    const earlyWidth = widthOf(chart, 'Compressors');
    vi.advanceTimersByTime(1000);
    const finalWidth = widthOf(chart, 'Compressors');
    expect(earlyWidth).toBeLessThan(finalWidth);
    // Counted after the first animation, when the shapes match the three slices.
    const shapeCount = drawing.host.querySelectorAll('path').length;

    chart.render({ ...animated, series: seriesOf({ Compressors: 30, Tanks: 30 }) });
    vi.advanceTimersByTime(100);
    // The new slice already has a shape, while those of the removed slices are still there. They
    // are gone once the animation has ended.
    expect(drawing.host.querySelectorAll('path').length).toBe(shapeCount + 1);
    vi.advanceTimersByTime(2000);
    expect([drawing.host.querySelectorAll('path').length, namesOf(chart)]).toEqual([2, ['Compressors', 'Tanks']]);
    // One event for each call of `render`.
    expect(eventsOf('ready')).toHaveLength(2);
  });

  it('moves a selected slice out, and back when it is deselected', () => {
    const chart = draw({
      ...products,
      drilling: 'off',
      selectionMode: 'single',
      styleDefaults: { selectionEffect: 'explode' },
    });
    const getLeft = () => sliceOf(chart, 'Rooms').getBoundingClientRect().left;
    const before = getLeft();
    mouse(sliceOf(chart, 'Rooms'), 'click');
    // Rooms moves to the right, so its left edge shows the offset. No animation is configured, so
    // the timers needn't be advanced.
    expect(getLeft()).toBeGreaterThan(before + 5);
    // In single mode, selecting another slice deselects Rooms.
    mouse(sliceOf(chart, 'Compressors'), 'click');
    expect(getLeft()).toBeCloseTo(before);
  });
});

it('marks a pie as a drop target while data is dragged over it', () => {
  const chart = draw({ ...products, dnd: { drop: { plotArea: { dataTypes: 'text/plain' } } } });
  const dataTransfer = new DataTransfer();
  dataTransfer.setData('text/plain', 'Tanks');
  // The pointer is placed slightly inside the top left corner of the slice's bounding box.
  const { x, y } = sliceOf(chart, 'Rooms').getBoundingClientRect();
  const drag = (type: string) =>
    sliceOf(chart, 'Rooms').dispatchEvent(
      new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientX: x + 5, clientY: y + 5 }),
    );
  drag('dragenter');
  drag('dragover');
  expect(drawing.host.querySelectorAll('.kx-active-drop')).toHaveLength(1);
  drag('drop');
  expect(drawing.host.querySelectorAll('.kx-active-drop')).toHaveLength(0);
});

it('labels each slice with its value for screen readers on touch devices', () => {
  Agent.setTouchDevice(true);
  draw({ ...products, selectionMode: 'single', selection: [{ series: 'Rooms', group: 'Sales' }] });
  // The labels are in document order, in which the selected slice comes last. The combined slice
  // has the sum of its values, 8 + 7 + 5 = 20.
  expect([...drawing.host.querySelectorAll('[role=img][aria-label]')].map((slice) => slice.ariaLabel)).toEqual([
    'Series: Compressors; Value: 30; Share: 30.0%. Not selected, Opens details',
    'Series: Other; Value: 20; Share: 20.0%. Not selected, Opens details',
    'Series: Rooms; Value: 50; Share: 50.0%. Selected, Opens details',
  ]);
});

it('moves the focus between slices with the arrow keys', () => {
  const chart = draw(products);
  const press = (key: string, keyCode: number) =>
    drawing.host.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));
  const focus = () => chart.getEventManager()?.getFocus()?.getId?.();
  drawing.host.dispatchEvent(new FocusEvent('focus'));
  press('Tab', 9);
  press('ArrowLeft', 37);
  // Rooms is the first slice and the combined one the last, so the step back to Rooms with the
  // right arrow shows that the focus wraps around.
  expect(focus()).toMatchObject({ series: '_plxOther' });
  press('ArrowRight', 39);
  expect(focus()).toMatchObject({ series: 'Rooms' });
});

// The angle brackets in the expected texts make sure that the element contains nothing else, such
// as decimals after 14. The text with 80 pixels has digits, so it has to be shrunk and can't be
// cut.
it.each([
  ['a number', { label: 12_400_000 }, '>12.4M<'],
  ['a whole number', { label: 14 }, '>14<'],
  ['a text with a font size that fits', { label: '€12.4M', labelStyle: { fontSize: '80px' } }, '>€12.4M<'],
  ['the text of a renderer', { renderer: () => '€ 1.2M' }, '€ 1.2M'],
])('shows in the center of a pie: %s', (_, pieCenter, text) => {
  // The large hole leaves room for the content.
  const chart = draw({ ...products, pieCenter, styleDefaults: { pieInnerRadius: 0.9 } });
  expect(drawing.host.innerHTML).toContain(text);
  // Drawing without the option has to remove both kinds of content, the text in the scene and the
  // HTML element.
  chart.render(products);
  expect(drawing.host.innerHTML).not.toContain(text);
});
