/*
 * Runs the gauge elements in a real page and checks what users get: the drawn SVG, the tooltip and
 * the values written back to the element. Tests set properties or dispatch synthetic mouse,
 * keyboard and touch events, and wait for the page to settle before they read a redrawn gauge.
 * Many expected values follow from pixel positions, so the sizes set on a gauge and the
 * coordinates of its events belong together.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Agent } from '../../plx/util/agent.ts';
import { useTestPage } from '../../testing/page.testing.ts';
import 'kxs/kxgauge';

const page = useTestPage();

afterEach(() => vi.restoreAllMocks());

/**
 * The coordinates are relative to the viewport, so callers add the gauge's own `left` and `top`.
 * Without a node nothing is dispatched, and the expectations that follow have to reveal it.
 */
const mouse = (node: EventTarget | null | undefined, type: string, clientX: number, clientY: number) =>
  node?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY }));

/**
 * Sets `keyCode` next to the name of the key, so both must describe the same key, such as 'Enter'
 * and 13.
 */
const key = (element: HTMLElement, name: string, keyCode: number) =>
  element.dispatchEvent(new KeyboardEvent('keydown', { key: name, keyCode, bubbles: true, cancelable: true }));

/**
 * SVG paints later elements above earlier ones, so the last rectangle lies on top of the others.
 * The tests aim their mouse and touch events at it.
 */
const overlayOf = (element: HTMLElement) => [...element.querySelectorAll('rect')].at(-1);

it("a ring gauge has the color of its value's threshold, and describes the value to screen readers", async () => {
  // The thresholds are out of order on purpose, and the one without a maximum covers the rest. The
  // value 27 still belongs to navy, whose maximum is 27, while 28 falls to teal.
  const thresholds = [{ max: 67, color: 'teal' }, { color: 'red' }, { max: 27, color: 'navy' }];
  const gauge = await page.show('<kx-status-meter-gauge></kx-status-meter-gauge>', {
    value: 27,
    orientation: 'circular',
    thresholds,
    metricLabel: { rendered: 'on', textType: 'percent' },
  });
  // A function, because the paths have to be read again after each redraw.
  const fills = () => [...gauge.querySelectorAll('path')].map((path) => path.getAttribute('fill'));
  expect(fills()).toEqual([expect.stringContaining('--sky-2'), 'navy']);
  expect(gauge.querySelector('text')?.textContent).toBe('27%');
  expect([gauge.getAttribute('role'), gauge.ariaLabel]).toEqual(['img', 'Data visualization: Gauge. 27%']);
  gauge.value = 28;
  await page.settle();
  expect(fills()[1]).toBe('teal');
  // Null stands for no value, which shows a text instead of a drawing.
  gauge.value = null;
  await page.settle();
  expect(gauge.textContent).toBe('Nothing to show');
});

it('readonly="false" lets the user set the value by mouse and keyboard', async () => {
  const gauge = await page.show('<kx-status-meter-gauge readonly="false" value="40"></kx-status-meter-gauge>');
  Object.assign(gauge.style, { width: '102px', height: '20px' });
  // Waits for the new size to be drawn, since the positions below are calculated for a width of
  // 102.
  await vi.waitFor(() => expect(overlayOf(gauge)?.getAttribute('width')).toBe('102'));
  const { left, top } = gauge.getBoundingClientRect();
  // The expected values fit a scale of 100 pixels with one pixel of margin on each side: position
  // 51 gives 50, and 81 gives 80.
  mouse(overlayOf(gauge), 'mousedown', left + 51, top + 5);
  // Pressing the button changes only the transient value. The value itself follows when the button
  // is released.
  expect([gauge.value, gauge.transientValue]).toEqual([40, 50]);
  // Releases the button outside, where the gauge itself receives no events.
  mouse(document, 'mousemove', left + 76, top + 90);
  mouse(document, 'mouseup', left + 81, top + 90);
  expect(gauge.value).toBeCloseTo(80);
  // The drag is over, so this move must not change anything.
  mouse(document, 'mousemove', left + 20, top + 5);
  expect(gauge.transientValue).toBeCloseTo(80);
  // An arrow key moves the transient value by one step, from 80 to 81, and Enter makes it the
  // value.
  key(gauge, 'ArrowUp', 38);
  expect([gauge.value, gauge.transientValue]).toEqual([80, 81]);
  key(gauge, 'Enter', 13);
  expect(gauge.value).toBe(81);
});

