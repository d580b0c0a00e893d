/*
 * Drives TimeComponent in a real browser through a small subclass with a fixed canvas, and checks
 * which times are visible after wheel, key, mouse, touch and scrollbar input. The `draw` helper
 * builds a component on a shared drawing and logs its viewport events as rounded texts such as
 * '150-250'. Tests then dispatch DOM events on the background of the content and compare the
 * visible times with that log. `draw` must run before the other helpers, because they read the
 * shared `component`. Timers are faked, so time passes only when a test advances it.
 */
import {
  TimeComponent,
  TimeComponentEventManager,
  TimeComponentKeyboardHandler,
  type TimeComponentOptions,
} from 'kxs/kxplx-timecomponent';
import {
  Agent,
  BaseComponentDefaults,
  type ComponentEvent,
  Container,
  type Context,
  EventFactory,
  type MarqueeEvent,
  MarqueeHandler,
  type Point,
  Rect,
  SimpleScrollbar,
  SolidFill,
  Stroke,
} from 'kxs/kxplx-toolkit';
import { TimeAxis } from 'kxs/kxtimeaxis-toolkit';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { useDrawing } from '../../testing/drawing.testing.ts';

/** Keeps the numbers small: a range of 1000 ms, on a canvas of 500 px that begins at 20, 10. */
const defaultOptions: TimeComponentOptions = { start: 0, end: 1000, viewportStart: 100, viewportEnd: 200 };
/**
 * With the default options, 100 ms fill 500 px. The whole range of 1000 ms is then 5000 px long,
 * at 5 px per ms, and the expected times below follow from that scale.
 */
const [LENGTH, SIZE, LEFT, TOP] = [500, 100, 20, 10];

/**
 * SetOptions replaces rejected viewport times with ''. This turns them into undefined, so that
 * prepareViewportLength derives them from the range.
 */
const numberOf = (value: unknown) => (typeof value === 'number' ? value : undefined);

class Sample extends TimeComponent {
  readonly marquees: (MarqueeEvent | Point | undefined)[] = [];
  readonly bar = new SimpleScrollbar(this.getCtx(), (event, source) => this.HandleEvent(event, source));
  protected override readonly Defaults = new BaseComponentDefaults<TimeComponentOptions>({ mirel: {} });
  protected override EventManager: TimeComponentEventManager;
  readonly #axis = new TimeAxis(this.getCtx());

