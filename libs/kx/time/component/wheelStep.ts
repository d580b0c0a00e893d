import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { linesOfWheel } from '../../plx/input/pointer/wheelSteps.ts';

/** What a turn of the wheel asks for. */
export interface WheelStep {
  /** In lines, positive to the left. */
  readonly wheelDeltaX: number | undefined;
  /** Undefined where the wheel turned only sideways. */
  readonly zoom:
    | {
        /** Under the pointer. */
        readonly zoomTime: number;
        /** Where the pointer is, from the start of the canvas. */
        readonly zoomCompLoc: number;
        /** By how much the content grows. */
        readonly zoomWheelDelta: number;
      }
    | undefined;
}

/** How much of a wider zoom one line of the wheel is. */
const ZOOM_PER_LINE = 0.02;

function linesAcross(native: WheelEvent): number | undefined {
  const { deltaX, deltaMode } = native;
  // Not every browser has it, and none of them promises it.
  const legacy = 'wheelDeltaX' in native ? native.wheelDeltaX : undefined;
  return linesOfWheel(typeof legacy === 'number' ? { wheelDeltaY: legacy } : { deltaY: deltaX, deltaMode });
}

/** The offset is that of the pointer, from the start of the canvas. */
export function getWheelStep(
  event: ToolkitMouseEvent,
  zoomCompLoc: number,
  getTimeAt: (offset: number) => number,
): WheelStep {
  const native = event.getNativeEvent();
  const wheelDeltaX = native instanceof WheelEvent ? linesAcross(native) : undefined;
  if (!event.wheelDelta) return { wheelDeltaX, zoom: undefined };
  const zoomWheelDelta = ZOOM_PER_LINE * event.wheelDelta + 1;
  return { wheelDeltaX, zoom: { zoomTime: getTimeAt(zoomCompLoc), zoomCompLoc, zoomWheelDelta } };
}
