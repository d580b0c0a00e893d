import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch } from '../contract/botResponse.ts';
import { EditUserAction, RequestedFieldUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { renameInSubject } from '../conversation/create/confirmation.ts';
import { type CreateField, readCreateFields } from '../conversation/create/createFields.ts';
import { numberTypes } from '../conversation/create/readValue.ts';
import { applyRequestedChanges, refuseChanges } from '../conversation/create/requestedChanges.ts';
import {
  changeTimeInSubject,
  createFieldFinder,
  fieldsByEntity,
  findRequestForTime,
} from '../conversation/create/spokenValues.ts';
import { matchesOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { canBeCalled } from '../language/firstNames.ts';
import { isAnyNumber, isPersonal } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { askWhich, CONTACTS, type Question } from './chooseRecord.ts';
import { findSimilarTasks } from './doneErrand.ts';
import { findPerson } from './findPerson.ts';
import { setCreateOrEditUserActions } from './forms.ts';
import { createGuest, createMainContact, FORMER_GUESTS, fetchGuests, findGuest, GUESTS } from './guests.ts';
import { getContextQueryResponse } from './namedRecords.ts';
import { createNotUnderstood, createRemark } from './notUnderstood.ts';
import { findNamed } from './owner.ts';
import { askForRecord } from './prompts.ts';
import { findCreation } from './references.ts';
import { toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

/** Returns the request with which the assistant asks whom the user means: one of the people with a name, if given. */
const toPersonRequest = (request: BotQueryRequest, name?: FullMatch): BotQueryRequest =>
  Object.assign(request.clone(), {
    asksForPerson: true,
    resource: undefined,
    parent: undefined,
    ...(name && { parentRecordName: String(name.value), parentTypes: name.resources ?? [], otherParents: [] }),
  });

/**
 * Finds the new contact of a record, as in "make her the main contact". Asks who that is if "her" can only be the
 * present one.
 */
async function findNewContact({ request, result, answer }: SearchTask, row: Row): Question {
  const pronoun = matchesOf(request.values, BotEntity.VK_PRONOUNS)[0]?.originalString.trim();
  if (request.newOwner || !isPersonal(pronoun)) return undefined;
  const { sourceKey = '' } = row.getDefinition().getTypeDefinition().getReferences().get(CONTACTS) ?? {};
  const isNew = (person: Row) => person.getPrimaryKeyValue() !== row.get(sourceKey);
  const found = await findPerson(pronoun);
  const [person, other] = found && 'rows' in found ? found.rows : [];
  if (person && !other && isNew(person)) {
    request.newOwner = person;
    return undefined;
  }
  const people = Mentions.getInstance().records.filter((each) => each._getResourceName() === CONTACTS && isNew(each));
  return askForRecord(toPersonRequest(request), result, answer, CONTACTS, 'parent', people.slice(0, 1));
}

/**
 * Returns the field for a new phone number. "Wrong number, it's 086 123 4568" is about the one that was just shown or
 * called. Companies have no mobile number.
 */
async function findNumberField(row: Row, request: BotQueryRequest): Promise<string | undefined> {
  const { changedField, fieldWords, pronoun, recordName, parentRecordName } = request;
  const numberFields = fieldsByEntity[BotEntity.PHONE_NUMBER_ENTITY] ?? [];
  if (!changedField || !numberFields.includes(changedField) || !isAnyNumber(fieldWords)) return changedField;
  const findField = await createFieldFinder(row._getResourceName());
  const shown = Mentions.getInstance().contexts.flatMap((context) => {
    const { userAction, deviceAction } = context.response;
    if (rowsOf(context)[0]?.getUniqueKey() !== row.getUniqueKey()) return [];
    const called = deviceAction?.attributes?.find((name) => row.get(name));
    const name = userAction instanceof RequestedFieldUserAction ? userAction.field : called;
    return numberFields.filter((field) => name !== undefined && findField(field) === name);
  });
  const isNamed = (pronoun ?? recordName ?? parentRecordName) !== undefined;
  return (isNamed ? undefined : shown.at(-1)) ?? [changedField, ...numberFields].find((field) => findField(field));
}

/** Whether an appointment would be moved or canceled that has already taken place. */
function isTooLate(row: Row, changedRow: Row): boolean {
  const isMoved = toInstant(changedRow.get('ActivityStartDate')) > Date.now();
  const isCanceled = changedRow.get('StatusCode') === 'CANCELED';
  return row._getResourceName() === 'appointments' && row.get('StatusCode') === 'COMPLETE' && (isMoved || isCanceled);
}

/**
 * Returns the field about which the user has just asked, if a change can be about it: "what's their credit limit" > "change
 * it to 50k". After "what's his number", "it's with Marta" and "the other one is on Thursday" are about something else.
 */
async function findAskedField(row: Row, request: BotQueryRequest, fields: readonly CreateField[]) {
  const { pronoun, values, mentionedNames } = request;
  const context = BotContextManager.getInstance().getContext();
  const id = context?.request.requestedFields[0]?.id;
  const isOfRow = context && rowsOf(context)[0]?.getUniqueKey() === row.getUniqueKey();
  // "No, Aoife Brennan"
  const isOnlyName = !pronoun && mentionedNames.length > 0;
  if (!id || !isOfRow || isOnlyName) return undefined;
  const name = await resolveAttribute(id, row._getResourceName(), await loadEntityMap());
  const field = fields.find((each) => each.name === name);
  const isText = field?.type === 'string' && !field.targetEntity;
  const { DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY } = BotEntity;
  const isMoment = valuesOf(values, DATE_ENTITY, DURATION_ENTITY, SHIFT_ENTITY, TIME_ENTITY).length > 0;
  if (isText && (isMoment || mentionedNames.length > 0)) return undefined;
  return { id, type: name && row.getDefinition().getTypeDefinition().getAttribute(name)?.type };
}

/** Whether "not Seamus, Tomasz" would replace somebody else, because Seamus isn't the main contact, but only invited. */
function replacesOther(row: Row, { meanings: { former }, mentionedNames }: BotQueryRequest): boolean {
  const present = ['PrimaryContactName', 'AccountName'].flatMap((name) => row.get(name) ?? []).map(String);
  if (!former || isPersonal(former) || mentionedNames.length === 0 || present.length === 0) return false;
  return !present.some((name) => foldText(name).includes(foldText(former)));
}

/** Opens the form of the requested record with the new value. Asks if it's a name that several people have. */
async function edit(task: SearchTask, row: Row): Promise<BotQueryResult> {
  const { request, result } = task;
  if (request.asksForPerson) request.newOwner = request.parent;
  const question = await findNewContact(task, row);
  if (question) return question;
  request.changedField = await findNumberField(row, request);
  const changedRow = row.copy();
  const fields = await readCreateFields(row, '', -1);
  const asked = await findAskedField(row, request, fields);
  const aboutField = Object.assign(request.clone(), { changedField: request.changedField ?? asked?.id });
  // A number alone would be the amount of a deal, but after "what's the win probability", "make it 80" is that.
  const isNumber = valuesOf(request.values, BotEntity.NUMBER_ENTITY).length > 0;
  const isAboutField = isNumber && numberTypes.includes(asked?.type ?? '');
  const timed = findRequestForTime(row)?.clone();
  const change = request.clone();
  const isChanged =
    (timed && (await changeTimeInSubject(changedRow, timed, change))) ||
    (!isAboutField && (await applyRequestedChanges(changedRow, change, fields))) ||
    (await applyRequestedChanges(changedRow, aboutField, fields));
  const newValue = request.newValueText ?? request.text;
  if (!isChanged && newValue) {
    const unclearName = request.mentionedNames.find(({ value }) => change.unlinkedNames.includes(String(value)));
    const next = unclearName && toPersonRequest(request, unclearName);
    const choice =
      next && (await getContextQueryResponse({ ...task, request: next }, 'parent', String(unclearName.value)));
    return choice ?? refuseChanges(row, request, newValue);
  }
  const creation = findCreation(row);
  if (creation) renameInSubject(changedRow, row, creation.clone(), request);
  const changes = Object.entries(changedRow.getChanges());
  if (isTooLate(row, changedRow)) return createNotUnderstood([request.utterance]);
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

/**
 * Opens the form of an appointment with the people whom the user invites, or without those who don't come. Asks if there
 * are several with a name.
 */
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
  const isRemoval = request.changedField === FORMER_GUESTS;
  const findItem = isRemoval ? findGuest : createGuest;
  const items = await Promise.all(people.map((person) => findItem(appointment, person)));
  const addedItems = items.filter((item) => item !== undefined);
  if (addedItems.length === 0) return createRemark(isRemoval ? 'not_invited' : 'already_invited');
  setCreateOrEditUserActions('UPDATE', appointment._getResourceName(), result);
  if (result.userAction instanceof EditUserAction) {
    result.userAction.addedItems = addedItems;
    const mainContact = String(appointment.get('PrimaryContactId'));
    if (isRemoval && people.some((person) => String(person.getPrimaryKeyValue()) === mainContact))
      result.userAction.changes = { PrimaryContactId: null, PrimaryContactName: null };
  }
  return result;
}

/** Returns whom a meeting loses if one of several people can't come. Undefined if it's canceled then. */
async function findAbsent({ meanings, values, parent, pronoun }: BotQueryRequest, row: Row) {
  const isPerson = parent?._getResourceName() === CONTACTS;
  const isAbsence = valuesOf(values, BotEntity.CANCELED_ENTITY).length > 0 && meanings.absent;
  const guests = isAbsence && (isPerson || isPersonal(pronoun)) ? (await fetchGuests(row))?.rows : undefined;
  const isMeant = (guest: Row) =>
    isPerson
      ? guest.getUniqueKey() === parent.getUniqueKey()
      : canBeCalled(guest.getPrimaryDisplayAttributeName(), pronoun);
  return guests?.filter(isMeant);
}

/** Whether the user says that an appointment is over which is still ahead: "it took an hour", "the reference visit is done" */
function isTooEarly({ values, tense }: BotQueryRequest, row: Row): boolean {
  // "Tick it off" is an order, which users can give at any time.
  const isOver =
    (valuesOf(values, BotEntity.COMPLETED_ENTITY).length > 0 && tense === 'past') ||
    valuesOf(values, BotEntity.SHIFT_ENTITY).some((value) => isObject(value) && value.isOver === true);
  return isOver && toInstant(row.get('ActivityStartDate')) > new Date().setHours(24, 0, 0, 0);
}

/** Opens the form of a record with the change that the user wants, or asks what isn't clear. */
export async function changeRecord(task: SearchTask, row: Row): Promise<BotQueryResult> {
  const { request } = task;
  if ([GUESTS, FORMER_GUESTS].includes(request.changedField ?? '')) return invite(task, row);
  if (isTooEarly(request, row) || replacesOther(row, request)) return createNotUnderstood([request.utterance]);
  const similar = await findSimilarTasks(task, row);
  if (similar?.length === 1) return createNotUnderstood([request.utterance]);
  if (similar) return askWhich(task, row._getResourceName(), toPage(similar), 'subject');
  const absent = await findAbsent(request, row);
  if (!absent) return edit(task, row);
  if (absent.length !== 1) return createNotUnderstood([request.utterance]);
  const removal = { changedField: FORMER_GUESTS, others: absent, mentionedNames: [], asksForPerson: false };
  return invite({ ...task, request: Object.assign(request, removal) }, row);
}
