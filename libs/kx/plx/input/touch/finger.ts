import { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import type { ToolkitTouch } from './touch.ts';

/** A finger on the glass is never quite still. From here on it has moved. */
export const STILL = 3;

/** A finger from when it comes down on a component until it leaves the glass. */
export class Finger {
  readonly startTouch: ToolkitTouch;
  readonly startTarget: Displayable | undefined;
  /** Where it is now, and where it was at the event before. */
  touch: ToolkitTouch;
  previous: ToolkitTouch;
  /** Whether it has ever left the place where it came down. */
  touchMoved = false;
  /** Whether it has rested there so long that it now points at items, as a mouse does. */
  isHeld = false;
  /** The node that it points at. */
  hovered: Displayable | undefined;

  constructor(touch: ToolkitTouch, target: Displayable | undefined) {
    this.startTouch = touch;
    this.startTarget = target;
    this.touch = touch;
    this.previous = touch;
  }

  /** Called for every move of any finger. One that rests makes a step of no length. */
  moveTo(touch: ToolkitTouch): void {
    this.previous = this.touch;
    this.touch = touch;
    const { pageX, pageY } = this.startTouch;
    if (Math.abs(touch.pageX - pageX) > STILL || Math.abs(touch.pageY - pageY) > STILL) this.touchMoved = true;
  }
}

/** How two fingers lie on the page, and what has changed since the event before. */
export interface MultiTouchData {
  readonly dist: number;
  /** How much further apart they are. */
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

/** Undefined while both rest. */
export function compareFingers(one: Finger, other: Finger): MultiTouchData | undefined {
  const hasStepped = ({ touch, previous }: Finger) => touch.pageX !== previous.pageX || touch.pageY !== previous.pageY;
  if (!hasStepped(one) && !hasStepped(other)) return undefined;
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
