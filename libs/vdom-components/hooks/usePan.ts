import { type PointerMovement, usePointerTrack } from './pointerTrack.ts';
import type { DisablingOptions } from './useFlag.ts';

export interface PanOptions extends DisablingOptions {
  /** Distance that a pan must exceed, in pixels. Otherwise, the end of the pan isn't reported. */
  readonly threshold?: number | undefined;
  /** Minimum duration of a pan whose end is reported, in milliseconds. */
  readonly minimumTime?: number | undefined;
}

export interface PanStep {
  readonly status: 'start' | 'move' | 'end';
  /** Position in the window, in pixels. */
  readonly x: number;
  readonly y: number;
}

export interface PanProps {
  readonly onPointerDown?: (event: PointerEvent) => void;
  readonly onPointerUp?: (event: PointerEvent) => void;
  readonly onPointerMove?: (event: PointerEvent) => void;
  readonly onPointerCancel?: () => void;
}

const distanceOf = ({ right, down }: PointerMovement) => Math.max(Math.abs(right), Math.abs(down));

/**
 * Follows a pointer across the element. The element's style must set `touch-action`, or the browser scrolls instead and
 * cancels the pan.
 */
export function usePan(
  onPan: (step: PanStep) => void,
  { isDisabled = false, threshold = 50, minimumTime = 500 }: PanOptions = {},
): { readonly panProps: PanProps } {
  const track = usePointerTrack(isDisabled);
  if (isDisabled) return { panProps: {} };
  const reportStep = (status: PanStep['status'], { clientX, clientY }: PointerEvent) =>
    onPan({ status, x: clientX, y: clientY });
  const panProps: PanProps = {
    onPointerDown: (event) => {
      if (track.begin(event)) reportStep('start', event);
    },
    onPointerMove: (event) => {
      if (track.isTracking(event)) reportStep('move', event);
    },
    onPointerUp: (event) => {
      const movement = track.end(event);
      if (movement && movement.duration >= minimumTime && distanceOf(movement) > threshold) reportStep('end', event);
    },
    onPointerCancel: track.reset,
  };
  return { panProps };
}
