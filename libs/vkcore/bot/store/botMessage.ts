import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotDeviceAction } from '../contract/botDeviceAction.ts';
import type { BotResponseType } from '../contract/responseTypes.ts';
import type { BotUserAction } from '../contract/userActions.ts';

class Clock {
  #lastId = 0;

  /** Messages from the same millisecond need different IDs, because the chat history uses them as keys. */
  next(): string {
    this.#lastId = Math.max(Date.now(), this.#lastId + 1);
    return String(this.#lastId);
  }
}

/** Returns the milliseconds since 1970, but always more than the last time. */
export const newMessageId = (): string => Runtime.current.get(Clock).next();

/** A message in the chat, from the user or the assistant. */
export class BotMessage {
  /** The text that the user sent, or an object such as `{ text }`. */
  payload: unknown;
  /** Label of the button that the user pressed. Shown instead of the payload. */
  displayLabel: string | undefined;
  isBot = false;
  errorCode: string | undefined;
  rows: CollectionOfRows | undefined;
  suggestionRows: CollectionOfRows | undefined;
  resourceName: string | undefined;
  userAction: BotUserAction | undefined;
  responseType: BotResponseType | undefined;
  deviceAction: BotDeviceAction | undefined;
  searchText: string | undefined;
  predefinedQueries: boolean | undefined;
  /** True when the user asked for one record, not for a list. */
  isSingularResource: boolean | undefined;
  child: string | undefined;
  paginationKey: string | undefined;
  parentResource: string | undefined;
  parentRecordName: string | undefined;
  intent: string | undefined;
  followUp = false;
  showTip: string | undefined;
  isFilter: boolean | undefined;
  /** The user's words for conditions that the records don't have. */
  omittedWords: readonly string[] | undefined;
  /** True for a repeated question below the answer to another request. Isn't stored. */
  isReminder = false;

  constructor(readonly id: string = newMessageId()) {}

  clone(): BotMessage {
    const { rows, suggestionRows } = this;
    return Object.assign(new BotMessage(this.id), this, {
      rows: rows?.clone(),
      suggestionRows: suggestionRows?.clone(),
    });
  }
}
