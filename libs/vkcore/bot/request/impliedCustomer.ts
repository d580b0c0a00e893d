import type { Row } from '../../model/row.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { namesOf, textsOf } from '../language/entities.ts';
import { isEvery, isOur, isThe, isThere, isWe } from '../language/pronouns.ts';
import { customerTypes, getShownCustomer } from './currentCustomer.ts';
import { getSelectedRow, isOnlyListed } from './references.ts';

/** Values that say whose records the user means, or that it's about all of them: "my deals", "tasks due today" */
const scopeEntities: readonly string[] = [
  BotEntity.VK_MINE,
  BotEntity.VK_RECORD_NAME,
  BotEntity.VK_PRONOUNS,
  BotEntity.CITY_ENTITY,
  BotEntity.COUNTY_ENTITY,
  BotEntity.DATE_ENTITY,
  BotEntity.DURATION_ENTITY,
];

/** Entities in a question such as "is there an open deal", which has no further conditions. */
const plainEntities: readonly string[] = [
  BotEntity.VK_STANDARD_OBJECT_ENTITY,
  BotEntity.REQUEST_TYPE_ENTITY,
  BotEntity.OPEN_ENTITY,
  BotEntity.STOPWORDS_ENTITY,
];

/** Whether a request is a sentence, as in "show hot leads" and "are there any hot leads". */
const isComplete = ({ hasRequestWords }: Pick<BotQueryRequest, 'hasRequestWords'>, words: readonly string[]): boolean =>
  (hasRequestWords || words.some(isThere)) && !words.some(isThe);

/** Whether a customer has only come up as the owner of others, as in "tasks for Kerrigan". */
function isOnlyOwner(customer: Row): boolean {
  const key = customer.getUniqueKey();
  const answers = Mentions.getInstance().contexts.filter((answer) => rowsOf(answer)[0]?.getUniqueKey() === key);
  return answers.every(({ request }) => request.parent?.getUniqueKey() === key);
}

/** Whether "last visit" or "open deals" means those of the customer on screen. */
export function isAboutShownCustomer({
  intentType,
  resource,
  values,
  furtherProcessing,
  ...request
}: BotQueryRequest): boolean {
  const isList = intentType === 'GET_SALES_RECORDS' || intentType === 'COUNT_SALES_RECORDS';
  const isNextOrLast = furtherProcessing !== undefined;
  const hasScope = namesOf(values).some((name) => scopeEntities.includes(name));
  // "Our deals" are those of all customers, but "our last meeting" was with this one.
  const words = textsOf(values, BotEntity.STOPWORDS_ENTITY);
  const isOfAnybody = words.some((word) => isEvery(word) && !(isNextOrLast && isOur(word)));
  if (!(isList || (isNextOrLast && request.isFieldQuery)) || hasScope || isOfAnybody) return false;
  // "How many hot leads do we have"
  if (intentType === 'COUNT_SALES_RECORDS' && words.some(isWe)) return false;
  const selected = getSelectedRow();
  const { request: listRequest, response } = BotMultiRowContextHandler.getInstance().getContext() ?? {};
  const isOnlyResult = isOnlyListed(selected);
  const isOfAll = listRequest !== undefined && !listRequest.parent;
  // After the first of all deals, "deals in proposal" are still those of all customers.
  const isSameType = response?.resource === resource && (!selected || selected._getResourceName() === resource);
  if (isOfAll && !isOnlyResult && isSameType) return false;
  // "Lost deals in Kinsale" may have found a single one. "Hot leads" are still those of all customers.
  const wasSearched = isOfAll && !listRequest.recordName && !listRequest.furtherProcessing;
  if (isList && isOnlyResult && wasSearched) return false;
  const shown = (isOnlyResult ? listRequest?.parent : undefined) ?? getShownCustomer();
  if (!shown || resource === 'accounts') return false;
  // After "tasks for Kerrigan", "open deals" are Kerrigan's, but "show overdue tasks" is a request of its own, unlike "is
  // there a deal".
  const isDeal = resource === 'opportunities' || resource === 'leads';
  const isAboutOne =
    isDeal && request.botResource?.isSingular === true && namesOf(values).every((name) => plainEntities.includes(name));
  if (isList && isComplete(request, words) && !isAboutOne && isOnlyOwner(shown)) return false;
  // After a task for Kerrigan, "next appointment" is the user's own, but "last visit" and "open deals" are Kerrigan's.
  const types = [shown._getResourceName(), resource ?? ''];
  return furtherProcessing?.key === 'lastAppointment' || types.some((type) => customerTypes.includes(type));
}
