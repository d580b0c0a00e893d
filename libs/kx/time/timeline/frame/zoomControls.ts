/*
 * Computes the icons and positions of the two zoom buttons, with zoom out stacked below zoom in.
 * Names from the resources are used only if they are strings.
 */
import type { ZoomControlOptions } from '../../component/zoomControls.ts';
import type { Timeline } from '../timeline.ts';
import {
  DEFAULT_ZOOM_CONTROL_DIAMETER as DIAMETER,
  DEFAULT_ZOOM_CONTROL_PADDING as PADDING,
  DEFAULT_ZOOM_CONTROL_SPACING as SPACING,
} from '../timelineStyles.ts';

const IMAGE_SIZE = 16;

const toText = (value: unknown, usual: string) => (typeof value === 'string' ? value : usual);

/** In the corner of the first series where reading begins. */
export function getZoomControls(timeline: Timeline): ZoomControlOptions {
  const { x, y, w } = timeline.getSeriesBox(0);
  const { zoomIn, zoomOut } = timeline.getOptions()._resources ?? {};
  // The position is the left edge of the button, so right-to-left also subtracts the diameter: a
  // box from 0 to 500 with a padding of 10 and a diameter of 30 would give 460.
  const common = { imageSize: IMAGE_SIZE, posX: timeline.isRTL() ? x + w - PADDING - DIAMETER : x + PADDING };
  const posY = y + PADDING;
  return {
    zoomInProps: { ...common, class: toText(zoomIn, 'kx-fwk-icon-plus'), posY },
    zoomOutProps: { ...common, class: toText(zoomOut, 'kx-fwk-icon-minus'), posY: posY + DIAMETER + SPACING },
  };
}
