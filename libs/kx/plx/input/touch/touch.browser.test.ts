/*
 * Plays touches, clicks and clock time against a board of three squares in a real browser, and
 * checks the hover effects, tooltips, selections, menu and drags that follow. Synthetic touches go
 * through the DOM to the listeners of the board's manager, and the squares and the manager's
 * callback append what reaches them to `events`, whose order the tests compare. Timers are fake,
 * so a finger rests only when a test advances the clock. Board and list are new for each test, but
 * the map of fingers that are down is shared, so a test has to lift what it put down.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as toolkit from '../../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';

/**
 * `TouchEvent` stays behind the `toolkit` prefix, because the bare name must keep meaning the
 * browser's class, which the tests construct too.
 */
const { Agent, Container, EventManager, Rect, SelectionHandler } = toolkit;

const drawing = useDrawing(300, 100);
/**
 * Callbacks read this variable when they fire, so a test can assign an empty array halfway and go
 * on recording.
 */
let events: string[];
let board: Board;

/** Square of 40 pixels, in a row with the others. */
class Square implements toolkit.Peer {
  readonly node: toolkit.Rect;
  readonly #index: number;
  #isSelected = false;

  constructor(index: number) {
    this.#index = index;
    // The squares cover x from 0 to 40, 50 to 90 and 100 to 140. So a touch at 20 hits square 0,
    // one at 70 hits square 1, and 250 is beside them all.
    this.node = new Rect(drawing.context, 50 * index, 0, 40, 40);
  }

  getId = () => this.#index;
  isSelectable = () => true;
  isSelected = () => this.#isSelected;
  getDatatip = () => `Square ${this.#index}`;
  getDisplayables = () => [this.node];
  showHoverEffect = () => void events.push(`over ${this.#index}`);
  hideHoverEffect = () => void events.push(`out ${this.#index}`);

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
  }
}

class Manager extends EventManager<Board> {
  override GetTouchResponse(): toolkit.TouchResponse {
    return this.getComponent()?.response ?? 'auto';
  }

  protected override isDndSupported(): boolean {
    return this.getComponent()?.isDraggable === true;
  }

  override GetDragSourceType(): string | undefined {
    // The name has to match the keys under `drag` and `drop` in the options of the drag test.
    // Without a dragged object the result is undefined.
    return this.DragSource?.getDragObject() && 'items';
  }

  override GetDragDataContexts(): unknown {
    return this.DragSource?.getDragObject()?.getId?.();
  }

  override GetDropTargetType(): string {
    return 'items';
  }
}

class Board extends Container {
  response: toolkit.TouchResponse = 'touchHold';
  isDraggable = false;
  readonly manager: toolkit.EventManager<Board>;

  constructor() {
    super(drawing.context);
    // The template joins the selected IDs with commas: 0 and 1 give "selected 0,1", and an empty
    // selection gives "selected " with nothing after the space.
    const record = (event: toolkit.ComponentEvent) =>
      events.push(event.type === 'selection' ? `selected ${event.selection}` : event.type);
    this.manager = new Manager(drawing.context, record, this);
    this.manager.setSelectionHandler(new SelectionHandler('m'));
    this.manager.addListeners(this);
    // Child positions equal the indexes, so `getChildAt(1)` finds square 1, and `getChildAt(3)`
    // finds nothing.
    for (const index of [0, 1, 2]) {
      const square = new Square(index);
      this.addChild(square.node);
      this.manager.associate(square.node, square);
    }
  }

  /**
   * `TapSelection` asks for confirmation only if there is a text for clearing; otherwise it would
   * clear several items at once. The drag test replaces this property.
   */
  getOptions = (): toolkit.BaseOptions => ({ translations: { labelClearSelection: 'Clear' } });
}

beforeEach(() => {
  // The fake clock comes before the board, so that no timer of the board can start on the real
  // one.
  vi.useFakeTimers();
  Agent.setTouchDevice(true);
  events = [];
  board = new Board();
  drawing.context.getStage().addChild(board);
});

