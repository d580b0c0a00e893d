/*
 * Pairs each kind of timeline drag with its source and data type, where the data types equal those
 * that `completeDnd` adds.
 */
import type { DndNames } from '../interaction/dnd.ts';

export const timelineDnd: DndNames = {
  sources: { move: 'event', resize: 'resize-handle' },
  target: 'canvas',
  dataTypes: { move: 'text/_plxdndmoveitems', resize: 'text/_plxdndresizeitems' },
};
