export type Direction = 'left' | 'right' | 'up' | 'down';

/** The directions in which a gesture counts. */
export type Way = Direction | 'horizontal' | 'vertical' | 'any';

/** A pointer that moves less than this, in pixels, stands still: no finger does quite. */
const slack = 10;

/** A finger that flicks goes at least this fast, in pixels a millisecond. */
const flickSpeed = 0.3;

/** What a pointer did since it came down. */
export interface Stroke {
  readonly deltaX: number;
  readonly deltaY: number;
  /** In pixels. */
  readonly distance: number;
  /** In milliseconds. */
  readonly time: number;
  /** The direction in which it went farthest. */
  readonly direction: Direction;
}

interface Moment {
  readonly clientX: number;
  readonly clientY: number;
  readonly timeStamp: number;
}

function directionOf(deltaX: number, deltaY: number): Direction {
  if (Math.abs(deltaX) >= Math.abs(deltaY)) return deltaX < 0 ? 'left' : 'right';
  return deltaY < 0 ? 'up' : 'down';
}

export function strokeBetween(start: Moment, end: Moment): Stroke {
  const [deltaX, deltaY] = [end.clientX - start.clientX, end.clientY - start.clientY];
  return {
    deltaX,
    deltaY,
    distance: Math.hypot(deltaX, deltaY),
    time: end.timeStamp - start.timeStamp,
    direction: directionOf(deltaX, deltaY),
  };
}

export function isStill({ distance }: Stroke): boolean {
  return distance < slack;
}

export function goes({ direction }: Stroke, way: Way): boolean {
  if (way === 'horizontal') return direction === 'left' || direction === 'right';
  if (way === 'vertical') return direction === 'up' || direction === 'down';
  return way === 'any' || way === direction;
}

export function isFlick(stroke: Stroke): boolean {
  return !isStill(stroke) && stroke.distance >= flickSpeed * stroke.time;
}

/** What a browser may still do by itself with fingers on an element, when it leaves these ways to gestures. */
export function touchActionBeside(ways: readonly Way[]): string {
  const takes = (axis: 'horizontal' | 'vertical', ...directions: readonly Way[]) =>
    ways.some((way) => way === 'any' || way === axis || directions.includes(way));
  const [across, along] = [takes('horizontal', 'left', 'right'), takes('vertical', 'up', 'down')];
  if (!across && !along) return '';
  return ['pinch-zoom', !across && 'pan-x', !along && 'pan-y'].filter(Boolean).join(' ');
}
