import { KeyMap } from '../../../providers/keys/keyMap.ts';
import type { TimeReferenceObject } from '../../options.ts';
import type { GanttRowRecord, GanttTaskRecord } from '../options.ts';

/** As the widget base has made it from a row of a data provider, by a template or without one. */
export type RowItem = Readonly<Record<string, unknown>>;

type Maker = (entry: unknown, index: number, row: RowItem) => RowItem | undefined;

/** Make what the templates for the parts of a row describe. Undefined where there is no such template. */
export interface PartMakers {
  readonly makeTask: Maker;
  readonly makeReferenceObject: Maker;
}

/** The tasks of one row, and the tasks above it. */
export interface TaskRow {
  readonly id: unknown;
  readonly index: number;
  readonly tasks: readonly RowItem[];
  readonly parents: readonly RowItem[];
}

const taskFields = [
  'id',
  'start',
  'end',
  'type',
  'height',
  'label',
  'labelPosition',
  'labelStyle',
  'borderRadius',
  'svgClassName',
  'svgStyle',
  'shortDesc',
  'progress',
  'baseline',
  'overtime',
  'downtime',
  'attribute',
  '_itemData',
  '_noTemplate',
] as const satisfies readonly (keyof GanttTaskRecord)[];

const rowFields = [
  'id',
  'label',
  'labelStyle',
  'shortDesc',
  '_itemData',
] as const satisfies readonly (keyof GanttRowRecord)[];

const isItem = (value: unknown): value is RowItem => typeof value === 'object' && value !== null;
const toList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
export const toItems = (value: unknown): readonly RowItem[] => toList(value).filter(isItem);

/** Items without a template inherit their fields, so that copying them by spreading would lose those. */
const pick = (item: RowItem, fields: readonly string[]): RowItem =>
  Object.fromEntries(fields.flatMap((field) => (item[field] === undefined ? [] : [[field, item[field]]])));

const toTask = (item: RowItem): GanttTaskRecord => pick(item, taskFields);
const toReferenceObject = (item: RowItem): TimeReferenceObject => item;

/** Each row of the provider lists its tasks. */
export function completeRows(items: readonly RowItem[], makers: PartMakers): readonly GanttRowRecord[] {
  const { makeTask, makeReferenceObject } = makers;
  return items.map((row) => ({
    ...pick(row, rowFields),
    tasks: toList(row.tasks).map((entry, index) => {
      const made = makeTask(entry, index, row) ?? {
        ...(isItem(entry) && pick(entry, [...taskFields, 'taskId'])),
        _noTemplate: true,
      };
      return { ...toTask(made), id: made.taskId ?? made.id, _itemData: entry };
    }),
    referenceObjects: toList(row.referenceObjects).flatMap((entry, index) => {
      const made = makeReferenceObject(entry, index, row) ?? (isItem(entry) ? entry : undefined);
      return made ? [toReferenceObject(made)] : [];
    }),
    ...(row.rows !== undefined && { rows: completeRows(toItems(row.rows), makers) }),
  }));
}

/** Each row of the provider is a task. In a tree each gets a row of its own, else those share one that name the same. */
export function groupTasks(
  items: readonly RowItem[],
  isTree: boolean,
  makeRow: (row: TaskRow) => RowItem,
  parents: readonly RowItem[] = [],
): readonly GanttRowRecord[] {
  const groups = new KeyMap<unknown, RowItem[]>();
  for (const [index, item] of items.entries()) {
    const id = item.rowId ?? item.id;
    const known = isTree ? undefined : groups.get(id);
    if (known) known.push(item);
    else groups.set(isTree ? index : id, [item]);
  }
  return [...groups.values()].map((tasks, index) => {
    const [first = {}] = tasks;
    const id = first.rowId ?? first.id;
    return {
      ...pick(makeRow({ id, index, tasks, parents }), rowFields),
      id,
      tasks: tasks.map(toTask),
      ...(first.rows !== undefined && {
        rows: groupTasks(toItems(first.rows), isTree, makeRow, [...parents, first]),
      }),
    };
  });
}
