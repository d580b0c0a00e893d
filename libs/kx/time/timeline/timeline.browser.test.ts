/*
 * Draws a timeline into a real page and checks the resulting elements, their boxes and the events
 * sent to the callback. A fresh timeline is put on the shared drawing before each test, and its
 * events are collected in one list that the tests read or empty. Most tests call show(), which
 * fills in a ten-day range, and then act through the timeline's methods or through synthetic
 * mouse, drag and key events. Expected positions follow from the scale of that range, so the size
 * of the drawing, the range and the distances in the drags belong together.
 */
import type { ComponentEvent } from 'kxs/kxplx-toolkit';
import { createScaleConverters, createVerticalScaleConverters } from 'kxs/kxtimeaxis-toolkit';
import { Timeline, type TimelineItemRecord, type TimelineOptions } from 'kxs/kxtimeline-toolkit';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useDrawing } from '../../testing/drawing.testing.ts';

/**
 * Ten days take 400 of the 402 pixels, so a day is 40 pixels wide. The drags below count on that:
 * 80 pixels are two days.
 */
const [WIDTH, HEIGHT] = [402, 300];
const DAY = 86_400_000;
/**
 * Month 2 is March, in local time. Numbers outside the month run on into its neighbors: day(-2) is
 * February 26, day(40) is April 9, and day(95) is June 3.
 */
const day = (date: number) => new Date(2026, 2, date).getTime();
/**
 * Events report times as ISO strings in UTC, so expected local times are converted the same way.
 */
const iso = (time: number) => new Date(time).toISOString();

const drawing = useDrawing(WIDTH, HEIGHT);
let timeline: Timeline;
const events: ComponentEvent[] = [];

beforeEach(() => {
  drawing.host.className = 'kx-timeline kx-plxbase';
  drawing.host.draggable = true;
  // Emptied in place, because the constant list is shared by the tests and would otherwise still
  // hold the events of the previous one.
  events.length = 0;
  timeline = new Timeline(drawing.context, (event) => events.push(event));
  drawing.context.getStage().addChild(timeline);
  drawing.context.setKeyboardFocusArray([timeline]);
});

afterEach(() => timeline.destroy());

/** Ten days in 400 pixels. */
function show(items: readonly TimelineItemRecord[], more: TimelineOptions = {}): void {
  // Options in "more" replace whole properties instead of being merged into them. A test that
  // passes its own series therefore makes the items argument irrelevant, and one that passes
  // minorAxis has to repeat the scale.
  const defaults: TimelineOptions = {
    start: day(1),
    end: day(11),
    viewportStart: day(1),
    viewportEnd: day(11),
    minorAxis: { scale: 'days' },
    selectionMode: 'multiple',
    series: [{ items }],
    _resources: { converter: createScaleConverters() },
  };
  timeline.render({ ...defaults, ...more }, WIDTH, HEIGHT);
}

/**
 * Without an end, the item marks a single point in time. The extra properties come last, so they
 * can also override the title or the start.
 */
const event = (id: string, date: number, more: object = {}) => ({ id, title: id, start: day(date), ...more });
const span = (id: string, from: number, to: number) => event(id, from, { end: day(to), itemType: 'duration-event' });
/**
 * Also finds items that are not drawn at the moment, because getItems() returns them too. Whether
 * an item is visible has to be checked with isDrawn().
 */
const itemOf = (id: string) => timeline.getItems().find((item) => item.getId() === id);
/**
 * Undefined if no such event has arrived since the list was last emptied, which is how tests check
 * that nothing was reported.
 */
const lastOf = (type: string) => events.findLast((one) => one.type === type);
/**
 * The card is the second rectangle in the item's element. An item that isn't drawn throws here, so
 * a test can't go on with a missing box. The box is in window coordinates, and can be used
 * directly as the position of a mouse event.
 */
const cardOf = (id: string) => {
  const card = itemOf(id)?.getTargetElem()?.querySelectorAll('rect')[1];
  if (!card) throw new Error(`Item ${id} is not drawn`);
  return card.getBoundingClientRect();
};

