import { hasAccessPermission } from '../../definition/user/recordRights.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import {
  ConfirmCommitCreateUserAction,
  ConfirmContextUserAction,
  CreateUserAction,
  MessageUserAction,
} from '../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { fillFromRequest } from '../conversation/create/fillRecord.ts';
import { initiateCreateConversation } from '../conversation/create/questions.ts';
import { findUnusableValues } from '../conversation/create/spokenValues.ts';
import { matchesOf, textsOf, valuesOf } from '../language/entities.ts';
import { canBeCalled } from '../language/firstNames.ts';
import { isDefinite, isOnlyAdverb, isTopicWord, nameFollowedUp, namePerson, nameTown } from '../language/pronouns.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';
import { applyContext, removeClosedDeal } from './applyContext.ts';
import { changeRecord } from './change.ts';
import { askWhich } from './chooseRecord.ts';
import { companyOf, findColleague } from './currentCustomer.ts';
import { findSameAppointment } from './existingAppointment.ts';
import { findExisting } from './existingCustomer.ts';
import { findExistingErrands } from './existingErrand.ts';
import { isChildCreateSupportedConversationally, setCreateOrEditUserActions } from './forms.ts';
import { canHaveGuests } from './guests.ts';
import { createRowWithoutContext } from './newRow.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { findOthers, findOwner, linkOthers } from './owner.ts';
import { askForRecord, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { fetchDetailByPrimaryKey, unknownRequest } from './queries.ts';
import { rememberMentioned } from './references.ts';
import { fetchRelated } from './related.ts';
import {
  addReportedAction,
  findDoneTasks,
  findInReport,
  findLogged,
  findSavedReport,
  getSpeaker,
  isStillAhead,
  REPORTS,
  reportOnVisit,
} from './report.ts';
import { onlyRow, toPage } from './rows.ts';
import { findPlaces } from './samePlace.ts';

const { CONFIRM_CONTEXT, CONFIRM_COMMIT_CREATE } = BotUserActionType;
const { STOPWORDS_ENTITY } = BotEntity;

const log = () => VKCoreLogger.getLogger();

/** Shows the record that the CRM already has, instead of a form for a new one. */
export function showExisting(existing: Row, request: BotQueryRequest, result: BotQueryResult): BotQueryResult {
  rememberMentioned(existing, request);
  result.resource = existing._getResourceName();
  result.setRows(result.resource, onlyRow(existing));
  const userAction = new MessageUserAction(BotUserActionType.MESSAGE);
  return Object.assign(result, { userAction: Object.assign(userAction, { message: 'already_exists' }) });
}

/** Starts to create a record: with questions if the company has enabled them, otherwise in the form. */
export async function handleCreateAction(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
  contextResource?: string,
): Promise<BotQueryResult> {
  const { resource } = request;
  if (!resource) throw unknownRequest();
  result.resource = resource;
  const row = await createRowWithoutContext(resource, request);
  if (contextResource) await applyContext(resource, row, contextResource);
  // A new visit is about a closed deal only if the user says so.
  if (contextResource !== 'opportunities' || !(request.parentRecordName ?? request.pronoun))
    await removeClosedDeal(row);
  await linkOthers(row, request);
  if (isConversationCreateEnabled(resource)) {
    return initiateCreateConversation(row, request, result, answer, contextResource);
  }
  const existing = await findExisting(row, request);
  if (existing) return showExisting(existing, request, result);
  const blank = JSON.stringify(row.currentValues);
  await fillFromRequest(row, request);
  const appointment = await findSameAppointment(row, request);
  if (appointment) return showExisting(appointment, request, result);
  result.setRows(resource, onlyRow(row));
  setCreateOrEditUserActions(request.method, resource, result);
  if (result.userAction instanceof CreateUserAction)
    result.userAction.isPrepared = JSON.stringify(row.currentValues) !== blank;
  return result;
}

/**
 * Returns a copy of the record for a new item, so that other changes to the record don't save an unfinished item. The
 * copy doesn't contain items that the user has discarded. Fetches the whole record if it comes from a list without this
 * child collection.
 */
async function copyWithItems(row: Row, child: string): Promise<Row> {
  const copy = row.copy();
  copy.revert([child]);
  if (row.getDefinition().children.has(child)) return copy;
  const wholeRecord = await fetchDetailByPrimaryKey(row._getResourceName(), row.getPrimaryKeyValue());
  return wholeRecord?.rows[0] ?? copy;
}

/** Asks whether a new item belongs to the selected record, which the user hasn't mentioned. */
export function handleConfirmContextForChild(
  row: Row,
  request: BotQueryRequest,
  result: BotQueryResult,
  answer?: IBotResponse,
): BotQueryResult {
  const { child } = request;
  const resource = row._getResourceName();
  log().info(
    `Prompting for user to confirm if create should be performed in the context of the current row${resource}`,
  );
  const key = row.getPrimaryKeyValue();
  const action = new ConfirmContextUserAction(CONFIRM_CONTEXT);
  result.userAction = Object.assign(action, { contextResource: resource, key, resource, child, row });
  result.child = child;
  result.resource = resource;
  return handleConversation(new BotConversation(request, result, answer), CONFIRM_CONTEXT);
}

/** Adds a note or file to the record in the request. */
export async function handleCreateChild(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  const { subject: row, child, pronoun, recordName, index, text } = request;
  if (!row || !child) throw unknownRequest(request.resource);
  // Notes and files have no day, but "tomorrow's visit" has one.
  const days = matchesOf(request.values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY, BotEntity.TIME_ENTITY);
  const isDescription = request.resource !== undefined && request.params.length > 0;
  if (days.length > 0 && !isDescription)
    return createNotUnderstood(days.map(({ originalString }) => originalString.trim()));
  const isMentioned = pronoun !== undefined || recordName !== undefined || index >= 0 || request.isContextConfirmed;
  if (!isMentioned) return handleConfirmContextForChild(row, request, result, answer);
  const resource = row._getResourceName();
  const createConversation = BotCreateConversationHandler.getInstance();
  result.child = child;
  const parent = await copyWithItems(row, child);
  const asksForFields = isConversationCreateEnabled(resource) && isChildCreateSupportedConversationally(child);
  if (asksForFields || text) await createConversation.initializeCreateConversation(parent, request);
  if (text) createConversation.putFieldValue('NoteTxt', text);
  if (asksForFields) return initiateCreateConversation(parent, request, result, answer);
  setCreateOrEditUserActions('CREATE', resource, result, child);
  if (text && result.userAction instanceof CreateUserAction) {
    createConversation.resetConversation();
    result.setRows(resource, onlyRow(parent));
    result.userAction.isPrepared = true;
  }
  return result;
}

export function checkForPermissions(request: BotQueryRequest, result: BotQueryResult): boolean {
  const row = result.getRows()?.rows[0] ?? BotContextManager.getInstance().getContextRow(request.resource);
  const operation = result.child ? 'UPDATE' : request.method;
  return row !== undefined && hasAccessPermission(operation, row, request.child);
}

/** Asks for confirmation before saving, when there are no more fields to ask for. */
export function handleCreateConfirmation(request: BotQueryRequest, result: BotQueryResult): BotQueryResult {
  const { resource, child, method } = request;
  if (!checkForPermissions(request, result)) {
    const message = `User does not have access to perform operation${resource}:${child}:${method}`;
    throw new ResourceError(VKCoreErrorCode.PERMISSION_DENIED, message, undefined, resource);
  }
  log().info(`Prompting for user to confirm creation of child: ${child} on resource: ${resource}`);
  const contexts = BotContextManager.getInstance();
  const parentRow = request.isFollowUp ? contexts.getContextRow('appointments') : undefined;
  const action = new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE);
  result.userAction = Object.assign(action, { commitType: method, resource, child, parentRow });
  result.child = child;
  result.resource = resource;
  const row = contexts.getContextRow(resource);
  if (resource && row && !result.getRows()) result.setRows(resource, onlyRow(row));
  return handleConversation(new BotConversation(request, result), CONFIRM_COMMIT_CREATE);
}

