import type { Row } from '../../model/row.ts';
import { NoActionMessageResponseType } from '../contract/responseTypes.ts';
import { CreateUserAction, EditUserAction } from '../contract/userActions.ts';
import type { BotMessage } from '../store/botMessage.ts';
import { LIFETIME } from './contextManager.ts';

const opensForm = ({ userAction }: BotMessage) =>
  userAction instanceof CreateUserAction || userAction instanceof EditUserAction;

/** Returns the record that the conversation was about when the app ended. Undefined if it was about a list. */
export function findSelection(messages: readonly BotMessage[]): Row | undefined {
  // "Never mind" has ended what was before it.
  const start = messages.findLastIndex(({ responseType }) => responseType instanceof NoActionMessageResponseType);
  const showsRecords = ({ isBot, rows }: BotMessage, index: number) =>
    index > start && isBot && rows?.rows[0]?.isNewRow() === false;
  const at = messages.findLastIndex(showsRecords);
  const [message, before] = [messages[at], messages[at - 1]];
  const isRecent = message !== undefined && Number(message.id) + LIFETIME > Date.now();
  // An answer can have several lists.
  const isAlone = !before?.isBot || opensForm(before);
  const [row, other] = message?.rows?.rows ?? [];
  return isRecent && isAlone && !other ? row : undefined;
}
