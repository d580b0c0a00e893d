import { element } from '../../../elements/element.ts';
import { anything, either, list, number, oneOf, record, string } from '../../../elements/property.ts';
import { register } from '../../../widget/bridge/customElementBridge.ts';

const look = { svgClassName: string, svgStyle: anything() };
const time = either(string, number);
const span = { start: time, end: time };

export const taskLook = {
  ...look,
  type: oneOf('normal', 'milestone', 'summary', 'auto'),
  height: number,
  label: string,
  labelPosition: anything(),
  labelStyle: anything(),
  borderRadius: string,
  shortDesc: anything(),
};

export const progressLook = { ...look, height: either(string, number), borderRadius: string };
export const baselineLook = { ...look, height: number, borderRadius: string };
export const attributeLook = { ...look, rendered: oneOf('on', 'off'), shortDesc: anything() };

// Only templates use these elements, to describe the parts of a gantt. They are never created.

const kxGanttTask = element('kx-gantt-task', {
  ...taskLook,
  ...span,
  /** Id of the task if the data provider supplies rows, since the key then belongs to the row. */
  taskId: anything(),
  /** Tasks with the same value share a row. */
  rowId: anything(),
  progress: record({ ...progressLook, value: number }),
  baseline: record({ ...baselineLook, ...span }),
  overtime: record({ ...look, ...span }),
  downtime: record({ ...look, ...span }),
  attribute: record(attributeLook),
});

const kxGanttRow = element('kx-gantt-row', {
  label: string,
  labelStyle: anything(),
  shortDesc: anything(),
  tasks: list(anything()),
  referenceObjects: list(anything()),
});

const kxGanttDependency = element('kx-gantt-dependency', {
  ...look,
  predecessorTaskId: anything(),
  successorTaskId: anything(),
  type: oneOf('finishStart', 'finishFinish', 'startStart', 'startFinish'),
  shortDesc: anything(),
});

const kxGanttReferenceObject = element('kx-gantt-reference-object', {
  ...look,
  ...span,
  type: oneOf('area', 'line'),
  value: time,
  label: string,
  shortDesc: string,
});

for (const { tag, metadata } of [kxGanttTask, kxGanttRow, kxGanttDependency, kxGanttReferenceObject]) {
  register(tag, { metadata });
}
