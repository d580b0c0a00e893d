import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { linesOfWheel } from '../../plx/input/pointer/wheelSteps.ts';

/** Panning and zooming that a turn of the wheel requests. */
export interface WheelStep {
  /** In lines, positive to the left. */
  readonly wheelDeltaX: number | undefined;
  /** Undefined if the wheel only turned sideways. */
  readonly zoom:
    | {
        /** Time under the pointer. */
        readonly zoomTime: number;
        /** Position of the pointer, from the start of the canvas. */
        readonly zoomCompLoc: number;
        /** Factor for the length of the content. */
        readonly zoomWheelDelta: number;
      }
    | undefined;
}

/** Change of the content length for each line of the wheel, as a fraction. */
const ZOOM_PER_LINE = 0.02;

function linesAcross(native: WheelEvent): number | undefined {
  const { deltaX, deltaMode } = native;
  // Nonstandard property that some browsers lack.
  const legacy = 'wheelDeltaX' in native ? native.wheelDeltaX : undefined;
  return linesOfWheel(typeof legacy === 'number' ? { wheelDeltaY: legacy } : { deltaY: deltaX, deltaMode });
}

/** `zoomCompLoc` is the position of the pointer, from the start of the canvas. */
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
