/*
 * Draws charts in a real browser document and checks what users, the application and screen
 * readers get from them. `draw` puts a chart on the shared drawing, and `onEvent` collects the
 * events that it reports. Animation frames and the date stand still until a test advances them, so
 * a test can look at a chart before, during and after a transition. A typical test draws, sends
 * DOM or chart events, advances the clock if the result depends on a frame, and then compares the
 * collected events and the picture. Rendering replaces bars and axes, so tests look these up again
 * after a change.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Chart, type ChartOptions } from '../../ids/kxchart-toolkit.ts';
import { Agent, type ComponentEvent, EventFactory } from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(390, 260);
const onEvent = vi.fn<(event: ComponentEvent) => void>();

const bars: ChartOptions = {
  type: 'bar',
  groups: ['Qualification', 'Site survey', 'Proposal', 'Negotiation'],
  series: [
    { id: 'hot', name: 'Hot', items: [21, 43, 40, 24] },
    { id: 'warm', name: 'Warm', items: [210, 130, 90, 50] },
  ],
};

beforeEach(() => {
  // Only frames and the date are faked. Code that waits with `setTimeout` still runs in real time,
  // and `advanceTimersByTime` doesn't move it forward.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date'] });
  // All tests share this mock, and `readyCount` counts from the start of its list, so calls of an
  // earlier test would spoil the numbers.
  onEvent.mockClear();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Renders synchronously. Without an animation, "ready" is reported before this returns, so tests
 * that render again start from a count of 1.
 */
function draw(options: ChartOptions): Chart {
  const chart = new Chart(drawing.context, onEvent);
  drawing.context.getStage().addChild(chart);
  chart.render(options, 390, 260);
  return chart;
}

/**
 * Searches the current peers on each call, because a render replaces them and a bar kept from
 * before would be out of date. Throws if the bar is missing, so that a test doesn't go on without
 * a target.
 */
const barOf = (chart: Chart, series: string, group: string) => {
  const peer = chart.getChartObjPeers().find((one) => one.getSeries() === series && one.getGroup() === group);
  const bar = peer?.getTargetElem?.();
  if (!bar) throw new Error(`There is no bar for ${series} and ${group}`);
  return bar;
};
const mouse = (target: Element, type: string) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
const press = (key: string, keyCode: number) =>
  drawing.host.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));

const eventsOf = (type: string) => onEvent.mock.calls.map(([event]) => event).filter((event) => event.type === type);

const readyCount = () => eventsOf('ready').length;

describe('rendering a chart', () => {
  // With 0 frames the second render comes before the zoom has drawn anything. With 5 frames, or 80
  // ms, it interrupts the zoom midway.
  it.each([{ frames: 0 }, { frames: 5 }])(
    'reports "ready" only once when a newer render follows after $frames frames',
    ({ frames }) => {
      const chart = draw({ ...bars, animationOnDisplay: 'zoom', animationOnDataChange: 'alphaFade' });
      vi.advanceTimersByTime(16 * frames);
      expect(readyCount()).toBe(0);
      chart.render({ ...bars, animationOnDataChange: 'alphaFade' });
      expect(readyCount()).toBe(0);
      vi.advanceTimersByTime(1000);
      // The interrupted zoom must not add a "ready" of its own, and the single child shows that
      // the old picture and the helpers of the transition are gone.
      expect([readyCount(), chart.getNumChildren()]).toEqual([1, 1]);
    },
  );

  it('lets the first bars grow, and reports "ready" only afterwards', () => {
    const chart = draw({ ...bars, animationOnDisplay: 'auto' });
    const heightOf = () => chart.getChartObjPeers()[0]?.getTargetElem?.()?.getBoundingClientRect().height ?? 0;
    vi.advanceTimersByTime(200);
    // Both values have to be read here, before the clock moves on, because they describe the
    // middle of the animation.
    const [height, isReady] = [heightOf(), readyCount() > 0];
    vi.advanceTimersByTime(1000);
    expect([height < heightOf(), isReady, readyCount()]).toEqual([true, false, 1]);
  });

  it('applies a new size at once, with the previous options', () => {
    const chart = draw({ ...bars, animationOnDataChange: 'alphaFade' });
    // Without options a render isn't animated, even though the current options ask for a fade.
    // That is why the second "ready" is there before the clock moves.
    chart.render(undefined, 300, 200);
    expect([readyCount(), chart.getNumChildren(), chart.getWidth()]).toEqual([2, 1, 300]);
    expect(chart.getOptions().groups).toEqual(bars.groups);
  });

  it('animates a change according to the previous options', () => {
    const chart = draw(bars);
    // The options drawn first name no animation, so this change is immediate and "ready" is
    // counted at once, although the new options contain a fade.
    chart.render({ ...bars, animationOnDataChange: 'alphaFade' });
    expect(readyCount()).toBe(2);
    // Now the previous options contain the fade, so this render is animated although its own
    // options name none. The count stays at 2 until the clock has passed the end of the fade.
    chart.render(bars);
    expect(readyCount()).toBe(2);
    vi.advanceTimersByTime(1000);
    expect(readyCount()).toBe(3);
  });
});

