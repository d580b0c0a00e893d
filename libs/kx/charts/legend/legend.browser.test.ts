/*
 * Drives a legend in a browser with DOM mouse and keyboard events, and checks the component
 * events, ARIA attributes, opacity and size that result. Before each test, a new legend joins the
 * shared drawing, and its callback collects events in `events`. The tests render variations of
 * `options`, whose three items differ in that only Warm can be drilled. Tests that depend on
 * delays use fake timers, and the real ones return after each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Legend, type LegendOptions } from '../../ids/kxlegend-toolkit.ts';
import { Agent, type ComponentEvent } from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(300, 100);
let legend: Legend;
let events: ComponentEvent[];

const options: LegendOptions = {
  orientation: 'horizontal',
  hideAndShowBehavior: 'withRescale',
  translations: { stateHidden: 'hidden', stateVisible: 'shown' },
  sections: [{ items: [{ text: 'Hot' }, { text: 'Warm', drilling: 'on' }, { text: 'Cool' }] }],
};

beforeEach(() => {
  Agent.setTouchDevice(false);
  drawing.host.tabIndex = 0;
  events = [];
  // The callback looks up the variable `events` on each call, so a test can assign a new array to
  // forget earlier events.
  legend = new Legend(drawing.context, (event) => events.push(event));
  drawing.context.getStage().addChild(legend);
});

afterEach(() => {
  legend.destroy();
  vi.useRealTimers();
});

const itemAt = (index: number) => legend.getAutomation().getDomElementForSubId(`section[0]:item[${index}]`);
const press = (key: string, keyCode: number) =>
  drawing.host.dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true }));
const getVisibilityEvents = () =>
  events.flatMap((event) =>
    event.type === 'categoryHide' || event.type === 'categoryShow' ? [[event.type, ...event.hiddenCategories]] : [],
  );

it('hides the category of an item on a click, and shows it again', () => {
  legend.render({ ...options, hiddenCategories: ['Cool'] }, 300, 50);
  itemAt(0)?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(legend.getItemPeers()[0]?.getAriaLabel()).toContain('hidden');
  itemAt(2)?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  itemAt(0)?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // Cool is hidden at the start. Hiding Hot appends it to the list, showing Cool leaves only Hot,
  // and showing Hot leaves an empty list, so the last entry consists of the type alone.
  expect(getVisibilityEvents()).toEqual([['categoryHide', 'Cool', 'Hot'], ['categoryShow', 'Hot'], ['categoryShow']]);
});

it("describes the item under the mouse to screen readers, even if it can't be clicked", () => {
  vi.spyOn(Agent, 'deferAriaCreation').mockReturnValue(true);
  legend.render({ ...options, hideAndShowBehavior: 'off' }, 300, 50);
  itemAt(0)?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  expect([itemAt(0)?.role, itemAt(0)?.ariaLabel]).toEqual(['img', 'Hot']);
  // The spy has to end here, because `afterEach` doesn't restore mocks.
  vi.restoreAllMocks();
});

it.each([
  { by: 'touch', isTouch: true },
  { by: 'mouse', isTouch: false },
])('hides an item on a single press by $by, and drills into it on a double press', ({ isTouch }) => {
  vi.useFakeTimers();
  Agent.setTouchDevice(isTouch);
  // The legend from `beforeEach` was created while touch was switched off, so this test creates
  // its own after the switch.
  const drillableLegend = new Legend(drawing.context, (event) => events.push(event));
  drawing.context.getStage().addChild(drillableLegend);
  drillableLegend.render(options, 300, 50);
  const press = (type: string) =>
    drillableLegend
      .getItemPeers()[1]
      ?.getTargetElem()
      .dispatchEvent(new MouseEvent(type, { bubbles: true }));
  press('click');
  // Longer than the 300 ms for which the event manager holds back a tap on a double-clickable
  // item.
  vi.advanceTimersByTime(400);
  expect(events.map(({ type }) => type)).toEqual(expect.arrayContaining(['categoryHide']));
  events = [];
  for (const type of ['click', 'click', 'dblclick']) press(type);
  vi.advanceTimersByTime(400);
  // An exact match: if one of the two clicks also toggled Warm, a show or hide event would appear
  // beside the drill.
  expect(events.map(({ type }) => type)).toEqual(['drill']);
  drillableLegend.destroy();
});

it('supports the keyboard: Enter drills and hides, Space only hides', () => {
  legend.render(options, 300, 50);
  press('Tab', 9);
  press('ArrowRight', 39);
  press('Enter', 13);
  expect(events.filter(({ type }) => type === 'drill')).toHaveLength(1);
  press(' ', 32);
  press('ArrowRight', 39);
  press(' ', 32);
  expect(events.filter(({ type }) => type === 'drill')).toHaveLength(1);
  // Enter drills into Warm and also hides it. The first Space shows it again, which empties the
  // list, and the second one hides Cool.
  expect(getVisibilityEvents()).toEqual([['categoryHide', 'Warm'], ['categoryShow'], ['categoryHide', 'Cool']]);
});

it('dims other items while the mouse is over one, and highlights the categories that a chart highlights', () => {
  vi.useFakeTimers();
  legend.render({ ...options, hoverBehavior: 'dim', hoverBehaviorDelay: '0.5s' }, 300, 50);
  const alphas = () => legend.getItemPeers().map((peer) => peer.getDisplayables()[0]?.getAlpha());
  itemAt(1)?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  vi.advanceTimersByTime(499);
  expect(alphas()).toEqual([1, 1, 1]);
  vi.advanceTimersByTime(1);
  expect(alphas()).toEqual([0.35, 1, 0.35]);
  // There is no source argument, so the legend treats the event as one from another component. Hot
  // replaces Warm as the highlighted item instead of joining it.
  legend.processEvent({ type: 'categoryHighlight', _highlightType: 'over', categories: ['Hot'] });
  expect(alphas()).toEqual([1, 0.35, 0.35]);
});

it('fills the size that getPreferredSize returns', () => {
  const { w, h } = legend.getPreferredSize(options, 300, 200);
  // The preferred size can have fractions, so the space is rounded up, while the content must
  // still have the exact size.
  legend.render(options, Math.ceil(w), Math.ceil(h));
  const { w: width, h: height } = legend.getContentDimensions();
  expect([width, height]).toEqual([w, h]);
  expect(legend.getOptions()._isScrollingLegend).toBe(false);
});
