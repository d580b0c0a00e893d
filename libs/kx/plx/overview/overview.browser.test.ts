/*
 * Drives an overview strip with real mouse events and compares the events that it reports with the
 * box of its window on the page. The strip is 400 pixels wide for a range of 4000, so one pixel
 * stands for 10 units in the numbers below. `draw` creates the strip and collects its events as
 * short strings, `drag` and `dispatchMouse` act as the user, and `getWindowBox` measures the
 * result. A subclass at the end checks where added content goes and how it reacts.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Overview, type OverviewOptions } from '../../ids/kxplx-overview.ts';
import { Agent, Rect } from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(400, 60);
let overview: Overview;
let events: readonly unknown[];

beforeEach(() => {
  vi.useFakeTimers();
  Agent.setTouchDevice(false);
  events = [];
});

afterEach(() => {
  overview.destroy();
  vi.useRealTimers();
});

/**
 * Without animation, a click puts the window at its final position at once, so it can be measured
 * without advancing the timers.
 */
const options: OverviewOptions = { xMin: 0, xMax: 4000, x1: 1000, x2: 2000, animationOnClick: 'off' };

function draw(overrides: OverviewOptions = {}): void {
  overview = new Overview(drawing.context, (event) => {
    if (event.type !== 'overview') return;
    const { subtype, newX1, newX2, oldX1, oldX2 } = event;
    // Missing values are dropped, so only an event with the old range has four numbers.
    events = [...events, [subtype, newX1, newX2, oldX1, oldX2].filter((part) => part !== undefined).join(' ')];
  });
  drawing.context.getStage().addChild(overview);
  overview.render({ ...options, ...overrides }, 400, 60);
}

const dispatchMouse = (type: string, clientX: number) => {
  // Looks up the target for each event, because the window and its handles move during a drag.
  const target = document.elementFromPoint(clientX, 30) ?? drawing.host;
  target.dispatchEvent(new MouseEvent(type, { clientX, clientY: 30, bubbles: true, cancelable: true }));
};
const drag = (...positions: readonly number[]) => {
  for (const [index, x] of positions.entries()) dispatchMouse(index === 0 ? 'mousedown' : 'mousemove', x);
  dispatchMouse('mouseup', positions.at(-1) ?? 0);
  // Waits until clicks count again. The click that ends a drag is ignored.
  vi.advanceTimersByTime(100);
};
/**
 * The cursor may be set on the rectangle itself or on its parent. Without a match, the result is
 * [0, 0].
 */
const getWindowBox = () => {
  const { x, width } =
    [...drawing.host.querySelectorAll('rect')]
      .find((rect) => rect.getAttribute('cursor') === 'move' || rect.parentElement?.getAttribute('cursor') === 'move')
      ?.getBoundingClientRect() ?? new DOMRect();
  return [x, width];
};

it('lets users drag the window up to the ends of the range', () => {
  draw();
  expect(getWindowBox()).toEqual([100, 100]);
  // The first step is 10 pixels, or 100 units. The second would start the window at -40, so it
  // stops at 0. The third changes nothing and therefore reports nothing.
  drag(150, 160, 10, 5);
  expect(events).toEqual(['dropCallback', 'scrollPos 1100 2100', 'scrollPos 0 1000', 'scrollEnd 0 1000']);
  expect(getWindowBox()).toEqual([0, 100]);
  events = [];
  drag(50);
  expect(events).toEqual(['dropCallback']);
});

it('lets users drag an edge up to the end of the range, and close to the other edge', () => {
  draw();
  // Steps count from the press at 198: +50 gives 2500, +222 stops at 4000, and -148 stops at the
  // minimum size of 10 pixels, which is 100 units.
  drag(198, 248, 420, 50);
  expect(events).toEqual([
    'dropCallback',
    'rangeChanging 1000 2500',
    'rangeChanging 1000 4000',
    'rangeChanging 1000 1100',
    'rangeChange 1000 1100 1000 2000',
  ]);
  expect(drawing.host.querySelector('[class*="resizing"]')).toBeNull();
  events = [];
  // With zoom off the edges can't be resized, so a press at the same place drags the whole window
  // by 10 pixels.
  draw({ featuresOff: 'zoom' });
  drag(198, 208);
  expect(events[1]).toBe('scrollPos 1100 2100');
});