describe('without anything to draw', () => {
  const late = [event('a', 3, { end: day(2) })];
  // In the last row the item itself is valid, and the range is what's refused: hasValidOptions()
  // treats a start of 0 milliseconds as missing.
  it.each<[string, readonly TimelineItemRecord[], TimelineOptions, string]>([
    ['no series', [], { series: [] }, 'Nothing to show'],
    ['an item that ends before it starts', late, {}, 'The dates can’t be shown'],
    ['an item without a date', [{ id: 'a', start: 'soon' }], {}, 'The dates can’t be shown'],
    ['a range that starts at 0 milliseconds', [event('a', 3)], { start: 0 }, 'The dates can’t be shown'],
  ])('shows the reason: %s', (_, items, options, text) => {
    show(items, options);
    expect(drawing.host.textContent).toBe(text);
    // An unreadable end doesn't make an item invalid, unlike an unreadable start. Drawing it also
    // proves that the message goes away once there is something to show.
    show([event('a', 3, { end: 'some day' })]);
    expect(drawing.host.textContent).not.toContain(text);
    expect(cardOf('a').width).toBeGreaterThan(0);
  });
});

it('keeps the items of series that change places', () => {
  const series = ['visits', 'calls'].map((id, index) => ({ id, items: [event(id, 3 + index)] }));
  show([], { series });
  const items = ['visits', 'calls'].map(itemOf);
  show([], { series: series.toReversed() });
  // Compares by identity. Plain equality would also accept new items that merely look the same,
  // although a drag in progress would have lost its item.
  expect(['visits', 'calls'].map(itemOf)).toEqual(items.map((item) => expect.toSatisfy((one) => one === item)));
});

it('omits only items without valid dates, and logs each of them once', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const items = [event('a', 3), { id: 'someday', start: 'soon' }, event('late', 5, { end: day(2) }), event('b', 6)];
  // The second turn renders the same invalid items again. Two of the four are invalid, so two
  // messages are expected, not four.
  for (let turn = 0; turn < 2; turn++) show(items, { overview: { rendered: 'on' } });
  const drawn = timeline.getItems().filter((item) => item.isDrawn());
  expect(drawn.map((item) => item.getId())).toEqual(['a', 'b']);
  expect(drawing.host.querySelectorAll('.kx-timeline-marker')).toHaveLength(2);
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
});

it.each([0, 60])('restores its default view after it was drawn %j pixels wide', (width) => {
  // The content length is compared as well, because the same start and end could still be drawn at
  // a different zoom level.
  const getView = () => [timeline.getViewportStartTime(), timeline.getViewportEndTime(), timeline.getContentLength()];
  show([event('a', 3)], { end: day(31), viewportStart: '', viewportEnd: '' });
  const usual = getView();
  // The first call passes the options again at the narrow width, the second passes none. The usual
  // view must therefore come back from the change of size alone, without new data.
  timeline.render(timeline.getOptions(), width, HEIGHT);
  timeline.render(undefined, WIDTH, HEIGHT);
  expect(getView()).toEqual(usual);
  expect(cardOf('a').width).toBeGreaterThan(10);
});

/**
 * The comparisons are strict, so boxes that merely touch at an edge don't count as overlapping.
 */
const overlap = (one: DOMRect, other: DOMRect) =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;

it('stacks items with the same date, but lets them cover each other next to a vertical axis', () => {
  const items = ['a', 'b', 'c'].map((id) => event(id, 4));
  const countOverlaps = () => {
    const [a, b, c] = items.map(({ id }) => cardOf(id));
    // Counts the overlapping pairs among three cards: 0 means that they are fully stacked, 3 that
    // each covers both others.
    return a && b && c ? [overlap(a, b), overlap(b, c), overlap(a, c)].filter(Boolean).length : undefined;
  };
  show(items);
  expect(countOverlaps()).toBe(0);
  show(items, { orientation: 'vertical' });
  expect(countOverlaps()).toBe(3);
});

it.each(['horizontal', 'vertical'] as const)('leaves room for the names of the series: %s', (orientation) => {
  const items = ['a', 'b'].map((id) => event(id, 4));
  // The second series is empty, but it still takes up half of the room and needs a place for its
  // name.
  show(items, {
    orientation,
    series: [
      { items, label: 'Deals' },
      { items: [], label: 'Visits' },
    ],
  });
  const boxesOf = (part: string) =>
    [...drawing.host.querySelectorAll(part)].map((each) => each.getBoundingClientRect());
  const [names, series] = [boxesOf('.kx-timeline-series-label'), boxesOf('.kx-timeline-series')];
  // Each name is checked against both series, since a name could also run into the neighboring
  // one.
  expect(names.map((name) => series.some((box) => overlap(name, box)))).toEqual([false, false]);
});

