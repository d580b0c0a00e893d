/*
 * Drives real charts in a browser with synthetic mouse, touch, wheel, keyboard and drag events,
 * and checks the visible range, the selection and the events that the application receives.
 * Positions are given as shares of the plot area and converted to client coordinates just before
 * they are dispatched, so the tests don't depend on the exact layout. Animation frames are faked,
 * so a test has to advance a frame before it can see the effect of a move. Timeouts stay real, and
 * tests that depend on a resting finger or a pause between taps really wait.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Chart, type ChartOptions } from '../../../ids/kxchart-toolkit.ts';
import { Agent, type ComponentEvent } from '../../../ids/kxplx-toolkit.ts';
import '../../elements/chart.css';
import { useDrawing } from '../../../testing/drawing.testing.ts';
import { plotAreaBackground } from '../cacheKeys.ts';

const [WIDTH, HEIGHT] = [390, 260];
const days = Array.from({ length: 100 }, (_, index) => `Day ${index}`);
/**
 * Shows 20 of the 100 groups, from 40 to 60. A drag across half of the plot area therefore moves
 * the range by 10, which is where the numbers expected below come from.
 */
const line: ChartOptions = {
  type: 'line',
  zoomAndScroll: 'live',
  groups: days,
  series: [{ id: 'visits', items: days.map((_, index) => index % 10) }],
  xAxis: { viewportMin: 40, viewportMax: 60 },
  _resources: { pan: 'kx-chart-pan-icon' },
};
/**
 * Starts with the last item selected, so that tests can tell a replaced selection from one that
 * was restored.
 */
const bars: ChartOptions = {
  type: 'bar',
  groups: ['one', 'two', 'three', 'four'],
  series: [{ id: 'amount', items: [4, 3, 2, 5] }],
  selectionMode: 'multiple',
  selection: [{ series: 'amount', group: 'four' }],
};

const drawing = useDrawing(WIDTH, HEIGHT);
/**
 * Shared by all tests and therefore cleared before each one. Otherwise the counts of completed
 * events would include those of earlier tests.
 */
const onEvent = vi.fn<(event: ComponentEvent) => void>();

beforeEach(() => {
  // Timeouts are left out on purpose: delays for hovering, resting and double taps run in real
  // time, while frames come only when a test asks for them.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date'] });
  onEvent.mockClear();
});

afterEach(() => vi.useRealTimers());

function draw(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context, onEvent);
  drawing.context.getStage().addChild(chart);
  chart.render(options, WIDTH, HEIGHT);
  return chart;
}

type PlotPosition = readonly [x: number, y: number];

/** Returns the position for shares of the plot area. A y above 1 is on the group axis. */
function toClientPosition(chart: Chart, [x, y]: PlotPosition) {
  const { left, top } = drawing.host.getBoundingClientRect();
  const space = chart.__getPlotAreaSpace();
  // A position of [0.5, 1.05] is in the middle horizontally and 5% of the plot height below the
  // plot area, which is on the group axis of a vertical chart.
  return { clientX: left + space.x + x * space.w, clientY: top + space.y + y * space.h };
}

function mouse(type: string, place: ReturnType<typeof toClientPosition>, buttons = 1): void {
  // Looks up the topmost element at the position, as a browser would, so that anything covering
  // the chart gets the event. Outside the window there is no such element, and nothing is
  // dispatched.
  const target = document.elementFromPoint(place.clientX, place.clientY);
  target?.dispatchEvent(new MouseEvent(type, { ...place, buttons, bubbles: true, cancelable: true }));
}

const toCoordinates = ({ clientX, clientY }: ReturnType<typeof toClientPosition>) => [clientX, clientY] as const;

/** Dispatches the events of a drag as a browser does. The final click is on the common ancestor of start and end. */
function drag(chart: Chart, from: PlotPosition, to: PlotPosition): void {
  mouse('mousedown', toClientPosition(chart, from));
  // Moves in two steps, halfway and then to the end, so that the drag is already under way when
  // the last move arrives.
  for (const share of [0.5, 1]) {
    const step = toClientPosition(chart, [from[0] + share * (to[0] - from[0]), from[1] + share * (to[1] - from[1])]);
    mouse('mousemove', step);
  }
  mouse('mouseup', toClientPosition(chart, to), 0);
  chart.getElem().dispatchEvent(new MouseEvent('click', { ...toClientPosition(chart, to), bubbles: true }));
  vi.advanceTimersToNextFrame();
}

