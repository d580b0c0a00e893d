/*
 * Tests a scrollbar and a scrollable pane by sending mouse and wheel events to whatever element is
 * at a point of the page. The bar's tests record the ranges it reports, and the pane's tests read
 * how far its content has moved. Timers are faked, so that the delay after a drag passes without
 * waiting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as toolkit from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const { Agent, Container, Rect, SimpleScrollableContainer, SimpleScrollbar } = toolkit;

/** Time to wait after a drag until clicks count again, in milliseconds. */
const CLICK_DELAY = 100;

const drawing = useDrawing(300, 220);
let events: readonly (readonly [string, number, number])[];

beforeEach(() => {
  vi.useFakeTimers();
  Agent.setTouchDevice(false);
  events = [];
});

afterEach(() => vi.useRealTimers());

const dispatchMouse = (type: string, clientX: number, clientY: number) => {
  const target = document.elementFromPoint(clientX, clientY) ?? drawing.host;
  target.dispatchEvent(new MouseEvent(type, { clientX, clientY, detail: 1, bubbles: true, cancelable: true }));
};
/**
 * Presses at the first point, moves through the others and releases at the last one. The click at
 * the end is the one that a browser sends after a release. The delay then passes, so that later
 * clicks count.
 */
const drag = (points: readonly (readonly [number, number])[]) => {
  for (const [index, [x, y]] of points.entries()) dispatchMouse(index === 0 ? 'mousedown' : 'mousemove', x, y);
  const [x, y] = points.at(-1) ?? [0, 0];
  dispatchMouse('mouseup', x, y);
  dispatchMouse('click', x, y);
  vi.advanceTimersByTime(CLICK_DELAY);
};

function createBar(options: Partial<toolkit.ScrollbarOptions> = {}): toolkit.SimpleScrollbar {
  const bar = new SimpleScrollbar(drawing.context, (event) => {
    if (event.type === 'plxSimpleScrollbar')
      events = [...events, [event.subtype, Math.round(event.newMin), Math.round(event.newMax)]];
  });
  drawing.context.getStage().addChild(bar);
  // The bar is 200 pixels long for a range of 1000, so one pixel stands for 5 units and the thumb
  // for 0 to 100 is 20 pixels long.
  bar.render({ min: 0, max: 1000, isHorizontal: true, color: 'red', ...options }, 200, 10);
  bar.setViewportRange(0, 100);
  return bar;
}

it('lets users drag the thumb within the range, and moves it to a click beside it', () => {
  const bar = createBar();
  drag([
    [10, 5],
    [30, 5],
    [50, 5],
  ]);
  // Each step of 20 pixels moves the range by 100. The click after the release reports nothing.
  expect(events).toEqual([
    ['move', 100, 200],
    ['move', 200, 300],
    ['end', 200, 300],
  ]);
  dispatchMouse('click', 180, 5);
  // Pixel 180 is the value 900, which becomes the center of the thumb.
  expect(events.at(-1)).toEqual(['end', 850, 950]);
  dispatchMouse('click', 199, 5);
  // Pixel 199 is 995. A thumb around it would end at 1045, so it's moved back to 1000.
  expect(events.at(-1)).toEqual(['end', 900, 1000]);
  bar.destroy();
  // This point is on the old thumb, so a listener that was left behind would report a move.
  dispatchMouse('mousedown', 190, 5);
  dispatchMouse('mousemove', 100, 5);
  expect(events).toHaveLength(5);
});

it('begins a reversed bar at the other end', () => {
  createBar({ isReversed: true });
  // The thumb starts at the right end, from 180 to 200, and dragging it to the left increases the
  // values.
  drag([
    [190, 5],
    [170, 5],
  ]);
  expect(events).toEqual([
    ['move', 100, 200],
    ['end', 100, 200],
  ]);
});

/** Creates rows of 50 pixels, starting at y = 10. */
function createPane(rows: number): { pane: toolkit.SimpleScrollableContainer; items: readonly toolkit.Rect[] } {
  const pane = new SimpleScrollableContainer(drawing.context, 100, 200);
  drawing.context.getStage().addChild(pane);
  const items = Array.from({ length: rows }, (_, index) => new Rect(drawing.context, 0, 10 + 50 * index, 80, 40));
  for (const item of items) pane.getScrollingPane().addChild(item);
  // Has to be called again after the content changes, since it decides whether a scrollbar is
  // needed.
  pane.prepareContentPane();
  return { pane, items };
}

/**
 * Subtracting from 0 avoids -0, which `toEqual` doesn't accept as 0.
 */
const getScrollOffset = (pane: toolkit.SimpleScrollableContainer) => 0 - pane.getScrollingPane().getTranslateY();
const wheel = (wheelDeltaY: number) => {
  const event = new WheelEvent('wheel', { bubbles: true, cancelable: true });
  // `wheelDeltaY` isn't a standard option of the event, so it's defined on the object.
  Object.defineProperty(event, 'wheelDeltaY', { value: wheelDeltaY });
  return document.elementFromPoint(50, 50)?.dispatchEvent(event);
};

it('scrolls content that is larger than its pane by wheel, by drag, and to an item', () => {
  const { pane, items } = createPane(10);
  expect(pane.hasScrollingContent()).toBe(true);
  // The array is evaluated in order: the wheel event comes first, then the offset is read. False
  // means that the default action, scrolling the page, was prevented.
  expect([wheel(-120), getScrollOffset(pane)]).toEqual([false, 48]);
  items[9] && pane.scrollIntoView(items[9]);
  // The last row ends at 500, so an offset of 310 in a pane of 200 shows it with 10 pixels below.
  expect(getScrollOffset(pane)).toBe(310);
  items[8] && pane.scrollIntoView(items[8]);
  // This row, from 410 to 450, is already visible, so nothing moves.
  expect(getScrollOffset(pane)).toBe(310);
  const onClick = vi.fn();
  pane.addEvtListener('click', onClick);
  drag([
    [50, 50],
    [50, 148],
  ]);
  // The click that ends a real drag must not reach the listeners.
  expect([Math.round(getScrollOffset(pane)), onClick.mock.calls.length]).toEqual([210, 0]);
  drag([
    [50, 50],
    [50, 51],
  ]);
  // Moving by a single pixel still counts as a click and doesn't scroll.
  expect([Math.round(getScrollOffset(pane)), onClick.mock.calls.length]).toEqual([210, 1]);
  pane.destroy();
});

it('shows no bar for content that fits, and leaves the wheel to the page', () => {
  const { pane } = createPane(2);
  // Two rows end at 100 and fit into 200. True means that the page may handle the wheel.
  expect([pane.hasScrollingContent(), wheel(-120), getScrollOffset(pane)]).toEqual([false, true, 0]);
  expect(drawing.host.querySelector('mask, clipPath, .kx-plx-scrollbar')).toBeNull();
  const extraContent = new Container(drawing.context);
  // Ends at 510, which is more than the pane can show.
  extraContent.addChild(new Rect(drawing.context, 0, 110, 80, 400));
  pane.getScrollingPane().addChild(extraContent);
  pane.prepareContentPane();
  expect(drawing.host.querySelector('.kx-plx-scrollbar')).not.toBeNull();
  extraContent.removeFromParent();
  pane.prepareContentPane();
  expect(drawing.host.querySelector('mask, clipPath, .kx-plx-scrollbar')).toBeNull();
});
