/*
 * Names the drag sources, drop target and data types, matching those in `completeDnd`.
 */
import type { DndNames } from '../interaction/dnd.ts';

export const ganttDnd: DndNames = {
  sources: { move: 'tasks', resize: 'taskResizeHandles' },
  target: 'rows',
  dataTypes: { move: 'text/_plxdndmovetasks', resize: 'text/_plxdndresizetasks' },
};
