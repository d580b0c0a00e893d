import { findNearerSide } from '../../../collections/dnd/dropPosition.ts';
import { getReadingDirection } from '../../../kernel/dom/readingDirection.ts';
import type { TableHost } from '../../host.ts';

/** The side of a column on which a drop would land. */
export interface ColumnPlace {
  readonly column: number;
  readonly side: 'before' | 'after';
}

/** Undefined over the check boxes, and where there is no column. */
export function findColumnPlace({ frame }: TableHost, event: DragEvent): ColumnPlace | undefined {
  const column = frame.columnAt(event.target) ?? -1;
  const cell = column < 0 ? undefined : frame.headerCell(column);
  return cell && { column, side: findNearerSide(cell.getBoundingClientRect(), event, getReadingDirection()) };
}
