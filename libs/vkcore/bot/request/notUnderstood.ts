import { BotQueryResult } from '../contract/botQueryResult.ts';
import { MessageUserAction } from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';

/** Says something without changing the state of the conversation. */
export const createRemark = (message: string): BotQueryResult =>
  Object.assign(new BotQueryResult(), {
    userAction: Object.assign(new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE), { message }),
  });

/** Says which words the assistant doesn't understand. The conversation then stays as it was before the sentence. */
export function createNotUnderstood(
  unknownWords: readonly string[],
  message: 'not_understood' | 'not_in_list' | 'unclear_day' | 'unclear_time' = 'not_understood',
): BotQueryResult {
  const userAction = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  Object.assign(userAction, { message, unknownWords });
  return Object.assign(new BotQueryResult(), { userAction });
}

/** Returns the refusal if the assistant hasn't understood a sentence. */
export const getRefusal = ({ userAction }: BotQueryResult): MessageUserAction | undefined =>
  userAction instanceof MessageUserAction && userAction.unknownWords ? userAction : undefined;
