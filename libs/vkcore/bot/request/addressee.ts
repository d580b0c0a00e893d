import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, handleConversation } from '../conversation/conversationHandler.ts';
import { areConnected } from './customerRecords.ts';
import { fetchDetailByPrimaryKey, search } from './queries.ts';
import { chooseFromList, handleContextQuery } from './related.ts';
import { onlyRow } from './rows.ts';
import { processBotQueryRequestForContext, type SearchTask } from './search.ts';
import { extractNameFromQuery } from './words.ts';

/**
 * Finds the contacts of the shown appointments or deals, for "ring him" after "who are my next meetings with". Undefined if
 * there are none.
 */
async function findListedContacts(
  { utterance }: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult | undefined> {
  const lists = BotMultiRowContextHandler.getInstance();
  const listed = lists.isLatest ? (lists.getContext()?.response.getRows()?.rows ?? []) : [];
  // After "who is Lucia" and "their deals", "call her" means Lucia, even if the deals have another contact.
  const known = BotContextManager.getInstance().getContextRow('contacts');
  const isOfKnown = /\b(?:their|his|hers?|he|she|they)\b/i.test(lists.getContext()?.request.utterance ?? '');
  if (known && isOfKnown && /\b(?:him|her)\b/i.test(utterance) && listed.some((row) => areConnected(row, known))) {
    result.setAllRows(new Map([['contacts', onlyRow(known)]]));
    return Object.assign(result, { resource: 'contacts' });
  }
  const keys = listed.flatMap((row) => {
    const name = row.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey;
    return (name && row.get(name)) || [];
  });
  const primaryKey = (await MetadataProvider.getInstance()).findType('contacts')?.primaryKey;
  if (!primaryKey || keys.length === 0 || !/\b(?:him|her|them)\b/i.test(utterance)) return undefined;
  const params = [new BotQueryParam(primaryKey, 'in', [...new Set(keys)].join(','))];
  const rows = await search({ resource: 'contacts', params });
  if (rows.rows.length === 0) return undefined;
  result.setAllRows(new Map([['contacts', rows]]));
  return Object.assign(result, { resource: 'contacts' });
}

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
  const lists = BotMultiRowContextHandler.getInstance();
  // After "are any of them buyers", "call her" is about these buyers, and not about all employees.
  const isOneOfPeople =
    lists.isLatest &&
    lists.getContext()?.response.resource === 'contacts' &&
    !BotContextManager.getInstance().getContextRow('contacts') &&
    /\b(?:him|her)\b/i.test(request.utterance);
  const choice = await chooseFromList(answer, request, result, isOneOfPeople);
  if (choice) return choice;
  const contexts = BotContextManager.getInstance();
  const current = contexts.getContextRow();
  const type = current?._getResourceName();
  // After an appointment or deal, "ring them" means its contact, and not everybody at the company.
  const contactKey =
    current && type && !['accounts', 'contacts'].includes(type)
      ? current.get(current.getDefinition().getTypeDefinition().getReferences().get('contacts')?.sourceKey ?? '')
      : undefined;
  const contact = contactKey ? await fetchDetailByPrimaryKey('contacts', contactKey) : undefined;
  if (contact?.rows.length && contexts.isCurrent) {
    result.setAllRows(new Map([['contacts', contact]]));
    return Object.assign(result, { resource: 'contacts' });
  }
  const mustBePerson = !request.canGuessBotResource || /\b(?:him|her)\b/i.test(request.utterance);
  const isAddressee = type === request.resource || (!mustBePerson && attributes.some((name) => current?.get(name)));
  if (current && type && isAddressee) {
    result.resource = type;
    result.setAllRows(new Map([[type, onlyRow(current)]]));
    return result;
  }
  const ofListed = contexts.isCurrent ? undefined : await findListedContacts(request, result);
  const found = ofListed ?? (await handleContextQuery(answer, request, result));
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
  return handleConversation(turn, BotUserActionType.PICK_ONE_IN_CONTEXT);
}
