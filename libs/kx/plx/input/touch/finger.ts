import { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import { findCurrentNode, findShape, type ItemShape } from '../pressedShape.ts';
import type { ToolkitTouch } from './touch.ts';

/** Movement tolerance of a resting finger, in pixels. */
export const MOVE_TOLERANCE = 3;

/** Finger on a component, from the first touch until it's lifted. */
export class Finger {
  readonly startTouch: ToolkitTouch;
  readonly startTarget: Displayable | undefined;
  /** Current position, and position at the previous event. */
  touch: ToolkitTouch;
  previous: ToolkitTouch;
  /** Whether the finger has ever moved away from its start position. */
  touchMoved = false;
  /** Whether the finger has rested long enough to hover over items like a mouse. */
  hasRested = false;
  readonly #startShape: ItemShape | undefined;
  #hovered: Displayable | undefined;
  #hoveredShape: ItemShape | undefined;

  constructor(touch: ToolkitTouch, target: Displayable | undefined) {
    this.startTouch = touch;
    this.startTarget = target;
    this.#startShape = findShape(target);
    this.touch = touch;
    this.previous = touch;
  }

  /** Node that the finger hovers over. */
  get hovered(): Displayable | undefined {
    return this.#hovered;
  }

  set hovered(node: Displayable | undefined) {
    this.#hovered = node;
    this.#hoveredShape = findShape(node);
  }

  /** Returns the current node of the touched item, because new data may have redrawn it. */
  findStartTarget(): Displayable | undefined {
    return findAgain(this.startTarget, this.#startShape);
  }

  /** Returns the current node of the item that the finger hovers over. */
  findHovered(): Displayable | undefined {
    return findAgain(this.#hovered, this.#hoveredShape);
  }

  /**
   * Called for each finger when any finger moves. If this one hasn't moved, `touch` and `previous` become the same
   * position.
   */
  moveTo(touch: ToolkitTouch): void {
    this.previous = this.touch;
    this.touch = touch;
    const { pageX, pageY } = this.startTouch;
    if (Math.abs(touch.pageX - pageX) > MOVE_TOLERANCE || Math.abs(touch.pageY - pageY) > MOVE_TOLERANCE)
      this.touchMoved = true;
  }
}

function findAgain(node: Displayable | undefined, shape: ItemShape | undefined): Displayable | undefined {
  const stage = node?.getCtx().getStage();
  return !stage || !shape || node?.isDescendantOf(stage) ? node : findCurrentNode(stage, shape);
}

/** Positions of two fingers on the page, and the changes since the previous event. */
export interface MultiTouchData {
  readonly dist: number;
  /** Change of the distance between the fingers. */
  readonly dz: number;
  readonly cx: number;
  readonly cy: number;
  readonly dcx: number;
  readonly dcy: number;
}

export function averageOf(touches: readonly Pick<ToolkitTouch, 'pageX' | 'pageY'>[]): Point {
  const sum = (values: readonly number[]) => values.reduce((all, value) => all + value, 0);
  const count = touches.length || 1;
  return new Point(sum(touches.map(({ pageX }) => pageX)) / count, sum(touches.map(({ pageY }) => pageY)) / count);
}

const distanceOf = (one: ToolkitTouch, other: ToolkitTouch) =>
  Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY);

/** Returns undefined if neither finger has moved. */
export function compareFingers(one: Finger, other: Finger): MultiTouchData | undefined {
  const hasMoved = ({ touch, previous }: Finger) => touch.pageX !== previous.pageX || touch.pageY !== previous.pageY;
  if (!hasMoved(one) && !hasMoved(other)) return undefined;
  const dist = distanceOf(one.touch, other.touch);
  const center = averageOf([one.touch, other.touch]);
  const old = averageOf([one.previous, other.previous]);
  return {
    dist,
    dz: dist - distanceOf(one.previous, other.previous),
    cx: center.x,
    cy: center.y,
    dcx: center.x - old.x,
    dcy: center.y - old.y,
  };
}