it('removes the old picture when a render fails, and recovers with the next one', () => {
  const chart = draw(bars);
  // Throws while the new picture is being drawn, when it is already a child of the chart next to
  // the old one. The replacement applies to one call, so the later render uses the real method
  // again.
  vi.spyOn(chart, '__setAxisSpace').mockImplementationOnce(() => {
    throw new Error('no room');
  });
  expect(() => chart.render({ ...bars, groups: ['Won'] })).toThrow('no room');
  expect(chart.getNumChildren()).toBe(0);
  chart.render(bars);
  // The failed render reports no "ready": one comes from `draw` and one from the recovery.
  expect([chart.getNumChildren(), readyCount()]).toEqual([1, 2]);
});

it('a tap or the keyboard focus shows the value of a point', () => {
  Agent.setTouchDevice(true);
  draw({ ...bars, type: 'line' });
  const tip = () => document.querySelector<HTMLElement>('[id^=_plxDataCursor]');
  const { x, y } = drawing.host.getBoundingClientRect();
  const clickPosition = { clientX: x + 200, clientY: y + 60, bubbles: true };
  document
    .elementFromPoint(clickPosition.clientX, clickPosition.clientY)
    ?.dispatchEvent(new MouseEvent('click', clickPosition));
  expect(tip()?.textContent).toContain('Site survey');
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  // The fallback accepts a cursor element that was removed as well as one that is only hidden.
  expect(tip()?.style.visibility ?? 'hidden').toBe('hidden');

  drawing.host.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', keyCode: 9, bubbles: true }));
  const manager = drawing.context.getTooltipManager();
  expect([manager.isShown(), manager.getTooltipElem().textContent]).toEqual([true, expect.stringContaining('Hot')]);
});

it('has room for the longer numbers on an axis that was extended to fit labels', () => {
  draw({ ...bars, series: [{ items: [-700, -790, -650, -780] }], dataLabel: () => 'Loss' });
  const texts = [...drawing.host.querySelectorAll('text')].map(({ textContent }) => textContent);
  // Compares whole texts, so a shortened label would fail. The data ends at -790, but the axis
  // reaches -1000 to make room for the data labels, and this number is longer than the three-digit
  // ones.
  expect(texts).toContain('-1.0K');
});

it('states the value that a reference line has at the pointer', () => {
  const referenceObjects = [{ items: [{ value: 21 }, { value: 43 }, { value: 40 }, { value: 24 }] }];
  const chart = draw({ ...bars, yAxis: { referenceObjects } });
  const line = chart.getAutomation().getDomElementForSubId('yAxis:referenceObject[0]');
  const { x = 0, width = 0 } = line?.getBoundingClientRect() ?? {};
  // Four points divide the line into three steps, so 0.6 of its width is 1.8 steps from the first
  // point. The nearest point is the third one, Proposal with 40.
  line?.dispatchEvent(new MouseEvent('mousemove', { clientX: x + 0.6 * width, clientY: 100, bubbles: true }));
  expect(drawing.context.getTooltipManager().getTooltipElem().textContent).toBe('GroupProposalValue40');
});

