import { Logger } from '../../kernel/logger.ts';
import { type DataTypes, hasDataType } from './dragData.ts';

type Callback<Detail> = (event: DragEvent, detail: Detail) => unknown;

/**
 * Calls a callback of the application. Returns true if it prevented the event's default action or, for plain widgets,
 * returned false. Undefined without a callback. Errors are logged, and the drag continues.
 */
export function callApplication<Detail>(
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

/**
 * Whether the application accepts a drag, through a callback or a data type. Undefined if no type matches and there is
 * no callback.
 */
export function isDropAccepted<Detail>(
  callback: Callback<Detail> | null | undefined,
  dataTypes: DataTypes,
  event: DragEvent,
  detail: Detail,
  isCustomElement: boolean,
): boolean | undefined {
  const answer = callApplication(callback, event, detail, isCustomElement);
  return hasDataType(event.dataTransfer, dataTypes) || answer;
}
