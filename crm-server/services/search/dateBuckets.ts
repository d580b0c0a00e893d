import { memberOf } from '../../memberOf.ts';
import { type JsonObject, Refusal } from '../../route.ts';

/** The quarters of each period, relative to the current quarter. The company's fiscal year is the calendar year. */
const quarters: Readonly<Record<string, readonly number[]>> = {
  PREV_QTR_FSCL: [-1],
  CURR_QTR_FSCL: [0],
  NEXT_QTR_FSCL: [1],
  CURR_NEXT_QTR_FSCL: [0, 1],
};

/** Returns the quarters of a period. `to` is the first day after a quarter. */
export function dateBucketsOf(period: string, today = new Date()): readonly JsonObject[] {
  const steps = memberOf(quarters, period);
  if (!steps) throw new Refusal(400, `There is no period "${period}"`);
  const firstDay = (step: number) =>
    new Date(Date.UTC(today.getFullYear(), 3 * (Math.floor(today.getMonth() / 3) + step))).toISOString().slice(0, 10);
  return steps.map((step) => ({ from: firstDay(step), to: firstDay(step + 1) }));
}
