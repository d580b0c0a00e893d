import { type PointerWay, usePointerTrack } from './pointerTrack.ts';
import type { DisablingOptions } from './useFlag.ts';

/** Pixels from the corner of the element that was touched. */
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

/** The longest tap, and the shortest press that is not one yet. */
const tapTime = 250;

/** Detects a pointer that comes up where it went down, if its way is one that counts. */
function useTouchDown(
  onTouch: (position: TapPosition) => void,
  counts: (way: PointerWay) => boolean,
  isDisabled: boolean,
): TapProps {
  const track = usePointerTrack(isDisabled);
  if (isDisabled) return {};
  return {
    onPointerDown: (event) => {
      if (event.pointerType !== 'mouse' || event.button === 0) track.begin(event);
    },
    onPointerUp: (event) => {
      const way = track.end(event);
      if (way && counts(way)) onTouch({ x: event.offsetX, y: event.offsetY });
    },
    onPointerLeave: track.reset,
    onPointerCancel: track.reset,
  };
}

export function useTap(
  onTap: (position: TapPosition) => void,
  { isDisabled = false }: DisablingOptions = {},
): { readonly tapProps: TapProps } {
  return { tapProps: useTouchDown(onTap, ({ duration }) => duration <= tapTime, isDisabled) };
}

export interface LongPressOptions extends DisablingOptions {
  /** In milliseconds, which a press has to outlast. */
  readonly minimumTime?: number | undefined;
}

/** Tells of a long press when it ends, not while it lasts. */
export function useLongPress(
  onLongPress: (position: TapPosition) => void,
  { isDisabled = false, minimumTime = tapTime }: LongPressOptions = {},
): { readonly longPressProps: TapProps } {
  return { longPressProps: useTouchDown(onLongPress, ({ duration }) => duration > minimumTime, isDisabled) };
}
