import type { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import { findOwner } from '../../scene/owners.ts';
import { SvgDocumentUtils } from '../svgDocumentUtils.ts';
import { ComponentTouchEvent } from './componentTouchEvent.ts';
import { averageOf, compareFingers, Finger, type MultiTouchData } from './finger.ts';
import type { ToolkitTouch } from './touch.ts';
import { ToolkitTouchEvent, type TouchTracker } from './touchEvent.ts';

/** Callbacks of a gesture for a finger that it tracks. */
export interface TouchListeners {
  readonly move?: (event: ToolkitTouchEvent, touch: ToolkitTouch) => void;
  /** The event is undefined if another gesture takes over the finger. */
  readonly end?: (event: ToolkitTouchEvent | undefined, touch: ToolkitTouch) => void;
  /** Node whose tooltip is shown during the gesture. By default, it's the node under the finger. */
  readonly tooltipTarget?: Displayable;
}

interface Association extends TouchListeners {
  readonly touchId: number;
  readonly gestureKey: string;
  allowsTooltip: boolean;
}

/** Time that a finger must rest before it hovers, in milliseconds. */
const HOLD_TIME = 200;

/**
 * Tracks the fingers on a component, and which gesture uses each of them. A finger that rests for a moment begins to
 * hover: it points at items, and doesn't scroll the page.
 */
export class TouchManager implements TouchTracker {
  static readonly HOVER_TOUCH_KEY = 'hoverTouch';

  readonly #emit: (event: ComponentTouchEvent) => void;
  readonly #fingers = new Map<number, Finger>();
  #associations: readonly Association[] = [];
  #isHoldBlocked = false;
  #restingTouchId: number | undefined;
  #holdTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(emit: (event: ComponentTouchEvent) => void) {
    this.#emit = emit;
  }

  static getTouchById(id: number, touches: readonly ToolkitTouch[]): ToolkitTouch | undefined {
    return touches.find(({ identifier }) => identifier === id);
  }

  /** Call this first for each event, so that all handlers see the current positions of the fingers. */
  preEventBubble(event: ToolkitTouchEvent): void {
    event.setTouchManager(this);
    if (event.type === ToolkitTouchEvent.TOUCHSTART) this.#addFingers(event);
    if (event.type !== ToolkitTouchEvent.TOUCHMOVE) return;
    for (const touch of event.touches) this.#fingers.get(touch.identifier)?.moveTo(touch);
    if (this.#restingTouchId !== undefined && this.#fingers.get(this.#restingTouchId)?.touchMoved)
      this.resetTouchHold();
  }

  /** Updates hovering fingers, and starts the timer for a new finger that may rest. */
  fireLogicalEvents(event: ToolkitTouchEvent): void {
    if (event.type === ToolkitTouchEvent.TOUCHMOVE) {
      this.processAssociatedTouchMove(event, TouchManager.HOVER_TOUCH_KEY);
    } else if (event.type === ToolkitTouchEvent.TOUCHEND) {
      this.processAssociatedTouchEnd(event, TouchManager.HOVER_TOUCH_KEY);
    } else if (!event.isTouchHoldBlocked() && !this.#isHoldBlocked) {
      const lastTouch = event.changedTouches.at(-1);
      this.resetTouchHold();
      if (!lastTouch) return;
      this.#restingTouchId = lastTouch.identifier;
      this.#holdTimer = setTimeout(() => this.#hoverAfterRest(event, lastTouch.identifier), HOLD_TIME);
    }
  }

  /** Removes the fingers that were lifted. */
  postEventBubble(event: ToolkitTouchEvent): void {
    if (event.type !== ToolkitTouchEvent.TOUCHEND) return;
    for (const { identifier } of event.changedTouches) this.#removeFinger(identifier);
  }

  /** Prevents fingers from hovering during a gesture of several fingers. */
  blockTouchHold(): void {
    this.resetTouchHold();
    this.#isHoldBlocked = true;
  }

  unblockTouchHold(): void {
    this.#isHoldBlocked = false;
  }

  resetTouchHold(): void {
    clearTimeout(this.#holdTimer);
    this.#restingTouchId = undefined;
  }

  /** Lets a finger hover without waiting until it rests. */
  startHover(event: ToolkitTouchEvent, { identifier }: ToolkitTouch): void {
    const gestureKey = TouchManager.HOVER_TOUCH_KEY;
    const finger = this.#fingers.get(identifier);
    if (!finger || this.getTouchIdsForObj(gestureKey).includes(identifier)) return;
    this.saveProcessedTouch(identifier, gestureKey, {
      move: (moveEvent) => {
        this.#hoverOver(finger, SvgDocumentUtils.elementFromTouch(finger.touch), moveEvent);
        this.#fire(ComponentTouchEvent.TOUCH_HOVER_MOVE_TYPE, finger, moveEvent);
        moveEvent.preventDefault();
      },
      end: (endEvent) => {
        const lastHovered = finger.findHovered();
        this.#hoverOver(finger, undefined, endEvent ?? event);
        finger.hovered = lastHovered;
        this.#fire(ComponentTouchEvent.TOUCH_HOVER_END_TYPE, finger, endEvent ?? event);
      },
    });
    this.#hoverOver(finger, finger.findStartTarget(), event);
    this.#fire(ComponentTouchEvent.TOUCH_HOVER_START_TYPE, finger, event);
  }

  /**
   * Assigns a finger to the gesture that `gestureKey` identifies. Gestures of several fingers use the same key for each
   * of them.
   */
  saveProcessedTouch(touchId: number, gestureKey: string, listeners: TouchListeners = {}): void {
    this.#associations = [...this.#associations, { ...listeners, touchId, gestureKey, allowsTooltip: true }];
  }

  /** Offers new fingers to a gesture. */
  processAssociatedTouchAttempt(
    event: ToolkitTouchEvent,
    start: (event: ToolkitTouchEvent, touch: ToolkitTouch) => void,
  ): void {
    for (const touch of event.changedTouches) start(event, touch);
  }

  /** Calls `move` only once for each event, even if several fingers of the gesture have moved. */
  processAssociatedTouchMove(event: ToolkitTouchEvent, gestureKey: string): void {
    for (const touchId of this.getTouchIdsForObj(gestureKey)) {
      const touch = TouchManager.getTouchById(touchId, event.changedTouches);
      if (!touch || !this.#fingers.has(touchId)) continue;
      for (const one of this.#associationsOf(touchId, gestureKey)) one.move?.(event, touch);
      return;
    }
  }

  processAssociatedTouchEnd(event: ToolkitTouchEvent, gestureKey: string): void {
    for (const touchId of this.getTouchIdsForObj(gestureKey)) {
      const touch = TouchManager.getTouchById(touchId, event.changedTouches);
      if (touch) this.performAssociatedTouchEnd(touch, gestureKey, event);
    }
  }

  performAssociatedTouchEnd(touch: ToolkitTouch, gestureKey: string, event?: ToolkitTouchEvent): void {
    const ended = this.#associationsOf(touch.identifier, gestureKey);
    this.#associations = this.#associations.filter((one) => !ended.includes(one));
    for (const one of ended) one.end?.(event, touch);
  }

  /** Returns the IDs of the fingers that the gesture uses. */
  getTouchIdsForObj(gestureKey: string): number[] {
    return this.#associations.filter((one) => one.gestureKey === gestureKey).map(({ touchId }) => touchId);
  }

  getTouchInfo(touchId: number): Finger | undefined {
    return this.#fingers.get(touchId);
  }

  setTooltipEnabled(touchId: number, isEnabled: boolean): void {
    for (const one of this.#associations) if (one.touchId === touchId) one.allowsTooltip = isEnabled;
  }

  /** Returns the node whose tooltip to show, and its position. Undefined if no gesture has a tooltip, or several do. */
  getTooltipInfo(): { readonly target: Displayable; readonly at: Point } | undefined {
    const withTooltip = this.#associations.filter(({ allowsTooltip }) => allowsTooltip);
    const last = withTooltip.at(-1);
    if (!last || withTooltip.some(({ gestureKey }) => gestureKey !== last.gestureKey)) return undefined;
    const target = last.tooltipTarget ?? this.#fingers.get(last.touchId)?.hovered;
    return target && { target, at: this.calcAveragePosition(withTooltip.map(({ touchId }) => touchId)) };
  }

  /** Returns undefined unless there are exactly two fingers, and at least one has moved. */
  getMultiTouchData(touchIds: readonly number[]): MultiTouchData | undefined {
    const [one, other, ...others] = this.#fingersOf(touchIds);
    return one && other && others.length === 0 ? compareFingers(one, other) : undefined;
  }

  /** Returns a position on the page. */
  calcAveragePosition(touchIds: readonly number[]): Point {
    return averageOf(this.#fingersOf(touchIds).map(({ touch }) => touch));
  }

  getStartTargetsByIds(touchIds: readonly number[]): (Displayable | undefined)[] {
    return this.#fingersOf(touchIds).map(({ startTarget }) => startTarget);
  }

  /** Removes all fingers, and ends their hover effects. */
  reset(): void {
    const hovering = this.#fingersOf(this.getTouchIdsForObj(TouchManager.HOVER_TOUCH_KEY));
    for (const { touch } of hovering) this.performAssociatedTouchEnd(touch, TouchManager.HOVER_TOUCH_KEY);
    this.destroy();
  }

  destroy(): void {
    this.resetTouchHold();
    this.#fingers.clear();
    this.#associations = [];
  }

  /** Also removes fingers whose end was never reported, because the element where they began has left the page. */
  #addFingers(event: ToolkitTouchEvent): void {
    for (const id of this.#fingers.keys()) if (!TouchManager.getTouchById(id, event.touches)) this.#removeFinger(id);
    for (const touch of event.changedTouches) {
      // The press ends animations, so another item can be under the finger by now.
      const target = touch.target instanceof Node ? findOwner(touch.target) : undefined;
      this.#fingers.set(touch.identifier, new Finger(touch, target));
    }
    if (this.#fingers.size < 2) return;
    // Several fingers make a gesture together, instead of pointing at items. Only a finger that already hovers after a
    // rest goes on hovering.
    this.resetTouchHold();
    event.blockTouchHold();
    for (const { touch, hasRested } of this.#fingers.values()) {
      if (!hasRested) this.performAssociatedTouchEnd(touch, TouchManager.HOVER_TOUCH_KEY);
    }
  }

  /** Lets a finger hover, and ends its other gestures. */
  #hoverAfterRest(event: ToolkitTouchEvent, touchId: number): void {
    this.resetTouchHold();
    const finger = this.#fingers.get(touchId);
    if (!finger) return;
    const keys = this.#associations.filter((one) => one.touchId === touchId).map(({ gestureKey }) => gestureKey);
    for (const gestureKey of new Set(keys)) {
      if (gestureKey !== TouchManager.HOVER_TOUCH_KEY) this.performAssociatedTouchEnd(finger.touch, gestureKey);
    }
    finger.hasRested = true;
    this.startHover(event, finger.startTouch);
  }

  #hoverOver(finger: Finger, target: Displayable | undefined, event: ToolkitTouchEvent): void {
    const old = finger.hovered;
    if (target === old) return;
    const native = event.getNativeEvent();
    const { TOUCH_HOVER_OUT_TYPE, TOUCH_HOVER_OVER_TYPE } = ComponentTouchEvent;
    finger.hovered = target;
    if (old) this.#emit(new ComponentTouchEvent(TOUCH_HOVER_OUT_TYPE, native, finger.touch, old, target));
    if (target) this.#emit(new ComponentTouchEvent(TOUCH_HOVER_OVER_TYPE, native, finger.touch, target, old));
  }

  #fire(type: ComponentTouchEvent['type'], { touch, hovered }: Finger, event: ToolkitTouchEvent): void {
    this.#emit(new ComponentTouchEvent(type, event.getNativeEvent(), touch, hovered));
  }

  #removeFinger(touchId: number): void {
    if (touchId === this.#restingTouchId) this.resetTouchHold();
    this.#fingers.delete(touchId);
    this.#associations = this.#associations.filter((one) => one.touchId !== touchId);
  }

  #associationsOf(touchId: number, gestureKey: string): readonly Association[] {
    return this.#associations.filter((one) => one.touchId === touchId && one.gestureKey === gestureKey);
  }

  #fingersOf(touchIds: readonly number[]): Finger[] {
    return touchIds.flatMap((id) => this.#fingers.get(id) ?? []);
  }
}