// The window is centered on the click: 280 - 50 = 230. From right to left positions are mirrored,
// so the window at 100 to 200 shows 2000 to 3000.
it.each([
  ['ltr', 280, 'scrollTime 2300 3300', 230],
  ['ltr', 10, 'scrollTime 0 1000', 0],
  ['rtl', 150, 'scrollTime 2000 3000', 100],
] as const)('moves the window to a click beside it (%s, %d)', (direction, x, event, start) => {
  // Must precede `draw`, since rendering fixes whether the track is mirrored.
  drawing.context.setReadingDirection(direction);
  draw();
  dispatchMouse('click', x);
  expect([events, getWindowBox()]).toEqual([[event], [start, 100]]);
});

it('shows the range that its owner sets, and keeps it at another size', () => {
  draw();
  overview.setViewportRange(2000, 2010);
  // The range is only 1 pixel wide, but the window keeps its minimum size of 10.
  expect(getWindowBox()).toEqual([200, 10]);
  overview.setViewportRange(2000, 1000);
  overview.setViewportRange(3000, 4000);
  expect(getWindowBox()).toEqual([300, 100]);
  // Without options, the strip keeps the range that was set last instead of returning to `x1` and
  // `x2`.
  overview.render(undefined, 200, 60);
  expect(getWindowBox()).toEqual([150, 50]);
  expect(events).toEqual([]);
});

it('lets subclasses add content that is drawn below the borders and receives pointer events', () => {
  class Marked extends Overview {
    readonly marker = new Rect(drawing.context, 300, 10, 20, 20, 'mark');
    readonly inside = new Rect(drawing.context, 140, 20, 20, 20, 'inside');

    protected override renderData(width: number, height: number) {
      // The window is added here, so content on top of it has to follow.
      super.renderData(width, height);
      this.inside.setInvisibleFill();
      this.addToWindow(this.inside);
    }

    protected override Parse(given: OverviewOptions) {
      return {
        ...super.Parse(given),
        timeAxisInfo: { ticks: [0, 3900].map((time) => ({ time, label: `Time ${time}` })) },
        formattedTimeRanges: [{ rs: '2500', re: '3000', c: 'red' }],
      };
    }
  }
  const marked = new Marked(
    drawing.context,
    (event) => (events = [...events, event.type === 'overview' && event.subtype]),
  );
  overview = marked;
  drawing.context.getStage().addChild(marked);
  marked.render({ ...options, currentTime: 5000 }, 400, 60);
  // Inserts the marker just before the six borders, which must remain the last children.
  marked.addChildAt(marked.marker, marked.getNumChildren() - Overview._lastChildIndex);
  const ids = Array.from({ length: marked.getNumChildren() }, (_, index) => marked.getChildAt(index)?.getId());
  expect(ids.slice(-7)).toEqual(['mark', 'lh', 'rh', 'ltb', 'rtb', 'bb', 'tb']);
  // The current time of 5000 is beyond `xMax`, so a horizontal strip doesn't draw it.
  expect([ids.includes('ocd'), ids.includes('label0'), ids.includes('label1')]).toEqual([false, true, false]);
  const range = marked.getChildAt(ids.indexOf('ftr'));
  expect([range && marked.isMovable(range), marked.isMovable(marked.marker)]).toEqual([true, false]);
  expect(document.elementFromPoint(150, 30)).toBe(marked.inside.getElem());
  // The press hits the added node, not the window, but still drags because the point lies within
  // the window.
  drag(150, 160);
  expect(events).toEqual(['dropCallback', 'scrollPos', 'scrollEnd']);
});
