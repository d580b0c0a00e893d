/*
 * Sends real browser events to small charts of three circles and checks how their event managers
 * respond. A `Chart` creates a `Manager`, listens on itself and registers a `Dot` as the peer of
 * each circle. Input then travels from a circle's element or the host to the manager, which
 * reports selections through its callback into `events` and calls hooks that write to `calls`.
 * Nested or neighbouring charts share both lists, so these also show the order in which managers
 * respond. The clock is simulated, so delayed clicks arrive just when a test advances it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import * as toolkit from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

/**
 * These constants hold just the values. Types are written as `toolkit.Circle` and so on, because
 * destructuring a namespace doesn't bring its types along.
 */
const { Agent, Circle, Container, EventManager, KeyboardHandler, Rectangle, SelectionHandler } = toolkit;

const drawing = useDrawing();
let events: toolkit.ComponentEvent[];
let calls: string[];
let charts: Chart[];

beforeEach(() => {
  vi.useFakeTimers();
  // Must come before a chart is created, because a manager reads the device type once, during its
  // construction. Also undoes the setting of a preceding touch test.
  Agent.setTouchDevice(false);
  [events, calls, charts] = [[], [], []];
});

afterEach(() => {
  // Charts end before the real clock returns, so a click that is still waiting is cancelled on the
  // same simulated clock that it was waiting for.
  for (const chart of charts) chart.end();
  vi.useRealTimers();
});

/**
 * Peer for one circle. Its ID is its index, so the first dot has the ID 0, which must count as a
 * valid ID in selections. A redraw creates new dots with the same IDs, but without selection or
 * focus mark.
 */
class Dot implements toolkit.Peer {
  readonly node: toolkit.Circle;
  readonly #chart: Chart;
  readonly #index: number;
  #isSelected = false;
  #hasKeyboard = false;

  constructor(chart: Chart, index: number) {
    this.#chart = chart;
    this.#index = index;
    this.node = new Circle(drawing.context, 20 + 40 * index, 20, 15);
  }

  getId = () => this.#index;
  isSelectable = () => true;
  isSelected = () => this.#isSelected;
  /**
   * Asks the chart on each call, so a test can still switch double clicks on after the chart has
   * been constructed.
   */
  isDoubleClickable = () => this.#chart.isDoubleClickable;
  getDatatip = () => `${this.#chart.name} ${this.#index}`;
  getDisplayables = () => [this.node];
  /**
   * Encloses the circle: the dot with index 2 has its center at x = 100 and a radius of 15, so the
   * box begins at 85 and is 30 wide.
   */
  getKeyboardBoundingBox = () => new Rectangle(5 + 40 * this.#index, 5, 30, 30);
  getTargetElem = () => this.node.getElem();
  isShowingKeyboardFocusEffect = () => this.#hasKeyboard;
  /**
   * After a click, the manager moves the keyboard focus to the returned peer, so a clicked dot
   * returns itself. For other events, the next dot is chosen from the chart's current dots.
   */
  getNextNavigable = (event: toolkit.BaseEvent) =>
    event.type === 'click' ? this : KeyboardHandler.getNextNavigable<Dot>(this, event, this.#chart.dots);

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
  }

  showKeyboardFocusEffect(): void {
    this.#hasKeyboard = true;
  }

  hideKeyboardFocusEffect(): void {
    this.#hasKeyboard = false;
  }
}

/**
 * Arrow keys select the dot that they reach, unless Ctrl is held. Ctrl+Space (key code 32) changes
 * the selection of the focused dot without moving.
 */
class Keys extends KeyboardHandler {
  override isMultiSelectEvent({ keyCode, ctrlKey }: toolkit.KeyboardEvent): boolean {
    return keyCode === 32 && ctrlKey;
  }

  override isSelectionEvent(event: toolkit.KeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }
}

class Manager extends EventManager<Chart> {
  /**
   * Runs before the click changes the selection, and before a tap shows the hover effect. A tap on
   * dot 1 therefore records "click 20" and then "over 1".
   */
  protected override OnClickInternal({ pageX }: toolkit.MouseEvent): void {
    calls.push(`click ${pageX}`);
  }

  protected override OnDblClickInternal(): void {
    calls.push('double click');
  }