it('a rating gauge previews the value that a click would choose, and keeps the choice', async () => {
  const gauge = await page.show('<kx-rating-gauge value="1"></kx-rating-gauge>');
  Object.assign(gauge.style, { width: '202px', height: '42px' });
  gauge.dispatchEvent(new PointerEvent('pointerover'));
  await vi.waitFor(() => expect(overlayOf(gauge)?.getAttribute('width')).toBe('202'));
  const { left, top } = gauge.getBoundingClientRect();
  // Other tests may have left the mouse here.
  mouse(overlayOf(gauge), 'mouseout', 0, 0);
  // The expected ratings fit stars that are 40 pixels wide after a margin of one pixel: position
  // 95 lies in the third star and 130 in the fourth.
  mouse(overlayOf(gauge), 'mouseover', left + 95, top + 20);
  expect([gauge.value, gauge.transientValue]).toEqual([1, 3]);
  mouse(overlayOf(gauge), 'mouseout', 0, 0);
  // Leaving the gauge without a click takes the preview back to the value.
  expect(gauge.transientValue).toBe(1);
  mouse(overlayOf(gauge), 'mouseover', left + 130, top + 20);
  mouse(overlayOf(gauge), 'mouseup', left + 130, top + 20);
  expect([gauge.value, gauge.changed]).toEqual([4, true]);
});

it('a rating gauge keeps a value chosen with the keyboard when it loses the focus', async () => {
  const gauge = await page.show('<kx-rating-gauge value="2"></kx-rating-gauge>');
  gauge.focus();
  key(gauge, 'ArrowRight', 39);
  expect([gauge.value, gauge.transientValue]).toEqual([2, 3]);
  // Changes another property while the choice is still pending. The pending 3 must survive the
  // update, so that the next arrow key leads to 4 and not back to 3.
  gauge.max = 10;
  await page.settle();
  key(gauge, 'ArrowRight', 39);
  gauge.blur();
  expect([gauge.value, gauge.changed]).toEqual([4, true]);
  // A value that the application sets isn't a choice of the user.
  Object.assign(gauge, { changed: false, value: 5 });
  await page.settle();
  gauge.focus();
  gauge.blur();
  expect([gauge.value, gauge.changed]).toEqual([5, false]);
});

describe('a touch on a rating gauge', () => {
  beforeEach(() => Agent.setTouchDevice(true));
  // Undoes the override, so that later tests don't run as if on a touch device.
  afterEach(() => Agent.setTouchDevice(undefined));

  // Each row holds a name, the touched points, the last event, the expected value and whether a
  // default action is prevented. The first move decides: from [20, 20] to [22, 60] is mostly
  // vertical and scrolls, while [60, 24] is mostly sideways. Once sideways, the touch still
  // chooses a value though it later drifts down to 60.
  it.each([
    [
      'scrolls the page if it moves down',
      [
        [20, 20],
        [22, 60],
      ],
      'touchend',
      1,
      false,
    ],
    [
      'chooses a value if it moves sideways',
      [
        [20, 20],
        [60, 24],
        [130, 60],
      ],
      'touchend',
      4,
      true,
    ],
    ['chooses the tapped star', [[95, 20]], 'touchend', 3, true],
    [
      'restores the previous value if the system cancels the touch',
      [
        [20, 20],
        [130, 24],
      ],
      'touchcancel',
      1,
      true,
    ],
  ] as const)('%s', async (_name, points, lastEvent, value, preventsScrolling) => {
    const gauge = await page.show('<kx-rating-gauge value="1"></kx-rating-gauge>');
    Object.assign(gauge.style, { width: '202px', height: '42px' });
    // Makes the content taller than the window, so that there is something to scroll.
    page.host.style.height = '200vh';
    gauge.dispatchEvent(new PointerEvent('pointerover'));
    await vi.waitFor(() => expect(overlayOf(gauge)?.getAttribute('width')).toBe('202'));
    const { left, top } = gauge.getBoundingClientRect();
    const target = overlayOf(gauge) ?? gauge;
    // Returns true if a listener prevented the default action, because `dispatchEvent` returns
    // false in that case.
    const touch = (type: string, [x, y]: readonly [number, number]) => {
      const [clientX, clientY] = [left + x, top + y];
      const touchPoint = new Touch({ identifier: 1, target, clientX, clientY, pageX: clientX, pageY: clientY });
      // A finger that has been lifted or cancelled is no longer in `touches`, only in
      // `changedTouches`.
      const touches = type === 'touchstart' || type === 'touchmove' ? [touchPoint] : [];
      return !target.dispatchEvent(
        new TouchEvent(type, { touches, changedTouches: [touchPoint], bubbles: true, cancelable: true }),
      );
    };
    // For a tap there are no moves, and the touch ends where it started.
    const [start, ...moves] = points;
    const defaultsPrevented = [touch('touchstart', start), ...moves.map((point) => touch('touchmove', point))];
    defaultsPrevented.push(touch(lastEvent, points.at(-1) ?? start));
    expect([gauge.value, defaultsPrevented.includes(true)]).toEqual([value, preventsScrolling]);
  });
});

