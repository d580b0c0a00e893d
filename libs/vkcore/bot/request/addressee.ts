import { BotContextManager } from '../context/contextManager.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, handleConversation } from '../conversation/conversationHandler.ts';
import { chooseFromList, handleContextQuery } from './related.ts';
import { onlyRow } from './rows.ts';
import { processBotQueryRequestForContext, type SearchTask } from './search.ts';
import { extractNameFromQuery } from './words.ts';

/**
 * Finds the recipient of a call or message. "Them" can refer to a company with its own number, but "her" always refers
 * to a person: the one in context, or one related to the record in context. Undefined if nobody has the name that the
 * user says.
 */
export async function findAddressee(
  task: SearchTask,
  attributes: readonly string[],
): Promise<BotQueryResult | undefined> {
  const { request, answer, result } = task;
  if (extractNameFromQuery(request, answer) !== '') return processBotQueryRequestForContext(task);
  const choice = await chooseFromList(answer, request, result);
  if (choice) return choice;
  const contexts = BotContextManager.getInstance();
  const current = contexts.getContextRow();
  const type = current?._getResourceName();
  const mustBePerson = !request.canGuessBotResource || /\b(?:him|her)\b/i.test(request.utterance);
  const isAddressee = type === request.resource || (!mustBePerson && attributes.some((name) => current?.get(name)));
  if (current && type && isAddressee) {
    result.resource = type;
    result.setAllRows(new Map([[type, onlyRow(current)]]));
    return result;
  }
  const found = await handleContextQuery(answer, request, result);
  const rows = found.getRows();
  if (BotConversationHandler.getInstance().isInConversation() || !rows || rows.rows.length < 2) return found;
  const contextKey = contexts.getContextRow(request.resource)?.getUniqueKey();
  const mentioned = rows.rows.find((row) => row.getUniqueKey() === contextKey);
  if (mentioned) {
    found.setRows(found.resource ?? mentioned._getResourceName(), onlyRow(mentioned));
    return found;
  }
  const turn = new BotConversation(request, found, answer);
  turn.contextRequest = request;
  return handleConversation(turn, BotUserActionType.PICK_ONE);
}