afterEach(() => {
  board.manager.removeListeners(board);
  board.manager.destroy();
  vi.useRealTimers();
});

const activeTouches = new Map<number, Touch>();

/** Moves one finger. Returns whether the browser may still scroll or send a click. */
function dispatchTouch(type: 'start' | 'move' | 'end' | 'cancel', clientX: number, identifier = 1): boolean {
  // Browsers send all events of a touch to the element where it began, so later calls reuse the
  // stored target, even if it has left the document.
  const target = activeTouches.get(identifier)?.target ?? document.elementFromPoint(clientX, 20) ?? drawing.host;
  const touch = new Touch({ identifier, target, clientX, clientY: 20, pageX: clientX, pageY: 20 });
  // A lifted finger is missing from `touches` but present in `changedTouches`, as in a browser.
  // `isInitialTouch` depends on these lengths: a first finger gives 1 and 1, a second one 2 and 1.
  if (type === 'end' || type === 'cancel') activeTouches.delete(identifier);
  else activeTouches.set(identifier, touch);
  const init = { changedTouches: [touch], touches: [...activeTouches.values()], bubbles: true, cancelable: true };
  return target.dispatchEvent(new TouchEvent(`touch${type}`, init));
}

const getTooltipText = () => {
  const manager = drawing.context.getTooltipManager();
  return manager.isShown() ? manager.getTooltipElem().textContent : undefined;
};

it('lets a finger that rests on an item hover over it and others, until it is lifted', () => {
  dispatchTouch('start', 20);
  // Two pixels are within the tolerance of 3, so the finger still counts as resting, and its 200
  // ms run on from the first touch.
  expect(dispatchTouch('move', 22)).toBe(true);
  vi.advanceTimersByTime(199);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1);
  expect([events, getTooltipText()]).toEqual([['over 0'], 'Square 0']);
  expect(dispatchTouch('move', 70)).toBe(false);
  expect(getTooltipText()).toBe('Square 1');
  expect(dispatchTouch('end', 70)).toBe(false);
  expect([events, getTooltipText()]).toEqual([
    ['over 0', 'out 0', 'over 1', 'out 1', 'touchHoldRelease', 'selected 1'],
    undefined,
  ]);
});

it('keeps hovering when new data removes the item where the touch began', () => {
  dispatchTouch('start', 20);
  vi.advanceTimersByTime(200);
  // The removed element still receives the touch's events, but they no longer bubble to the board.
  board.getChildAt(0)?.removeFromParent();
  dispatchTouch('move', 70);
  expect(getTooltipText()).toBe('Square 1');
  dispatchTouch('end', 70);
  expect([events, getTooltipText()]).toEqual([
    ['over 0', 'out 0', 'over 1', 'out 1', 'touchHoldRelease', 'selected 1'],
    undefined,
  ]);
});

// At 50 ms the redraw comes before the finger has rested; at 500 ms it is already hovering.
it.each([50, 500])('selects the touched item even if new data redraws it after %i ms', (delay) => {
  const ids = ['first', 'second', 'third'];
  const draw = () => {
    board.removeChildren();
    for (const index of ids.keys()) {
      const square = new Square(index);
      // Like the items of charts, squares read their IDs from the current data.
      Object.assign(square, { getId: () => ids[index] });
      board.addChild(square.node);
      board.manager.associate(square.node, square);
    }
  };
  draw();
  dispatchTouch('start', 20);
  vi.advanceTimersByTime(delay);
  // Every ID moves up one place, so "first" is now at x 50 to 90 while the finger at 20 is over
  // "new". Selecting by position would pick the wrong item.
  ids.unshift('new');
  draw();
  vi.advanceTimersByTime(500);
  dispatchTouch('end', 20);
  expect(events.at(-1)).toBe('selected first');
});

