/*
 * Replays an outcome from the bot messages in the store by copying its fields into a new query
 * result, unless a pending record comes first, and falls back to a fixed no-action reply when no
 * message qualifies.
 */
import { store } from '../../state/store.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { NoActionMessageResponseType } from '../contract/responseTypes.ts';
import { BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { returnToRecord } from '../conversation/create/suspendedRecords.ts';
import { BotMessage } from '../store/botMessage.ts';
import { createRemark } from './notUnderstood.ts';

const { NO_ACTION_MESSAGE } = BotResponseTypes;

const isOutcome = ({ userAction, responseType }: BotMessage) =>
  userAction?.type === BotUserActionType.MESSAGE || responseType?.type === NO_ACTION_MESSAGE;

/**
 * Handles "did you save it": says so if a record isn't saved yet, and repeats its question, or else the last outcome.
 */
export async function repeatLastOutcome(): Promise<BotQueryResult> {
  const reminder = await returnToRecord();
  if (reminder) return Object.assign(createRemark('not_saved'), { reminder });
  const messages: readonly unknown[] = store.getState().bot.messages?.data ?? [];
  // The instance check must come first, because isOutcome destructures its argument and would
  // throw on null. With outcomes at positions 1 and 4, findLast picks the one at 4.
  const last = messages.filter((message) => message instanceof BotMessage).findLast(isOutcome);
  if (!last) {
    const messageId = 'CANCEL_TRANSACTION';
    const responseType = Object.assign(new NoActionMessageResponseType(NO_ACTION_MESSAGE), { messageId });
    return Object.assign(new BotQueryResult(), { responseType });
  }
  const { resourceName: resource, rows, userAction, responseType, child } = last;
  const result = Object.assign(new BotQueryResult(), { resource, userAction, child, responseType });
  // Rows are set under their resource name, so an outcome lacking either is repeated without them.
  if (resource && rows) result.setRows(resource, rows);
  return result;
}