it('brings the active item to the front, and puts it back afterwards', () => {
  show(
    ['a', 'b', 'c'].map((id) => event(id, 4)),
    { orientation: 'vertical' },
  );
  // SVG paints elements in document order, so the last item is in front. Titles equal ids here,
  // which turns the order into a short string such as "bca".
  const order = () =>
    [...drawing.host.querySelectorAll('.kx-timeline-item')].map(({ textContent }) => textContent).join('');
  const item = itemOf('a');
  item?.showHoverEffect();
  expect(order()).toBe('bca');
  item?.hideHoverEffect();
  expect(order()).toBe('abc');
  item?.setSelected(true);
  // Panning by one pixel updates the view. The order is read after that, because the selected item
  // has to stay in front when items are shown again.
  timeline.panBy(0, 1);
  expect(order()).toBe('bca');
});

it('shows only items in its range, and those that extend into it', () => {
  // The range is day 1 to 11, with both ends included. "bar" and "span" start before it but last
  // until day 3, so they count, while "gone" is over on day 0.
  const items = [
    event('before', -2),
    event('after', 12),
    event('at the end', 11),
    event('bar', -2, { end: day(3) }),
    span('span', -2, 3),
    span('gone', -4, 0),
  ];
  show(items, { overview: { rendered: 'on' } });
  const drawn = timeline.getItems().filter((item) => item.isDrawn());
  expect(drawn.map((item) => item.getId())).toEqual(['at the end', 'bar', 'span']);
  expect(drawing.host.querySelectorAll('.kx-timeline-marker')).toHaveLength(3);
  expect(timeline.getAutomation().getDomElementForSubId('timelineItem[0][0]')).toBeUndefined();
  // With the range extended to day 20, the item on day 12 has to appear, so being left out earlier
  // must not be permanent.
  show(items, { end: day(20), viewportEnd: day(20) });
  expect(itemOf('after')?.isDrawn()).toBe(true);
  // An item with a valid date outside the range leads to the message for missing data, not to the
  // one for invalid dates.
  show([event('before', -2)]);
  expect(drawing.host.textContent).toContain('Nothing to show');
});

it('assigns bar colors in turn, also to items that have a bar only in the overview', () => {
  // The colors are handed out per item: "a" takes red, "b" lime, and "c" starts over with red. The
  // span "a" draws no bar of this class here, so the two bars found are lime and red.
  const series = [{ items: [span('a', 1, 3), event('b', 2, { end: day(4) }), event('c', 5, { end: day(6) })] }];
  show([], { series, styleDefaults: { series: { colors: ['red', 'lime'] } } });
  const bars = [...drawing.host.querySelectorAll<SVGElement>('.kx-timeline-duration')];
  expect(bars.map(({ style }) => style.fill)).toEqual(['lime', 'red']);
});

it('draws minor lines at the ticks of its axis, and major lines where longer intervals start', () => {
  // A path holds the lines of one kind, and each line starts with one M command, so counting these
  // counts lines. A missing path counts as 0.
  const countLines = (kind: string) =>
    drawing.host.querySelector(`.kx-timeline-${kind}-line`)?.getAttribute('d')?.match(/M/g)?.length ?? 0;
  const majorAxis = { scale: 'weeks' };
  show([event('a', 4)], { majorAxis });
  // Days 2 to 10 start inside the range, which makes nine lines. March 8, 2026 is a Sunday and
  // starts a week, so its line is major and eight minor ones remain.
  expect([countLines('minor'), countLines('major')]).toEqual([8, 1]);
  show([event('a', 4)], { majorAxis, end: day(61), viewportEnd: day(61) });
  // Sixty days don't fit as daily ticks, so the axis thins them out and the minor lines follow.
  // The eight Sundays from March 8 to April 26 keep their major lines.
  expect(countLines('minor')).toBeLessThan(20);
  expect(countLines('major')).toBe(8);
});