it('selects the touched item even if the touch ends an animation that has moved it', () => {
  const endAnimation = () => board.getChildAt(0)?.setTranslate(0, 50);
  // Capturing on the document runs before listeners further down, so square 0 has already moved to
  // y 50 to 90 when they get the touch at y 20.
  document.addEventListener('touchstart', endAnimation, { capture: true, once: true });
  dispatchTouch('start', 20);
  vi.advanceTimersByTime(500);
  dispatchTouch('end', 20);
  expect(events.at(-1)).toBe('selected 0');
});

it('stops hovering when the component stops listening, for example while it redraws', () => {
  dispatchTouch('start', 20);
  vi.advanceTimersByTime(200);
  board.manager.removeListeners(board);
  expect([events, getTooltipText()]).toEqual([['over 0', 'out 0'], undefined]);
  // Nothing is checked after this; it takes the finger out of the shared map for the next test.
  dispatchTouch('end', 20);
});

it.each<[string, () => void]>([
  [
    'moves before it has rested',
    () => {
      dispatchTouch('start', 20);
      // Four pixels exceed the tolerance of 3.
      dispatchTouch('move', 24);
    },
  ],
  [
    'is joined by another one',
    () => {
      dispatchTouch('start', 20);
      dispatchTouch('start', 70, 2);
    },
  ],
  [
    'is canceled by the system',
    () => {
      dispatchTouch('start', 20);
      dispatchTouch('cancel', 20);
    },
  ],
])('lets the user scroll the page with a finger that %s', (_what, performGesture) => {
  performGesture();
  vi.advanceTimersByTime(300);
  // Deleting the current entry while iterating over a map's keys is allowed. After the cancel the
  // map is empty, so that case checks only `events`.
  for (const id of activeTouches.keys()) expect(dispatchTouch('end', 20, id)).toBe(true);
  expect(events).toEqual([]);
});

it('hovers immediately if items respond to the start of a touch, and leaves taps to the browser', () => {
  board.response = 'touchStart';
  dispatchTouch('start', 20);
  expect([events, getTooltipText()]).toEqual([['over 0'], 'Square 0']);
  expect(dispatchTouch('end', 20)).toBe(true);
  dispatchTouch('start', 20);
  expect(dispatchTouch('move', 70)).toBe(false);
  // `ToolkitTouchEvent` turns a cancel into a `touchend`, so hovering ends here as it does on
  // lifting.
  dispatchTouch('cancel', 70);
  expect(events).toEqual(['over 0', 'out 0', 'over 0', 'out 0', 'over 1', 'out 1']);
  events = [];
  dispatchTouch('start', 20);
  dispatchTouch('start', 70, 2);
  dispatchTouch('move', 10);
  for (const id of [1, 2]) dispatchTouch('end', 10, id);
  expect(events).toEqual(['over 0', 'out 0']);
});

it('adds tapped items to the selection, and asks before a tap beside the items clears several', () => {
  const tap = (at: number) => {
    const node = board.getChildAt(at) ?? board;
    // Low on the page, so that the menu doesn't cover the items.
    node.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true, clientY: 300 }));
  };
  const selections = () => events.filter((entry) => entry.startsWith('selected'));
  const getClearButton = () => document.querySelector<HTMLElement>('.kx-plx-action-menu > button');
  // The second tap on 0 removes it again, leaving 1 and then 1,2. Position 3 falls back to the
  // board, a tap beside the items, which opens the menu and selects nothing.
  for (const at of [0, 1, 0, 2, 3]) tap(at);
  expect(selections()).toEqual(['selected 0', 'selected 0,1', 'selected 1', 'selected 1,2']);
  expect(getClearButton()?.textContent).toBe('Clear');
  // A tap elsewhere closes the menu, and does nothing else.
  dispatchTouch('start', 20);
  dispatchTouch('end', 20);
  // This tap only uses up the mark that the closed menu left. The next touch and tap open the menu
  // again, as two items are still selected.
  tap(3);
  expect(drawing.context.getCustomTooltipManager().isShown()).toBe(false);
  dispatchTouch('start', 20);
  dispatchTouch('end', 20);
  tap(3);
  dispatchTouch('start', 250);
  dispatchTouch('end', 250);
  expect(drawing.context.getCustomTooltipManager().isShown()).toBe(false);
  // A new first touch resets that mark; otherwise the next tap would be swallowed and there would
  // be no button to click.
  dispatchTouch('start', 20);
  dispatchTouch('end', 20);
  tap(3);
  getClearButton()?.click();
  expect([selections().at(-1), selections().length]).toEqual(['selected ', 5]);
});