it('labels each item for screen readers on touch devices, with its selection state', async () => {
  Agent.setTouchDevice(true);
  const translations = { stateSelected: 'chosen', stateUnselected: 'free' };
  const chart = draw({ ...bars, selectionMode: 'single', translations });
  const labelOf = () => barOf(chart, 'hot', 'Proposal').getAttribute('aria-label');
  // Polls because the label isn't necessarily there right after drawing. Series and group may come
  // in either order, and the `s` flag lets the pattern match across line breaks.
  await expect.poll(labelOf).toMatch(/Hot.*Proposal.*40.*free|Proposal.*Hot.*40.*free/s);
  mouse(barOf(chart, 'hot', 'Proposal'), 'click');
  expect(labelOf()).toContain('chosen');
});

describe('the visible range', () => {
  const line: ChartOptions = {
    type: 'line',
    title: { text: 'Visits' },
    zoomAndScroll: 'live',
    groups: Array.from({ length: 100 }, (_, index) => `Day ${index}`),
    series: [{ id: 'visits', items: Array.from({ length: 100 }, (_, index) => index % 10) }],
    xAxis: { viewportMin: 10, viewportMax: 30 },
  };
  /**
   * Creates an event that moves the edges of the visible range by these pixels: equally for a pan, differently for a
   * zoom.
   */
  const newEvent = (subtype: 'panMove' | 'panEnd' | 'zoom', dxMin: number, dxMax: number, total = dxMin) =>
    EventFactory.newPanZoomEvent(subtype, {
      dxMin,
      dxMax,
      dyMin: 0,
      dyMax: 0,
      dxMinTotal: total,
      dxMaxTotal: total,
      dyMinTotal: 0,
      dyMaxTotal: 0,
    });
  // A pan moves both edges by the same step. `total` counts from the start of the gesture: a step
  // of 20 followed by one of 30 gives totals of 20 and 50.
  const newPanEvent = (subtype: 'panMove' | 'panEnd', step: number, total: number) =>
    newEvent(subtype, step, step, total);
  const viewportOf = (chart: Chart) => [chart.xAxis?.getViewportMin(), chart.xAxis?.getViewportMax()];

  it('follows a finger once per frame, redrawing only the axes and the plot area', () => {
    const chart = draw(line);
    // Must be read before the pan, while the old axis is in place. After moving by 50 pixels in
    // total, the range has to start at the value that was 50 pixels along this axis.
    const expected = chart.xAxis?.getUnboundedValAt(50) ?? 0;
    const title = [...drawing.host.querySelectorAll('text')].find((text) => text.textContent === 'Visits');
    const { xAxis, legend } = chart;
    chart.processEvent(newPanEvent('panMove', 20, 20));
    chart.processEvent(newPanEvent('panMove', 30, 50));
    expect(eventsOf('viewportChange')).toEqual([]);
    vi.advanceTimersToNextFrame();
    // Both moves fall into the same frame, so they result in one event, which isn't final.
    expect(eventsOf('viewportChange')).toMatchObject([{ complete: false }]);
    expect(viewportOf(chart)[0]).toBeCloseTo(expected);
    // The title element and the legend object survive, while the axis is a new object. This
    // distinguishes a partial redraw from a full one, which would also have reported another
    // "ready".
    expect([title?.isConnected, chart.legend === legend, chart.xAxis === xAxis]).toEqual([true, true, false]);
    expect(readyCount()).toBe(1);
  });

  it('is reported at the end of a gesture, even if the next one begins in the same frame', () => {
    const chart = draw(line);
    chart.processEvent(newPanEvent('panEnd', 20, 20));
    chart.processEvent(newPanEvent('panMove', 30, 30));
    vi.advanceTimersToNextFrame();
    // The pending move must not replace the end of the previous gesture, or the application would
    // never get its final range. So one frame reports two events here.
    expect(eventsOf('viewportChange')).toMatchObject([{ complete: true }, { complete: false }]);
  });

  it('changes only at the end of a gesture if scrolling is delayed', () => {
    const chart = draw({ ...line, zoomAndScroll: 'delayed' });
    const { xAxis } = chart;
    const expected = xAxis?.getUnboundedValAt(50) ?? 0;
    chart.processEvent(newPanEvent('panMove', 20, 20));
    vi.advanceTimersToNextFrame();
    // The application still hears about the move, but the same axis object shows that nothing was
    // redrawn.
    expect(chart.xAxis).toBe(xAxis);
    chart.processEvent(newPanEvent('panEnd', 30, 50));
    vi.advanceTimersToNextFrame();
    expect(viewportOf(chart)[0]).toBeCloseTo(expected);
    expect(eventsOf('viewportChange')).toMatchObject([{ complete: false }, { complete: true }]);
  });

  // The range from 10 to 30 is 20 wide. A pan keeps that width when it hits a limit, giving 79 to
  // 99 or 0 to 20, while zooming out stops at both ends of the data.
  it.each([
    { gesture: 'a pan past the end', event: newEvent('panEnd', 5000, 5000), groups: ['Day 79', 'Day 99'] },
    { gesture: 'a pan past the start', event: newEvent('panEnd', -5000, -5000), groups: ['Day 0', 'Day 20'] },
    { gesture: 'zooming out past the whole range', event: newEvent('zoom', -5000, 5000), groups: ['Day 0', 'Day 99'] },
  ])('stays within the data after $gesture', ({ event, groups: [startGroup, endGroup] }) => {
    const chart = draw(line);
    chart.processEvent(event);
    vi.advanceTimersToNextFrame();
    expect(eventsOf('viewportChange')).toMatchObject([{ complete: true, startGroup, endGroup }]);
  });

  it('never gets smaller than the minimum extent of the axis', () => {
    const chart = draw(line);
    // Moves the edges towards each other by 380 pixels in total, in a chart only 390 wide, so
    // almost nothing would remain without the lower limit.
    chart.processEvent(newEvent('zoom', 190, -190));
    vi.advanceTimersToNextFrame();
    const [min = 0, max = 0] = viewportOf(chart);
    expect(max - min).toBeCloseTo(chart.xAxis?.getMinExtent() ?? 0);
  });
});