it('draws only items near the view, and others on request', () => {
  // A thousand items in ten days are a hundred per day. The view is one day long, so about a
  // hundred are expected, and the limit of 200 leaves room for those just outside it.
  const items = Array.from({ length: 1000 }, (_, index) => ({ id: index, start: day(1) + (index * 10 * DAY) / 1000 }));
  show(items, { viewportEnd: day(2) });
  const countDrawn = () => drawing.host.querySelectorAll('.kx-timeline-item').length;
  expect(countDrawn()).toBeGreaterThan(5);
  expect(countDrawn()).toBeLessThan(200);
  const automation = timeline.getAutomation();
  // The last item is far outside the view. Asking for its element has to draw it, and the element
  // must lead back to the same id.
  const last = automation.getDomElementForSubId('timelineItem[0][999]') ?? null;
  expect(automation.getSubIdForDomElement(last)).toBe('timelineItem[0][999]');
  expect(automation.getDomElementForSubId('timelineItem[1][0]')).toBeUndefined();
});

it('removes the hover effect when the item leaves the view', () => {
  show([event('a', 2), event('b', 7)], { viewportEnd: day(4), overview: { rendered: 'on' } });
  const countHovered = () => drawing.host.querySelectorAll('.kx-hover').length;
  itemOf('a')?.showHoverEffect();
  // The bubble and its marker in the overview are both highlighted, which makes two.
  expect(countHovered()).toBe(2);
  // Three days fill the view, so 804 pixels are about six days. The view then starts near day 7,
  // well past the item on day 2, before it returns.
  timeline.panBy(2 * WIDTH, 0);
  timeline.panBy(-2 * WIDTH, 0);
  expect([itemOf('a')?.isDrawn(), countHovered()]).toEqual([true, 0]);
});

it('reports no active item to screen readers while that item is outside the view', () => {
  show([event('a', 2), event('b', 7)], { viewportEnd: day(4) });
  // Throws if the item has no node, since the check below would otherwise pass without an active
  // element.
  drawing.context.setActiveElement(itemOf('a')?.getNode() ?? expect.unreachable());
  const isReported = () => drawing.host.hasAttribute('aria-activedescendant');
  expect(isReported()).toBe(true);
  // The attribute refers to an element by its id, so it must go as soon as that element is no
  // longer drawn.
  timeline.panBy(2 * WIDTH, 0);
  expect(isReported()).toBe(false);
});

it('shows no more selected items than the selection mode allows', () => {
  const items = [event('a', 2), event('b', 5)];
  const showSelected = (selectionMode: 'none' | 'single' | 'multiple') => {
    show(items, { selectionMode, selection: ['a', 'b'] });
    return timeline.getItems().flatMap((item) => (item.isSelected() ? [item.getId()] : []));
  };
  expect(showSelected('multiple')).toEqual(['a', 'b']);
  // With a single selection, the first id in the list wins.
  expect(showSelected('single')).toEqual(['a']);
  expect(showSelected('none')).toEqual([]);
});

it('switches to finer scales while the user zooms in, and reports the new scale once', () => {
  show([event('a', 4)], { minorAxis: { scale: 'days', zoomOrder: ['days', 'hours'] }, viewportEnd: day(3) });
  // Drops the events of the first rendering. The list below must then match exactly one event, so
  // a second report of the scale would fail.
  events.length = 0;
  timeline.zoomBy(20);
  expect(events).toMatchObject([{ type: 'viewportChange', minorAxisScale: 'hours' }]);
  // The first zoom shrinks two days to 2.4 hours. A hundred times that is ten days, the whole
  // range, so the view ends exactly at both limits.
  timeline.zoomBy(1 / 100);
  expect(timeline.getTimeAxis().getScale()).toBe('days');
  expect([timeline.getViewportStartTime(), timeline.getViewportEndTime()]).toEqual([day(1), day(11)]);
});

