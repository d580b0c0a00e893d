import { type PointerMovement, usePointerTrack } from './pointerTrack.ts';
import type { DisablingOptions } from './useFlag.ts';

export interface SwipeOptions extends DisablingOptions {
  /** Distance that a swipe must exceed in its direction, in pixels. */
  readonly threshold?: number | undefined;
  /** Duration that a swipe must stay below, in milliseconds. */
  readonly maximumTime?: number | undefined;
  /** Maximum deviation to the side, in pixels. */
  readonly tolerance?: number | undefined;
}

export type SwipeDirection = 'left' | 'right' | 'up' | 'down';

export interface SwipeProps {
  readonly onPointerDown?: (event: PointerEvent) => void;
  readonly onPointerUp?: (event: PointerEvent) => void;
  readonly onPointerCancel?: () => void;
}

/** If both directions match, horizontal takes precedence. */
function directionOf(
  { right, down }: PointerMovement,
  threshold: number,
  tolerance: number,
): SwipeDirection | undefined {
  if (Math.abs(right) > threshold && Math.abs(down) <= tolerance) return right < 0 ? 'left' : 'right';
  if (Math.abs(down) > threshold && Math.abs(right) <= tolerance) return down < 0 ? 'up' : 'down';
  return undefined;
}

/** Detects quick swipes over the element. As with `usePan`, the element's style must set `touch-action`. */
export function useSwipe(
  onSwipe: (swipe: { readonly direction: SwipeDirection }) => void,
  { isDisabled = false, threshold = 10, maximumTime = 300, tolerance = 50 }: SwipeOptions = {},
): { readonly swipeProps: SwipeProps } {
  const track = usePointerTrack(isDisabled);
  if (isDisabled) return { swipeProps: {} };
  const swipeProps: SwipeProps = {
    onPointerDown: (event) => {
      track.begin(event);
    },
    onPointerUp: (event) => {
      const movement = track.end(event);
      const direction = movement && movement.duration < maximumTime && directionOf(movement, threshold, tolerance);
      if (direction) onSwipe({ direction });
    },
    onPointerCancel: track.reset,
  };
  return { swipeProps };
}