  override ProcessRolloverEvent(_event: toolkit.BaseEvent, peer: toolkit.Peer, isOver: boolean): void {
    calls.push(`${isOver ? 'over' : 'out'} ${peer.getId?.()}`);
  }

  /**
   * Called from `addListeners`, so the chart's options must already be set by then.
   */
  protected override isDndSupported(): boolean {
    return this.getComponent()?.getOptions().dnd !== undefined;
  }

  /**
   * Without a pressed dot the result is undefined, which means that nothing can be dragged.
   * Otherwise it's the key of the matching entry in `dnd.drag`.
   */
  override GetDragSourceType(): string | undefined {
    return this.DragSource?.getDragObject() && 'items';
  }

  override GetDragDataContexts(): unknown {
    return [{ id: this.DragSource?.getDragObject()?.getId?.() }];
  }

  override GetDropOffset(): toolkit.Point {
    return new toolkit.Point(-3, 4);
  }

  override GetDropTargetType(): string {
    return 'plotArea';
  }

  protected override ShowDropEffect(): void {
    calls.push('can be dropped');
  }

  /**
   * Also runs for rejected targets, because the inherited `ShowRejectedDropEffect` calls it.
   */
  protected override ClearDropEffect(): void {
    calls.push('no effect');
  }
}

class Chart extends Container {
  readonly name: string;
  isDoubleClickable = false;
  dots: readonly Dot[] = [];
  readonly manager: toolkit.EventManager<Chart>;
  readonly #options: toolkit.BaseOptions;

  /**
   * The order matters. Options come before `addListeners`, which reads them to decide about drag
   * and drop. The manager comes before `draw`, which registers the dots with it. The initial focus
   * comes last, because there is no dot before the first drawing; it is stored without marking the
   * dot.
   */
  constructor(name: string, parent: toolkit.Container, options: toolkit.BaseOptions = {}) {
    super(drawing.context);
    this.name = name;
    this.#options = options;
    parent.addChild(this);
    this.manager = new Manager(drawing.context, (event) => events.push(event), this);
    this.manager.addListeners(this);
    this.manager.setSelectionHandler(new SelectionHandler('m'));
    this.manager.setKeyboardHandler(new Keys(this.manager));
    this.draw();
    this.manager.setFocus(this.dots[0]);
    charts.push(this);
  }

  /**
   * Replaces the circles and their peers, as a redraw of a component does. Nested charts stay,
   * because just the circles of the previous dots are removed.
   */
  draw(): void {
    for (const dot of this.dots) dot.node.removeFromParent();
    this.dots = [0, 1, 2].map((index) => new Dot(this, index));
    for (const dot of this.dots) {
      this.addChild(dot.node);
      this.manager.associate(dot.node, dot);
    }
  }

  getOptions(): toolkit.BaseOptions {
    return this.#options;
  }