it('turns pages up to the ends of the range', () => {
  const options = { viewportNavigationMode: 'discrete', viewportStart: day(4), viewportEnd: day(7) } as const;
  show([event('a', 2), event('b', 10)], options);
  const visit = (direction: 'next' | 'previous') => {
    timeline.turnPage(direction);
    return [timeline.getViewportStartTime(), timeline.startPanAllowed(), timeline.endPanAllowed()];
  };
  expect(visit('next')).toEqual([day(7), true, true]);
  // After a small pan back, the view is just short of day 7. The next page must still start on day
  // 7 instead of skipping ahead by a full page.
  timeline.getEventManager().panBy(-0.25, 0);
  expect(visit('next')).toEqual([day(7), true, true]);
  // A page is three days long. Day 10 would be next, but the range ends on day 11, so the last
  // page starts on day 8 and overlaps the one before.
  expect(visit('next')).toEqual([day(8), true, false]);
  expect(drawing.host.querySelectorAll('.kx-timeline-nav-arrow-disabled')).toHaveLength(1);
  timeline.showItem(timeline.getItems()[0] ?? expect.unreachable());
  expect(timeline.getViewportStartTime()).toBe(day(1));
});

it('follows the window of its overview, even when new data arrives', () => {
  const options = { overview: { rendered: 'on' }, viewportEnd: day(3) } as const;
  show([event('a', 4), event('b', 6, { end: day(8) })], options);
  const windowBox = drawing.host.querySelector('.kx-plx-overview-window')?.getBoundingClientRect() ?? new DOMRect();
  const sendMouseEvent = (type: string, clientX: number) => {
    const place = { clientX, clientY: windowBox.y + 20, bubbles: true, cancelable: true };
    // Looked up for every event, because the window moves during the drag and new data may have
    // replaced its elements.
    const target = document.elementFromPoint(clientX, windowBox.y + 20) ?? drawing.host;
    target.dispatchEvent(new MouseEvent(type, place));
  };
  events.length = 0;
  const middle = windowBox.x + windowBox.width / 2;
  sendMouseEvent('mousedown', middle);
  show([event('a', 4)], options);
  // The overview shows ten days in about 400 pixels, so 80 pixels move the view by two days, from
  // day 1 to day 3.
  sendMouseEvent('mousemove', middle + 80);
  // A precision of -6 accepts differences below 500,000 milliseconds, about eight minutes, because
  // pixels can't hit midnight exactly.
  expect(timeline.getViewportStartTime()).toBeCloseTo(day(3), -6);
  show([event('new', 4)], options);
  // Distances count from where the mouse was pressed: 120 pixels are three days from day 1.
  // Rendering new data in between must not reset that starting point, although the options name
  // the old view again.
  sendMouseEvent('mousemove', middle + 120);
  expect(timeline.getViewportStartTime()).toBeCloseTo(day(4), -6);
  // While the window is being dragged, the view moves without a final event. One is sent when the
  // button is released.
  expect(lastOf('viewportChange')).toBeUndefined();
  sendMouseEvent('mouseup', middle + 120);
  expect(events.filter(({ type }) => type === 'viewportChange')).toHaveLength(1);
  expect(drawing.host.querySelectorAll('.kx-timeline-marker')).toHaveLength(1);
});

it('draws markers in its overview as the items define them', () => {
  // The looks differ in one property at a time, so each expectation below can be traced to the
  // property that causes it.
  const looks = [
    {},
    { markerFillColor: 'red' },
    { markerFillColor: 'red', markerGradientFill: 'none' },
    { markerSD: 'true' },
    { markerSD: 'true', markerShape: 'diamond' },
  ];
  const items = looks.map((look, index) => event(`${index}`, index + 2, look));
  show(items, { overview: { rendered: 'on' } });
  const markers = [...drawing.host.querySelectorAll('.kx-timeline-marker')];
  expect(markers.map(({ localName }) => localName)).toEqual(['circle', 'circle', 'circle', 'path', 'polygon']);
  const fills = markers.map((marker) => marker.getAttribute('fill'));
  // Gradients are referred to by a url(...) value. Red becomes the plain fill only if the gradient
  // is switched off, as in the third look.
  const shaded = expect.stringMatching(/^url/);
  expect(fills).toEqual([shaded, shaded, 'red', shaded, shaded]);
  const rims = markers.map((marker) => marker.getAttribute('stroke'));
  // The rim takes the marker's own color even where the fill is a gradient made from it.
  expect(rims.slice(0, 2)).toEqual(['var(--series-5)', 'red']);
});

