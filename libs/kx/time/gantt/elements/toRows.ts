/*
 * Turns the items of data providers into row records, in one of two ways. `completeRows` takes
 * rows that list their tasks, whereas `groupTasks` takes tasks and builds rows around them. Both
 * copy just the listed fields of rows and tasks, and call themselves for nested `rows`. The
 * templates come in as functions, so nothing here depends on how they are processed.
 */
import { convertRecord } from '../../../plx/base/index.ts';
import { KeyMap } from '../../../providers/keys/keyMap.ts';
import { isTemplateItem, pickFields, type TemplateItem, toTemplateItems } from '../../elements/itemFields.ts';
import type { TimeReferenceObject } from '../../timeOptions.ts';
import type { GanttRowRecord, GanttTaskRecord } from '../ganttOptions.ts';

type Maker = (entry: unknown, index: number, row: TemplateItem) => TemplateItem | undefined;

/** Functions that process the templates for the parts of a row. They return undefined if there's no such template. */
export interface PartMakers {
  readonly makeTask: Maker;
  readonly makeReferenceObject: Maker;
}

/** Tasks of one row, and their parent tasks. */
export interface TaskRow {
  readonly id: unknown;
  readonly index: number;
  readonly tasks: readonly TemplateItem[];
  readonly parents: readonly TemplateItem[];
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

const toList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const toTask = (item: TemplateItem): GanttTaskRecord => pickFields(item, taskFields);
const toReferenceObject = (item: TemplateItem): TimeReferenceObject => item;

/** Creates rows from provider rows that list their tasks. */
export function completeRows(items: readonly TemplateItem[], makers: PartMakers): readonly GanttRowRecord[] {
  const { makeTask, makeReferenceObject } = makers;
  return items.map((row) => ({
    ...pickFields(row, rowFields),
    tasks: toList(row.tasks).map((entry, index) => {
      // Without a template, the fields come from the entry itself. An entry that is no item still
      // gives a task, which then has no fields but `_noTemplate`, so the later tasks keep their
      // indexes.
      const templateItem = makeTask(entry, index, row) ?? {
        ...(isTemplateItem(entry) && pickFields(convertRecord(entry, 'kx-gantt-task'), [...taskFields, 'taskId'])),
        _noTemplate: true,
      };
      // `taskId` wins over `id`. It isn't one of the task fields, so it must be picked above and
      // is dropped here. `_itemData` is the raw entry, whatever the template returned for it.
      return { ...toTask(templateItem), id: templateItem.taskId ?? templateItem.id, _itemData: entry };
    }),
    referenceObjects: toList(row.referenceObjects).flatMap((entry, index) => {
      const templateItem =
        makeReferenceObject(entry, index, row) ??
        (isTemplateItem(entry) ? convertRecord(entry, 'kx-gantt-reference-object') : undefined);
      // Unlike tasks, reference objects with neither a template nor a usable entry are left out.
      return templateItem ? [toReferenceObject(templateItem)] : [];
    }),
    ...(row.rows !== undefined && { rows: completeRows(toTemplateItems(row.rows), makers) }),
  }));
}

/**
 * Creates rows from provider rows that are tasks. In a tree, each task gets its own row. In a list, tasks with the same
 * `rowId` share a row.
 */
export function groupTasks(
  items: readonly TemplateItem[],
  isTree: boolean,
  makeRow: (row: TaskRow) => TemplateItem,
  parents: readonly TemplateItem[] = [],
): readonly GanttRowRecord[] {
  // In a tree, the index is the key, so tasks with equal ids still get separate rows. In a list,
  // it's the row id: tasks with the row ids a, b, a give two rows, and the first holds two tasks.
  const groups = new KeyMap<unknown, TemplateItem[]>();
  for (const [index, item] of items.entries()) {
    const id = item.rowId ?? item.id;
    const group = isTree ? undefined : groups.get(id);
    if (group) group.push(item);
    else groups.set(isTree ? index : id, [item]);
  }
  return [...groups.values()].map((tasks, index) => {
    // A group is created with its first item, so it's never empty. The default only satisfies the
    // compiler.
    const [first = {}] = tasks;
    const id = first.rowId ?? first.id;
    // The `id` comes after the fields from `makeRow`, so a template can't change the key that
    // grouped the tasks. Nested rows are taken from the first task alone, which is also added to
    // the parents: two levels down, `parents` holds the outermost task and then its child.
    return {
      ...pickFields(makeRow({ id, index, tasks, parents }), rowFields),
      id,
      tasks: tasks.map(toTask),
      ...(first.rows !== undefined && {
        rows: groupTasks(toTemplateItems(first.rows), isTree, makeRow, [...parents, first]),
      }),
    };
  });
}
