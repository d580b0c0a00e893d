/*
 * Computes the props of the zoom-in button and the zoom-out button below it, from the chart's
 * canvas, databody and writing direction.
 */
import type { ZoomControlOptions } from '../../component/zoomControls.ts';
import type { TimeResources } from '../../options.ts';
import type { Gantt } from '../gantt.ts';
import {
  DEFAULT_ZOOM_CONTROL_DIAMETER as DIAMETER,
  DEFAULT_ZOOM_CONTROL_PADDING as PADDING,
  DEFAULT_ZOOM_CONTROL_SPACING as SPACING,
} from '../ganttStyles.ts';

const IMAGE_SIZE = 16;

/**
 * A resource that isn't a string, or is absent, falls back to the usual icon class.
 */
const toText = (value: unknown, usual: string) => (typeof value === 'string' ? value : usual);

/** In the corner where the time ends, away from the axes. */
export function getZoomControls(
  gantt: Gantt,
  areAxesAtTop: boolean,
  resources: TimeResources = {},
): ZoomControlOptions {
  const [left, top] = [gantt.getStartXOffset(), gantt.getStartYOffset()];
  const posX = gantt.isRTL() ? left + PADDING : left + gantt.getCanvasLength() - PADDING - DIAMETER;
  const first = top + gantt.getDatabodyStart() + PADDING;
  const last = top + gantt.getDatabodyStart() + gantt.getDatabodyHeight() - PADDING - DIAMETER;
  // `first` and `last` are places for a single button, so at the bottom the pair starts one button
  // and one gap higher, which puts zoom-out at `last`.
  const posY = areAxesAtTop ? first : last - DIAMETER - SPACING;
  const common = { imageSize: IMAGE_SIZE, posX };
  return {
    zoomInProps: { ...common, class: toText(resources.zoomIn, 'kx-fwk-icon-plus'), posY },
    zoomOutProps: { ...common, class: toText(resources.zoomOut, 'kx-fwk-icon-minus'), posY: posY + DIAMETER + SPACING },
  };
}
