/** By which style sheets know the parts of a gantt. */
const classes = {
  databody: 'kx-gantt-container',
  row: 'kx-gantt-row',
  rowLabel: 'kx-gantt-row-label',
  hgridline: 'kx-gantt-horizontal-gridline',
  vgridline: 'kx-gantt-minor-vertical-gridline',
  minorvgridline: 'kx-gantt-minor-vertical-gridline',
  majorvgridline: 'kx-gantt-major-vertical-gridline',
  majorAxis: 'kx-gantt-major-axis',
  majorAxisTicks: 'kx-gantt-major-axis-separator',
  majorAxisLabels: 'kx-gantt-major-axis-label',
  minorAxis: 'kx-gantt-minor-axis',
  minorAxisTicks: 'kx-gantt-minor-axis-separator',
  minorAxisLabels: 'kx-gantt-minor-axis-label',
  nodata: 'kx-gantt-no-data-message',
  referenceLine: 'kx-gantt-reference-object-line',
  referenceArea: 'kx-gantt-reference-object-area',
  rowReferenceArea: 'kx-gantt-row-reference-object-area',
} as const;

/**
 * Derived from the table, so a new entry there is accepted as a key without a change here.
 */
export type StyleKey = keyof typeof classes;

/**
 * The mapping can't be reversed: `vgridline` and `minorvgridline` both give
 * `kx-gantt-minor-vertical-gridline`, so a class name doesn't tell which key was used.
 */
export const getStyleClass = (key: StyleKey): string => classes[key];
