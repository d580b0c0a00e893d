import type { ReferenceObject } from '../../axis/axisOptions.ts';
import type { ChartOptions } from '../chartOptions.ts';
import { hasAxes } from '../chartTypes.ts';

type Chart = { getOptions(): ChartOptions };

export type AxisName = 'xAxis' | 'yAxis' | 'y2Axis';

const axisNames: readonly AxisName[] = ['xAxis', 'yAxis', 'y2Axis'];
const DEFAULT_COLOR = '#7a7f96';

export const getAxisRefObjs = (chart: Chart, axis: AxisName): readonly ReferenceObject[] =>
  (hasAxes(chart) && chart.getOptions()[axis]?.referenceObjects) || [];

export const getRefObjs = (chart: Chart): readonly ReferenceObject[] =>
  axisNames.flatMap((axis) => getAxisRefObjs(chart, axis));

/** Returns the categories by which the legend hides and highlights the object. */
export const getRefObjCategories = ({ categories, id, text }: ReferenceObject): readonly string[] => {
  const own = id ?? text;
  return categories ?? (own === undefined ? [] : [String(own)]);
};

/** Returns the reference object of a legend category. */
export const getRefObj = (chart: Chart, category: string): ReferenceObject | undefined =>
  getRefObjs(chart).find((refObj) => getRefObjCategories(refObj).includes(category));

export function isRefObjRendered(chart: Chart, refObj: ReferenceObject): boolean {
  const hidden = chart.getOptions().hiddenCategories ?? [];
  return refObj.visibility !== 'hidden' && !getRefObjCategories(refObj).some((category) => hidden.includes(category));
}

export const getRefObjType = ({ type }: ReferenceObject) => type ?? 'line';
export const getRefObjLocation = ({ location }: ReferenceObject) => location ?? 'back';
export const getRefObjColor = ({ color }: ReferenceObject) => color ?? DEFAULT_COLOR;
export const getRefObjLineWidth = ({ lineWidth }: ReferenceObject) => lineWidth ?? 1;
