import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';
import { Agent } from '../util/agent.ts';
import type { BaseEvent } from './baseEvent.ts';
import { DomEventFactory } from './domEventFactory.ts';
import { ToolkitMouseEvent } from './pointer/mouseEvent.ts';
import type { ToolkitTouch } from './touch/touch.ts';
import { ToolkitTouchEvent } from './touch/touchEvent.ts';

/** By touch or by mouse, as the device has it. */
export type PointerEvents = ToolkitTouchEvent | ToolkitMouseEvent;

export interface DragListeners {
  /** Returns whether the press begins a drag. Only then the others are called. */
  readonly start: (event: PointerEvents) => boolean;
  readonly move: (event: PointerEvents) => void;
  readonly end: (event: PointerEvents) => void;
  /** Whether a press without any move is no click either. After a move there never is one. */
  readonly blocksClick?: boolean;
  /** How far the pointer may stray on either axis, in pixels, before that is a move: where a hand that isn't quite steady shall still click. */
  readonly slack?: number;
}

type PagePlace = Pick<ToolkitTouch, 'pageX' | 'pageY'>;

/** How long after a drag the browser may still tell of its click. */
const CLICK_DELAY = 50;

const byTouch = { start: 'touchstart', move: 'touchmove', ends: ['touchend', 'touchcancel'] } as const;
const byMouse = { start: 'mousedown', move: 'mousemove', ends: ['mouseup'] } as const;

const isPointerEvent = (event: BaseEvent): event is PointerEvents =>
  event instanceof ToolkitTouchEvent || event instanceof ToolkitMouseEvent;

/** Of the first finger, or of the mouse. Undefined when the last finger has been lifted. */
const placeOf = (event: PointerEvents): PagePlace | undefined =>
  event instanceof ToolkitTouchEvent ? event.touches[0] : event;

const isBeyond = (slack: number, from: PagePlace | undefined, to: PagePlace | undefined): boolean =>
  !from || !to || Math.max(Math.abs(to.pageX - from.pageX), Math.abs(to.pageY - from.pageY)) > slack;

/** Of what lies on top there. */
const elementFromPoint = (clientX: number, clientY: number): Displayable | undefined =>
  findOwner(document.elementFromPoint(clientX, clientY));

/** Where the finger is now. The target of its events stays the node where it came down. */
const elementFromTouch = ({ clientX, clientY }: Pick<ToolkitTouch, 'clientX' | 'clientY'>): Displayable | undefined =>
  elementFromPoint(clientX, clientY);

const createStaticCallback =
  (context: Context, listener: (event: BaseEvent) => void) =>
  (native: Event): void =>
    listener(DomEventFactory.newEvent(native, context));

/**
 * Browsers tell of a finger only where it came down, and nobody else hears of it any more once that has left the page, as with new
 * data. The listener then gets the rest of what it does.
 */
function followLostTouches(press: Event, listener: (native: Event) => void, signal: AbortSignal): void {
  const { target } = press;
  if (!(target instanceof Node)) return;
  const follow = (native: Event) => {
    if (!target.isConnected) listener(native);
  };
  for (const type of [byTouch.move, ...byTouch.ends]) target.addEventListener(type, follow, { passive: false, signal });
}

/** Keeps the page from selecting text. Returns a function that allows it again. */
function holdTextSelection(): () => void {
  const { style } = document.body;
  const { userSelect, webkitUserSelect } = style;
  Object.assign(style, { userSelect: 'none', webkitUserSelect: 'none' });
  return () => void Object.assign(style, { userSelect, webkitUserSelect });
}

/** The click that the browser makes of the drag's end. One that no pointer made, or that a new press leads to, is somebody else's. */
function swallowOwnClick(): void {
  const swallowing = new AbortController();
  const options = { capture: true, signal: swallowing.signal };
  const end = () => swallowing.abort();
  const swallow = (event: MouseEvent) => {
    if (event.detail === 0) return;
    event.stopPropagation();
    end();
  };
  document.addEventListener('click', swallow, options);
  document.addEventListener('pointerdown', end, options);
  setTimeout(end, CLICK_DELAY);
}

/**
 * Follows drags that begin on the node, wherever they lead. Returns a function that ends it, also in the middle of a drag: that one
 * then ends without a word.
 */
function addDragListeners(node: Displayable, listeners: DragListeners): () => void {
  const types = Agent.isTouchDevice() ? byTouch : byMouse;
  let stop: (() => void) | undefined;

  const follow = (press: PointerEvents) => {
    const dragging = new AbortController();
    const { signal } = dragging;
    const release = holdTextSelection();
    let hasMoved = false;
    stop = () => {
      stop = undefined;
      dragging.abort();
      release();
    };
    const wrap = (listener: (event: PointerEvents) => void) =>
      createStaticCallback(node.getCtx(), (event) => {
        if (isPointerEvent(event)) listener(event);
      });
    const onMove = wrap((event) => {
      if (!hasMoved && listeners.slack && !isBeyond(listeners.slack, placeOf(press), placeOf(event))) return;
      hasMoved = true;
      listeners.move(event);
    });
    const onEnd = wrap((event) => {
      stop?.();
      if (types === byMouse && (hasMoved || listeners.blocksClick)) swallowOwnClick();
      listeners.end(event);
    });
    // Not passive, so that a drag can keep the page from scrolling.
    document.addEventListener(types.move, onMove, { capture: true, passive: false, signal });
    for (const type of types.ends) document.addEventListener(type, onEnd, { capture: true, signal });
    if (types === byTouch) {
      const onLost = (native: Event) => (native.type === types.move ? onMove : onEnd)(native);
      followLostTouches(press.getNativeEvent(), onLost, signal);
    }
  };
  const onStart = (event: PointerEvents) => {
    if (!stop && listeners.start(event)) follow(event);
  };
  node.addEvtListener(types.start, onStart);
  return () => {
    node.removeEvtListener(types.start, onStart);
    stop?.();
  };
}

/** Lets the pointer pass through an element and all in it. */
function disableMouseEvents(element: Element): void {
  for (const one of [element, ...element.querySelectorAll('*')]) {
    if (one instanceof HTMLElement || one instanceof SVGElement) one.style.pointerEvents = 'none';
  }
}

export const SvgDocumentUtils = {
  placeOf,
  elementFromPoint,
  elementFromTouch,
  createStaticCallback,
  addDragListeners,
  followLostTouches,
  disableMouseEvents,
} as const;