/** Returns the user's words that a new record can't contain, or that don't say clearly for whom it is. */
async function findUnclearWords(resource: string, request: BotQueryRequest): Promise<readonly string[]> {
  // "Remind me at 3 instead" changes a reminder, and names no errand of its own.
  if (isOnlyAdverb(request.text)) return [request.text ?? ''];
  const isPerson = (types: readonly string[]) => types.includes('contacts') && !types.includes('accounts');
  const otherPeople = (await canHaveGuests(resource))
    ? []
    : request.otherParents.filter(({ resources = [] }) => isPerson(resources) && isPerson(request.parentTypes));
  return [
    ...(await findUnusableValues(resource, request)),
    ...otherPeople.map(({ originalString }) => originalString),
    ...(await findOthers(request)),
  ];
}

/** Names the record in a text that would otherwise mean nothing later, as in "remind me about it". */
function nameInText(request: BotQueryRequest, owner: Row): void {
  const name = owner.getPrimaryDisplayAttributeName();
  const isAbout = request.pronoun !== undefined && textsOf(request.values, STOPWORDS_ENTITY).some(isTopicWord);
  if (isAbout && request.resource === 'tasks') request.text ??= name;
  // Tasks can't belong to a lead, so "ring them" would mean nothing on Monday.
  const [company = name] = name.split(',');
  const isNewCompany = owner._getResourceName() === 'leads' && !owner.get('CustomerPartyName');
  if (isNewCompany && request.resource === 'tasks') request.text = request.text && namePerson(request.text, company);
  // Nor can appointments, so a "site visit" would be with nobody.
  if (isNewCompany && request.resource === 'appointments')
    request.text = request.text ? `${request.text}, ${company}` : company;
  request.text = request.text && nameFollowedUp(request.text, name);
}

