import { Logger } from '../../kernel/logger.ts';
import { type DataTypes, hasDataType } from './dragData.ts';

type Callback<Detail> = (event: DragEvent, detail: Detail) => unknown;

/**
 * Calls back to the page. True when it prevented the event's default or, for a plain widget, returned false; undefined when there is
 * no callback. One that throws is logged, and the drag goes on.
 */
export function callPage<Detail>(
  callback: Callback<Detail> | null | undefined,
  event: DragEvent,
  detail: Detail,
  isCustomElement: boolean,
): boolean | undefined {
  if (typeof callback !== 'function') return undefined;
  let result: unknown;
  try {
    result = callback(event, detail);
  } catch (error) {
    Logger.error(`Error: ${error}`);
  }
  return event.defaultPrevented || (!isCustomElement && result === false);
}

/** Whether a page takes a drag: by a callback, or by what the drag carries. */
export function isTaken<Detail>(
  callback: Callback<Detail> | null | undefined,
  dataTypes: DataTypes,
  event: DragEvent,
  detail: Detail,
  isCustomElement: boolean,
): boolean | undefined {
  const answer = callPage(callback, event, detail, isCustomElement);
  return hasDataType(event.dataTransfer, dataTypes) || answer;
}