it('handles both fingers of a gesture together, and reports how far they spread', () => {
  const touches = board.manager.getTouchManager();
  const gestureData: unknown[] = [];
  for (const [id, x] of [
    [1, 20],
    [2, 120],
  ] as const) {
    dispatchTouch('start', x, id);
    touches.saveProcessedTouch(id, 'zoom', { move: () => gestureData.push(touches.getMultiTouchData([1, 2])) });
  }
  // Both fingers move in one event, from 20 and 120 to 0 and 140: the distance grows from 100 to
  // 140 and the center stays at 70. With finger 2 moved alone, the center would shift by 10. The
  // callback is saved for each finger, yet must run once.
  const movedTouches = [140, 0].map((clientX, at) => {
    const target = activeTouches.get(2 - at)?.target ?? drawing.host;
    return new Touch({ identifier: 2 - at, target, clientX, clientY: 20, pageX: clientX, pageY: 20 });
  });
  const event = new toolkit.TouchEvent(
    new TouchEvent('touchmove', { changedTouches: movedTouches, touches: movedTouches }),
  );
  touches.preEventBubble(event);
  touches.processAssociatedTouchMove(event, 'zoom');
  expect(gestureData).toEqual([{ dist: 140, dz: 40, cx: 70, cy: 20, dcx: 0, dcy: 0 }]);
  for (const id of [1, 2]) dispatchTouch('end', 20, id);
  expect(touches.getTouchIdsForObj('zoom')).toEqual([]);
});

it('lets users drag an item after resting a finger on it, and drop it where its type is accepted', () => {
  const onDragStart = vi.fn();
  const drop = vi.fn();
  const dnd = {
    drag: { items: { dataTypes: 'text/plain', dragStart: onDragStart } },
    drop: { items: { dataTypes: 'text/plain', drop } },
  };
  board.getOptions = () => ({ dnd });
  board.isDraggable = true;
  drawing.host.draggable = true;
  board.manager.removeListeners(board);
  board.manager.addListeners(board);
  dispatchTouch('start', 20);
  vi.advanceTimersByTime(200);
  dispatchTouch('move', 22);
  expect(onDragStart).not.toHaveBeenCalled();
  expect(dispatchTouch('move', 70)).toBe(false);
  expect([onDragStart.mock.calls.length, events.at(-1), getTooltipText()]).toEqual([1, 'out 1', undefined]);
  // Runs the timers that are already due, without moving the clock.
  vi.advanceTimersByTime(0);
  dispatchTouch('move', 72);
  expect(document.body.lastElementChild?.querySelector('svg.kx-drag')).toBeTruthy();
  // The item below is redrawn while the finger rests.
  const itemUnderFinger = document.elementFromPoint(72, 10);
  // The clone is an element that the manager has never seen, so the drop must not rely on the one
  // found during the last move.
  itemUnderFinger?.replaceWith(itemUnderFinger.cloneNode(true));
  dispatchTouch('end', 72);
  // On a scrolled page, an event without `view` has a wrong `pageX` and `pageY`.
  expect(drop.mock.calls.map(([event]) => [event.dataTransfer.getData('text/plain'), event.view])).toEqual([
    ['0', window],
  ]);
  // Lifting the finger after a drag removes the drag image and must not select anything, unlike
  // lifting it after hovering.
  expect([document.querySelector('svg.kx-drag'), events.some((entry) => entry.startsWith('selected'))]).toEqual([
    null,
    false,
  ]);
});
