import { addDataTypes } from '../interaction/dataTypes.ts';
import type { GanttOptions } from './options.ts';

/** Under which a gantt recognises drags of its own tasks. */
export const MOVE_TASKS_DATA_TYPE = 'text/_plxdndmovetasks';
export const RESIZE_TASKS_DATA_TYPE = 'text/_plxdndresizetasks';

/** Lets the rows of the gantt accept its own tasks, besides what the application wants to be dragged and dropped. */
export function completeDnd(
  dnd: GanttOptions['dnd'],
  isMoveEnabled: boolean,
  isResizeEnabled: boolean,
): NonNullable<GanttOptions['dnd']> {
  if (!isMoveEnabled && !isResizeEnabled) return dnd ?? {};
  const moveTypes = isMoveEnabled ? [MOVE_TASKS_DATA_TYPE] : [];
  const resizeTypes = isResizeEnabled ? [RESIZE_TASKS_DATA_TYPE] : [];
  return {
    ...dnd,
    drag: {
      ...dnd?.drag,
      tasks: addDataTypes(dnd?.drag?.tasks, moveTypes),
      taskResizeHandles: addDataTypes(dnd?.drag?.taskResizeHandles, resizeTypes),
    },
    drop: { ...dnd?.drop, rows: addDataTypes(dnd?.drop?.rows, [...resizeTypes, ...moveTypes]) },
  };
}
