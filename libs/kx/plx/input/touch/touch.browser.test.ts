import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as toolkit from '../../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';

const { Agent, Container, EventManager, Rect, SelectionHandler } = toolkit;

const drawing = useDrawing(300, 100);
let events: string[];
let board: Board;

/** Square of 40 pixels, in a row with the others. */
class Square implements toolkit.Peer {
  readonly node: toolkit.Rect;
  readonly #at: number;
  #isSelected = false;

  constructor(at: number) {
    this.#at = at;
    this.node = new Rect(drawing.context, 50 * at, 0, 40, 40);
  }

  getId = () => this.#at;
  isSelectable = () => true;
  isSelected = () => this.#isSelected;
  getDatatip = () => `Square ${this.#at}`;
  getDisplayables = () => [this.node];
  showHoverEffect = () => void events.push(`over ${this.#at}`);
  hideHoverEffect = () => void events.push(`out ${this.#at}`);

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
    const record = (event: toolkit.ComponentEvent) =>
      events.push(event.type === 'selection' ? `selected ${event.selection}` : event.type);
    this.manager = new Manager(drawing.context, record, this);
    this.manager.setSelectionHandler(new SelectionHandler('m'));
    this.manager.addListeners(this);
    for (const at of [0, 1, 2]) {
      const square = new Square(at);
      this.addChild(square.node);
      this.manager.associate(square.node, square);
    }
  }

  getOptions = (): toolkit.BaseOptions => ({ translations: { labelClearSelection: 'Clear' } });
}

beforeEach(() => {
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

const down = new Map<number, Touch>();

/** Moves one finger. Returns whether the browser may still scroll or send a click. */
function finger(type: 'start' | 'move' | 'end' | 'cancel', clientX: number, identifier = 1): boolean {
  const target = down.get(identifier)?.target ?? document.elementFromPoint(clientX, 20) ?? drawing.host;
  const touch = new Touch({ identifier, target, clientX, clientY: 20, pageX: clientX, pageY: 20 });
  if (type === 'end' || type === 'cancel') down.delete(identifier);
  else down.set(identifier, touch);
  const init = { changedTouches: [touch], touches: [...down.values()], bubbles: true, cancelable: true };
  return target.dispatchEvent(new TouchEvent(`touch${type}`, init));
}

const tip = () => {
  const manager = drawing.context.getTooltipManager();
  return manager.isShown() ? manager.getTooltipElem().textContent : undefined;
};

it('lets a finger that rests on an item hover over it and others, until it is lifted', () => {
  finger('start', 20);
  expect(finger('move', 22)).toBe(true);
  vi.advanceTimersByTime(199);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1);
  expect([events, tip()]).toEqual([['over 0'], 'Square 0']);
  expect(finger('move', 70)).toBe(false);
  expect(tip()).toBe('Square 1');
  expect(finger('end', 70)).toBe(false);
  expect([events, tip()]).toEqual([
    ['over 0', 'out 0', 'over 1', 'out 1', 'touchHoldRelease', 'selected 1'],
    undefined,
  ]);
});

it('keeps hovering when new data removes the item where the touch began', () => {
  finger('start', 20);
  vi.advanceTimersByTime(200);
  board.getChildAt(0)?.removeFromParent();
  finger('move', 70);
  expect(tip()).toBe('Square 1');
  finger('end', 70);
  expect([events, tip()]).toEqual([
    ['over 0', 'out 0', 'over 1', 'out 1', 'touchHoldRelease', 'selected 1'],
    undefined,
  ]);
});

it('stops hovering when the component stops listening, for example while it redraws', () => {
  finger('start', 20);
  vi.advanceTimersByTime(200);
  board.manager.removeListeners(board);
  expect([events, tip()]).toEqual([['over 0', 'out 0'], undefined]);
  finger('end', 20);
});

it.each<[string, () => void]>([
  [
    'moves before it has rested',
    () => {
      finger('start', 20);
      finger('move', 24);
    },
  ],
  [
    'is joined by another one',
    () => {
      finger('start', 20);
      finger('start', 70, 2);
    },
  ],
  [
    'is canceled by the system',
    () => {
      finger('start', 20);
      finger('cancel', 20);
    },
  ],
])('lets the user scroll the page with a finger that %s', (_what, act) => {
  act();
  vi.advanceTimersByTime(300);
  for (const id of down.keys()) expect(finger('end', 20, id)).toBe(true);
  expect(events).toEqual([]);
});

it('hovers immediately if items respond to the start of a touch, and leaves taps to the browser', () => {
  board.response = 'touchStart';
  finger('start', 20);
  expect([events, tip()]).toEqual([['over 0'], 'Square 0']);
  expect(finger('end', 20)).toBe(true);
  finger('start', 20);
  expect(finger('move', 70)).toBe(false);
  finger('cancel', 70);
  expect(events).toEqual(['over 0', 'out 0', 'over 0', 'out 0', 'over 1', 'out 1']);
  events = [];
  finger('start', 20);
  finger('start', 70, 2);
  finger('move', 10);
  for (const id of [1, 2]) finger('end', 10, id);
  expect(events).toEqual(['over 0', 'out 0']);
});

it('adds tapped items to the selection, and asks before a tap beside them clears several', () => {
  const tap = (at: number) => {
    const node = board.getChildAt(at) ?? board;
    // Low on the page, so that the menu doesn't cover the items.
    node.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true, clientY: 300 }));
  };
  const selections = () => events.filter((entry) => entry.startsWith('selected'));
  const clear = () => document.querySelector<HTMLElement>('.kx-plx-action-menu > button');
  for (const at of [0, 1, 0, 2, 3]) tap(at);
  expect(selections()).toEqual(['selected 0', 'selected 0,1', 'selected 1', 'selected 1,2']);
  expect(clear()?.textContent).toBe('Clear');
  // A tap elsewhere closes the menu, and does nothing else.
  finger('start', 20);
  finger('end', 20);
  tap(3);
  expect(drawing.context.getCustomTooltipManager().isShown()).toBe(false);
  finger('start', 20);
  finger('end', 20);
  tap(3);
  finger('start', 250);
  finger('end', 250);
  expect(drawing.context.getCustomTooltipManager().isShown()).toBe(false);
  finger('start', 20);
  finger('end', 20);
  tap(3);
  clear()?.click();
  expect([selections().at(-1), selections().length]).toEqual(['selected ', 5]);
});

