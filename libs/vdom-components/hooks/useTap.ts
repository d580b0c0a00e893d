import { type PointerMovement, usePointerTrack } from './pointerTrack.ts';
import type { DisablingOptions } from './useFlag.ts';

/** Position inside the touched element, in pixels. */
export interface TapPosition {
  readonly x: number;
  readonly y: number;
}

export interface TapProps {
  readonly onPointerDown?: (event: PointerEvent) => void;
  readonly onPointerUp?: (event: PointerEvent) => void;
  readonly onPointerLeave?: () => void;
  readonly onPointerCancel?: () => void;
}

/** Maximum duration of a tap, in milliseconds. Anything longer is a long press. */
const tapTime = 250;

/**
 * Detects a pointer that is pressed and released without leaving the element, if `accepts` returns true for its
 * movement.
 */
function usePressAndRelease(
  onTouch: (position: TapPosition) => void,
  accepts: (movement: PointerMovement) => boolean,
  isDisabled: boolean,
): TapProps {
  const track = usePointerTrack(isDisabled);
  if (isDisabled) return {};
  return {
    onPointerDown: (event) => {
      if (event.pointerType !== 'mouse' || event.button === 0) track.begin(event);
    },
    onPointerUp: (event) => {
      const movement = track.end(event);
      if (movement && accepts(movement)) onTouch({ x: event.offsetX, y: event.offsetY });
    },
    onPointerLeave: track.reset,
    onPointerCancel: track.reset,
  };
}

export function useTap(
  onTap: (position: TapPosition) => void,
  { isDisabled = false }: DisablingOptions = {},
): { readonly tapProps: TapProps } {
  return { tapProps: usePressAndRelease(onTap, ({ duration }) => duration <= tapTime, isDisabled) };
}

export interface LongPressOptions extends DisablingOptions {
  /** Duration that a press must exceed, in milliseconds. */
  readonly minimumTime?: number | undefined;
}

/** Reports a long press when it ends, not while it lasts. */
export function useLongPress(
  onLongPress: (position: TapPosition) => void,
  { isDisabled = false, minimumTime = tapTime }: LongPressOptions = {},
): { readonly longPressProps: TapProps } {
  return { longPressProps: usePressAndRelease(onLongPress, ({ duration }) => duration > minimumTime, isDisabled) };
}