it.each(['horizontal', 'vertical'] as const)(
  'leaves out labels of its %s overview that have no room',
  (orientation) => {
    const converterVert = createVerticalScaleConverters();
    // The range runs from March 30 to June 3, so March and June have just two days each at the
    // ends. Their labels don't fit, and April and May remain.
    show([event('a', 40)], {
      start: day(30),
      end: day(95),
      majorAxis: { scale: 'months' },
      overview: { rendered: 'on' },
      orientation,
      _resources: { converter: createScaleConverters(), converterVert },
    });
    const overview = drawing.host.querySelector('.kx-plx-overview-window')?.parentElement;
    const labels = [...(overview?.querySelectorAll('text') ?? [])].map(({ textContent }) => textContent);
    expect(labels).toEqual(orientation === 'horizontal' ? ['April', 'May'] : ['Apr', 'May']);
  },
);

describe('a drag', () => {
  const dnd: TimelineOptions['dnd'] = { move: { items: 'enabled' }, resize: { items: 'enabled' } };

  /** Sends the events of a drag from one position on the page to another. */
  async function drag(from: readonly [number, number], to: readonly [number, number], isDropped = true): Promise<void> {
    // The events of one drag share this object, as they do in a real drag.
    const dataTransfer = new DataTransfer();
    const at = ([clientX, clientY]: readonly [number, number]) => ({
      clientX,
      clientY,
      bubbles: true,
      cancelable: true,
    });
    const target = document.elementFromPoint(...from) ?? drawing.host;
    target.dispatchEvent(new MouseEvent('mousedown', at(from)));
    target.dispatchEvent(new DragEvent('dragstart', { dataTransfer, ...at(from) }));
    // The drag may begin some time after dragstart was sent, so moving waits until the event
    // manager knows about it.
    await vi.waitFor(() => expect(timeline.getEventManager().getDrag()).toBeDefined());
    drawing.host.dispatchEvent(new DragEvent('dragover', { dataTransfer, ...at(to) }));
    // Without a drop, the dragend event alone tells the timeline that the drag was canceled.
    if (isDropped) drawing.host.dispatchEvent(new DragEvent('drop', { dataTransfer, ...at(to) }));
    drawing.host.dispatchEvent(new DragEvent('dragend', { dataTransfer, ...at(to) }));
  }

  it('moves an item in time, together with other selected items', async () => {
    show([span('a', 2, 4), span('b', 6, 8), event('c', 5)], { dnd, selection: ['a', 'c'] });
    const { x, y } = cardOf('a');
    // The pointer grabs the item one day after its start, on day 3, and moves 80 pixels. That
    // makes day 5 the value, and day 4 to 6 the new dates. The unselected item "b" stays out of
    // the event.
    await drag([x + 40, y + 8], [x + 120, y + 8]);
    expect(lastOf('move')).toMatchObject({
      itemContexts: [{ data: { id: 'a' } }, { data: { id: 'c' } }],
      start: iso(day(4)),
      end: iso(day(6)),
      value: iso(day(5)),
    });
  });

  it('keeps an item long enough to be visible', async () => {
    show([span('a', 4, 8)], { dnd });
    const { x, right, y } = cardOf('a');
    // The end is dragged 60 pixels beyond the start. The item keeps 12 pixels instead, and at 40
    // pixels per day that's 0.3 days, or 7.2 hours.
    await drag([right - 2, y + 8], [x - 60, y + 8]);
    expect(lastOf('resize')).toMatchObject({
      start: iso(day(4)),
      end: iso(day(4) + (12 / 40) * DAY),
      typeDetail: 'end',
    });
  });

  it('changes the start and end of an item at its top and bottom if the axis is vertical', async () => {
    show([span('a', 4, 8)], { dnd, orientation: 'vertical' });
    const { x, bottom } = cardOf('a');
    // The vertical canvas has a different length, so the pixels per day are computed from it
    // instead of assumed to be 40.
    const dayLength = timeline.getCanvasLength() / 10;
    await drag([x + 5, bottom - 2], [x + 5, bottom - 2 + dayLength]);
    const resized = lastOf('resize');
    expect(resized).toMatchObject({ start: iso(day(4)), typeDetail: 'end' });
    const end = resized && 'end' in resized ? Date.parse(String(resized.end)) : 0;
    // Compared in days with one decimal, which tolerates 0.05 days or 72 minutes, as the pointer
    // moves in pixels.
    expect(end / DAY).toBeCloseTo(day(9) / DAY, 1);
  });

  it("restores everything when it's canceled", async () => {
    show([span('a', 2, 4)], { dnd });
    const before = cardOf('a');
    await drag([before.x + 40, before.y + 8], [before.x + 200, before.y + 8], false);
    expect(lastOf('move')).toBeUndefined();
    expect(cardOf('a').x).toBeCloseTo(before.x, 1);
  });
});

