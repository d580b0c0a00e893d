import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';
import { Agent } from '../util/agent.ts';
import type { BaseEvent } from './baseEvent.ts';
import { DomEventFactory } from './domEventFactory.ts';
import { ToolkitMouseEvent } from './pointer/mouseEvent.ts';
import type { ToolkitTouch } from './touch/touch.ts';
import { ToolkitTouchEvent } from './touch/touchEvent.ts';

/** Touch or mouse events, depending on the device. */
export type PointerEvents = ToolkitTouchEvent | ToolkitMouseEvent;

export interface DragListeners {
  /** Returns whether the press begins a drag. Otherwise, the other listeners aren't called. */
  readonly start: (event: PointerEvents) => boolean;
  readonly move: (event: PointerEvents) => void;
  readonly end: (event: PointerEvents) => void;
  /** Whether to suppress the click even after a press without a move. After a move, it's always suppressed. */
  readonly blocksClick?: boolean;
  /** Largest movement along each axis that doesn't begin a drag, in pixels. Allows clicks with an unsteady hand. */
  readonly clickTolerance?: number;
}

type PagePlace = Pick<ToolkitTouch, 'pageX' | 'pageY'>;

/** Maximum time between the end of a drag and the click that the browser sends for it, in milliseconds. */
const CLICK_DELAY = 50;

const byTouch = { start: 'touchstart', move: 'touchmove', ends: ['touchend', 'touchcancel'] } as const;
const byMouse = { start: 'mousedown', move: 'mousemove', ends: ['mouseup'] } as const;

const isPointerEvent = (event: BaseEvent): event is PointerEvents =>
  event instanceof ToolkitTouchEvent || event instanceof ToolkitMouseEvent;

/** Returns the position of the first finger or of the mouse. Undefined if the last finger has been lifted. */
const getPagePosition = (event: PointerEvents): PagePlace | undefined =>
  event instanceof ToolkitTouchEvent ? event.touches[0] : event;

const exceedsTolerance = (tolerance: number, from: PagePlace | undefined, to: PagePlace | undefined): boolean =>
  !from || !to || Math.max(Math.abs(to.pageX - from.pageX), Math.abs(to.pageY - from.pageY)) > tolerance;

/** Returns the topmost node at this position. */
const elementFromPoint = (clientX: number, clientY: number): Displayable | undefined =>
  findOwner(document.elementFromPoint(clientX, clientY));

/** Returns the node that is now under the finger. The target of touch events stays the node where the touch began. */
const elementFromTouch = ({ clientX, clientY }: Pick<ToolkitTouch, 'clientX' | 'clientY'>): Displayable | undefined =>
  elementFromPoint(clientX, clientY);

const createStaticCallback =
  (context: Context, listener: (event: BaseEvent) => void) =>
  (native: Event): void =>
    listener(DomEventFactory.newEvent(native, context));

/**
 * Browsers send touch events only to the element where the touch began. If that element has left the page, for example
 * because of new data, the events reach no other listener, so `listener` gets them here.
 */
function followLostTouches(press: Event, listener: (native: Event) => void, signal: AbortSignal): void {
  const { target } = press;
  if (!(target instanceof Node)) return;
  const forwardLostTouch = (native: Event) => {
    if (!target.isConnected) listener(native);
  };
  for (const type of [byTouch.move, ...byTouch.ends])
    target.addEventListener(type, forwardLostTouch, { passive: false, signal });
}

/** Prevents the user from selecting text on the page. Returns a function that allows it again. */
function preventTextSelection(): () => void {
  const { style } = document.body;
  const { userSelect, webkitUserSelect } = style;
  Object.assign(style, { userSelect: 'none', webkitUserSelect: 'none' });
  return () => void Object.assign(style, { userSelect, webkitUserSelect });
}

/**
 * Suppresses the click that the browser sends at the end of a drag, but no other clicks: neither those without a
 * pointer, nor those after a new press.
 */
function suppressDragClick(): void {
  const suppression = new AbortController();
  const options = { capture: true, signal: suppression.signal };
  const end = () => suppression.abort();
  const suppressClick = (event: MouseEvent) => {
    if (event.detail === 0) return;
    event.stopPropagation();
    end();
  };
  document.addEventListener('click', suppressClick, options);
  document.addEventListener('pointerdown', end, options);
  setTimeout(end, CLICK_DELAY);
}

/**
 * Handles drags that begin on the node, wherever they lead. Returns a function that removes the listeners and stops a
 * current drag, without calling `end`.
 */
function addDragListeners(node: Displayable, listeners: DragListeners): () => void {
  const types = Agent.isTouchDevice() ? byTouch : byMouse;
  let stop: (() => void) | undefined;

  const trackDrag = (press: PointerEvents) => {
    const dragListeners = new AbortController();
    const { signal } = dragListeners;
    const restoreTextSelection = preventTextSelection();
    let hasMoved = false;
    stop = () => {
      stop = undefined;
      dragListeners.abort();
      restoreTextSelection();
    };
    const wrap = (listener: (event: PointerEvents) => void) =>
      createStaticCallback(node.getCtx(), (event) => {
        if (isPointerEvent(event)) listener(event);
      });
    const onMove = wrap((event) => {
      if (
        !hasMoved &&
        listeners.clickTolerance &&
        !exceedsTolerance(listeners.clickTolerance, getPagePosition(press), getPagePosition(event))
      )
        return;
      hasMoved = true;
      listeners.move(event);
    });
    const onEnd = wrap((event) => {
      stop?.();
      if (types === byMouse && (hasMoved || listeners.blocksClick)) suppressDragClick();
      listeners.end(event);
    });
    // Not passive, so that a drag can prevent the page from scrolling.
    document.addEventListener(types.move, onMove, { capture: true, passive: false, signal });
    for (const type of types.ends) document.addEventListener(type, onEnd, { capture: true, signal });
    if (types === byTouch) {
      const onLostTouch = (native: Event) => (native.type === types.move ? onMove : onEnd)(native);
      followLostTouches(press.getNativeEvent(), onLostTouch, signal);
    }
  };
  const onStart = (event: PointerEvents) => {
    if (!stop && listeners.start(event)) trackDrag(event);
  };
  node.addEvtListener(types.start, onStart);
  return () => {
    node.removeEvtListener(types.start, onStart);
    stop?.();
  };
}

/** Lets pointer events pass through an element and its descendants. */
function disableMouseEvents(element: Element): void {
  for (const one of [element, ...element.querySelectorAll('*')]) {
    if (one instanceof HTMLElement || one instanceof SVGElement) one.style.pointerEvents = 'none';
  }
}

export const SvgDocumentUtils = {
  getPagePosition: getPagePosition,
  elementFromPoint,
  elementFromTouch,
  createStaticCallback,
  addDragListeners,
  followLostTouches,
  disableMouseEvents,
} as const;