/** Returns whether the page is prevented from scrolling. */
function touch(chart: Chart, type: string, places: readonly PlotPosition[], target: Element): boolean {
  // The index serves as the identifier, so a finger keeps its identity from one call to the next.
  // The target is passed in because browsers send all events of a touch to the element where it
  // began, even after the finger has left it.
  const touches = places.map((place, identifier) => {
    const { clientX, clientY } = toClientPosition(chart, place);
    return new Touch({ identifier, target, clientX, clientY, pageX: clientX, pageY: clientY });
  });
  // A lifted finger is no longer among the current touches, and is found only among the changed
  // ones.
  const down = type === 'touchend' ? [] : touches;
  const event = new TouchEvent(type, { touches: down, changedTouches: touches, bubbles: true, cancelable: true });
  // dispatchEvent returns false if a listener has called preventDefault, hence the negation.
  return !target.dispatchEvent(event);
}

/**
 * Drags also report intermediate states. Only events marked as complete count here, so a whole
 * drag should add exactly one.
 */
const completed = (type: string) =>
  onEvent.mock.calls
    .map(([event]) => event)
    .filter((event) => event.type === type && 'complete' in event && event.complete);
const rangeOf = (chart: Chart) => [chart.xAxis?.getViewportMin() ?? 0, chart.xAxis?.getViewportMax() ?? 0] as const;