describe('keyboard', () => {
  const codes = {
    ArrowLeft: 37,
    ArrowUp: 38,
    ArrowRight: 39,
    ArrowDown: 40,
    PageDown: 34,
    Enter: 13,
    Escape: 27,
    e: 69,
    m: 77,
  };
  const press = (key: keyof typeof codes, more: KeyboardEventInit = {}) => {
    const pressed = new KeyboardEvent('keydown', {
      key,
      keyCode: codes[key],
      bubbles: true,
      cancelable: true,
      ...more,
    });
    // Passes the key straight to the keyboard input of the drawing, so the page's own focus
    // doesn't decide who receives it.
    drawing.context.getKeyboardInput().dispatch(pressed, false);
    return timeline.getEventManager().getFocus()?.getId?.();
  };

  it('moves the focus along the time axis, and to the other series', () => {
    // "late" comes first in the data but second in time. The focus begins at "early", the first
    // item in view, so the first key leads to "late", and the second stays there because nothing
    // follows.
    const series = [{ items: [event('late', 9), event('early', 2)] }, { items: [event('other', 8)] }];
    show([], { series });
    expect([
      press('ArrowRight'),
      press('ArrowRight'),
      press('ArrowDown'),
      press('ArrowUp'),
      press('ArrowLeft'),
    ]).toEqual(['late', 'late', 'other', 'late', 'early']);
  });

  it('changes the end of an item, and can cancel that', () => {
    show([span('a', 2, 4)], { dnd: { resize: { items: 'enabled' } } });
    const drag = (last: 'Enter' | 'Escape') => {
      press('e', { altKey: true });
      press('ArrowRight');
      press(last);
      return lastOf('resize');
    };
    // Escape goes first, while the list has no resize event yet. The second run must then start
    // from day 4 again and end on day 5; a leftover of the canceled step would make it day 6.
    expect(drag('Escape')).toBeUndefined();
    expect(drag('Enter')).toMatchObject({
      start: iso(day(2)),
      end: iso(day(5)),
      value: iso(day(5)),
      typeDetail: 'end',
    });
  });

  it('announces the time of day as soon as the arrow keys move items by hours', () => {
    // The two converters produce texts that can be told apart, so the announcement reveals which
    // of them was used.
    const defaultDateConverter = { format: (text: string) => text.slice(0, 10) };
    const defaultDateTimeConverter = { format: (text: string) => `${text.slice(0, 10)} with its hour` };
    const _resources = { converter: createScaleConverters(), defaultDateConverter, defaultDateTimeConverter };
    show([span('a', 2, 4)], { _resources, dnd: { move: { items: 'enabled' } } });
    press('m', { ctrlKey: true });
    // The first arrow key moves by a day, so the date is enough. PageDown switches to a finer
    // step, and from then on the hour matters.
    const labels = (['ArrowRight', 'PageDown', 'ArrowRight'] as const).map((key) => {
      press(key);
      return drawing.host.querySelector('[id*=AriaLiveRegion]')?.textContent?.includes('with its hour');
    });
    expect(labels).toEqual([false, true, true]);
  });

  it('returns to the page on which a canceled drag started, and reports it', () => {
    const pages = { viewportNavigationMode: 'discrete', viewportStart: day(4), viewportEnd: day(7) } as const;
    show([span('a', 4, 6)], { ...pages, dnd: { move: { items: 'enabled' } } });
    press('m', { ctrlKey: true });
    // The page turns while the item is being moved, so canceling has two things to restore: the
    // item and the view.
    timeline.turnPage('next');
    expect(lastOf('viewportChange')).toMatchObject({ viewportStart: iso(day(7)) });
    press('Escape');
    expect(lastOf('viewportChange')).toMatchObject({ viewportStart: iso(day(4)) });
  });

  it.each([
    ['continues to resize an item from its new end when new data arrives', 'a', [iso(day(7))]],
    ['drops nothing if new data no longer contains the item', 'b', []],
  ])('%s', (_, id, ends) => {
    const options = { dnd: { resize: { items: 'enabled' } }, animationOnDataChange: 'auto' } as const;
    show([span('a', 2, 4)], options);
    press('e', { altKey: true });
    press('ArrowRight');
    // The end was moved by one day, from 4 to 5, when data with an end on day 6 arrives. The step
    // is kept and applied to the new end, which gives day 7.
    show([span(id, 2, 6)], options);
    press('Enter');
    expect(events.flatMap((event) => (event.type === 'resize' && 'end' in event ? [event.end] : []))).toEqual(ends);
  });
});