  /**
   * May run twice for one chart, since a test can call it before the cleanup does. The second call
   * finds no listeners left to remove.
   */
  end(): void {
    this.manager.removeListeners(this);
    this.manager.destroy();
  }
}

const elementOf = (chart: Chart, index: number) => chart.dots[index]?.node.getElem() ?? drawing.host;

/**
 * The event goes straight to the element, so the coordinates don't decide which dot is hit. With
 * the default of 20 for every dot, successive events look like a resting mouse; tests pass another
 * `clientX` to move it.
 */
function dispatchMouse(chart: Chart, index: number, type: string, init: MouseEventInit = {}): void {
  elementOf(chart, index).dispatchEvent(
    new MouseEvent(type, { bubbles: true, cancelable: true, clientX: 20, ...init }),
  );
}

/** Returns whether the browser may still handle the key. */
function press(key: string, keyCode: number, init: KeyboardEventInit = {}, type = 'keydown'): boolean {
  return drawing.host.dispatchEvent(
    new KeyboardEvent(type, { key, keyCode, bubbles: true, cancelable: true, ...init }),
  );
}

const getTooltipText = () => {
  const manager = drawing.context.getTooltipManager();
  return manager.isShown() ? manager.getTooltipElem().textContent : undefined;
};
const getMarkedIndex = (chart: Chart) => chart.dots.findIndex((dot) => dot.isShowingKeyboardFocusEffect());

describe('mouse', () => {
  // The time is counted from the previous step, not from the start. With waits of 0, 300 and 0,
  // the "dblclick" comes 300 ms after the first click.
  type Step = [afterMs: number, type: string, x: number];
  it.each<[string, Step[], string[]]>([
    ['one click after a delay', [[0, 'click', 5]], ['click 5']],
    [
      'a double click',
      [
        [0, 'click', 5],
        [200, 'click', 5],
        [0, 'dblclick', 5],
      ],
      ['double click'],
    ],
    [
      'two slow clicks',
      [
        [0, 'click', 5],
        [300, 'click', 5],
        [0, 'dblclick', 5],
      ],
      ['click 5', 'click 5'],
    ],
    [
      'two clicks side by side',
      [
        [0, 'click', 5],
        [100, 'click', 6],
        [0, 'dblclick', 6],
      ],
      ['click 5', 'click 6'],
    ],
  ])('reports %s for an item that can be double-clicked', (_what, steps, expected) => {
    const chart = new Chart('chart', drawing.context.getStage());
    chart.isDoubleClickable = true;
    for (const [wait, type, clientX] of steps) {
      vi.advanceTimersByTime(wait);
      dispatchMouse(chart, 0, type, { clientX });
    }
    // A single click must still be waiting at this point. A double click is exempt, because it's
    // reported as soon as "dblclick" arrives.
    if (expected[0] !== 'double click') expect(calls).not.toEqual(expected);
    vi.advanceTimersByTime(250);
    expect(calls).toEqual(expected);
  });

  it('selects the item of the first click, even if it is redrawn and a second click hits another item', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    chart.isDoubleClickable = true;
    dispatchMouse(chart, 0, 'click');
    // Both clicks are at x = 20, so they could belong to a double click. As no "dblclick" follows,
    // just the first one takes effect.
    dispatchMouse(chart, 1, 'click');
    // Removes the clicked circle while its click is waiting. The manager then has to find the new
    // circle that stands for the same shape, or the click would be lost.
    chart.draw();
    vi.advanceTimersByTime(250);
    expect(events).toEqual([{ type: 'selection', selection: [0] }]);
  });

  it('reports a selection immediately for items without a double click', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    dispatchMouse(chart, 0, 'click');
    dispatchMouse(chart, 2, 'click', { ctrlKey: true });
    // Dot 2 is already selected, so this click adds no third event.
    dispatchMouse(chart, 2, 'click');
    expect(events).toEqual([
      { type: 'selection', selection: [0] },
      { type: 'selection', selection: [0, 2] },
    ]);
  });

