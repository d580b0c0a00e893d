import './scrolling.css';
import type { EventCallback } from '../component/contract.ts';
import { EventFactory } from '../input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../input/pointer/mouseEvent.ts';
import { type PointerEvents, SvgDocumentUtils } from '../input/svgDocumentUtils.ts';
import { ToolkitTouchEvent } from '../input/touch/touchEvent.ts';
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Rect } from '../shapes/rect.ts';
import { Agent } from '../util/agent.ts';
import { keepInside, mapToRange, type ScrollRange, widen } from './scrollRange.ts';

export interface ScrollbarOptions extends ScrollRange {
  readonly isHorizontal?: boolean;
  /** True if the range begins at the right, or at the bottom. */
  readonly isReversed?: boolean;
  readonly backgroundColor?: string | undefined;
  readonly color?: string | undefined;
}

const THUMB_MIN_SIZE = 12;
/** Additional space around the bar that also responds to a finger or a mouse, in pixels. */
const MARGIN = { touch: 8, mouse: 4 } as const;
/** Largest movement that still counts as a click on the content, in pixels. */
const CLICK_TOLERANCE = 4;

/**
 * Shows the visible part of a range, and reports when the user moves it. With a drag target, the user drags that target
 * instead of the bar, which only shows the position.
 */
export class SimpleScrollbar extends Container {
  readonly #callback: EventCallback | undefined;
  readonly #dragTarget: Displayable | undefined;
  readonly #track: Rect;
  readonly #thumb: Rect;
  /** Receives the pointer events. */
  readonly #hitArea: Rect;
  #options: ScrollbarOptions = { min: 0, max: 1 };
  #size = { width: 0, height: 0 };
  #fullRange: ScrollRange = this.#options;
  #visibleRange: ScrollRange = this.#options;
  /** Range that the thumb covers. It can be larger than the visible part, because the thumb has a minimum size. */
  #thumbRange: ScrollRange = this.#options;
  /** Last position of the pointer: a value in the range or, with a drag target, a share of the bar. */
  #lastPointer = 0;
  #isDragged = false;
  #hasMoved = false;
  #removeDragListeners: (() => void) | undefined;

