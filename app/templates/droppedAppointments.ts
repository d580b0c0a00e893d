import type { model } from 'vkcore';
import {
  belongsToRule,
  findNewTimes,
  findNth,
  isRepeated,
  type PlannedRule,
  readRule,
  readStart,
  toTimes,
} from './plannedSeries.ts';
import type { Values } from './record.ts';
import { countOccurrences } from './seriesRule.ts';
import { fromSeriesTime, toSeriesTime } from './seriesTime.ts';
import { isOver } from './values/activityTimes.ts';

/** Maximum number of upcoming appointments to compare with a new rule. */
const maxComparedAppointments = 500;

/** Upcoming appointments that the server deletes because of a new rule. */
export interface DroppedAppointments {
  readonly firstStart: Date;
  /** True if no later appointment remains. */
  readonly areLast: boolean;
}

/**
 * Returns the upcoming appointments of a series. `stored` are those on the device, which the user may have moved or
 * deleted. Calculates the later ones from the rule.
 */
function findUpcoming(rule: PlannedRule, stored: readonly Values[]): readonly Values[] {
  const timesOf = (values: Values) => readStart(values, rule.timeZone).getTime();
  const lastStored = Math.max(Number.NEGATIVE_INFINITY, ...stored.map(timesOf));
  const firstPosition = Math.max(1, countOccurrences(rule, toSeriesTime(new Date(), rule.timeZone)) ?? 1);
  const planned: Values[] = [];
  for (let position = firstPosition; position < firstPosition + maxComparedAppointments; position++) {
    const start = findNth(rule, position);
    if (!start) break;
    if (start.getTime() > lastStored) planned.push({ ...rule.values, ...toTimes(rule, start) });
  }
  return [...stored, ...planned]
    .filter((appointment) => !isOver(appointment))
    .sort((one, other) => timesOf(one) - timesOf(other));
}

/** Whether the user has changed the times or the rule of a series. */
export const hasNewRule = (series: model.Row): boolean => Object.keys(series.getChanges()).some(belongsToRule);

/**
 * Finds the upcoming appointments of a series that its new rule leaves out. Undefined if it includes all of them.
 * `stored` are the appointments that the device has.
 */
export function findDroppedAppointments(
  series: model.Row,
  stored: readonly Values[] = [],
): DroppedAppointments | undefined {
  const before = series.getSnapshot();
  if (!before || !hasNewRule(series) || !isRepeated(before)) return undefined;
  const [rule, newRule] = [readRule(before), readRule(series.currentValues)];
  const upcoming = findUpcoming(rule, stored);
  const isDropped = (appointment: Values) => findNewTimes(appointment, rule, newRule) === undefined;
  const first = upcoming.findIndex(isDropped);
  const firstDropped = upcoming[first];
  if (!firstDropped) return undefined;
  const firstStart = fromSeriesTime(readStart(firstDropped, rule.timeZone), rule.timeZone);
  return { firstStart, areLast: upcoming.slice(first).every(isDropped) };
}
