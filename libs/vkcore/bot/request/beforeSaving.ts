import { BotConversation } from '../contract/botConversation.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { completeName, correct } from '../conversation/create/confirmation.ts';
import { constructBotEntities, matchesOf, textsOf } from '../language/entities.ts';
import { isAddition, isPossessive, isReplacement } from '../language/pronouns.ts';
import { filterRows } from './answerWhich.ts';
import { canBeSubject } from './chooseRecord.ts';
import { processRequestedFields } from './fields.ts';
import { canHaveGuests } from './guests.ts';
import { createNotUnderstood } from './notUnderstood.ts';
import { isCompany } from './owner.ts';
import { getSelectedRow } from './references.ts';
import type { Answer } from './replyKinds.ts';
import { onlyRow } from './rows.ts';
import { type Step, takeSteps } from './steps.ts';

const { CONFIRM_COMMIT_CREATE, CONFIRM_COMMIT_CREATE_NO_RESPONSE } = BotUserActionType;

/** Whether the question is whether to save a new record. */
export const isAboutSave = (question: BotUserActionType | undefined) =>
  question === CONFIRM_COMMIT_CREATE || question === CONFIRM_COMMIT_CREATE_NO_RESPONSE;

/** Links a new record to another person with the same name, as in "the one in Tralee". */
async function choosePerson(pending: BotConversation, reply: BotConversation): Answer {
  const { unlinkedNames, mentionedNames } = pending.request;
  const linkedName = mentionedNames.find((name) => !isCompany(name))?.value;
  const recordName = unlinkedNames[0] ?? (linkedName ? String(linkedName) : undefined);
  const { intentType, recordName: otherName, recordTypes, parentRecordName, parentTypes } = reply.request;
  const isDescription = intentType === 'FILTER_SALES_RECORDS' || (intentType === 'REPLY' && otherName);
  // "For Hugh Hayes in Killarney"
  if (parentRecordName === recordName) Object.assign(reply.request, { parentRecordName: undefined, parentTypes: [] });
  // "For Helen Power" names somebody else, but "at Dingle Meats" is where the person works.
  const isOther = reply.request.parentRecordName !== undefined && !parentTypes.includes('accounts');
  if (!recordName || !isDescription || isOther) return undefined;
  const named = Object.assign(new BotQueryRequest(), { recordName });
  const people = new BotConversation(named, Object.assign(new BotQueryResult(), { resource: 'contacts' }));
  const [person, other] = (await filterRows(people, reply)) ?? [];
  if (!person || (other && unlinkedNames.length === 0)) return undefined;
  if (other) {
    // Several people have this surname, too.
    if (otherName && !recordTypes.includes('accounts')) return completeName(pending, recordName, otherName);
    return BotConversationHandler.getInstance().repeatQuestion();
  }
  // The person is who the subject already names.
  Object.assign(reply.request, { newOwner: person, parentRecordName: undefined });
  return correct(pending, reply);
}

/** After a new task to call Gerard, "call Ana instead" calls nobody, but changes the task. */
function replacePerson(pending: BotConversation, reply: BotConversation): Answer | undefined {
  const { request } = reply;
  const words = textsOf(request.values, BotEntity.STOPWORDS_ENTITY);
  const [verb = ''] = words;
  const isSameVerb = pending.request.text?.toLowerCase().startsWith(`${verb} `);
  if (!request.deviceAction || !request.recordName || !isSameVerb || !words.some(isReplacement)) return undefined;
  const mentionedNames = matchesOf(request.values, BotEntity.VK_RECORD_NAME);
  Object.assign(request, { method: 'UPDATE', deviceAction: undefined, recordName: undefined, mentionedNames });
  return correct(pending, reply);
}

/** "Also for Lucia", but a task is for one person only. */
async function refuseAnother({ response }: BotConversation, { request, botResponse }: BotConversation): Answer {
  const entities = constructBotEntities(botResponse, true);
  const isForAnother =
    textsOf(entities, BotEntity.STOPWORDS_ENTITY).some(isAddition) &&
    textsOf(entities, BotEntity.VK_RECORD_NAME).length > 0;
  return isForAnother && !(await canHaveGuests(response.resource ?? ''))
    ? createNotUnderstood([request.utterance])
    : undefined;
}

/** Answers questions about the record that isn't saved yet, as in "when is it due", and asks again whether to save it. */
async function describeUnsaved(pending: BotConversation, { request }: BotConversation): Answer {
  const { isFieldQuery, recordName, parentRecordName, pronoun, resource } = request;
  const [row] = pending.response.getRows()?.rows ?? [];
  const type = row?._getResourceName() ?? '';
  const isOther = (recordName ?? parentRecordName ?? (resource && resource !== type)) || isPossessive(pronoun);
  if (!row || !isFieldQuery || isOther || !(await canBeSubject(request, type))) return undefined;
  // After "my next appointment", "where is it" is about that again.
  const selected = pending.isRepeated ? getSelectedRow() : undefined;
  if (selected && (await canBeSubject(request, selected._getResourceName()))) return undefined;
  const answer = await processRequestedFields(request, onlyRow(row), new BotQueryResult());
  return Object.assign(answer, { reminder: BotConversationHandler.getInstance().repeatQuestion() });
}

/** The ways to reply to "save it?" without a plain yes or no. */
const steps: readonly Step<[pending: BotConversation, reply: BotConversation]>[] = [
  replacePerson, // "Call Ana instead"
  refuseAnother, // "Also for Lucia"
  choosePerson, // "The one in Tralee"
  describeUnsaved, // "When is it due"
];

/** Answers what the user says about a new record before saving it. */
export const answerBeforeSaving: Step<[pending: BotConversation, reply: BotConversation]> = (pending, reply) =>
  isAboutSave(pending.question) ? takeSteps(steps, pending, reply) : undefined;
