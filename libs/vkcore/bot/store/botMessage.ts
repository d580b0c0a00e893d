import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotDeviceAction } from '../contract/botDeviceAction.ts';
import type { BotResponseType } from '../contract/responseTypes.ts';
import type { BotUserAction } from '../contract/userActions.ts';

class Clock {
  #last = 0;

  /** Two messages of one millisecond still get different ids, since the history keeps them by these. */
  next(): string {
    this.#last = Math.max(Date.now(), this.#last + 1);
    return String(this.#last);
  }
}

/** Milliseconds since 1970, always higher than the one before. */
export const newMessageId = (): string => Runtime.current.get(Clock).next();

/** One entry of the talk, by the user or by the assistant. */
export class BotMessage {
  /** What is shown as text: what the user sent, or `{ text }`. */
  payload: unknown;
  /** Shown for what the user said by a button. */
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
  /** The user asked for one record rather than for a list. */
  isSingularResource: boolean | undefined;
  child: string | undefined;
  paginationKey: string | undefined;
  parentResource: string | undefined;
  parentRecordName: string | undefined;
  intent: string | undefined;
  followUp = false;
  showTip: string | undefined;
  isFilter: boolean | undefined;

  constructor(readonly id: string = newMessageId()) {}

  clone(): BotMessage {
    const { rows, suggestionRows } = this;
    return Object.assign(new BotMessage(this.id), this, {
      rows: rows?.clone(),
      suggestionRows: suggestionRows?.clone(),
    });
  }
}
