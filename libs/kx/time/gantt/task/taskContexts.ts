import { isPlainRecord } from '../../../kernel/plainRecord.ts';
import { ToolkitUtils } from '../../../plx/scene/toolkitUtils.ts';
import { sanitizeData } from '../../component/sanitizeData.ts';
import type { Gantt } from '../gantt.ts';
import type { RowLayoutObject, TaskLayoutObject } from '../layout/layoutObjects.ts';

export type DataContext = Readonly<Record<string, unknown>>;

interface TaskContext extends DataContext {
  readonly data: DataContext;
}

const toIso = (time: number | undefined) => (time === undefined ? undefined : new Date(time).toISOString());

const sanitize = (data: object, kind: string) => sanitizeData({ ...data }, kind);

/** Returns the data that applications get about a row. */
export function getRowContext(gantt: Gantt, { data }: RowLayoutObject): DataContext {
  const { rowData, _widgetConstructor } = gantt.getOptions();
  return {
    rowData: sanitize(data, 'row'),
    itemData: rowData ? data._itemData : (data.tasks ?? []).map(({ _itemData }) => _itemData),
    component: _widgetConstructor,
  };
}

/** Returns the data that applications get about a task. For a dragged task, it contains the new times. */
export function getTaskContext(gantt: Gantt, taskObj: TaskLayoutObject): TaskContext {
  const { data, rowObj, startTime, endTime, baselineStartTime, baselineEndTime } = taskObj;
  const times = { start: toIso(startTime), end: toIso(endTime) };
  const baseline = data.baseline && {
    baseline: { ...data.baseline, start: toIso(baselineStartTime), end: toIso(baselineEndTime) },
  };
  return {
    data: { ...sanitize(data, 'task'), ...times, ...baseline },
    rowData: sanitize(rowObj.data, 'row'),
    itemData: data._itemData ?? null,
    component: gantt.getOptions()._widgetConstructor,
  };
}

/** Returns the data for tooltip renderers, including the color and the heights with which the task is drawn. */
export function getTooltipContext(gantt: Gantt, taskObj: TaskLayoutObject, color: string | undefined) {
  const { height, baselineHeight, progressHeight } = taskObj;
  const { data, ...others } = getTaskContext(gantt, taskObj);
  const { baseline, progress } = data;
  return {
    ...others,
    data: {
      ...data,
      height,
      ...(isPlainRecord(baseline) && { baseline: { ...baseline, height: baselineHeight } }),
      ...(isPlainRecord(progress) && { progress: { ...progress, height: progressHeight } }),
    },
    color,
  };
}

/** Returns the data that a drag carries about a task. */
export const getDragContext = (gantt: Gantt, taskObj: TaskLayoutObject): DataContext =>
  ToolkitUtils.cleanDragDataContext(getTaskContext(gantt, taskObj));