  it('recognizes the item that the pointer has left, even if a part of it was removed under the pointer', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    const hideHoverEffect = vi.fn<() => void>();
    Object.assign(chart.dots[1] ?? {}, { hideHoverEffect });
    dispatchMouse(chart, 1, 'mouseover', { relatedTarget: elementOf(chart, 1) });
    expect(hideHoverEffect).not.toHaveBeenCalled();
    // No "mouseout" is sent for dot 1. The manager has to conclude from `relatedTarget` that the
    // pointer has left it.
    dispatchMouse(chart, 2, 'mouseover', { relatedTarget: elementOf(chart, 1) });
    expect(hideHoverEffect).toHaveBeenCalledOnce();
  });

  it('shows only the tooltip of the innermost component, until the pointer leaves the item or the user presses Escape', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    const legend = new Chart('legend', chart);
    // For the outer manager, everything in the legend now represents its dot 0. An event on legend
    // dot 1 thus gives "over 1" from the legend and then "over 0" from the chart, but the tooltip
    // of the legend prevents a second one.
    chart.manager.associate(legend, chart.dots[0]);
    dispatchMouse(legend, 1, 'mouseover');
    dispatchMouse(legend, 1, 'mousemove');
    expect([getTooltipText(), calls]).toEqual(['legend 1', ['over 1', 'over 0']]);
    dispatchMouse(legend, 1, 'mouseout', { relatedTarget: elementOf(legend, 1) });
    expect(getTooltipText()).toBe('legend 1');
    expect(press('Escape', 27)).toBe(false);
    expect(getTooltipText()).toBeUndefined();
    dispatchMouse(legend, 1, 'mousemove');
    // Hides the tooltip without the managers. Escape then has nothing to close, so the browser may
    // handle it.
    drawing.context.hideTooltips();
    expect(press('Escape', 27)).toBe(true);
    dispatchMouse(legend, 1, 'mousemove');
    dispatchMouse(legend, 1, 'mouseout', { relatedTarget: document.body });
    expect([getTooltipText(), calls.slice(2)]).toEqual([undefined, ['out 1', 'out 0']]);
  });

  it('shows the tooltip of an item whose hover effect puts it into another group, even if the pointer stops', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    dispatchMouse(chart, 1, 'mouseover');
    // Browsers send this event to the old group.
    elementOf(chart, 1).parentElement?.dispatchEvent(new MouseEvent('mousemove', { bubbles: true, clientX: 20 }));
    expect(getTooltipText()).toBeUndefined();
    // Same position and same dot as before, with no "mousemove" for the dot in between. The
    // manager treats this as the missing movement and shows the tooltip.
    dispatchMouse(chart, 1, 'mouseover');
    expect(getTooltipText()).toBe('chart 1');
  });

  it('keeps the tooltip of an item that is drawn again, until the pointer leaves it or the user presses Escape', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    // Imitates the effects of a redraw: the tooltip disappears, and the browser sends "mouseover"
    // for the unmoved pointer. The manager still remembers the tooltip's position, so it can show
    // it again.
    const redraw = () => {
      drawing.context.hideTooltips();
      dispatchMouse(chart, 1, 'mouseover');
    };
    dispatchMouse(chart, 1, 'mousemove');
    redraw();
    expect(getTooltipText()).toBe('chart 1');
    document.body.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }));
    expect(getTooltipText()).toBeUndefined();
    dispatchMouse(chart, 1, 'mousemove');
    press('Escape', 27);
    redraw();
    expect(getTooltipText()).toBeUndefined();
  });

  it('keeps screen readers at the item with the keyboard focus if another one is drawn again under the mouse', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    drawing.context.setKeyboardFocusArray([chart]);
    dispatchMouse(chart, 2, 'mouseover');
    // Tells the manager that dot 2 has received its movement. The later "mouseover" then counts as
    // a redraw under a resting mouse.
    dispatchMouse(chart, 2, 'mousemove');
    drawing.host.dispatchEvent(new FocusEvent('focus'));
    press('Tab', 9, {}, 'keyup');
    const update = vi.spyOn(chart.manager, 'UpdateActiveElement');
    dispatchMouse(chart, 2, 'mouseover');
    // The hover first reports dot 2, so the last call is what matters: it returns screen readers
    // to the focused dot 0.
    expect(update.mock.lastCall?.[0]).toBe(chart.dots[0]);
    drawing.host.dispatchEvent(new FocusEvent('blur'));
  });
});

describe('touch', () => {
  it('selects a tapped item and shows its tooltip until the next touch, and treats a second tap as a double click, even after a redraw', () => {
    Agent.setTouchDevice(true);
    const chart = new Chart('chart', drawing.context.getStage());
    dispatchMouse(chart, 1, 'click');
    expect([getTooltipText(), events, calls]).toEqual([
      'chart 1',
      [{ type: 'selection', selection: [1] }],
      ['click 20', 'over 1'],
    ]);
    document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    expect([getTooltipText(), calls.at(-1)]).toEqual([undefined, 'out 1']);
    // The second tap hits a new peer object with the same ID, so taps can't be matched by object
    // identity.
    chart.draw();
    dispatchMouse(chart, 1, 'click');
    expect(calls.at(-1)).toBe('double click');
  });
});