describe('a mouse', () => {
  it('pans when dragging the plot area, and zooms to a range that is marked on the axis', () => {
    const chart = draw(line);
    drag(chart, [0.75, 0.5], [0.25, 0.5]);
    const [min, max] = rangeOf(chart);
    // A precision of 0 accepts a difference below 0.5. Dragging half of the width to the left
    // moves 40 to 60 on by 10, to 50 to 70.
    expect([min, max]).toEqual([expect.closeTo(50, 0), expect.closeTo(70, 0)]);
    // Marks the middle half of the axis. Of 50 to 70, that leaves 55 to 65, so each edge moves
    // inwards by 5.
    drag(chart, [0.25, 1.05], [0.75, 1.05]);
    expect(rangeOf(chart)).toEqual([expect.closeTo(min + 5, 0), expect.closeTo(max - 5, 0)]);
    expect(completed('viewportChange')).toHaveLength(2);
  });

  it.each<[string, (chart: Chart) => void]>([
    ['new data', (chart) => chart.render({ ...line, groups: [...days, 'Today'] }, WIDTH, HEIGHT)],
    ['a new size', (chart) => chart.render(undefined, WIDTH, HEIGHT - 20)],
  ])('continues to pan when %s arrives in the meantime', (_, change) => {
    const chart = draw(line);
    mouse('mousedown', toClientPosition(chart, [0.75, 0.5]));
    mouse('mousemove', toClientPosition(chart, [0.5, 0.5]));
    vi.advanceTimersToNextFrame();
    // Changes the chart twice between two moves.
    change(chart);
    change(chart);
    // A quarter of the width is 5 groups, so the range starts at 45. The new options still ask for
    // 40, but a drag in progress must win over them.
    expect(rangeOf(chart)[0]).toBeCloseTo(45, 0);
    mouse('mousemove', toClientPosition(chart, [0.25, 0.5]));
    mouse('mouseup', toClientPosition(chart, [0.25, 0.5]), 0);
    vi.advanceTimersToNextFrame();
    // The second quarter adds another 5. If the drag had started afresh after the render, or lost
    // its origin, the range would end elsewhere.
    expect(rangeOf(chart)[0]).toBeCloseTo(50, 0);
    expect(completed('viewportChange')).toHaveLength(1);
  });

  it('draws many bars and points together while panning, and separately afterwards', () => {
    const groups = Array.from({ length: 400 }, (_, index) => `Day ${index}`);
    const items = groups.map((_, index) => index % 10);
    const chart = draw({
      type: 'combo',
      zoomAndScroll: 'live',
      groups,
      series: [
        { id: 'bars', items, type: 'bar' },
        { id: 'points', items, type: 'line', markerDisplayed: 'on' },
      ],
      xAxis: { viewportMin: 50, viewportMax: 250 },
    });
    // Counts peers of single items only. A peer for a whole series has a group index of -1 and may
    // remain while panning.
    const count = () => chart.getChartObjPeers().filter((peer) => peer.getGroupIndex() >= 0).length;
    const countAtRest = count();
    mouse('mousedown', toClientPosition(chart, [0.5, 0.02]));
    mouse('mousemove', toClientPosition(chart, [0.45, 0.02]));
    vi.advanceTimersToNextFrame();
    // About 200 visible groups in two series give some 400 items at rest. During the drag none has
    // a peer of its own, and the few paths left show that many shapes are drawn as one.
    expect(countAtRest).toBeGreaterThan(300);
    expect(count()).toBe(0);
    expect(chart.getPlotArea()?.getElem().querySelectorAll('path').length).toBeLessThan(50);
    mouse('mouseup', toClientPosition(chart, [0.45, 0.02]), 0);
    vi.advanceTimersToNextFrame();
    expect(count()).toBeGreaterThan(300);
  });

  it('restores the opacity of dimmed items, even if they are replaced while it leaves', async () => {
    // An earlier test may have left the mouse here, and the browser reports any element that appears below it.
    drawing.host.style.pointerEvents = 'none';
    const options: ChartOptions = {
      ...bars,
      selection: [],
      series: ['hot', 'warm'].map((id) => ({ id, items: [1, 2, 3, 4] })),
      hoverBehavior: 'dim',
    };
    const chart = draw(options);
    // Reads the peers anew on each call, because a render replaces the shapes and the old ones
    // would say nothing about the current picture.
    const shapes = () => chart.getChartObjPeers().flatMap((peer) => peer.getDisplayables?.() ?? []);
    const isAnyDimmed = () => shapes().some((shape) => shape.getAlpha() < 1);
    const over = (type: string) =>
      shapes()[0]
        ?.getElem()
        .dispatchEvent(new MouseEvent(type, { bubbles: true }));
    over('mouseover');
    // Dimming takes time. While timers are faked, waitFor also advances them between its checks,
    // which lets the animation run.
    await vi.waitFor(() => expect(isAnyDimmed()).toBe(true));
    over('mouseout');
    chart.render({ ...options, highlightedCategories: ['hot'] }, WIDTH, HEIGHT);
    // Directly after the render the new shapes are still dimmed. The opacity must then come back
    // on the new shapes, not on those that were replaced.
    expect(isAnyDimmed()).toBe(true);
    await vi.waitFor(() => expect(isAnyDimmed()).toBe(false));
  });

  it("dims nothing if new data doesn't contain the item below it", async () => {
    drawing.host.style.pointerEvents = 'none';
    const options: ChartOptions = { ...bars, selection: [], hoverBehavior: 'dim' };
    const seriesOf = (...ids: readonly string[]) => ids.map((id) => ({ id, items: [1, 2, 3, 4] }));
    const chart = draw({ ...options, series: seriesOf('hot', 'warm') });
    const shapes = () => chart.getChartObjPeers().flatMap((peer) => peer.getDisplayables?.() ?? []);
    const isAnyDimmed = () => shapes().some((shape) => shape.getAlpha() < 1);
    shapes()[0]
      ?.getElem()
      .dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    await vi.waitFor(() => expect(isAnyDimmed()).toBe(true));
    const highlightedCategories = ['hot'];
    chart.render({ ...options, series: seriesOf('hot', 'cool'), highlightedCategories }, WIDTH, HEIGHT);
    // The hovered series is still there after the first render, so the dimming has to survive it.
    // The second render drops that series, and the dimming must end at once although no mouseout
    // was dispatched.
    const isDimmedWithIt = isAnyDimmed();
    chart.render({ ...options, series: seriesOf('warm', 'cool'), highlightedCategories }, WIDTH, HEIGHT);
    expect([isDimmedWithIt, isAnyDimmed()]).toEqual([true, false]);
    const events = onEvent.mock.calls.map(([event]) => event).filter(({ type }) => type === 'categoryHighlight');
    // The application hears of the highlight once and of its end once. The render in between,
    // which keeps the series, must not report anything.
    expect(events).toMatchObject([{ categories: ['hot'] }, { categories: [] }]);
  });

  it('selects the items in a marquee, and keeps them selected after the final click', () => {
    const chart = draw(bars);
    // Covers the left half of four bars, so the first two are selected and replace the fourth. The
    // click that ends the drag lands on the chart itself, and must not clear the selection.
    drag(chart, [0.01, 0.01], [0.5, 0.95]);
    const getSelectedGroups = () =>
      chart
        .getChartObjPeers()
        .filter((peer) => peer.isSelected?.())
        .map((peer) => peer.getGroup());
    expect(getSelectedGroups()).toEqual(['one', 'two']);
    expect(completed('selection')).toMatchObject([{ selection: [{ group: 'one' }, { group: 'two' }] }]);
  });

  it('selects items that a dense chart leaves out, along with their neighbors', () => {
    const items = Array.from({ length: 3000 }, (_, index) => index % 50);
    const chart = draw({
      type: 'line',
      groups: items.map((_, index) => `Day ${index}`),
      series: [{ id: 'a', items }],
      selectionMode: 'multiple',
    });
    drag(chart, [0, 0], [0.9, 0.95]);
    // Far fewer peers than items exist, so the selection can't come from the drawn shapes alone.
    // The marquee spans 90% of the width, about 2700 of 3000 groups, and the limit of 2500 leaves
    // some slack.
    expect(chart.getChartObjPeers().length).toBeLessThan(1000);
    expect(chart.getSelectionHandler()?.getSelectedCount()).toBeGreaterThan(2500);
  });

  it('removes a marquee and its selection on Escape', () => {
    const chart = draw(bars);
    mouse('mousedown', toClientPosition(chart, [0.01, 0.01]));
    mouse('mousemove', toClientPosition(chart, [0.5, 0.95]));
    const selected = () => chart.getSelectionHandler()?.getSelectedCount();
    const countDuringDrag = selected();
    drawing.host.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Escape', keyCode: 27, bubbles: true, cancelable: true }),
    );
    // Moves on after Escape with the button still held, to prove that the drag is over and can't
    // select anything more.
    mouse('mousemove', toClientPosition(chart, [0.9, 0.95]));
    // Two items are selected during the drag. Afterwards only the fourth is, as before the drag,
    // and the marquee has left the page.
    expect([countDuringDrag, selected(), drawing.host.querySelector('.kx-plx-marquee')]).toEqual([2, 1, null]);
    expect(completed('selection')).toEqual([]);
    // The application is notified of the actual selection.
    expect(onEvent.mock.lastCall?.[0]).toMatchObject({
      type: 'selection',
      complete: false,
      selection: [{ group: 'four' }],
    });
  });

  it("leaves the wheel to the page if the chart can't zoom out", () => {
    // Without limits for the axis, the whole range is visible from the start, so there is nothing
    // to zoom out to.
    const chart = draw({ ...line, xAxis: {} });
    const turn = (deltaY: number, timeStamp: number) => {
      const event = new WheelEvent('wheel', {
        ...toClientPosition(chart, [0.5, 0.5]),
        deltaY,
        bubbles: true,
        cancelable: true,
      });
      // The time stamp of an event is read-only, so it is shadowed by a property of the object
      // itself. The two turns are a second apart.
      Object.defineProperty(event, 'timeStamp', { value: timeStamp });
      chart.getElem().dispatchEvent(event);
      vi.advanceTimersToNextFrame();
      return event.defaultPrevented;
    };
    // In synthetic events, Chromium copies `deltaY` to the old `wheelDeltaY`, which normally has the opposite sign. So
    // -100 zooms out.
    expect([turn(-100, 0), turn(100, 1000)]).toEqual([false, true]);
    expect(completed('viewportChange')).toHaveLength(1);
  });
});

