import { DataManagerFactory } from '../../data/manager/dataManagerFactory.ts';
import { hasAccessPermission } from '../../definition/user/recordRights.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { ScriptProcessorFactory } from '../../scripting/events/scriptProcessor.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions } from '../context/mentions.ts';
import { BotConversation } from '../contract/botConversation.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import {
  ConfirmCommitCreateUserAction,
  ConfirmContextUserAction,
  CreateUserAction,
  EditUserAction,
  MessageUserAction,
} from '../contract/userActions.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { handleConversation } from '../conversation/conversationHandler.ts';
import { readCreateFields } from '../conversation/create/createFields.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import { getFollowUpAction } from '../conversation/create/followUpActions.ts';
import { initiateCreateConversation } from '../conversation/create/questions.ts';
import { capitalize, numberTypes } from '../conversation/create/readValue.ts';
import { applyRequestedChanges } from '../conversation/create/requestedChanges.ts';
import { fillFromRequest, findUnusableValues } from '../conversation/create/spokenValues.ts';
import { matchesOf, textsOf, valuesOf, withoutDays } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { isPersonal } from '../language/pronouns.ts';
import { isConversationCreateEnabled } from '../language/switches.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { applyContext } from './applyContext.ts';
import { choose, type Question } from './chooseRecord.ts';
import { findExisting } from './existingCustomer.ts';
import { findPerson } from './findPerson.ts';
import { isChildCreateSupportedConversationally, setCreateOrEditUserActions } from './forms.ts';
import { canHaveGuests, createGuest, createMainContact, GUESTS } from './guests.ts';
import { getContextQueryResponse } from './namedRecords.ts';
import { createNotUnderstood, createRemark } from './notUnderstood.ts';
import { findNamed, findOthers, findOwner, isDue, linkOthers } from './owner.ts';
import { askForRecord, promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { fetchDetailByPrimaryKey, unknownRequest } from './queries.ts';
import { rememberMentioned } from './references.ts';
import { findReportedVisits } from './reportedVisit.ts';
import { onlyRow, toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

const { CONFIRM_CONTEXT, CONFIRM_COMMIT_CREATE } = BotUserActionType;
const { STOPWORDS_ENTITY } = BotEntity;

const log = () => VKCoreLogger.getLogger();

/** Creates a record and runs the scripts for new records of its type. */
export async function createRowWithoutContext(
  resource: string,
  request: BotQueryRequest,
  followUpOf = 'appointments',
): Promise<Row> {
  try {
    const row = await DataManagerFactory.getInstance().createDataManager().createRow(resource, 'edit');
    const originalRow = request.isFollowUp ? BotContextManager.getInstance().getContextRow(followUpOf) : undefined;
    const action = originalRow && getFollowUpAction(followUpOf, resource);
    const scriptContext = {
      objectName: resource,
      ...(action && { context: { action }, navigationRowStack: [undefined, originalRow] }),
    };
    if (isConversationCreateEnabled(resource)) {
      await BotCreateConversationHandler.getInstance().initializeCreateConversation(row, request);
    }
    const processor = ScriptProcessorFactory.getScriptProcessor(
      resource,
      row,
      'onCreate',
      resource,
      undefined,
      -1,
      undefined,
      scriptContext,
    );
    return await processor.process();
  } catch (error) {
    log().error('createRowWithoutContext Error: ', error);
    const message = `Unable to create new row for resource ${resource}`;
    throw new ResourceError(VKCoreErrorCode.BOT_CREATE_ROW_ERROR, message, error, resource);
  }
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
  await linkOthers(row, request);
  if (isConversationCreateEnabled(resource)) {
    return initiateCreateConversation(row, request, result, answer, contextResource);
  }
  const existing = await findExisting(row, request);
  if (existing) {
    rememberMentioned(existing, request);
    result.setRows(resource, onlyRow(existing));
    const userAction = new MessageUserAction(BotUserActionType.MESSAGE);
    return Object.assign(result, { userAction: Object.assign(userAction, { message: 'already_exists' }) });
  }
  const blank = JSON.stringify(row.currentValues);
  await fillFromRequest(row, request);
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

/** Returns the request with which the assistant asks who of several people with a name is meant. */
const toPersonRequest = (request: BotQueryRequest, { value, resources = [] }: FullMatch): BotQueryRequest =>
  Object.assign(request.clone(), {
    ...{ parentRecordName: String(value), parentTypes: resources, otherParents: [], parent: undefined },
    ...{ asksForPerson: true, resource: undefined },
  });

/**
 * Finds the new contact of a record, as in "make her the main contact". Asks who that is if "her" can only be the
 * present one.
 */
async function findNewContact(
  { request, result, answer }: SearchTask,
  row: Row,
  { originalString }: FullMatch,
): Question {
  const pronoun = originalString.trim();
  if (!isPersonal(pronoun)) return undefined;
  const { sourceKey = '' } = row.getDefinition().getTypeDefinition().getReferences().get('contacts') ?? {};
  const isNew = (person: Row) => person.getPrimaryKeyValue() !== row.get(sourceKey);
  const found = await findPerson(pronoun);
  const [person, other] = found && 'rows' in found ? found.rows : [];
  if (person && !other && isNew(person)) {
    request.newOwner = person;
    return undefined;
  }
  const people = Mentions.getInstance().records.filter((each) => each._getResourceName() === 'contacts' && isNew(each));
  const next = Object.assign(request.clone(), { asksForPerson: true, parent: undefined, resource: undefined });
  return askForRecord(next, result, answer, 'contacts', 'parent', people.slice(0, 1));
}

/** Opens the form of the requested record with the new value. Asks if it's a name that several people have. */
async function edit(task: SearchTask, row: Row): Promise<BotQueryResult> {
  const { request, result } = task;
  if (request.asksForPerson) request.newOwner = request.parent;
  const [pronoun] = matchesOf(request.values, BotEntity.VK_PRONOUNS);
  const question = request.newOwner || !pronoun ? undefined : await findNewContact(task, row, pronoun);
  if (question) return question;
  const changedRow = row.copy();
  const fields = await readCreateFields(row, '', -1);
  // After "what's their credit limit", "change it to 50k" is about that field, but "no, Aoife Brennan" isn't.
  const isOnlyName = !request.pronoun && request.mentionedNames.length > 0;
  const context = isOnlyName ? undefined : BotContextManager.getInstance().getContext();
  const askedField = context?.request.requestedFields[0]?.id;
  const aboutField = Object.assign(request.clone(), { changedField: request.changedField ?? askedField });
  // A number alone would be the amount of a deal, but after "what's the win probability", "make it 80" is that.
  const name = askedField && (await resolveAttribute(askedField, row._getResourceName(), await loadEntityMap()));
  const attribute = name ? row.getDefinition().getTypeDefinition().getAttribute(name) : undefined;
  const isNumber = valuesOf(request.values, BotEntity.NUMBER_ENTITY).length > 0;
  const isAboutField = isNumber && numberTypes.includes(attribute?.type ?? '');
  const isChanged =
    (!isAboutField && (await applyRequestedChanges(changedRow, request, fields))) ||
    (await applyRequestedChanges(changedRow, aboutField, fields));
  const newValue = request.newValueText ?? request.text;
  if (!isChanged && newValue) {
    const unclearName = request.mentionedNames.find(({ value }) => request.unlinkedNames.includes(String(value)));
    const next = unclearName && toPersonRequest(request, unclearName);
    const choice =
      next && (await getContextQueryResponse({ ...task, request: next }, 'parent', String(unclearName.value)));
    return choice ?? createNotUnderstood([newValue]);
  }
  const changes = Object.entries(changedRow.getChanges());
  const mainContact = await createMainContact(row, changedRow);
  setCreateOrEditUserActions('UPDATE', row._getResourceName(), result);
  if (result.userAction instanceof EditUserAction) {
    if (mainContact) result.userAction.addedItems = [mainContact];
    result.userAction.changes = Object.fromEntries(
      changes.flatMap(([name, change]) => ('value' in change ? [[name, change.value]] : [])),
    );
  }
  return result;
}

/** Opens the form of an appointment with the people whom the user invites. Asks if there are several with a name. */
async function invite(task: SearchTask, appointment: Row): Promise<BotQueryResult> {
  const { request, result } = task;
  const { parent } = request;
  const people = [...request.others, ...(request.asksForPerson && parent ? [parent] : [])];
  for (const [index, name] of request.mentionedNames.entries()) {
    const [person, other] = await findNamed(name, { present: appointment.get('AccountName') });
    if (!person) return createNotUnderstood([name.originalString]);
    const mentionedNames = request.mentionedNames.slice(index + 1);
    const next = Object.assign(toPersonRequest(request, name), { mentionedNames, others: people });
    const question = other && (await getContextQueryResponse({ ...task, request: next }, 'parent', String(name.value)));
    if (question) return question;
    people.push(next.parent ?? person);
  }
  const items = await Promise.all(people.map((person) => createGuest(appointment, person)));
  const addedItems = items.filter((item) => item !== undefined);
  if (addedItems.length === 0) return createRemark('already_invited');
  setCreateOrEditUserActions('UPDATE', appointment._getResourceName(), result);
  if (result.userAction instanceof EditUserAction) result.userAction.addedItems = addedItems;
  return result;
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

/**
 * Opens the form for a report on an appointment. The app fills it like a report that users open from the appointment.
 * Since it gets the same subject and type, the user's own text is its description.
 */
async function reportOn(appointment: Row, request: BotQueryRequest, result: BotQueryResult): Promise<BotQueryResult> {
  const { resource = '', text } = request;
  const blank = await createRowWithoutContext(resource, request);
  const row = blank.copy();
  // The appointment says more about the time than "this morning".
  const spoken = withoutDays(request.values);
  await fillFromRequest(row, Object.assign(request.clone(), { text: undefined, values: spoken }));
  const [subject, type, description] = await Promise.all(
    ['Subject', 'Type', 'Description'].map(async (word) => resolveAttribute(word, resource, await loadEntityMap())),
  );
  const values = Object.entries(row.currentValues).filter(
    ([name, value]) => value !== blank.get(name) && name !== subject && name !== type,
  );
  setCreateOrEditUserActions('CREATE', resource, result);
  const reportValues = {
    ...Object.fromEntries(values),
    ...(text && description && { [description]: capitalize(text) }),
  };
  if (result.userAction) Object.assign(result.userAction, { reportValues });
  result.resource = resource;
  result.setRows(resource, onlyRow(appointment));
  return result;
}

/** Creates a record, or edits the one in the request. */
export async function handleCreateOrEdit(
  answer: IBotResponse,
  request: BotQueryRequest,
  result: BotQueryResult,
): Promise<BotQueryResult> {
  if (request.method === 'UPDATE' && request.subject)
    return request.changedField === GUESTS
      ? invite({ request, answer, result }, request.subject)
      : edit({ request, answer, result }, request.subject);
  const { resource } = request;
  if (!resource) return promptUserFromMoreInfoOnMlEntity(answer, request, result);
  const isPerson = (types: readonly string[]) => types.includes('contacts') && !types.includes('accounts');
  const otherPeople = (await canHaveGuests(resource))
    ? []
    : request.otherParents.filter(({ resources = [] }) => isPerson(resources) && isPerson(request.parentTypes));
  const unusableWords = [
    ...(await findUnusableValues(resource, request)),
    ...otherPeople.map(({ originalString }) => originalString),
    ...(await findOthers(request)),
  ];
  if (unusableWords.length > 0) return createNotUnderstood(unusableWords);
  const namesNobody = !(request.parentRecordName ?? request.pronoun);
  if (resource === 'callReports' && namesNobody) {
    const contexts = BotContextManager.getInstance();
    const { action, text, subject } = contexts.getContext()?.response.deviceAction ?? {};
    request.reportedAction = action;
    request.reportedTime = action ? contexts.currentSince : undefined;
    request.text ??= text ?? subject;
  }
  const owner = await findOwner(request);
  // "Remind me about it"
  const isAbout = request.pronoun !== undefined && textsOf(request.values, STOPWORDS_ENTITY).includes('about');
  if (owner && isAbout && resource === 'tasks') request.text ??= owner.getPrimaryDisplayAttributeName();
  // "Follow up on that" would mean nothing on Tuesday.
  if (owner && /^follow up on (?:it|this|that)$/i.test(request.text ?? ''))
    request.text = `Follow up: ${owner.getPrimaryDisplayAttributeName()}`;
  const isReport = resource === 'callReports' && !isConversationCreateEnabled(resource);
  if (owner && isReport && owner._getResourceName() === 'appointments' && isDue(owner))
    return reportOn(owner, request, result);
  const visits = isReport && !request.reportedAction ? await findReportedVisits({ request, answer }, owner) : [];
  const [visit, otherVisit] = visits;
  if (visit && !otherVisit) return reportOn(visit, request, result);
  const question = owner || !visit ? undefined : choose({ request, answer, result }, toPage(visits), 'parent');
  if (question) return question;
  // After a refused request to call somebody, "log that call" is about a person whom the app doesn't know.
  const words = textsOf(request.values, STOPWORDS_ENTITY);
  const isCertain = request.userSelection?.yes_no === 'YES' || words.some((word) => /^(?:the|this|that)$/.test(word));
  if (resource === 'callReports' && !owner && isCertain)
    return askForRecord(request, result, answer, 'contacts', 'parent');
  const contextResource = owner?._getResourceName();
  if (owner) rememberMentioned(owner, request);
  return handleCreateAction(answer, request, result, contextResource);
}
