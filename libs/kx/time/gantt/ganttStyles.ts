/** In pixels. A bar with its baseline is as high as a bar without one, so that all rows have the same height. */
export const STANDALONE_TASK_HEIGHT = 24;
export const ACTUAL_TASK_HEIGHT = 16;
export const BASELINE_TASK_HEIGHT = 6;
export const BASELINE_MARGIN_TOP = 2;
/** Vertical distance between the diamonds of a task and its baseline. */
export const MILESTONE_BASELINE_Y_OFFSET = 8;
export const TASK_DOWNTIME_HEIGHT = 4;
export const TASK_ATTRIBUTE_HEIGHT = 4;
/** Space above and below the tasks of a row, so that rows are high enough for fingers. */
export const ROW_PADDING_TOP = 10;
/** Space between tasks of a row that are below each other. */
export const LEVEL_GAP = 4;
/** Vertical distance of each task from the one that it covers. */
export const OVERLAY_OFFSET = 6;
export const HORIZONTAL_GRIDLINE_WIDTH = 1;
export const CHART_STROKE_WIDTH = 1;

export const ROW_LABEL_PADDING = 12;
export const ROW_AXIS_GAP = 0;
export const ROW_LABEL_BUTTON_SIZE = 24;
export const ROW_LABEL_BUTTON_CONTENT_GAP_SIZE = 4;
/** Indentation of row labels for each level of the hierarchy. */
export const ROW_LABEL_INDENT = 16;

/** Distance between a bar and the outline that shows selection, hover or focus. */
export const TASK_EFFECT_MARGIN = 2;
/** Distance between a bar and the label next to it. */
export const TASK_LABEL_MARGIN = 6;
/** Distance between the end of a bar and a label inside it. */
export const TASK_PADDING = 6;
export const TASK_BORDER_RADIUS = '4px';

/** Distance from the edge within which a drag pans the content. */
export const AUTO_PAN_EDGE_THRESHOLD = 20;
/** In milliseconds. */
export const ANIMATION_DURATION = 400;

/** Accepts a number, or text in pixels or percent of the reference. */
export function getSizeInPixels(size: number | string | null | undefined, reference: number): number {
  if (typeof size === 'number') return size;
  const amount = Number.parseFloat(size ?? '');
  if (!Number.isFinite(amount)) return 0;
  return size?.trim().endsWith('%') ? (reference * amount) / 100 : amount;
}