describe('keyboard', () => {
  it.each(['a computer', 'a tablet'])(
    'moves between items with arrow keys, and between parts with Tab, on %s',
    (device) => {
      Agent.setTouchDevice(device === 'a tablet');
      const [chart, legend] = [
        new Chart('chart', drawing.context.getStage()),
        new Chart('legend', drawing.context.getStage()),
      ];
      drawing.context.setKeyboardFocusArray([chart, legend]);
      const getFocusState = () => [getMarkedIndex(chart), getMarkedIndex(legend), getTooltipText()];
      drawing.host.dispatchEvent(new FocusEvent('focus'));
      expect(getFocusState()).toEqual([-1, -1, undefined]);
      expect(press('Tab', 9)).toBe(false);
      expect(getFocusState()).toEqual([0, -1, 'chart 0']);
      expect(press('ArrowRight', 39)).toBe(false);
      expect(press(' ', 32, { ctrlKey: true })).toBe(false);
      expect(press('ArrowRight', 39, { shiftKey: true })).toBe(false);
      expect(getFocusState()).toEqual([2, -1, 'chart 2']);
      // The first arrow key selects dot 1, Ctrl+Space deselects it, and Shift with the arrow key
      // adds dot 2 to the empty selection.
      expect(events.map((event) => event.type === 'selection' && event.selection)).toEqual([[1], [], [2]]);
      expect(press('Tab', 9)).toBe(false);
      expect(getFocusState()).toEqual([-1, 0, 'legend 0']);
      // After the last part, Tab is left to the browser, so the focus can move out of the drawing.
      expect(press('Tab', 9)).toBe(true);
      expect([getMarkedIndex(chart), getMarkedIndex(legend)]).toEqual([-1, -1]);
      drawing.host.dispatchEvent(new FocusEvent('blur'));
    },
  );

  it('marks the focused item while the focus is in the drawing, and handles each press of Tab only once', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    drawing.context.setKeyboardFocusArray([chart]);
    drawing.host.dispatchEvent(new FocusEvent('focus'));
    // If the user tabs into the drawing, the key was pressed elsewhere and just its release
    // arrives here. That has to be enough to mark the dot.
    press('Tab', 9, {}, 'keyup');
    expect([getMarkedIndex(chart), getTooltipText()]).toEqual([0, 'chart 0']);
    drawing.host.dispatchEvent(new FocusEvent('blur'));
    expect([getMarkedIndex(chart), getTooltipText(), calls.at(-1)]).toEqual([-1, undefined, 'out 0']);
    drawing.host.dispatchEvent(new FocusEvent('focus'));
    press('Tab', 9);
    press('Tab', 9, {}, 'keyup');
    expect(getMarkedIndex(chart)).toBe(0);
    drawing.host.dispatchEvent(new FocusEvent('blur'));
  });

  it('prevents arrow keys from scrolling the page, and ignores other keys', () => {
    const chart = new Chart('chart', drawing.context.getStage());
    chart.manager.setKeyboardHandler(undefined);
    expect([press('ArrowDown', 40), press('a', 65), press('Tab', 9)]).toEqual([false, true, true]);
    chart.end();
    expect(press('ArrowDown', 40)).toBe(true);
  });
});

describe('drag and drop', () => {
  // The result has opposite meanings: true lets a "dragstart" begin the drag, whereas false for
  // "dragover" means that the target accepts the data.
  function drag(type: string, dataTransfer: DataTransfer): boolean {
    return drawing.host.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
  }

  it('drags the pressed item to a target that accepts its type', () => {
    const dragEnd = vi.fn();
    const drop = vi.fn();
    // The keys `items` and `plotArea` must match what the manager returns from `GetDragSourceType`
    // and `GetDropTargetType`.
    const dnd = {
      drag: { items: { dataTypes: ['application/Item', 'text/plain'], dragEnd } },
      drop: { plotArea: { dataTypes: 'application/Item', drop } },
    };
    const chart = new Chart('chart', drawing.context.getStage(), { dnd });
    const data = new DataTransfer();
    expect(drag('dragstart', data)).toBe(false);
    dispatchMouse(chart, 1, 'mousedown');
    expect(drag('dragstart', data)).toBe(true);
    // `DataTransfer` converts type names to lower case, so the data for "application/Item" is
    // found under this name.
    expect(data.getData('application/item')).toBe('[{"id":1}]');
    // The offset is available although this `DataTransfer` is empty, so it doesn't depend on the
    // transferred data during a drag. After "dragend", it is back to zero.
    expect(EventManager.readDropOffset(new DataTransfer())).toEqual(new toolkit.Point(-3, 4));
    expect([drag('dragover', data), drag('dragover', new DataTransfer())]).toEqual([false, true]);
    expect(calls).toEqual(['can be dropped', 'no effect']);
    drag('drop', data);
    drag('dragend', data);
    expect([drop, dragEnd].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
    expect(EventManager.readDropOffset(null)).toEqual(new toolkit.Point(0, 0));
    vi.advanceTimersByTime(0);
  });
});