/** Whether a report can't be about the person on screen, whom the user hasn't named. */
const isAboutOther = (request: BotQueryRequest, owner: Row | undefined): boolean =>
  owner?._getResourceName() === 'contacts' &&
  !(request.parentRecordName ?? request.reportedAction ?? request.isContextConfirmed) &&
  getSpeaker(request) !== undefined &&
  !canBeCalled(owner.getPrimaryDisplayAttributeName(), getSpeaker(request));

/** Creates a record, or edits the one in the request. */
export async function handleCreateOrEdit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  if (request.method === 'UPDATE' && request.subject) return changeRecord({ request, answer, result }, request.subject);
  const { resource } = request;
  if (!resource) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  const errands = request.method === 'CREATE' ? await findExistingErrands(request) : [];
  const [errand, otherErrand] = errands;
  if (errand) {
    Object.assign(request, { method: 'UPDATE', newValueText: request.utterance, text: undefined });
    if (otherErrand) return askWhich({ request, answer, result }, resource, toPage(errands), 'subject');
    result.resource = resource;
    result.setRows(resource, onlyRow(errand));
    return changeRecord({ request: Object.assign(request, { subject: errand }), answer, result }, errand);
  }
  const saved = request.method === 'CREATE' ? findSavedReport(request) : undefined;
  if (saved && !request.text) return showExisting(saved, request, result);
  if (saved) {
    const note = { child: 'Note', subject: saved, isContextConfirmed: true, resource: undefined };
    return handleCreateChild(answer, Object.assign(request, note), result);
  }
  const unclearWords = await findUnclearWords(resource, request);
  if (unclearWords.length > 0) return createNotUnderstood(unclearWords);
  // After a call, "log the visit" isn't about that call.
  const types = valuesOf(request.values, BotEntity.LIST_VALUE_ENTITY);
  if (resource === REPORTS && (types.length === 0 || types.includes('Call'))) addReportedAction(request);
  // "When am I in Westport" > "book a hotel there"
  const [place] = resource === 'tasks' ? findPlaces() : [];
  if (place) request.text = request.text && nameTown(request.text, place.originalString.trim());
  const logged = findLogged(request);
  if (logged) return showExisting(logged, request, result);
  const found = await findOwner(request);
  const owner = isStillAhead(request, found) ? undefined : found;
  if (isAboutOther(request, owner)) return askForRecord(request, result, answer, 'contacts', 'parent');
  // "The contact is Rita Moran" is about a company, which a lead may not have.
  const isOfCompany = resource === 'contacts' && textsOf(request.values, STOPWORDS_ENTITY).some(isDefinite);
  if (isOfCompany && !(owner && companyOf(owner))) return createNotUnderstood([request.text ?? request.utterance]);
  // After Marta and a deal of her company, "book a visit" and "log a call" are with her, and not with its main contact.
  const isWithPerson = [REPORTS, 'appointments'].includes(resource) && owner?._getResourceName() === 'opportunities';
  const colleague = isWithPerson && !request.parentRecordName ? findColleague(owner) : undefined;
  const speaker = isWithPerson ? getSpeaker(request) : undefined;
  const people = owner && speaker ? (await fetchRelated('contacts', owner)).rows : [];
  const canSpeak = (row: Row) => canBeCalled(row.getPrimaryDisplayAttributeName(), speaker);
  const person = [...(colleague ? [colleague] : []), ...people].find(canSpeak);
  if (person) request.others = [...request.others, person];
  // "She" can't be the deal's only contact, Eoin.
  else if (speaker) return askForRecord(request, result, answer, 'contacts', 'parent');
  const doneTasks = resource === REPORTS ? await findDoneTasks({ request, answer }, owner) : [];
  const [doneTask, otherTask] = doneTasks;
  if (otherTask) return askWhich({ request, answer, result }, 'tasks', toPage(doneTasks), 'subject');
  if (doneTask) {
    result.resource = request.resource;
    result.setRows(doneTask._getResourceName(), onlyRow(doneTask));
    return changeRecord({ request, answer, result }, doneTask);
  }
  if (owner) nameInText(request, owner);
  const report = resource === REPORTS ? await reportOnVisit({ request, answer, result }, owner) : undefined;
  if (report) return report;
  const parent = (resource === REPORTS ? await findInReport(request, owner) : undefined) ?? owner;
  if (parent) rememberMentioned(parent, request);
  return handleCreateAction(answer, request, result, parent?._getResourceName());
}
