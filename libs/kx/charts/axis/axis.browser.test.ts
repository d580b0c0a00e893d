/*
 * Renders an axis in a real page and checks the space it takes, its drill events, its keyboard
 * focus and its names for UI tests. `render` collects the events of the axis in `events`, which
 * the tests compare with the result of `createDrillEvent`. `beforeEach` replaces that list, so no
 * events carry over from one test to the next.
 */
import { Axis, type AxisOptions } from 'kxs/kxplx-axis';
import * as toolkit from 'kxs/kxplx-toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();
let events: toolkit.ComponentEvent[];

beforeEach(() => {
  drawing.host.tabIndex = 0;
  events = [];
});

/**
 * Measures first and renders with the measured size, so `__getBounds` later returns exactly the
 * space that the axis asked for.
 */
function render(options: AxisOptions, width = 300, height = 100): Axis {
  // The callback reads the variable `events` when an event arrives, so it fills the list of the
  // current test.
  const axis = new Axis(drawing.context, (event) => events.push(event));
  drawing.context.getStage().addChild(axis);
  const size = axis.getPreferredSize(options, width, height);
  axis.render(options, size.w, size.h);
  return axis;
}

const years: AxisOptions = {
  position: 'bottom',
  _isGroupAxis: true,
  drilling: 'on',
  startGroupOffset: 0.5,
  endGroupOffset: 0.5,
  groups: ['2025', '2026'].map((name) => ({ name, groups: ['Won', { name: 'Lost', shortDesc: 'Lost to others' }] })),
  translations: { stateDrillable: 'Drillable' },
};
/**
 * An outer group is identified by its name, such as '2026', and an inner one by its path, such as
 * ['2025', 'Lost'].
 */
const createDrillEvent = (group: unknown) => ({ type: 'drill', id: group, series: undefined, group, subType: 'group' });
const findText = (text: string) => {
  // Takes the first exact match. "Lost" exists in both years, and the tests below rely on getting
  // the one of 2025.
  const found = [...drawing.host.querySelectorAll('text')].find(({ textContent }) => textContent === text);
  if (!found) throw new Error(`No "${text}"`);
  return found;
};

it.each<[string, AxisOptions]>([
  ['numbers', { position: 'bottom', dataMin: 0, dataMax: 87_000, title: 'Amount' }],
  ['numbers, vertical', { position: 'left', dataMin: 0, dataMax: 87_000, title: 'Amount' }],
  [
    'long names',
    { ...years, groups: ['Site survey with the customer', 'Negotiation of the price', 'Won'], title: 'Stage' },
  ],
  ['nested groups', { ...years, position: 'right' }],
])('reserves as much space as it fills: %s', (_name, options) => {
  const axis = render(options);
  const [area, box] = [axis.__getBounds(), axis.getDimensions()];
  const isFlat = options.position === 'bottom';
  // Depth is measured away from the plot area: height for a horizontal axis, width for a vertical
  // one.
  const [reservedDepth, filledDepth] = isFlat ? [area.h, box.y + box.h] : [area.w, box.x + box.w];
  // The content may extend at most 1 pixel beyond the reserved space, and must leave less than 4
  // pixels of it unused.
  expect(filledDepth).toBeLessThanOrEqual(reservedDepth + 1);
  expect(filledDepth).toBeGreaterThan(reservedDepth - 4);
  // An ellipsis would mean that a label was truncated although the axis chose its own size.
  expect(drawing.host.textContent).not.toContain('…');
});

describe('group labels', () => {
  it.each([false, true])('drill on a click or tap (touch: %s)', (isTouch) => {
    toolkit.Agent.setTouchDevice(isTouch);
    render(years);
    findText('2026').dispatchEvent(new MouseEvent('click', { bubbles: true }));
    findText('Lost').dispatchEvent(new MouseEvent('click', { bubbles: true }));
    expect(events).toEqual([createDrillEvent('2026'), createDrillEvent(['2025', 'Lost'])]);
  });

  it('can be focused, are described to screen readers and drill on Enter', () => {
    const axis = render(years);
    // An object with just an ID is enough, because the axis looks up its own label with an equal
    // ID.
    axis.setKeyboardFocus({ getId: () => ['2025', 'Lost'] }, true);
    const focus = axis.getEventManager()?.getFocus();
    expect(focus?.getAriaLabel?.()).toContain('Lost to others');
    expect(focus?.isShowingKeyboardFocusEffect?.()).toBe(true);
    // The keyboard handler of the axis compares `keyCode`, so `key` alone wouldn't trigger
    // drilling.
    const enter = new KeyboardEvent('keydown', { key: 'Enter', keyCode: 13, cancelable: true });
    expect(axis.getEventManager()?.handleKeyboardEvent(new toolkit.KeyboardEvent(enter))).toBe(true);
    expect(events).toEqual([createDrillEvent(['2025', 'Lost'])]);
  });

  it('have sub-IDs for UI tests, as does the title', () => {
    const automation = render({ ...years, title: 'Year' }).getAutomation();
    // Positions count from 0: the first year, then the second group in it.
    expect(automation.getSubIdForDomElement(findText('Lost'))).toBe('item[0][1]');
    expect(automation.getDomElementForSubId('item[1]')?.textContent).toBe('2026');
    expect(automation.getDomElementForSubId('title')?.textContent).toBe('Year');
    automation.dispatchDrillEvent(['2026', 'Won']);
    expect(events).toEqual([createDrillEvent(['2026', 'Won'])]);
  });
});

it("takes no space if it isn't rendered, unless the caller measures it anyway", () => {
  const axis = new Axis(drawing.context);
  const options: AxisOptions = { position: 'bottom', rendered: 'off', dataMin: 0, dataMax: 87 };
  expect(axis.getPreferredSize(options, 300, 100).h).toBe(0);
  expect(axis.getPreferredSize(options, 300, 100, true).h).toBeGreaterThan(0);
});
