/** In pixels. Together a bar with its baseline is as high as a bar that has none, so that rows are, too. */
export const STANDALONE_TASK_HEIGHT = 24;
export const ACTUAL_TASK_HEIGHT = 16;
export const BASELINE_TASK_HEIGHT = 6;
export const BASELINE_MARGIN_TOP = 2;
/** How far the diamond of a baseline lies below that of its task. */
export const MILESTONE_BASELINE_Y_OFFSET = 8;
export const TASK_DOWNTIME_HEIGHT = 4;
export const TASK_ATTRIBUTE_HEIGHT = 4;
/** Above and below the tasks of a row, so that fingers find it. */
export const ROW_PADDING_TOP = 10;
/** Between tasks of a row that lie one below the other. */
export const LEVEL_GAP = 4;
/** By how much each task lies lower than the one it covers. */
export const OVERLAY_OFFSET = 6;
export const HORIZONTAL_GRIDLINE_WIDTH = 1;
export const CHART_STROKE_WIDTH = 1;

export const ROW_LABEL_PADDING = 12;
export const ROW_AXIS_GAP = 0;
export const ROW_LABEL_BUTTON_SIZE = 24;
export const ROW_LABEL_BUTTON_CONTENT_GAP_SIZE = 4;
/** By how much the labels of child rows stand in. */
export const ROW_LABEL_INDENT = 16;

/** Between a bar and the line around it that says that it is selected, hovered, or has the keyboard. */
export const TASK_EFFECT_MARGIN = 2;
/** Between a bar and its label beside it. */
export const TASK_LABEL_MARGIN = 6;
/** Between the end of a bar and a label in it. */
export const TASK_PADDING = 6;
/** Between a bar and the first corner of a line that leads away from it. */
export const TASK_MARGIN = 10;
export const TASK_BORDER_RADIUS = '4px';

/** How near the edge a drag has to come for the content to move. */
export const AUTO_PAN_EDGE_THRESHOLD = 20;
/** In milliseconds. */
export const ANIMATION_DURATION = 400;

/** A number, or a text in pixels or per cent of the reference. */
export function getSizeInPixels(size: number | string | null | undefined, reference: number): number {
  if (typeof size === 'number') return size;
  const amount = Number.parseFloat(size ?? '');
  if (!Number.isFinite(amount)) return 0;
  return size?.trim().endsWith('%') ? (reference * amount) / 100 : amount;
}
