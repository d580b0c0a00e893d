import { addDataTypes } from '../interaction/dataTypes.ts';
import type { TimelineOptions } from './options.ts';

/** Under which a timeline recognises drags of its own items. */
export const MOVE_ITEMS_DATA_TYPE = 'text/_plxdndmoveitems';
export const RESIZE_ITEMS_DATA_TYPE = 'text/_plxdndresizeitems';

/** Lets the timeline accept its own items, besides what the application wants to be dragged and dropped. */
export function completeDnd(
  dnd: TimelineOptions['dnd'],
  isMoveEnabled: boolean,
  isResizeEnabled: boolean,
): NonNullable<TimelineOptions['dnd']> {
  if (!isMoveEnabled && !isResizeEnabled) return dnd ?? {};
  const moveTypes = isMoveEnabled ? [MOVE_ITEMS_DATA_TYPE] : [];
  const resizeTypes = isResizeEnabled ? [RESIZE_ITEMS_DATA_TYPE] : [];
  return {
    ...dnd,
    drag: {
      ...dnd?.drag,
      event: addDataTypes(dnd?.drag?.event, moveTypes),
      'resize-handle': addDataTypes(dnd?.drag?.['resize-handle'], resizeTypes),
    },
    drop: { ...dnd?.drop, canvas: addDataTypes(dnd?.drop?.canvas, [...resizeTypes, ...moveTypes]) },
  };
}