it('looks the same as before when a hidden category is shown again', () => {
  const chart = draw({ ...bars, hideAndShowBehavior: 'withRescale' });
  // Reads plain values, so that they can be compared after the bars and the axis have been
  // replaced. An unset list of hidden categories counts as an empty one, because showing the
  // category again may leave either.
  const readStyles = () => ({
    bars: chart.getChartObjPeers().map((peer) => peer.getDisplayables?.()[0]?.getDimensions(chart)),
    max: chart.yAxis?.getGlobalMax(),
    hidden: chart.getOptions().hiddenCategories ?? [],
  });
  const before = readStyles();
  chart.processEvent(EventFactory.newCategoryHideEvent('warm', ['warm']));
  const hidden = readStyles();
  // The pointer is still over the legend entry, but its items are hidden.
  chart.highlight(['warm']);
  expect(new Set(chart.getChartObjPeers().map((peer) => peer.getDisplayables?.()[0]?.getAlpha()))).toEqual(
    new Set([1]),
  );
  chart.processEvent(EventFactory.newCategoryShowEvent('warm', []));
  expect([before.bars.length, hidden.bars.length]).toEqual([8, 4]);
  // With both series the axis has to hold 210 and ends at 240. With "warm" hidden the largest
  // value is 43, and the axis ends at 45.
  expect([before.max, hidden.max, hidden.hidden]).toEqual([240, 45, ['warm']]);
  expect(readStyles()).toEqual(before);
});

it('keeps the keyboard focus on a legend entry that hides and shows its category', () => {
  const chart = draw({ ...bars, hideAndShowBehavior: 'withRescale' });
  drawing.host.dispatchEvent(new FocusEvent('focus'));
  // Moves to the first bar, then to the legend, then to its second entry.
  for (const [key, code] of [
    ['Tab', 9],
    ['Tab', 9],
    ['ArrowRight', 39],
  ] as const)
    press(key, code);
  // Each press redraws the legend. If the focus got lost on the way, the next Enter wouldn't reach
  // the entry and the list would stop alternating.
  const hidden = [1, 2, 3].map(() => {
    press('Enter', 13);
    return chart.getOptions().hiddenCategories;
  });
  expect(hidden).toEqual([['warm'], [], ['warm']]);
  // The focused element must exist in the new picture, or screen readers lose it.
  expect(document.getElementById(drawing.host.getAttribute('aria-activedescendant') ?? '')).not.toBeNull();
});