describe('drag and drop', () => {
  const TYPE = 'text/amounts';
  const drop = { plotArea: { dataTypes: [TYPE] }, xAxis: { dataTypes: [TYPE] } };
  const send = (type: string, place: ReturnType<typeof toClientPosition>, dataTransfer: DataTransfer) => {
    const target = document.elementFromPoint(place.clientX, place.clientY);
    target?.dispatchEvent(new DragEvent(type, { ...place, dataTransfer, bubbles: true, cancelable: true }));
  };

  it.each([
    { pressed: 'four', groups: ['three', 'four'] },
    { pressed: 'one', groups: ['one'] },
  ])('drags the whole selection only if the pressed item is selected: $pressed', ({ pressed, groups }) => {
    const selection = ['three', 'four'].map((group) => ({ series: 'amount', group }));
    const chart = draw({ ...bars, selection, dnd: { drag: { items: { dataTypes: [TYPE] } } } });
    const bar = chart.getChartObjPeers().find((peer) => peer.getGroup() === pressed);
    const { left, top, width, height } = bar?.getTargetElem?.()?.getBoundingClientRect() ?? new DOMRect();
    // Presses the center of the bar, found from its drawn element, since its share of the plot
    // area depends on the gaps between the bars.
    const place = { clientX: left + width / 2, clientY: top + height / 2 };
    const transfer = new DataTransfer();
    mouse('mousedown', place);
    send('dragstart', place, transfer);
    const draggedData: unknown = JSON.parse(transfer.getData(TYPE));
    // The dragged data is JSON with one entry per item. Pressing a selected bar takes both
    // selected ones along, while pressing an unselected bar takes that bar alone.
    expect(draggedData).toEqual(groups.map((group) => expect.objectContaining({ group })));
  });

  it('marks the part of the chart where data would be dropped', () => {
    const chart = draw({ ...bars, dnd: { drop } });
    const transfer = new DataTransfer();
    transfer.setData(TYPE, '[]');
    const marked = () => drawing.host.querySelectorAll('.kx-active-drop').length;
    const background = () => chart.getCache().getFromCache(plotAreaBackground)?.getElem().classList;
    send('dragover', toClientPosition(chart, [0.5, 0.1]), transfer);
    // Exactly one part is marked at a time. Over the plot area it is the background, and over the
    // axis the mark has moved on, so the background must have lost it.
    expect([marked(), background()?.contains('kx-active-drop')]).toEqual([1, true]);
    send('dragover', toClientPosition(chart, [0.5, 1.05]), transfer);
    expect([marked(), background()?.contains('kx-active-drop')]).toEqual([1, false]);
    send('drop', toClientPosition(chart, [0.5, 1.05]), transfer);
    expect(marked()).toBe(0);
  });
});

