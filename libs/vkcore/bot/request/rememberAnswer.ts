import { isObject } from '../../runtime/isObject.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions } from '../context/mentions.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { CreateUserAction, RequestedFieldUserAction, SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { opensForm } from '../conversation/create/suspendedRecords.ts';
import { textsOf, valuesOf } from '../language/entities.ts';
import { implied } from '../language/pronouns.ts';
import { asksForOthers } from './otherRecords.ts';
import { getSelectedRow, rememberMentioned } from './references.ts';

/**
 * Whether only the company of the selected record has the value that the user has asked for. After a deal and "what's the
 * next step", "add a note to it" is still about the deal. And after an appointment and "how do I get there", so is "move
 * it to 10".
 */
function isAside({ resource, userAction }: BotQueryResult, request: BotQueryRequest): boolean {
  const { botResource, recordName, parentRecordName, values, requestedFields } = request;
  const [pronoun] = textsOf(values, BotEntity.VK_PRONOUNS);
  const isAddress = request.child === 'Address';
  const isNamed = Boolean(botResource ?? recordName ?? parentRecordName ?? (isAddress ? undefined : pronoun));
  const selected = getSelectedRow()?._getResourceName();
  const isOfCompany = resource === 'accounts' && selected !== undefined && selected !== 'accounts';
  // After "who's the main contact", "call her" means the answer.
  const isPerson = requestedFields.some(({ id }) => id === 'Contact' || id === 'Owner');
  return (isAddress || userAction instanceof RequestedFieldUserAction) && isOfCompany && !isNamed && !isPerson;
}

/** After the hot leads of all customers, "call him" is still about Kerrigan, but a single lead is selected. */
function selectAfterAll({ others }: BotQueryResult, request: BotQueryRequest): void {
  const [all] = others;
  if (all?.getRows()?.rows.length === 1) BotContextManager.getInstance().setContextByResponse(all, request);
  else if (request.parent) rememberMentioned(request.parent, request);
}

const isFieldAnswer = ({ userAction }: BotQueryResult) => userAction instanceof RequestedFieldUserAction;

/** Whether the user asks what is on before or after the selected appointment. */
const isBesideSelected = ({ values }: BotQueryRequest) =>
  valuesOf(values, BotEntity.DURATION_ENTITY).some(
    (period) => isObject(period) && isObject(period.fromList) && period.fromList.side !== undefined,
  );

/** Remembers what an answer is about. If it's a single record, "it" and "her" refer to that from now on. */
export function rememberAnswer(result: BotQueryResult, request: BotQueryRequest): BotQueryResult {
  result.intent ??= request.method;
  result.isSingularResource ??= request.botResource?.isSingular;
  const { userAction } = result;
  // New records are only selected after they are saved.
  const isNew = userAction instanceof CreateUserAction && !userAction.child;
  if (isAside(result, request)) return result;
  if (isNew) Mentions.getInstance().add('unsaved', [userAction.resource ?? []].flat(), [{ request, response: result }]);
  const selected = getSelectedRow();
  // "Show me the butter line deal" can also offer to search all deals.
  const showsRecord =
    !userAction || userAction instanceof SearchAllResultsUserAction || isFieldAnswer(result) || opensForm(result);
  if (BotConversationHandler.getInstance().isInConversation() || !showsRecord || isNew) return result;
  // Several lists aren't about a single record, even if one of them contains only one. A customer's last contact is no
  // list, so the conversation is still about the person for whom the user has asked.
  const hasOthers = result.others?.some((other) => !isFieldAnswer(other) && other.getRows()?.rows.length);
  const areSeveral = result.rows.size > 1 || hasOthers;
  if (areSeveral && !asksForOthers(request)) BotContextManager.getInstance().resetPreviousContext();
  else if (!areSeveral) BotContextManager.getInstance().setContextByResponse(result, request);
  // After "what's on before that" and no appointments, "move it to 9" is still about the same one.
  const isNone = !hasOthers && result.getRows()?.rows.length === 0;
  if (selected && isNone && isBesideSelected(request)) rememberMentioned(selected, request);
  const isOfAll = hasOthers && request.textPronoun === implied.there && result.getRows()?.rows.length === 0;
  if (isOfAll) selectAfterAll(result, request);
  return result;
}
