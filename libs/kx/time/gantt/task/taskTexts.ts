/*
 * Builds the texts that describe a Gantt task to users: the tooltip content, its plain-text
 * equivalent, and the labels for screen readers. One list of name and value rows feeds both the
 * tooltip table and the plain text, so a detail added there appears in both. A short description,
 * from the task or else from the task defaults, takes the place of these rows. The label for a
 * task puts the row level and task type before that text, and the duration and dependencies after
 * it. Nothing is stored between calls; options, translations and the axis are read from the chart
 * each time.
 */
import { getPercentPlaces, powerOfTen } from '../../../charts/axis/rounding.ts';
import type { TooltipContent } from '../../../plx/overlay/htmlTooltipManager.ts';
import { HtmlTooltipManager } from '../../../plx/overlay/htmlTooltipManager.ts';
import { Displayable } from '../../../plx/scene/displayable.ts';
import { toLocalTime } from '../../../plx/time/localTime.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { ResourceUtils } from '../../../plx/util/resourceUtils.ts';
import { isFineScale } from '../../scales.ts';
import { getDependencyText } from '../dependency/dependencyTexts.ts';
import type { Gantt } from '../gantt.ts';
import type { RowLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';
import { isMilestone } from '../layout/taskHeights.ts';
import { getTaskContext, getTooltipContext } from './taskContexts.ts';
import { hasAttribute } from './taskParts.ts';

type Row = readonly [name: string, value: string];

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/**
 * Maps each kind of date to its translation key. The property names also look up the converter in
 * `valueFormats`, so they must match the option names.
 */
const labels = {
  date: 'labelDate',
  start: 'labelStart',
  end: 'labelEnd',
  baselineDate: 'labelBaselineDate',
  baselineStart: 'labelBaselineStart',
  baselineEnd: 'labelBaselineEnd',
  overtimeStart: 'labelOvertimeStart',
  overtimeEnd: 'labelOvertimeEnd',
  downtimeStart: 'labelDowntimeStart',
  downtimeEnd: 'labelDowntimeEnd',
} as const;

type DateKey = keyof typeof labels;

/**
 * Takes a fraction, so 0.5 reads as 50%. A converter from the application wins, and if it returns
 * null or undefined, the empty string makes `getRows` leave out the row.
 */
function formatProgress(gantt: Gantt, value: number): string {
  const converter = gantt.getOptions().valueFormats?.progress?.converter;
  if (converter) return converter.format(value) ?? '';
  const places = getPercentPlaces(value);
  const options = { style: 'percent', minimumFractionDigits: places, maximumFractionDigits: places };
  // The percent style scales the value itself, but the fallback has to multiply by 100.
  return gantt.getCtx().getNumberConverter(options)?.format(value) ?? `${(100 * value).toFixed(places)}%`;
}

/** Returns both times, or only one if they're the same. */
function getSpan(
  start: number | undefined,
  end: number | undefined,
  keys: readonly [start: DateKey, end: DateKey, date?: DateKey],
): readonly (readonly [DateKey, number])[] {
  const [startKey, endKey, dateKey] = keys;
  // One missing time drops the whole span, so a start is never listed without its end.
  if (start === undefined || end === undefined) return [];
  // Overtime and downtime pass no date key, so they keep two rows even if both times are equal.
  if (start === end && dateKey) return [[dateKey, start]];
  return [
    [startKey, start],
    [endKey, end],
  ];
}

/** Returns the names and values of a task's details. */
function getRows(gantt: Gantt, task: TaskLayoutObject): readonly Row[] {
  const { translations = {}, valueFormats, taskDefaults } = gantt.getOptions();
  const { data, rowObj } = task;
  const rows: Row[] = [];
  const add = (name: string, value: string | undefined) => {
    // Empty values get no row. A missing translation doesn't remove the row, but leaves its name
    // empty.
    if (value) rows.push([translations[name] ?? '', value]);
  };
  const label = data.label ?? taskDefaults?.label;
  add('labelRow', rowObj.data.label);
  // A task that has the same label as its row is listed once.
  if (label !== rowObj.data.label) add('labelLabel', label);
  const dates = [
    ...getSpan(task.startTime, task.endTime, ['start', 'end', 'date']),
    ...getSpan(task.baselineStartTime, task.baselineEndTime, ['baselineStart', 'baselineEnd', 'baselineDate']),
    ...getSpan(task.overtimeStartTime, task.overtimeEndTime, ['overtimeStart', 'overtimeEnd']),
    ...getSpan(task.downtimeStartTime, task.downtimeEndTime, ['downtimeStart', 'downtimeEnd']),
  ];
  // Defined only during a keyboard drag with a step shorter than a day. The dates then need the
  // time of day, or a small move wouldn't show.
  const step = gantt.getEventManager().getFineStep();
  for (const [key, time] of dates) {
    add(labels[key], gantt.getTimeAxis().formatDate(time, valueFormats?.[key]?.converter, 'general', step));
  }
  // Checks the type rather than truthiness, so that a progress of 0 still gets a row.
  if (typeof data.progress?.value === 'number') add('labelProgress', formatProgress(gantt, data.progress.value));
  if (hasAttribute(task, taskDefaults)) {
    const shortDesc = data.attribute?.shortDesc ?? taskDefaults?.attribute?.shortDesc;
    add(
      'labelAttribute',
      Displayable.resolveShortDesc(shortDesc, () => getTaskContext(gantt, task)),
    );
  }
  return rows;
}

function getShortDesc(gantt: Gantt, task: TaskLayoutObject): string | undefined {
  // Only null and undefined fall through to the default, so a task can override it with an empty
  // string.
  const shortDesc = task.data.shortDesc ?? gantt.getOptions().taskDefaults?.shortDesc;
  return Displayable.resolveShortDesc(shortDesc, () => getTaskContext(gantt, task));
}

export function getTaskTooltip(gantt: Gantt, task: TaskLayoutObject, color?: string): TooltipContent | undefined {
  const renderer = gantt.getOptions().tooltip?.renderer;
  const customTooltip =
    renderer &&
    gantt
      .getCtx()
      .getTooltipManager()
      .getCustomTooltip(renderer, getTooltipContext(gantt, task, color));
  // The application's renderer comes first, then the short description, then the table of rows. An
  // empty string counts as no text below, and leads to the table.
  const shortDesc = customTooltip ?? getShortDesc(gantt, task);
  if (shortDesc) return shortDesc;
  const { createElement } = HtmlTooltipManager;
  const lines = getRows(gantt, task).map((cells) =>
    createElement('tr', { content: cells.map((content) => createElement('td', { content })) }),
  );
  return lines.length > 0 ? createElement('table', { content: lines }) : undefined;
}

/** Returns the details of the tooltip as plain text. */
export const getTaskText = (gantt: Gantt, task: TaskLayoutObject): string =>
  getShortDesc(gantt, task) ??
  getRows(gantt, task)
    .map(([name, value]) => `${name}: ${value}`)
    .join('; ');

/** Returns the duration in hours if the scale of the axis is finer than days. If not, returns it in days. */
export function getDuration(gantt: Gantt, start: number, end: number): string {
  const { accessibleDurationHours, accessibleDurationDays } = gantt.getOptions().translations ?? {};
  const usesHours = isFineScale(gantt.getTimeAxis().getScale());
  // Days can have 23 or 25 hours.
  const days = (toLocalTime(end) - toLocalTime(start)) / DAY;
  // On a day scale, midnight to midnight counts as 1 day even if only 23 hours passed. Below one
  // local day, elapsed time is used instead, because the local difference can be zero or negative
  // when clocks go back. Six hours then give 0.25.
  const amount = usesHours || days < 1 ? (end - start) / (usesHours ? HOUR : DAY) : days;
  // Short durations need more decimals, or they would be 0.
  const places = Math.max(2, 1 - powerOfTen(amount));
  const text = gantt.getCtx().getNumberConverter({ maximumFractionDigits: places })?.format(amount);
  const pattern = usesHours ? accessibleDurationHours : accessibleDurationDays;
  // `Number` removes the trailing zeros that `toFixed` adds, so the fallback gives 2 rather than
  // 2.00.
  return ResourceUtils.format(pattern, [text ?? Number(amount.toFixed(places))]) ?? '';
}

function getDependencyInfo(
  gantt: Gantt,
  { predecessorDepObjs, successorDepObjs }: TaskLayoutObject,
): readonly string[] {
  const { translations = {} } = gantt.getOptions();
  // Without a touch screen, users can move to the lines by keyboard, so the number of lines is enough.
  const listsDependencies = Agent.isTouchDevice() || Agent.isEnvironmentTest();
  return [
    [translations.accessiblePredecessorInfo, predecessorDepObjs] as const,
    [translations.accessibleSuccessorInfo, successorDepObjs] as const,
  ].flatMap(([text, dependencies]) => {
    // Without dependencies, nothing is said, rather than a count of 0.
    if (dependencies.length === 0) return [];
    const lines = listsDependencies ? dependencies.map((dependency) => getDependencyText(gantt, dependency)) : [];
    return [ResourceUtils.format(text, [dependencies.length]) ?? '', ...lines];
  });
}

/**
 * Gives false for rows without a hierarchy, which the callers filter out before joining.
 */
const getLevel = (gantt: Gantt, { depth }: RowLayoutObject) =>
  gantt.isRowsHierarchical() && `${gantt.getOptions().translations?.labelLevel} ${depth}`;

/**
 * Returns the text that screen readers announce after the user has expanded or collapsed a row from one of its tasks.
 */
export function getRowToggleText(gantt: Gantt, rowObj: RowLayoutObject): string {
  const { labelRow, stateExpanded = '', stateCollapsed = '' } = gantt.getOptions().translations ?? {};
  const { data, index, expanded } = rowObj;
  // The index starts at 0, so the first row without a label is announced as number 1. An empty
  // label also falls back to the number.
  const description = [getLevel(gantt, rowObj), data.label || `${labelRow} ${index + 1}`];
  // An undefined `expanded` means that there is no such state to announce, unlike false, which
  // means collapsed.
  const states = expanded === undefined ? [] : [expanded ? stateExpanded : stateCollapsed];
  return Displayable.generateAriaLabel(description.filter(Boolean).join(', '), states);
}

/** Describes a task for screen readers. */
export function getTaskAriaLabel(gantt: Gantt, task: TaskLayoutObject, isSelected: boolean): string {
  const { translations = {}, taskDefaults = {} } = gantt.getOptions();
  const { data, rowObj, startTime, endTime } = task;
  // Equal times don't count as a duration, so no zero length is announced.
  const hasDuration = startTime !== undefined && endTime !== undefined && endTime > startTime;
  // The milestone check comes first, so a summary task that passes it is announced as a milestone.
  // Other types add nothing.
  const type = isMilestone(data, task, taskDefaults)
    ? translations.accessibleTaskTypeMilestone
    : (data.type ?? taskDefaults.type) === 'summary' && translations.accessibleTaskTypeSummary;
  const description = [
    getLevel(gantt, rowObj),
    type,
    getTaskText(gantt, task),
    hasDuration && getDuration(gantt, startTime, endTime),
    ...getDependencyInfo(gantt, task),
  ];
  const { stateSelected = '', stateUnselected = '', stateExpanded = '', stateCollapsed = '' } = translations;
  // If selection is supported, the unselected state is announced too. Expansion belongs to the row
  // rather than the task, so its text starts with the word for a row.
  const states = [
    ...(gantt.isSelectionSupported() ? [isSelected ? stateSelected : stateUnselected] : []),
    ...(rowObj.expanded === undefined
      ? []
      : [`${translations.labelRow} ${rowObj.expanded ? stateExpanded : stateCollapsed}`]),
  ];
  return Displayable.generateAriaLabel(description.filter(Boolean).join(', '), states);
}
