export type Direction = 'left' | 'right' | 'up' | 'down';

/** Directions in which a gesture is recognized. */
export type DirectionFilter = Direction | 'horizontal' | 'vertical' | 'any';

/** Movement tolerance of a resting pointer, in pixels. Fingers never stay completely still. */
const tolerance = 10;

/** Minimum speed of a swipe, in pixels per millisecond. */
const flickSpeed = 0.3;

/** Movement of a pointer since it was pressed. */
export interface Stroke {
  readonly deltaX: number;
  readonly deltaY: number;
  /** In pixels. */
  readonly distance: number;
  /** In milliseconds. */
  readonly time: number;
  /** Main direction of the movement. */
  readonly direction: Direction;
}

interface PointerPosition {
  readonly clientX: number;
  readonly clientY: number;
  readonly timeStamp: number;
}

function directionOf(deltaX: number, deltaY: number): Direction {
  if (Math.abs(deltaX) >= Math.abs(deltaY)) return deltaX < 0 ? 'left' : 'right';
  return deltaY < 0 ? 'up' : 'down';
}

export function strokeBetween(start: PointerPosition, end: PointerPosition): Stroke {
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
  return distance < tolerance;
}

export function matchesDirection({ direction }: Stroke, filter: DirectionFilter): boolean {
  if (filter === 'horizontal') return direction === 'left' || direction === 'right';
  if (filter === 'vertical') return direction === 'up' || direction === 'down';
  return filter === 'any' || filter === direction;
}

export function isFlick(stroke: Stroke): boolean {
  return !isStill(stroke) && stroke.distance >= flickSpeed * stroke.time;
}

/**
 * Returns the style "touch-action" for an element with gestures in these directions. It lists the gestures that the
 * browser can still handle.
 */
export function getTouchAction(filters: readonly DirectionFilter[]): string {
  const isHandled = (axis: 'horizontal' | 'vertical', ...directions: readonly DirectionFilter[]) =>
    filters.some((filter) => filter === 'any' || filter === axis || directions.includes(filter));
  const [isHorizontal, isVertical] = [isHandled('horizontal', 'left', 'right'), isHandled('vertical', 'up', 'down')];
  if (!isHorizontal && !isVertical) return '';
  return ['pinch-zoom', !isHorizontal && 'pan-x', !isVertical && 'pan-y'].filter(Boolean).join(' ');
}