it.each([
  { key: 'PageDown', keyCode: 34, range: [45, 65] },
  { key: 'PageUp', keyCode: 33, range: [35, 55] },
  { key: '=', keyCode: 187, range: [43.3, 56.7] },
  { key: '-', keyCode: 189, range: [35, 65] },
])('$key changes the visible range', ({ key, keyCode, range }) => {
  const chart = draw(line);
  drawing.host.dispatchEvent(new FocusEvent('focus'));
  drawing.host.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));
  vi.advanceTimersToNextFrame();
  expect(rangeOf(chart).map((edge) => Math.round(edge * 10) / 10)).toEqual(range);
});

describe('a finger', () => {
  it.each([
    { way: 'sideways', to: [0.25, 0.45], isPanned: true },
    { way: 'up', to: [0.7, 0.1], isPanned: false },
  ] as const)('that moves $way pans the chart: $isPanned', ({ to, isPanned }) => {
    Agent.setTouchDevice(true);
    const chart = draw(line);
    const target = chart.getPlotArea()?.getElem() ?? drawing.host;
    const isScrollingPrevented = [
      touch(chart, 'touchstart', [[0.75, 0.5]], target),
      touch(chart, 'touchmove', [to], target),
    ];
    vi.advanceTimersToNextFrame();
    touch(chart, 'touchend', [to], target);
    vi.advanceTimersToNextFrame();
    // The touchstart isn't prevented, so that a tap stays possible.
    expect(isScrollingPrevented).toEqual([false, isPanned]);
    // The upward move is mostly vertical, so the chart leaves it to the page and ends its own
    // drag. The range then still starts at 40.
    expect(rangeOf(chart)[0]).toBeCloseTo(isPanned ? 50 : 40, 0);
  });

  it('that has rested beside the items can still pan', async () => {
    Agent.setTouchDevice(true);
    // Uses bars, because a resting finger would move the data cursor of a line chart instead of panning.
    const chart = draw({ ...line, type: 'bar' });
    const target = document.elementFromPoint(...toCoordinates(toClientPosition(chart, [0.75, 0.02]))) ?? drawing.host;
    touch(chart, 'touchstart', [[0.75, 0.02]], target);
    // Waits in real time, since timeouts aren't faked, so that the finger counts as resting before
    // it moves.
    await new Promise((resolve) => setTimeout(resolve, 300));
    touch(chart, 'touchmove', [[0.25, 0.02]], target);
    vi.advanceTimersToNextFrame();
    touch(chart, 'touchend', [[0.25, 0.02]], target);
    expect(rangeOf(chart)[0]).toBeCloseTo(50, 0);
  });

  it("highlights items only while it rests, even on a page that doesn't scroll", () => {
    // Makes the page appear to be the outermost one, in case the test runs inside a frame.
    // Together with the hidden overflow, nothing around the chart can scroll.
    const page = vi.spyOn(window, 'parent', 'get').mockReturnValue(window);
    for (const { style } of [document.documentElement, document.body]) style.overflow = 'hidden';
    Agent.setTouchDevice(true);
    const answersAtOnce = (options: ChartOptions) => draw(options).getEventManager()?.isTouchResponseTouchStart();
    // The line chart can be panned, so a touch must not point at items until the finger rests. The
    // bar chart has no such drag at that moment and may respond at once.
    expect([answersAtOnce(line), answersAtOnce(bars)]).toEqual([false, true]);
    for (const { style } of [document.documentElement, document.body]) style.overflow = '';
    page.mockRestore();
  });

  it('continues to pan when new data arrives, even though the touched picture is replaced', () => {
    Agent.setTouchDevice(true);
    const chart = draw(line);
    const target = chart.getPlotArea()?.getElem() ?? drawing.host;
    touch(chart, 'touchstart', [[0.75, 0.5]], target);
    for (const x of [0.65, 0.55, 0.45]) {
      touch(chart, 'touchmove', [[x, 0.5]], target);
      vi.advanceTimersToNextFrame();
      chart.render({ ...line, title: { text: `${x}` } }, WIDTH, HEIGHT);
    }
    touch(chart, 'touchend', [[0.25, 0.5]], target);
    vi.advanceTimersToNextFrame();
    // The last move is at 0.45, so the finger has covered 0.3 of the width, or 6 groups. The
    // position of the touchend, 0.25, isn't used for panning.
    expect(rangeOf(chart)[0]).toBeCloseTo(46, 0);
    expect(completed('viewportChange')).toHaveLength(1);
    chart.render(line, WIDTH, HEIGHT);
    // The touched element gets the events of the finger until it is lifted, so it can't be removed
    // earlier. The first render after the end has to drop it.
    expect(target.isConnected).toBe(false);
  });

  it('zooms together with a second one', () => {
    Agent.setTouchDevice(true);
    const chart = draw(line);
    const target = chart.getPlotArea()?.getElem() ?? drawing.host;
    const start: readonly PlotPosition[] = [
      [0.4, 0.5],
      [0.6, 0.5],
    ];
    const end: readonly PlotPosition[] = [
      [0.3, 0.5],
      [0.7, 0.5],
    ];
    touch(chart, 'touchstart', start, target);
    touch(chart, 'touchmove', end, target);
    touch(chart, 'touchend', end, target);
    vi.advanceTimersToNextFrame();
    // The fingers double their distance from 0.2 to 0.4 of the width, which halves the range from
    // 20 to 10 around its center at 50.
    expect(rangeOf(chart)).toEqual([expect.closeTo(45, 0), expect.closeTo(55, 0)]);
  });

  it.each([
    ['quick', 0, ['drill']],
    ['slow', 300, ['selection', 'drill']],
  ] as const)('opens an item with two %s taps, and keeps the selection', async (_, pause, expected) => {
    Agent.setTouchDevice(true);
    const chart = draw({ ...bars, selection: [], drilling: 'on' });
    const bar = chart.getChartObjPeers()[0]?.getTargetElem?.();
    const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
    bar?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    if (pause) await wait(pause);
    bar?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // Gives a single tap that is held back time to take effect, so that a selection wrongly
    // following the quick taps would be noticed.
    await wait(300);
    const events = onEvent.mock.calls
      .map(([{ type }]) => type)
      .filter((type) => type === 'selection' || type === 'drill');
    // The set drops repeated events but keeps the order in which each type first occurred. Slow
    // taps may report a selection more than once before they drill.
    expect([...new Set(events)]).toEqual(expected);
    expect(chart.getSelectionHandler()?.getSelectedCount()).toBe(0);
  });

  it("can scroll the page on charts that can't be moved", () => {
    Agent.setTouchDevice(true);
    // Single selection has no use for a marquee, and this chart doesn't pan, so no drag handler
    // claims the finger and none of its events may be prevented.
    const chart = draw({ ...bars, selectionMode: 'single' });
    const target = chart.getPlotArea()?.getElem() ?? drawing.host;
    const isScrollingPrevented = [
      touch(chart, 'touchstart', [[0.5, 0.5]], target),
      touch(chart, 'touchmove', [[0.2, 0.1]], target),
      touch(chart, 'touchend', [[0.2, 0.1]], target),
    ];
    expect(isScrollingPrevented).toEqual([false, false, false]);
  });
});