  /**
   * The event manager has to exist before the listeners and the keyboard handler are attached,
   * since both use it. Registering `bar` as the scrollbar along the time axis is what lets
   * HandleEvent tell it from other scrollbars.
   */
  constructor(context: Context, callback: (event: ComponentEvent) => void) {
    super(context, callback);
    this.EventManager = new SampleManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new TimeComponentKeyboardHandler(this.EventManager));
    this.setTimeDirScrollbar(this.bar);
  }

  /**
   * The order matters: the canvas length must be set before the content is measured, and the
   * content length before prepareViewportLength, which fits the visible times to both. Only then
   * is the position of the zoom canvas known.
   */
  override render(options?: TimeComponentOptions): void {
    super.render(options, LENGTH, SIZE);
    this.applyStyleValues();
    const range = { start: this._start, end: this._end, scale: 'seconds' };
    this.setContentLength(this.#axis.getPreferredLength(range, LENGTH));
    // Caps zooming at 10,000 px, which is 10 px per ms, so at least 50 ms stay visible. Tests
    // reach this limit by doubling the default length once.
    vi.spyOn(this.#axis, 'getMaxContentLength').mockReturnValue(10_000);
    this.prepareViewportLength();
    this._canvas = new Container(this.getCtx());
    this.addChild(this._canvas);
    this.renderTimeZoomCanvas(this._canvas);
    // Covers the whole content, so that there is an element under the pointer wherever the view
    // is. As the first child of the zoom canvas, it's the one that `getBackground` finds.
    const background = new Rect(this.getCtx(), 0, 0, this.getContentLength(), SIZE, 'ground');
    this.getTimeZoomCanvas()?.addChild(background);
    const button = { imageSize: 16, posX: 100 };
    this.renderZoomControls({
      zoomInProps: { ...button, class: 'kx-fwk-icon-plus', posY: 10 },
      zoomOutProps: { ...button, class: 'kx-fwk-icon-minus', posY: 50 },
    });
  }

  /**
   * Stores the visible times directly, as a side effect, because _applyParsedProperties in
   * TimeCanvas takes only the start and the end from the result.
   */
  protected override Parse({ start, end, viewportStart, viewportEnd }: TimeComponentOptions) {
    [this._viewStartTime, this._viewEndTime] = [numberOf(viewportStart), numberOf(viewportEnd)];
    return { start: numberOf(start), end: numberOf(end) };
  }

  override getTimeAxis(): TimeAxis {
    return this.#axis;
  }

  override hasValidOptions(): boolean {
    return this._end > this._start;
  }

  override applyStyleValues(): void {
    [this._canvasLength, this._canvasSize] = [LENGTH, SIZE];
    this.setStartXOffset(LEFT);
    this.setStartYOffset(TOP);
  }

  override createViewportChangeEvent() {
    return EventFactory.newTimelineViewportChangeEvent(
      String(this._viewStartTime),
      String(this._viewEndTime),
      'seconds',
    );
  }

  /**
   * Limits the length before the base class applies it, so the view is computed from a length that
   * can be drawn. Only callers that ask for it get a viewport event.
   */
  override handleZoomWheel(length: number, time?: number, position?: number, shouldReport = false): void {
    super.handleZoomWheel(this.limitContentLength(length), time, position);
    if (shouldReport) this.dispatchEvent(this.createViewportChangeEvent());
  }

  /**
   * The inherited method only works out the step, and the subclass has to apply it.
   * `zoomWheelDelta` is a factor for the current length: 2 turns 5000 px into 10,000 px.
   */
  override HandleMouseWheel(...args: Parameters<TimeComponent['HandleMouseWheel']>) {
    const step = super.HandleMouseWheel(...args);
    if (!step?.zoom) return step;
    const { zoomWheelDelta, zoomTime, zoomCompLoc } = step.zoom;
    this.handleZoomWheel(this.getContentLength() * zoomWheelDelta, zoomTime, zoomCompLoc, true);
    return step;
  }
}

class SampleManager extends TimeComponentEventManager<Sample> {
  #marquee: MarqueeHandler | undefined;

  /**
   * Returning undefined leaves the drag to panning. The handler is created once and keeps the
   * bounds of that moment, which is enough here because the canvas never changes its size.
   */
  override _getDragHandler(): MarqueeHandler | undefined {
    const component = this.getComponent();
    if (!component?.IsMarqueeEnabled()) return undefined;
    const bounds = component.getGraphicalAreaBounds();
    const look = { fill: new SolidFill('red'), stroke: new Stroke('red') };
    this.#marquee ??= new MarqueeHandler(component, bounds, bounds, look);
    return this.#marquee;
  }

  protected override ProcessMarqueeEvent(event: MarqueeEvent): void {
    this.getComponent()?.marquees.push(event);
  }
}

/**
 * The drawing is larger than the canvas, which covers 20 to 520 px across and 10 to 110 px down.
 * That leaves room for presses outside the content.
 */
const drawing = useDrawing(600, 200);
let component: Sample;
let events: string[];

// Touch tests switch the agent to a touch device, so the setting is reset before each test.
beforeEach(() => {
  vi.useFakeTimers();
  Agent.setTouchDevice(false);
  events = [];
});

afterEach(() => {
  component.destroy();
  vi.useRealTimers();
});

/**
 * Given options override the defaults one by one: a test that passes only `viewportStart: 0` still
 * ends its view at 200.
 */
function draw(options: Partial<TimeComponentOptions> = {}): Sample {
  component = new Sample(drawing.context, (event) => {
    if (event.type === 'viewportChange' && 'viewportStart' in event) {
      events.push([event.viewportStart, event.viewportEnd].map((time) => Math.round(Number(time))).join('-'));
    }
  });
  drawing.context.getStage().addChild(component);
  component.render({ ...defaultOptions, ...options });
  return component;
}

/**
 * An undefined time becomes -1, which can't be confused with a time in the range.
 */
const getVisibleTimes = () =>
  [component.getViewportStartTime(), component.getViewportEndTime()].map((time) => Math.round(time ?? -1));
const getBackground = (): Element => component.getTimeZoomCanvas()?.getChildAt(0)?.getElem() ?? drawing.host;
const mouse = (type: string, x: number, init: MouseEventInit = {}) =>
  getBackground().dispatchEvent(
    new MouseEvent(type, { clientX: x, clientY: 50, bubbles: true, cancelable: true, ...init }),
  );

// The start may equal the start of the range but not its end, and the reverse holds for the end.
// Each bound is checked on its own: with 'soon' as the start, the end of 200 survives.
it.each<[string, TimeComponentOptions, readonly unknown[]]>([
  ['from its start to its end', { viewportStart: 0, viewportEnd: 1000 }, [0, 1000]],
  ['after its end', { viewportStart: 1000, viewportEnd: 1001 }, ['', '']],
  ['before its start', { viewportStart: -1, viewportEnd: 0 }, ['', '']],
  ['not a time', { viewportStart: 'soon' }, ['', 200]],
])('accepts a viewport only inside the range: %s', (_, options, expected) => {
  const { viewportStart, viewportEnd } = draw(options).getOptions();
  expect([viewportStart, viewportEnd]).toEqual(expected);
});

it("zooms around the pointer with the wheel, and scrolls the page only if a new turn of the wheel can't zoom", () => {
  draw();
  let timeStamp = 0;
  /** Returns whether the event was kept from scrolling the page. */
  const turnWheel = (lines: number, pause = 0) => {
    // Time advances only by the given pause. Events without a pause therefore belong to the same
    // turn of the wheel.
    timeStamp += pause;
    const event = new WheelEvent('wheel', { clientX: LEFT + 250, clientY: 50, bubbles: true, cancelable: true });
    // Synthetic events don't calculate these older fields from the others.
    const fields = { timeStamp, deltaY: lines, deltaMode: 1, wheelDeltaX: undefined, wheelDeltaY: undefined };
    // These fields are read-only getters on the prototype, so plain assignment wouldn't work. Own
    // properties hide them.
    for (const [name, value] of Object.entries(fields)) Object.defineProperty(event, name, { value });
    getBackground().dispatchEvent(event);
    return event.defaultPrevented;
  };
  // The pointer is 250 px into the canvas, at time 150. Doubling the length to 10,000 px halves
  // the visible span to 50 ms around it: 125 to 175.
  expect([turnWheel(-50), getVisibleTimes(), events]).toEqual([true, [125, 175], ['125-175']]);
  expect([turnWheel(49.9), turnWheel(49), getVisibleTimes()]).toEqual([true, true, [0, 1000]]);
  // The whole range is visible, so zooming out further does nothing. The first event still belongs
  // to the turn that zoomed and is kept from the page. After a pause, a new turn scrolls the page,
  // and keeps doing so even when its direction changes, until another pause.
  expect([turnWheel(1), turnWheel(1, 1000), turnWheel(-1), turnWheel(-1, 1000)]).toEqual([true, false, false, true]);
});

it('zooms by buttons and keys up to the limits, and disables the buttons there', () => {
  draw();
  const areButtonsDisabled = () =>
    [...drawing.host.querySelectorAll('.kx-plx-button-outlined')].map((one) => one.classList.contains('kx-disabled'));
  const press = (keyCode: number, shiftKey = false) => {
    drawing.host.dispatchEvent(new KeyboardEvent('keydown', { keyCode, shiftKey, bubbles: true, cancelable: true }));
  };
  // Keys reach the component only once it's in the focus order and the drawing has received focus.
  drawing.context.setKeyboardFocusArray([component]);
  drawing.host.dispatchEvent(new FocusEvent('focus'));
  expect(areButtonsDisabled()).toEqual([false, false]);
  // Key 187 is plus. The length grows by half to 7500 px, so 66.7 ms stay visible around 150: from
  // 116.7 to 183.3.
  press(187);
  expect(events).toEqual(['117-183']);
  // Another step would give 11,250 px, so the limit of 10,000 px applies and the zoom-in button,
  // the first in the document, is disabled.
  for (let count = 0; count < 3; count++) press(187);
  expect([component.getContentLength(), areButtonsDisabled()]).toEqual([10_000, [true, false]]);
  // Shift and Page Down move the view along the time axis by a quarter of the visible 50 ms, from
  // 125 to 137.5.
  press(34, true);
  expect(component.getViewportStartTime()).toBeCloseTo(137.5);
  for (let count = 0; count < 9; count++) press(189);
  expect([getVisibleTimes(), areButtonsDisabled()]).toEqual([
    [0, 1000],
    [false, true],
  ]);
});

describe('a drag', () => {
  it('moves the content, and reports the new viewport once', () => {
    draw();
    mouse('mousedown', 300);
    mouse('mousemove', 200);
    // The pointer is now 250 px left of the press, which is 50 ms at 5 px per ms. Nothing is
    // reported until the button is released.
    mouse('mousemove', 50);
    expect([getVisibleTimes(), events]).toEqual([[150, 250], []]);
    mouse('mouseup', 50);
    expect(events).toEqual(['150-250']);
    vi.advanceTimersByTime(100);
  });

  it('continues when new data arrives', () => {
    draw();
    mouse('mousedown', 300);
    mouse('mousemove', 200);
    // Drawing again restores the view of 100 to 200 during the drag. The result still counts the
    // full 250 px from the press. Adding only the last 150 px to the restored view would give 130
    // to 230.
    component.render({ ...defaultOptions });
    mouse('mousemove', 50);
    mouse('mouseup', 50);
    expect([getVisibleTimes(), events]).toEqual([[150, 250], ['150-250']]);
    vi.advanceTimersByTime(100);
  });

  it('is ignored with another button, outside the content, while suspended, or if panning is disabled', () => {
    draw();
    // Emptying the log with `splice` keeps a reported drag from counting for the next call.
    const isDragHandled = (x: number, init?: MouseEventInit) => {
      mouse('mousedown', x, init);
      mouse('mousemove', x - 50);
      mouse('mouseup', x - 50);
      vi.advanceTimersByTime(100);
      return events.splice(0).length > 0;
    };
    component.SetPanningEnabled(false);
    const whileSuspended = isDragHandled(300);
    component.SetPanningEnabled(true);
    // The press at 5 is left of the canvas although its target is the background, so the position
    // decides. The final drag succeeds in the same state, which shows that the refusals before it
    // have their own causes.
    expect([whileSuspended, isDragHandled(300, { button: 2 }), isDragHandled(5), isDragHandled(300)]).toEqual([
      false,
      false,
      false,
      true,
    ]);
    component.render({ ...defaultOptions, dragMode: 'select' });
    component.SetPanningEnabled(true);
    expect(isDragHandled(300)).toBe(false);
    // An end of 0 leaves an empty range, for which `hasValidOptions` returns false.
    component.render({ ...defaultOptions, end: 0 });
    expect(isDragHandled(300)).toBe(false);
  });

  it('draws a marquee if several items can be selected', () => {
    draw({ dragMode: 'select', selectionMode: 'multiple' });
    mouse('mousedown', 300);
    mouse('mousemove', 200);
    mouse('mouseup', 200);
    vi.advanceTimersByTime(100);
    // The drag runs leftwards from 300 to 200, so the rectangle has to begin at the smaller
    // position, with a positive width.
    expect(component.marquees).toMatchObject([
      { subtype: 'start' },
      { subtype: 'move' },
      { subtype: 'end', x: 200, w: 100 },
    ]);
    expect(getVisibleTimes()).toEqual([100, 200]);
  });
});

describe('touch', () => {
  type Place = readonly [x: number, y: number];
  // A plain number is a position at a height of 50. The index serves as the identifier, so a
  // finger must keep its place in the list from one event to the next.
  const touch = (type: string, target: Element, ...places: readonly (number | Place)[]) => {
    const touches = places.map((place, identifier) => {
      const [clientX, clientY] = typeof place === 'number' ? [place, 50] : place;
      return new Touch({ identifier, target, clientX, clientY, pageX: clientX, pageY: clientY });
    });
    const event = new TouchEvent(type, {
      touches: type === 'touchend' ? [] : touches,
      changedTouches: touches,
      bubbles: true,
      cancelable: true,
    });
    target.dispatchEvent(event);
    return event.defaultPrevented;
  };

  it('keeps panning when the touched element is removed', () => {
    Agent.setTouchDevice(true);
    draw();
    const target = getBackground();
    // A press alone must stay a tap.
    expect(touch('touchstart', target, 300)).toBe(false);
    expect(touch('touchmove', target, 200)).toBe(true);
    // Browsers send the events of a touch to the element where it began, even after its removal.
    // They no longer bubble to the host then, so listeners there would miss them.
    target.remove();
    touch('touchmove', target, 50);
    expect(getVisibleTimes()).toEqual([150, 250]);
    touch('touchend', target, 50);
    expect(events).toEqual(['150-250']);
  });

  it('pans even after the finger has rested next to the items', () => {
    Agent.setTouchDevice(true);
    draw();
    touch('touchstart', getBackground(), 300);
    vi.advanceTimersByTime(500);
    touch('touchmove', getBackground(), 200);
    expect(getVisibleTimes()).toEqual([120, 220]);
    touch('touchend', getBackground(), 200);
  });

  it("scrolls the page if the content can't move with the finger", () => {
    Agent.setTouchDevice(true);
    draw({ viewportStart: 0 });
    const areMovesHandled = ([fromX, fromY]: Place, ...moves: readonly Place[]) => {
      const target = getBackground();
      touch('touchstart', target, [fromX, fromY]);
      const areHandled = moves.map((place) => touch('touchmove', target, place));
      touch('touchend', target, moves.at(-1) ?? [fromX, fromY]);
      return areHandled;
    };
    // The second move is mostly vertical and gives the touch to the page. The third is horizontal
    // but comes too late to take it back.
    expect(areMovesHandled([300, 50], [300, 50], [302, 20], [100, 20])).toEqual([false, false, false]);
    // The view already starts at 0, so content can't follow a finger to the right. Turning left
    // within the same touch doesn't start a pan either.
    expect(areMovesHandled([300, 50], [400, 50], [100, 50])).toEqual([false, false]);
    expect([getVisibleTimes(), events]).toEqual([[0, 200], []]);
    // A drag that has moved the content keeps the touch, even at the end of the range.
    expect(areMovesHandled([300, 50], [200, 50], [400, 50], [450, 50])).toEqual([true, true, true]);
  });

  it('keeps the times under both fingers while pinching', () => {
    Agent.setTouchDevice(true);
    draw();
    const target = getBackground();
    touch('touchstart', target, LEFT + 200);
    // The fingers are at offsets 200 and 300, over the times 140 and 160. Spreading them from 100
    // to 200 px doubles the length, and at 10 px per ms offset 150 shows 140 only if the view
    // starts at 125.
    touch('touchstart', target, LEFT + 200, LEFT + 300);
    touch('touchmove', target, LEFT + 150, LEFT + 350);
    expect([component.getContentLength(), getVisibleTimes()]).toEqual([10_000, [125, 175]]);
    touch('touchend', target, LEFT + 150);
    expect(events).toEqual(['125-175']);
  });
});

it('moves the content with the scrollbar along the time axis, but not with others', () => {
  draw();
  const move = EventFactory.newSimpleScrollbarEvent('end', 300, 400);
  component.HandleEvent(move, new SimpleScrollbar(drawing.context));
  expect(events).toEqual([]);
  component.HandleEvent(move, component.bar);
  // The content begins 300 ms before the view, which is 1500 px at 5 px per ms.
  expect([getVisibleTimes(), events, component.getRelativeStartPos()]).toEqual([[300, 400], ['300-400'], -1500]);
});

it('starts the content at the right edge in right-to-left layouts', () => {
  drawing.context.setReadingDirection('rtl');
  draw();
  // The relative position is the same as from left to right: 100 ms, or 500 px, before the view.
  // Mirrored, the left edge is at 500 - 5000 + 500 = -4000. Later times are on the left, so
  // dragging to the right reveals them.
  expect([component.getRelativeStartPos(), component.getAbsoluteStartPos()]).toEqual([-500, -4000]);
  mouse('mousedown', 50);
  mouse('mousemove', 300);
  mouse('mouseup', 300);
  vi.advanceTimersByTime(100);
  expect(getVisibleTimes()).toEqual([150, 250]);
});

it('limits a long range to the length that browsers can draw', () => {
  // Showing 1000 ms on 500 px would need a content of 5e11 px. The length is cut, which makes more
  // time visible, but the middle of the view has to stay within 50 ms of where it was.
  draw({ end: 1e12, viewportStart: 5e11, viewportEnd: 5e11 + 1000 });
  const [from = 0, to = 0] = getVisibleTimes();
  expect(component.getContentLength()).toBeLessThan(2 ** 25);
  expect((from + to) / 2).toBeCloseTo(5e11 + 500, -2);
});

it('announces changes in a single live region', () => {
  draw();
  component.renderAriaLiveRegion('one');
  // A second request keeps the existing region and its id, so the text ends up in 'one'.
  component.renderAriaLiveRegion('two');
  component.updateLiveRegionText('Moved');
  expect(
    [...drawing.host.querySelectorAll('[aria-live=assertive]')].map(({ id, textContent }) => [id, textContent]),
  ).toEqual([['one', 'Moved']]);
  component.removeAriaLiveRegion();
  expect(drawing.host.querySelector('[aria-live]')).toBeNull();
});