it('handles both fingers of a gesture together, and reports how far they spread', () => {
  const touches = board.manager.getTouchManager();
  const spread: unknown[] = [];
  for (const [id, x] of [
    [1, 20],
    [2, 120],
  ] as const) {
    finger('start', x, id);
    touches.saveProcessedTouch(id, 'zoom', { move: () => spread.push(touches.getMultiTouchData([1, 2])) });
  }
  const both = [140, 0].map((clientX, at) => {
    const target = down.get(2 - at)?.target ?? drawing.host;
    return new Touch({ identifier: 2 - at, target, clientX, clientY: 20, pageX: clientX, pageY: 20 });
  });
  const event = new toolkit.TouchEvent(new TouchEvent('touchmove', { changedTouches: both, touches: both }));
  touches.preEventBubble(event);
  touches.processAssociatedTouchMove(event, 'zoom');
  expect(spread).toEqual([{ dist: 140, dz: 40, cx: 70, cy: 20, dcx: 0, dcy: 0 }]);
  for (const id of [1, 2]) finger('end', 20, id);
  expect(touches.getTouchIdsForObj('zoom')).toEqual([]);
});

it('lets users drag an item after resting a finger on it, and drop it where its type is accepted', () => {
  const dragged = vi.fn();
  const drop = vi.fn();
  const dnd = {
    drag: { items: { dataTypes: 'text/plain', dragStart: dragged } },
    drop: { items: { dataTypes: 'text/plain', drop } },
  };
  board.getOptions = () => ({ dnd });
  board.isDraggable = true;
  drawing.host.draggable = true;
  board.manager.removeListeners(board);
  board.manager.addListeners(board);
  finger('start', 20);
  vi.advanceTimersByTime(200);
  finger('move', 22);
  expect(dragged).not.toHaveBeenCalled();
  expect(finger('move', 70)).toBe(false);
  expect([dragged.mock.calls.length, events.at(-1), tip()]).toEqual([1, 'out 1', undefined]);
  vi.advanceTimersByTime(0);
  finger('move', 72);
  expect(document.body.lastElementChild?.querySelector('svg.kx-drag')).toBeTruthy();
  // The item below is redrawn while the finger rests.
  const below = document.elementFromPoint(72, 10);
  below?.replaceWith(below.cloneNode(true));
  finger('end', 72);
  // An event only knows its position on a scrolled page if it has the window.
  expect(drop.mock.calls.map(([event]) => [event.dataTransfer.getData('text/plain'), event.view])).toEqual([
    ['0', window],
  ]);
  expect([document.querySelector('svg.kx-drag'), events.some((entry) => entry.startsWith('selected'))]).toEqual([
    null,
    false,
  ]);
});