it("doesn't refer screen readers to an item that was removed", () => {
  const chart = draw(bars);
  mouse(barOf(chart, 'warm', 'Site survey'), 'mouseover');
  const getActive = () => document.getElementById(drawing.host.getAttribute('aria-activedescendant') ?? '');
  expect(getActive()).not.toBeNull();
  chart.render({ ...bars, groups: ['Proposal'], series: [{ id: 'hot', items: [7] }] });
  // Accepts either outcome: the attribute is gone, or it names an element that exists in the new
  // picture.
  expect(drawing.host.hasAttribute('aria-activedescendant')).toBe(getActive() !== null);
});

describe('user actions', () => {
  it('clicking selects an item, which stays selected after the next render', () => {
    const chart = draw({ ...bars, selectionMode: 'single', selection: [{ series: 'hot', group: 'Proposal' }] });
    mouse(barOf(chart, 'warm', 'Site survey'), 'click');
    const clickedItem = { series: 'warm', group: 'Site survey' };
    const [event] = eventsOf('selection');
    expect(event).toMatchObject({ complete: true, selection: [{ ...clickedItem, data: 130 }] });
    expect(event).toHaveProperty('addedSet.size', 1);
    // In single mode the click replaces the initial selection, so one item is added and the other
    // is removed.
    expect(event).toHaveProperty('removedSet.size', 1);
    // A render without options has to take the selection from the click, not from the options that
    // the chart was first drawn with.
    chart.render(undefined, 300, 200);
    const selected = chart.getChartObjPeers().filter((peer) => peer.isSelected?.());
    expect(selected.map((peer) => [peer.getSeries(), peer.getGroup()])).toEqual([['warm', 'Site survey']]);
  });

  it('clicking a legend entry keeps the selection', () => {
    const selection = [{ series: 'hot', group: 'Proposal' }];
    const chart = draw({ ...bars, selectionMode: 'single', selection, hideAndShowBehavior: 'withRescale' });
    const entry = [...drawing.host.querySelectorAll('text')].find((text) => text.textContent === 'Warm');
    if (entry) mouse(entry, 'click');
    expect(chart.getOptions().hiddenCategories).toEqual(['warm']);
    // Hiding the category redraws all bars, which must not look to the application like a change
    // of the selection.
    expect(eventsOf('selection')).toEqual([]);
    expect(chart.getOptions().selection).toEqual(selection);
  });

  it('hiding a category keeps its items selected', () => {
    const chart = draw({ ...bars, selectionMode: 'multiple', selection: [{ series: 'warm', group: 'Proposal' }] });
    chart.filter('warm', 'out');
    // Fires the event while the selected item has no bar, which shows that the selection doesn't
    // depend on visible items.
    chart.getEventManager()?.fireSelectionEvent();
    expect(eventsOf('selection')).toMatchObject([{ selection: [{ series: 'warm', group: 'Proposal' }] }]);
    chart.filter('warm', 'in');
    expect(chart.getChartObjPeers().filter((peer) => peer.isSelected?.())).toHaveLength(1);
  });

  it('a double-click or Enter on an item fires a drill event for the item, and a general one', () => {
    const chart = draw({ ...bars, drilling: 'on' });
    // The order matters: the event for the item comes first. The second entry leaves `subType`
    // open, because a partial match ignores properties that aren't listed.
    const drills = [
      { subType: 'item', series: 'hot', group: 'Proposal', data: 40 },
      { series: 'hot', group: 'Proposal', data: 40 },
    ];
    const bar = barOf(chart, 'hot', 'Proposal');
    // Imitates the sequence that a browser sends for a real double-click. The two single clicks
    // must not cause drill events of their own.
    for (const type of ['click', 'click', 'dblclick']) mouse(bar, type);
    expect(eventsOf('drill')).toMatchObject(drills);
    // Forgets the events of the double-click, so that the same expected list can be compared with
    // those of the Enter key alone.
    onEvent.mockClear();
    chart.getEventManager()?.setFocusObj(chart.getChartObjPeers().find((peer) => peer.getTargetElem?.() === bar));
    press('Enter', 13);
    expect(eventsOf('drill')).toMatchObject(drills);
  });
});
