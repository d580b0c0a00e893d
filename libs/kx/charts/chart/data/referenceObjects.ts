import type { ReferenceObject } from '../../axis/axisOptions.ts';
import type { ChartOptions } from '../chartOptions.ts';
import { hasAxes, isPolar } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getGroupCount, getXVal, toTime } from './items.ts';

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

/** Returns the position of a reference object's item on the x axis. */
export function getRefObjXVal(chart: ChartView, { items }: ReferenceObject, index: number): number | undefined {
  const x = items?.[index]?.x;
  return x === undefined ? getXVal(chart, 0, index) : toTime(x);
}

/** Returns the index of the item that a reference object shows at a value of the x axis. */
export function findRefObjItem(chart: ChartView, refObj: ReferenceObject, x: number | undefined): number | undefined {
  const isStepped = refObj.lineType === 'stepped' || refObj.lineType === 'segmented';
  let nearest: { readonly index: number; readonly distance: number } | undefined;
  for (const [index, { value, low, high }] of (refObj.items ?? []).entries()) {
    const itemX = getRefObjXVal(chart, refObj, index);
    if (x === undefined || itemX === undefined || (value ?? low ?? high ?? undefined) === undefined) continue;
    // A step extends from its item to the next one.
    if (isStepped && itemX > x) continue;
    let distance = Math.abs(itemX - x);
    // Polar charts continue with the first group after the last one.
    if (isPolar(chart) && !isStepped) distance = Math.min(distance, Math.abs(getGroupCount(chart) - distance));
    if (!nearest || distance < nearest.distance) nearest = { index, distance };
  }
  return nearest?.index;
}