it('animates items in stages, and ignores the pointer until the end', async () => {
  const options = { animationOnDataChange: 'auto', animationDuration: 20 };
  show([event('a', 2), event('gone', 5)], options);
  const before = cardOf('a').x;
  const click = () =>
    itemOf('a')
      ?.getTargetElem()
      ?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // Removes the events of the first rendering, so that a "ready" found later belongs to the
  // animation.
  events.length = 0;
  show([event('a', 4), event('new', 8)], options);
  // Right after rendering, the item is still drawn at its old place. It gets to the new one, two
  // days or 80 pixels further, when the animation is over.
  expect(cardOf('a').x).toBeCloseTo(before, 1);
  click();
  expect(lastOf('selection')).toBeUndefined();
  await vi.waitFor(() => expect(lastOf('ready')).toBeDefined());
  expect(cardOf('a').x).toBeCloseTo(before + 80, 1);
  expect(drawing.host.textContent).not.toContain('gone');
  expect(itemOf('new')?.getNode()?.getAlpha()).toBe(1);
  click();
  expect(lastOf('selection')).toMatchObject({ selection: ['a'] });

  // Pressing an item ends the animation, and prevents the next one.
  show([event('a', 2)], options);
  events.length = 0;
  const press = (type: string) =>
    itemOf('a')
      ?.getTargetElem()
      ?.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  press('pointerdown');
  expect(cardOf('a').x).toBeCloseTo(before, 1);
  expect(lastOf('ready')).toBeDefined();
  show([event('a', 4)], options);
  // Checked without waiting: as the item is still pressed, it has to be at its new place at once.
  expect(cardOf('a').x).toBeCloseTo(before + 80, 1);
  press('pointerup');
});

it('describes items to screen readers, and redraws custom content only when the focus has left it', async () => {
  const draw = vi.fn<(context: Readonly<Record<string, unknown>>) => SVGElement>(() => {
    const box = document.createElementNS('http://www.w3.org/2000/svg', 'rect');
    // Makes the content focusable, so the timeline treats it as a control of the application.
    box.tabIndex = 0;
    for (const side of ['width', 'height']) box.setAttribute(side, '50');
    return box;
  });
  show([event('a', 4, { description: 'Signed' })], { itemBubbleContentRenderer: draw });
  expect(cardOf('a').width).toBe(50);
  const control = drawing.host.querySelector<SVGElement>('[tabindex]');
  control?.focus();
  // Forgets the calls made for the first drawing. From here on, a call means that the content was
  // rebuilt.
  draw.mockClear();
  itemOf('a')?.setSelected(true);
  // Waits for a frame, in case the content would be redrawn later instead of at once.
  await new Promise((resolve) => requestAnimationFrame(resolve));
  expect(document.activeElement).toBe(control);
  // A change of size and new data both ask for new content. Replacing it now would remove the
  // element that has the focus, so neither may call the renderer yet.
  timeline.render(undefined, WIDTH, HEIGHT - 20);
  show([event('a', 4, { description: 'Signed' })], { itemBubbleContentRenderer: draw, selection: ['a'] });
  expect([document.activeElement, draw.mock.calls.length]).toEqual([control, 0]);
  control?.blur();
  await vi.waitFor(() => expect(draw).toHaveBeenCalledOnce());
  // The changes made in the meantime end in a single redraw, which still reports the state from
  // before the selection as the previous one.
  expect(draw.mock.lastCall?.[0]).toMatchObject({ state: { selected: true }, previousState: { selected: false } });
  expect(itemOf('a')?.getAriaLabel()).toMatch(/a\. Signed\. Selected, Contains controls/);
});