  constructor(context: Context, callback?: EventCallback, dragTarget?: Displayable) {
    super(context);
    this.#callback = callback;
    this.#dragTarget = dragTarget;
    this.setClassName('kx-plx-scrollbar');
    [this.#track, this.#thumb, this.#hitArea] = [new Rect(context), new Rect(context), new Rect(context)];
    this.#hitArea.setInvisibleFill();
    for (const part of [this.#track, this.#thumb, this.#hitArea]) this.addChild(part);
    if (!dragTarget && !Agent.isTouchDevice()) {
      this.addEvtListener<ToolkitMouseEvent>('click', (event) => this.#onClick(event));
    }
  }

  /** Whether the user is dragging. The bar can then be moved to the next drawing, where the drag continues. */
  isDragged(): boolean {
    return this.#isDragged;
  }

  /** Keeps the visible part while the user is dragging it. */
  render(options: ScrollbarOptions, width: number, height: number): void {
    const whole = this.#fullRange;
    this.#options = options;
    this.#size = { width, height };
    const radius = Math.min(width, height) / 2;
    for (const part of [this.#track, this.#thumb]) part.setRect(0, 0, width, height).setCornerRadius(radius, radius);
    if (options.backgroundColor) this.#track.setSolidFill(options.backgroundColor);
    if (options.color) this.#thumb.setSolidFill(options.color);
    const margin = Agent.isTouchDevice() ? MARGIN.touch : MARGIN.mouse;
    this.#hitArea.setRect(-margin, -margin, width + 2 * margin, height + 2 * margin);
    const { min, max } = this.#isDragged ? keepInside(this.#visibleRange, options) : options;
    this.setViewportRange(min, max, options.min, options.max);
    if (this.#isDragged && !this.#dragTarget) this.#lastPointer = mapToRange(this.#lastPointer, whole, options);
    this.#removeDragListeners ??= SvgDocumentUtils.addDragListeners(this.#dragTarget ?? this, {
      start: (event) => this.#startDrag(event),
      move: (event) => this.#drag(event),
      end: (event) => this.#endDrag(event),
      blocksClick: !this.#dragTarget,
      ...(this.#dragTarget && { clickTolerance: CLICK_TOLERANCE }),
    });
  }

  /** Moves the thumb without notifying the callback. */
  setViewportRange(min: number, max: number, wholeMin = this.#fullRange.min, wholeMax = this.#fullRange.max): void {
    this.#fullRange = { min: wholeMin, max: wholeMax };
    this.#visibleRange = { min, max };
    const minThumbExtent = (THUMB_MIN_SIZE / this.#getLength()) * (wholeMax - wholeMin);
    this.#thumbRange = widen(this.#visibleRange, minThumbExtent, this.#fullRange);
    const ends = [this.#getPosition(this.#thumbRange.min), this.#getPosition(this.#thumbRange.max)];
    const [start, size] = [Math.min(...ends), Math.abs((ends[1] ?? 0) - (ends[0] ?? 0))];
    if (this.#options.isHorizontal) this.#thumb.setX(start).setWidth(size);
    else this.#thumb.setY(start).setHeight(size);
  }

  override destroy(): void {
    this.#removeDragListeners?.();
    this.#removeDragListeners = undefined;
    super.destroy();
  }

  #getLength(): number {
    return this.#options.isHorizontal ? this.#size.width : this.#size.height;
  }

  #getPosition(value: number): number {
    const { min, max } = this.#fullRange;
    const share = max > min ? (value - min) / (max - min) : 0;
    return (this.#options.isReversed ? 1 - share : share) * this.#getLength();
  }

  /** Returns the position of the pointer as a share of the bar, from the beginning of the range. */
  #getShare(event: PointerEvents): number {
    const pointer = SvgDocumentUtils.getPagePosition(event);
    if (!pointer) return this.#lastPointer;
    const { x, y } = this.stageToLocal(this.getCtx().pageToStageCoords(pointer.pageX, pointer.pageY));
    const share = (this.#options.isHorizontal ? x : y) / (this.#getLength() || 1);
    return this.#options.isReversed ? 1 - share : share;
  }

  #getValue(event: PointerEvents): number {
    const { min, max } = this.#fullRange;
    return min + Math.min(1, Math.max(0, this.#getShare(event))) * (max - min);
  }

  #startDrag(event: PointerEvents): boolean {
    if (event instanceof ToolkitTouchEvent ? event.touches.length !== 1 : event.button !== 0) return false;
    this.#hasMoved = false;
    if (this.#dragTarget) {
      this.#lastPointer = this.#getShare(event);
      this.#isDragged = true;
      return true;
    }
    const value = this.#getValue(event);
    this.#lastPointer = Math.min(this.#visibleRange.max, Math.max(this.#visibleRange.min, value));
    this.#isDragged = value >= this.#thumbRange.min && value <= this.#thumbRange.max;
    return this.#isDragged;
  }

  #drag(event: PointerEvents): void {
    if (event instanceof ToolkitTouchEvent && event.touches.length !== 1) return;
    this.#hasMoved = true;
    this.#moveBy(this.#getStep(event), 'move');
    event.preventDefault();
  }

  /** A press without movement changes nothing, so there is nothing to report. */
  #endDrag(event: PointerEvents): void {
    this.#isDragged = false;
    if (this.#hasMoved) this.#moveBy(event instanceof ToolkitTouchEvent ? 0 : this.#getStep(event), 'end');
  }

  /**
   * Returns how far the pointer has moved the visible part. Content follows the pointer, so its visible part moves in
   * the opposite direction.
   */
  #getStep(event: PointerEvents): number {
    const previousPointer = this.#lastPointer;
    if (!this.#dragTarget) {
      this.#lastPointer = this.#getValue(event);
      return this.#lastPointer - previousPointer;
    }
    this.#lastPointer = this.#getShare(event);
    return (previousPointer - this.#lastPointer) * (this.#visibleRange.max - this.#visibleRange.min);
  }

  #moveBy(step: number, subtype: 'move' | 'end'): void {
    const { min, max } = keepInside(
      { min: this.#visibleRange.min + step, max: this.#visibleRange.max + step },
      this.#fullRange,
    );
    this.setViewportRange(min, max);
    this.#callback?.(EventFactory.newSimpleScrollbarEvent(subtype, min, max), this);
  }

  /** Moves the thumb to a click beside it. */
  #onClick(event: ToolkitMouseEvent): void {
    const value = this.#getValue(event);
    if (value >= this.#thumbRange.min && value <= this.#thumbRange.max) return;
    this.#moveBy(value - (this.#visibleRange.min + this.#visibleRange.max) / 2, 'end');
  }
}
