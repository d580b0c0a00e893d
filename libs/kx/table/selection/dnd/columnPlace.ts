import { findNearerSide } from '../../../collections/dnd/dropPosition.ts';
import { getReadingDirection } from '../../../kernel/dom/readingDirection.ts';
import type { TableHost } from '../../host.ts';

/** The side of a column where a drop would take place. */
export interface ColumnPlace {
  readonly column: number;
  readonly side: 'before' | 'after';
}

/** Undefined over the check boxes and outside of the columns. */
export function findColumnPlace({ frame }: TableHost, event: DragEvent): ColumnPlace | undefined {
  const column = frame.columnAt(event.target) ?? -1;
  const cell = column < 0 ? undefined : frame.headerCell(column);
  return cell && { column, side: findNearerSide(cell.getBoundingClientRect(), event, getReadingDirection()) };
}