// The value 950 must not be shortened or rounded. The row with the maximum 0 gets a minimum of
// -20, which makes room for a negative value.
it.each([
  [12.5, 100, '12.5'],
  [950, 1000, '950'],
  [-12.5, 0, '-12.5'],
])('a bar gauge shows its value %j (maximum %j) in full beside the bar', async (value, max, text) => {
  const gauge = await page.show('<kx-status-meter-gauge></kx-status-meter-gauge>', {
    value,
    min: max === 0 ? -20 : 0,
    max,
    metricLabel: { rendered: 'on' },
  });
  expect(gauge.querySelector('text')?.textContent).toBe(text);
  const [label, bar] = [gauge.querySelector('text'), gauge.querySelector('path')].map((node) =>
    node?.getBoundingClientRect(),
  );
  // The label may be on either side of the bar, but must not overlap it horizontally.
  expect((label?.left ?? 0) >= (bar?.right ?? 0) || (label?.right ?? 0) <= (bar?.left ?? 0)).toBe(true);
});

it('a rating gauge becomes ready even if its image fails to load', async () => {
  const gauge = await page.show('<kx-rating-gauge></kx-rating-gauge>', {
    value: 2,
    selectedState: { source: 'data:image/png;base64,AAAA' },
  });
  // A failed image must not keep the page waiting, and no image element may remain in the drawing.
  expect(await page.settle()).toBe(true);
  expect(gauge.querySelector('image')).toBeNull();
});

it('an LED gauge has the color of its threshold', async () => {
  const lamp = await page.show('<kx-led-gauge></kx-led-gauge>', {
    value: 90,
    thresholds: [{ max: 50, color: 'green' }, { color: 'red' }],
  });
  // The value 90 is above the maximum of the green threshold, so the one without a maximum
  // applies.
  expect(lamp.querySelector('circle')?.getAttribute('fill')).toBe('red');
});

it('the tooltip of a gauge follows its value while the mouse rests on it', async () => {
  const lamp = await page.show('<kx-led-gauge></kx-led-gauge>', { value: 90 });
  lamp.dispatchEvent(new PointerEvent('pointerover'));
  // Looks in the whole document, not inside the gauge, and reads the text anew on each call.
  const readTooltip = () => document.getElementById('_plxTooltip_shared_container')?.innerText;
  mouse(overlayOf(lamp), 'mousemove', 20, 20);
  expect(readTooltip()).toBe('90');
  // No mouse event follows, so the change of the value alone has to update the open tooltip.
  lamp.value = 91;
  await page.settle();
  expect(readTooltip()).toBe('91');
  mouse(overlayOf(lamp), 'mouseout', 20, 20);
  // Once the mouse has left, a new value must not bring the tooltip back.
  lamp.value = 92;
  await page.settle();
  expect(readTooltip()).toBe('');
});
