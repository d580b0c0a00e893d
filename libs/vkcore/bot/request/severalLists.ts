import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import type { BotContext } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { EntityValue, IBotResponse } from '../contract/botResponse.ts';
import { RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { valuesOf } from '../language/entities.ts';
import { transform } from '../transform/transform.ts';
import { processBotQueryRequest } from './answerRequest.ts';
import { canBeSubject } from './chooseRecord.ts';
import { asksForOthers } from './otherRecords.ts';
import { dateOf } from './plannedDay.ts';
import { getSelectedRow, rememberMentioned } from './references.ts';
import { fetchRelated } from './related.ts';
import { rememberAnswer } from './rememberAnswer.ts';
import type { SearchTask } from './searchTask.ts';

const CALLS = 'interactions';
/** Types of meetings and calls that can be over. */
const visitTypes: readonly unknown[] = ['appointments', 'callReports', CALLS];

function startOf(result: BotQueryResult | undefined): number {
  const [row] = result?.getRows()?.rows ?? [];
  return toInstant(row?.get('ActivityStartDate') ?? row?.get('StartTime')) || Number.NEGATIVE_INFINITY;
}

/**
 * Without a visit of the user, "when did we last visit Kerrigan" means the customer's last contact with anybody. For a
 * person, it's that of their company.
 */
async function findLastContact(
  parent: Row | undefined,
  key: string | undefined,
  answer: IBotResponse,
): Promise<BotQueryResult | undefined> {
  if (!parent || key !== 'lastAppointment') return undefined;
  const isPerson = parent._getResourceName() === 'contacts';
  const subject = isPerson ? (await fetchRelated('accounts', parent)).rows[0] : parent;
  if (!subject) return undefined;
  const question = Object.assign(new BotQueryRequest(), {
    subject,
    isFieldQuery: true,
    requestedFields: [{ id: 'LastContact' }],
  });
  if (!(await canBeSubject(question, subject._getResourceName()))) return undefined;
  const found = await processBotQueryRequest(answer, question, new BotQueryResult());
  const { userAction } = found;
  if (!(userAction instanceof RequestedFieldUserAction) || !userAction.fieldValue) return undefined;
  // It may have been with a colleague of the person.
  if (isPerson) userAction.company = subject.getPrimaryDisplayAttributeName();
  return found;
}

/** Leaves out appointments with a report if the reports are listed, too. Otherwise, these visits would count twice. */
function leaveOutReported(requests: readonly BotQueryRequest[]): void {
  if (!requests.some(({ resource }) => resource === 'callReports')) return;
  for (const request of requests) {
    const isNew = request.resource === 'appointments' && !request.params.some(({ id }) => id === 'CallReportId');
    if (isNew) request.params = [...request.params, new BotQueryParam('CallReportId', 'is', 'null')];
  }
}

/** Leaves out lists of visits without records. "No call reports" would only distract from today's appointments. */
function leaveOutEmptyVisits(results: readonly BotQueryResult[], { values }: BotQueryRequest) {
  if (!results.every(({ resource }) => visitTypes.includes(resource))) return results;
  const filled = results.filter((result) => result.getRows()?.rows.length);
  // Without any calls, one "no calls" is enough.
  const isAboutCalls = valuesOf(values, BotEntity.LIST_VALUE_ENTITY).length > 0;
  const calls = results.filter(({ resource }) => isAboutCalls && resource === CALLS);
  return [filled, calls].find((each) => each.length > 0) ?? results;
}

/**
 * Whether the conversation is no longer about the selected record after a question for others. After "what else do I have that
 * day", "make it half nine" is still about the meeting from before, unless there's one other meeting. A task that is due on
 * that day has no time. But "what else do I have tomorrow" is about tomorrow.
 */
function hasMovedOn(selected: Row, results: readonly BotQueryResult[], { values }: BotQueryRequest): boolean {
  const type = selected._getResourceName();
  const sameType = results
    .flatMap((result) => result.getRows()?.rows ?? [])
    .filter((row) => row._getResourceName() === type);
  const date = dateOf(selected);
  const isOn = (day: EntityValue) =>
    isObject(day) && Number(day.startDate) <= Number(date) && Number(date) <= Number(day.endDate);
  const days = valuesOf(values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY);
  return sameType.length === 1 || (sameType.length > 0 && date !== undefined && days.length > 0 && !days.some(isOn));
}

/** Answers with one list for each request. "When did I last see her" only gets the latest record of all. */
export async function answerWithLists(
  { request, answer }: SearchTask,
  requests: readonly BotQueryRequest[],
): Promise<BotQueryResult> {
  const found: BotContext[] = [];
  const selected = getSelectedRow();
  leaveOutReported(requests);
  for (const next of requests) {
    next.parent ??= request.parent;
    const response = rememberAnswer(await processBotQueryRequest(answer, next, new BotQueryResult()), next);
    found.push({ request: next, response });
    request.parent = next.parent;
    // The user has to say first whose records they mean.
    if (BotConversationHandler.getInstance().isInConversation()) break;
  }
  BotMultiRowContextHandler.getInstance().setContexts(found);
  const results = found.map(({ response }) => response);
  if (selected && asksForOthers(request) && !hasMovedOn(selected, results, request))
    rememberMentioned(selected, request);
  const [first = new BotQueryResult(), ...others] = leaveOutEmptyVisits(results, request);
  // "When did I last talk to Aoife" > "and Ronan"
  const { furtherProcessing } = request.furtherProcessing ? request : (requests[0] ?? request);
  if (!furtherProcessing) return Object.assign(first, { others });
  const last = others.reduce((latest, other) => (startOf(other) > startOf(latest) ? other : latest), first);
  if (last.getRows()?.rows.length) return last;
  const contact = await findLastContact(request.parent, furtherProcessing.key, answer);
  if (!contact) return last;
  const isOfCompany = contact.resource !== request.parent?._getResourceName();
  if (valuesOf(request.values, BotEntity.VISIT_ENTITY).length === 0 && !isOfCompany) return contact;
  // The last contact may have been a call.
  if (!isOfCompany) contact.clearRows();
  return Object.assign(last, { others: [contact] });
}

/** Answers a request for records of several types. `details` are what the user has said about it since. */
export async function answerWithTypes(
  task: SearchTask,
  types: readonly string[],
  details: Partial<BotQueryRequest>,
): Promise<BotQueryResult> {
  const requests = await Promise.all(
    types.map(async (type) => Object.assign(await transform(task.answer, type), details)),
  );
  return answerWithLists(task, requests);
}

/**
 * Answers a request for the records of the customer on screen. After Gerard Hanley, "hot leads" can be those of his
 * company, or of all customers. If his company has none, adds the others.
 */
export async function answerForShownCustomer({ request, answer, result }: SearchTask): Promise<BotQueryResult> {
  const found = await processBotQueryRequest(answer, request, result);
  const { LIST_VALUE_ENTITY, NUMBER_ENTITY, OVERDUE_ENTITY } = BotEntity;
  const isDescribed = valuesOf(request.values, LIST_VALUE_ENTITY, NUMBER_ENTITY, OVERDUE_ENTITY).length > 0;
  if (!isDescribed || found.getRows()?.rows.length !== 0) return found;
  const next = await transform(answer);
  const all = rememberAnswer(await processBotQueryRequest(answer, next, new BotQueryResult()), next);
  return all.getRows()?.rows.length ? Object.assign(found, { others: [all] }) : found;
}
