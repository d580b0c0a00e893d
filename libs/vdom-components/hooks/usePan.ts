import { type PointerWay, usePointerTrack } from './pointerTrack.ts';
import type { DisablingOptions } from './useFlag.ts';

export interface PanOptions extends DisablingOptions {
  /** How many pixels a pan goes at least, and how many milliseconds it takes, for its end to be told. */
  readonly threshold?: number | undefined;
  readonly minimumTime?: number | undefined;
}

export interface PanStep {
  readonly status: 'start' | 'move' | 'end';
  /** In the window. */
  readonly x: number;
  readonly y: number;
}

export interface PanProps {
  readonly onPointerDown?: (event: PointerEvent) => void;
  readonly onPointerUp?: (event: PointerEvent) => void;
  readonly onPointerMove?: (event: PointerEvent) => void;
  readonly onPointerCancel?: () => void;
}

const distanceOf = ({ right, down }: PointerWay) => Math.max(Math.abs(right), Math.abs(down));

/**
 * Follows a pointer across the element, which needs a `touch-action` in its style: else the browser takes a finger's
 * way for scrolling, and cancels the pan.
 */
export function usePan(
  onPan: (step: PanStep) => void,
  { isDisabled = false, threshold = 50, minimumTime = 500 }: PanOptions = {},
): { readonly panProps: PanProps } {
  const track = usePointerTrack(isDisabled);
  if (isDisabled) return { panProps: {} };
  const tell = (status: PanStep['status'], { clientX, clientY }: PointerEvent) =>
    onPan({ status, x: clientX, y: clientY });
  const panProps: PanProps = {
    onPointerDown: (event) => {
      if (track.begin(event)) tell('start', event);
    },
    onPointerMove: (event) => {
      if (track.follows(event)) tell('move', event);
    },
    onPointerUp: (event) => {
      const way = track.end(event);
      if (way && way.duration >= minimumTime && distanceOf(way) > threshold) tell('end', event);
    },
    onPointerCancel: track.reset,
  };
  return { panProps };
}
