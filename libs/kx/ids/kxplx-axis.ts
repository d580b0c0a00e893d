export { Axis } from '../charts/axis/axis.ts';
export type { AxisOptions } from '../charts/axis/axisOptions.ts';
export { BaseAxisInfo } from '../charts/axis/baseAxisInfo.ts';
export { getLabelFormatInfo, type LabelFormatInfo, type LabelFormatOptions } from '../charts/axis/labelFormatInfo.ts';
export { NumericAxisInfo } from '../charts/axis/numericAxisInfo.ts';
export { LinearScaleAxisValueFormatter } from '../charts/axis/valueFormatter.ts';
