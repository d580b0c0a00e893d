import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryRequest, type BotResource } from '../contract/botQueryRequest.ts';
import type { BotEntities, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { PromptUserAction } from '../contract/userActions.ts';
import { BotEntity, BotQueryTypes, BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler, isAboutSave } from '../conversation/conversationHandler.ts';
import { findFreeText } from '../conversation/create/saidValues.ts';
import { updateIncorrectEntityTimestamp } from '../language/dates.ts';
import {
  activityTypes,
  constructBotEntities,
  findNewName,
  matchesOf,
  namesOf,
  textsOf,
  valuesOf,
} from '../language/entities.ts';
import { type BotEntityMap, getEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { childrenOf, fieldsOf } from '../language/objectMatches.ts';
import { escapePattern, removePhrases, singularOf } from '../language/phrases.ts';
import { removeEntityWithFileExtension, removeUnintentedEntities } from '../language/pruning.ts';
import { processRequestedField, resolveAttribute } from './attributes.ts';
import { recognizeComparisons } from './comparisons.ts';
import { setExclusionsAside } from './exclusions.ts';
import { describesCompanies, recognizeFieldValues } from './fieldValues.ts';
import { readParams } from './params.ts';
import { continuesRequest, newValueStart, readSelection } from './selection.ts';

const {
  VK_STANDARD_OBJECT_ENTITY,
  VK_CUSTOM_OBJECT_ENTITY,
  VK_STANDARD_CHILD,
  VK_CUSTOM_CHILD,
  VK_RECORD_NAME,
  VK_FOLLOWUP,
  APPOINTMENT_NEXT_CURR_ENTITY,
  PERSON_ENTITY,
  PIPELINE_ENTITY,
  STOPWORDS_ENTITY,
  DATE_ENTITY,
  DURATION_ENTITY,
  NUMBER_ENTITY,
  FIELD_VALUE_ENTITY,
  UNSUPPORTED_ENTITY,
} = BotEntity;

/** Maps the service's intents to request methods. */
const methods: Readonly<Partial<Record<string, string>>> = {
  CREATE_SALES_RECORDS: 'CREATE',
  ATTACH_FILE: 'CREATE',
  UPDATE_SALES_RECORDS: 'UPDATE',
  GET_ANOTHER: 'GET_ANOTHER',
};

/** Actions that the phone performs, and the attributes that contain the numbers and addresses for them. */
const deviceActions: Readonly<Partial<Record<string, { readonly action: string; readonly attributes?: string[] }>>> = {
  CALL: { action: 'CALL', attributes: ['MobileNumber', 'WorkPhoneNumber', 'PhoneNumber'] },
  SEND_EMAIL: { action: 'EMAIL', attributes: ['EmailAddress', 'PrimaryContactEmail'] },
  SEND_SMS: { action: 'SMS', attributes: ['MobileNumber', 'PhoneNumber'] },
  SCAN_CARD: { action: 'CARDSCAN' },
};

/** Returns the most likely intent in the form of CREATE_SALES_RECORDS. */
function intentOf(answer: IBotResponse): string | undefined {
  const [best] = [...(answer.intentMatches?.summary ?? [])].sort((one, other) => other.score - one.score);
  return best?.intent.trim().toUpperCase().replace(/\s+/g, '_');
}

/**
 * Whether the user asks for a part of the pipeline, as in "my pipeline in May" or "the pipeline with Lough Derg". The
 * home page's card can't show that.
 */
const isPipelineFiltered = (entities: BotEntities) =>
  valuesOf(entities, DATE_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, VK_RECORD_NAME).length > 0;

/** Returns the object types that the user names, in the order of the utterance. */
function findObjects(entities: BotEntities): readonly BotResource[] {
  return [...matchesOf(entities, VK_STANDARD_OBJECT_ENTITY, VK_CUSTOM_OBJECT_ENTITY)]
    .sort((one, other) => one.beginOffset - other.beginOffset)
    .flatMap(({ value, originalString }) => {
      const words = originalString.trim().toLowerCase();
      if (value === PIPELINE_ENTITY && isPipelineFiltered(entities)) {
        return [{ resource: 'opportunities', resourceOriginalString: words, isSingular: false }];
      }
      return typeof value === 'string' && value !== PIPELINE_ENTITY
        ? [{ resource: value, resourceOriginalString: words, isSingular: singularOf(words) === words }]
        : [];
    });
}

export const removeAllStopWords = (entities: BotEntities, text: string): string =>
  removePhrases(text, textsOf(entities, STOPWORDS_ENTITY));

/**
 * Guesses the object type when the user only says a name. The requested field shows whether it's a person or a company.
 */
async function guessResource(entities: BotEntities, map: BotEntityMap): Promise<string | undefined> {
  const isPerson = textsOf(entities, PERSON_ENTITY).length > 0;
  if (textsOf(entities, VK_RECORD_NAME).length === 0 && !isPerson) return undefined;
  const [field] = fieldsOf(entities);
  const candidates =
    field === undefined && !isPerson
      ? ['accounts']
      : ['contacts', 'accounts', 'opportunities', 'tasks', 'appointments', 'leads'];
  for (const resource of candidates) {
    if (field === undefined || (await resolveAttribute(field, resource, map))) return resource;
  }
  return undefined;
}

/** Guesses the object type of requests such as "and tomorrow?": the type of the shown list, or appointments. */
function guessTypeByDate(answer: IBotResponse, entities: BotEntities, map: BotEntityMap): string | undefined {
  const [period] = [DURATION_ENTITY, DATE_ENTITY].filter((entity) => valuesOf(entities, entity).length > 0);
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const listedType = list?.response.resource;
  const dateConditions = (period && listedType && getEntityMapping(period, listedType, map)?.params) || [];
  // A date refers to the shown list if the list contains tasks or the pipeline, or is already filtered by date. After a
  // list of accounts, "tomorrow" means appointments.
  const isFilteredByDate = dateConditions.some(
    ({ attribute }) =>
      listedType === 'tasks' ||
      list?.request.predefinedQuery === BotQueryTypes.PIPELINE ||
      list?.request.params.some(({ id }) => id === attribute),
  );
  // After "lost deals", "last quarter" means those.
  const periods = matchesOf(entities, DURATION_ENTITY).map(({ originalString }) => originalString);
  const isOnlyPeriod =
    periods.length > 0 &&
    /^(?:in|for|from|during|over|the|just|only|[\s.?!])*$/i.test(removePhrases(answer.query, periods));
  const canHavePeriod = ['opportunities', 'leads', 'tasks'].includes(listedType ?? '');
  if (isFilteredByDate || (isOnlyPeriod && canHavePeriod && BotMultiRowContextHandler.getInstance().isLatest))
    return listedType;
  // "The biggest one for January" can't be an appointment.
  const isBySize = textsOf(entities, BotEntity.ORDER_ENTITY).some((order) => /^(?:larg|small)est$/.test(order));
  const hasAmount = isBySize || valuesOf(entities, NUMBER_ENTITY).length > 0;
  if (period && hasAmount) return listedType === 'leads' ? listedType : 'opportunities';
  // After "the numbers for this quarter", which the assistant doesn't know, "and last quarter" doesn't mean
  // appointments.
  const isAfterUnclear = BotConversationHandler.getInstance().userAction instanceof PromptUserAction;
  return isAfterUnclear && continuesRequest(answer) ? undefined : period && 'appointments';
}

const countNames = ['two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];

/** Returns the number in "five biggest" or "top 3". */
function readCount(words: string): number | undefined {
  const [, digits, name = ''] = new RegExp(`\\b(?:(\\d{1,2})|(${countNames.join('|')}))\\b`, 'i').exec(words) ?? [];
  return digits ? Number(digits) : name ? countNames.indexOf(name.toLowerCase()) + 2 : undefined;
}

/** Finds out if the user wants "the next appointment" or "the biggest deals". */
export function readFurtherProcessing(
  entities: BotEntities,
  resource: string | undefined,
  map: BotEntityMap,
): BotQueryRequest['furtherProcessing'] {
  for (const entity of [APPOINTMENT_NEXT_CURR_ENTITY, BotEntity.ORDER_ENTITY]) {
    const [kind] = textsOf(entities, entity);
    const mapping = resource && kind ? getEntityMapping(entity, resource, map) : undefined;
    const kindMapping = kind === undefined ? undefined : mapping?.values?.[kind];
    if (!mapping || !kindMapping) continue;
    const [match] = matchesOf(entities, entity);
    const limit = entity === BotEntity.ORDER_ENTITY && match ? readCount(match.originalString) : undefined;
    return { id: mapping.id ?? '', key: kindMapping.key ?? '', sort: kindMapping.sort, limit };
  }
  return undefined;
}

/**
 * Returns the attribute of the number in "the highest win probability". Undefined if the order is about the usual
 * amount.
 */
async function findOrderedNumber(
  entities: BotEntities,
  resource: string,
  map: BotEntityMap,
  { endOffset }: FullMatch,
): Promise<string | undefined> {
  // Only short words such as "win" can be between them.
  const field = matchesOf(entities, BotEntity.VK_STANDARD_FIELDS).find(
    ({ beginOffset }) => beginOffset > endOffset && beginOffset - endOffset <= 5,
  );
  const name = field && (await resolveAttribute(String(field.value), resource, map));
  const type = name ? (await MetadataProvider.getInstance()).findType(resource)?.getAttribute(name)?.type : undefined;
  return ['integer', 'number'].includes(type ?? '') ? name : undefined;
}

/** The same as `readFurtherProcessing`, but "the highest win probability" sorts by this number. */
export async function readOrder(
  entities: BotEntities,
  resource: string | undefined,
  map: BotEntityMap,
): Promise<BotQueryRequest['furtherProcessing']> {
  const processing = readFurtherProcessing(entities, resource, map);
  const [order] = matchesOf(entities, BotEntity.ORDER_ENTITY);
  if (!processing?.sort || !resource || !order || !/^(?:largest|smallest)$/.test(String(order.value)))
    return processing;
  const attribute = await findOrderedNumber(entities, resource, map, order);
  const direction = order.value === 'largest' ? 'descending' : 'ascending';
  return attribute ? { ...processing, sort: [{ attribute, direction }] } : processing;
}

function findEntitiesBefore(entities: BotEntities, end: number): BotEntities {
  const earlierEntities: BotEntities = { fullEntityMatches: {} };
  for (const entity of namesOf(entities)) {
    const matches = entities.fullEntityMatches[entity] ?? [];
    const isBefore = (index: number) => (matches[index]?.beginOffset ?? 0) < end;
    earlierEntities[entity] = valuesOf(entities, entity).filter((_, index) => isBefore(index));
    earlierEntities.fullEntityMatches[entity] = matches.filter((_, index) => isBefore(index));
  }
  return earlierEntities;
}

/** Returns the entities that identify the record to change. In "move tomorrow's visit to Friday", "Friday" doesn't. */
const beforeChange = (entities: BotEntities, utterance: string): BotEntities =>
  findEntitiesBefore(entities, newValueStart.exec(utterance)?.index ?? utterance.length);

/**
 * Matches the text of a note in "add a note to Kerrigan saying …", "note for Kerrigan - …" or "note that …". Names in
 * this text aren't looked up. "A note to that deal" contains no text.
 */
const noteTextPattern =
  /(?<=\bnotes?\b.*?)(?:\s+(?:saying|(?<!\b(?:to|on|for|with|at|in)\s)that(?: says)?|[-–]+)|:|(?<=\bnotes? (?:for|to|on|about|in|at) [^,]{3,40}),(?! (?:please|thanks)\b))\s+(\S.*)$/is;

/**
 * Matches the reason in "text her that I'm running late" or "call him about the compressor". Names in the reason don't
 * refer to the recipient. "Call that account" contains no reason.
 */
const reasonPattern =
  /(?<!(?<!\ban? )\b(?:call|phone|ring|dial|e-?mail|text|message|to))\sthat\s|\s(?:saying|about|because|to (?:say|tell|ask))\s|:\s/i;

/**
 * Returns the type whose field values an utterance can contain: the named type, or the type of the record to save or of
 * the shown list.
 */
function findFilteredType(answer: IBotResponse): string | undefined {
  const [named] = findObjects(constructBotEntities(answer, true));
  if (named) return named.resource;
  // In "call Emil", the name isn't a condition for the shown list.
  if (deviceActions[intentOf(answer) ?? '']?.attributes) return undefined;
  const lists = BotMultiRowContextHandler.getInstance();
  const conversation = BotConversationHandler.getInstance();
  const question = conversation.getLastConversation()?.response;
  // After a search without results, "just the warm ones" is about the same type.
  const isAboutType =
    isAboutSave(conversation.userAction) ||
    conversation.userAction?.type === BotUserActionType.PROMPT_REPEAT ||
    /^(?:only|just|which|those|the ones?)\b|\bones\b|\bof (?:them|those|these)\b/i.test(answer.query.trim());
  // After "what are you looking for?", "just the urgent ones" is about the list before it.
  const isOnlyPrompt = conversation.userAction instanceof PromptUserAction && !question?.resource;
  if (question && !isOnlyPrompt) return isAboutType ? question.resource : undefined;
  return lists.isLatest ? lists.getContext()?.response.resource : undefined;
}

/**
 * Finds values for a new record, as in "create a high priority task" or "add a hot lead". Ignores the record's name and
 * the user's free text, which can contain the same words.
 */
async function recognizeNewValues(answer: IBotResponse, map: BotEntityMap): Promise<void> {
  const [type] = findObjects(constructBotEntities(answer, true));
  if (!type?.resource) return;
  const textStart = activityTypes.includes(type.resource) ? findFreeText(answer.query) : Number.POSITIVE_INFINITY;
  const newName = findNewName(answer);
  // In "I had lunch with Ana, she liked the demo", the report isn't about a demo.
  const wishStart = type.resource === 'callReports' ? answer.query.search(/\s(?:he|she|they)\s\p{L}/iu) : -1;
  const isName = ({ beginOffset }: FullMatch) =>
    beginOffset > textStart || (wishStart >= 0 && beginOffset > wishStart) || beginOffset === newName?.beginOffset;
  await recognizeFieldValues(answer, type.resource, map, isName);
}

/** Converts the assistant service's analysis of an utterance to a request. */
export async function transform(answer: IBotResponse): Promise<BotQueryRequest> {
  removeEntityWithFileExtension(answer);
  removeUnintentedEntities(answer);
  const map = await loadEntityMap();
  const plannedMethod = methods[intentOf(answer) ?? ''];
  const isNamed = findObjects(constructBotEntities(answer, true)).length > 0;
  const isAboutCompanies = !plannedMethod && !isNamed && (await describesCompanies(answer, map));
  const filteredType = isAboutCompanies ? 'accounts' : findFilteredType(answer);
  if (filteredType && !plannedMethod) {
    await recognizeFieldValues(answer, filteredType, map);
    await recognizeComparisons(answer, filteredType, map);
  }
  if (plannedMethod === 'CREATE') await recognizeNewValues(answer, map);
  if (!plannedMethod && !deviceActions[intentOf(answer) ?? '']) setExclusionsAside(answer);
  const allEntities = updateIncorrectEntityTimestamp(constructBotEntities(answer, true));
  // Changes and new records are filled with the answer's own dates.
  for (const entity of [DATE_ENTITY, DURATION_ENTITY]) {
    if (answer.entityMatches[entity]) answer.entityMatches[entity] = [...valuesOf(allEntities, entity)];
  }
  const intent = intentOf(answer);
  const isForPerson = deviceActions[intent ?? '']?.attributes !== undefined;
  const isNote = methods[intent ?? ''] === 'CREATE' && childrenOf(allEntities)[0] === 'Note';
  const note = isNote ? noteTextPattern.exec(answer.query) : null;
  const end = note?.index ?? (isForPerson ? reasonPattern.exec(answer.query)?.index : undefined);
  const entities = end === undefined ? allEntities : findEntitiesBefore(allEntities, end);
  const request = new BotQueryRequest();
  const objects = findObjects(entities);
  // In "I'd a good meeting with Eoin, log a visit report", the meeting isn't the new record.
  const reports = /\blog an?\b/i.test(answer.query) ? objects.filter((each) => each.resource === 'callReports') : [];
  const [requestedObject, ...others] = reports.length > 0 ? reports : objects;
  // "A meeting with Aoife and a task to prepare the slides" are two requests. In "a deal for Kerrigan, contact Ronan"
  // and "update the freezer deal: customer wants it in May", the second type doesn't identify the record either.
  const isDetail = ({ resourceOriginalString = '' }: BotResource) =>
    methods[intent ?? ''] !== undefined &&
    new RegExp(
      `(?:\\band (?:an?|another) (?:\\S+ )?|[,:;.] (?:the |main )?)${escapePattern(resourceOriginalString)}\\b`,
      'i',
    ).test(answer.query);
  const context = others.find((each) => each.resource !== requestedObject?.resource && !isDetail(each));
  const newName = methods[intent ?? ''] === 'CREATE' ? findNewName(answer)?.value : undefined;
  // In "push it to Monday and make it low priority", "low" doesn't identify the record.
  const identifiers = methods[intent ?? ''] === 'UPDATE' ? beforeChange(entities, answer.query) : entities;
  const names = textsOf(identifiers, VK_RECORD_NAME).filter((text) => text !== newName);
  // In "I'm heading to Cork, which accounts are there", the service can take other words for names, too. But in "call
  // una power at Tralee Cider", the first name is the person.
  const name = (isForPerson ? undefined : names.find((text) => /\p{Lu}/u.test(text))) ?? names[0];

  request.utterance = answer.query.slice(0, end);
  request.noteText = note?.[1];
  request.queries = answer.botQuery;
  const isFilter = valuesOf(entities, FIELD_VALUE_ENTITY, UNSUPPORTED_ENTITY).length > 0 && !fieldsOf(entities)[0];
  request.intentType = isFilter && intent === 'GET_FIELDS' ? 'GET_SALES_RECORDS' : intent;
  request.method = methods[intent ?? ''] ?? 'GET';
  request.deviceAction = deviceActions[intent ?? ''];
  request.userSelection = readSelection(answer.query, entities);
  request.index = request.userSelection.index ?? -1;
  request.isFollowUp = textsOf(entities, VK_FOLLOWUP).length > 0;

  // After a list of leads, "the warm ones in Dingle" are leads, too.
  const hasNameAndValue = name !== undefined && valuesOf(entities, FIELD_VALUE_ENTITY).length > 0;
  const typeOfValues = !requestedObject && !plannedMethod && hasNameAndValue ? filteredType : undefined;
  const guessedType =
    requestedObject || typeOfValues ? undefined : isForPerson ? 'contacts' : await guessResource(entities, map);
  const isPlainQuestion =
    !request.isFollowUp && !childrenOf(entities)[0] && !fieldsOf(entities)[0] && intent !== 'HELP';
  const typeByDate =
    !requestedObject && !typeOfValues && !guessedType && request.method === 'GET' && isPlainQuestion
      ? guessTypeByDate(answer, entities, map)
      : undefined;
  request.canGuessBotResource = (guessedType ?? typeByDate) !== undefined;
  request.resource = requestedObject?.resource ?? typeOfValues ?? guessedType ?? typeByDate;
  request.resourceOriginalString = requestedObject?.resourceOriginalString;
  if (request.resource) {
    // In "the opportunities of the Acme account", the name belongs to the account.
    const inContext = context && { context: { ...context, utterance: name } };
    request.botResource = { ...(requestedObject ?? { resource: request.resource }), ...inContext };
  }
  request.recordName = context ? undefined : name;
  // In "follow up on my last visit", the visit is the one that is over, not the new one.
  const isAboutVisit = requestedObject?.resource === 'appointments' && /\bup (?:on|to|after|of)\b/i.test(answer.query);
  if (request.isFollowUp && !isAboutVisit) request.followUpResource = requestedObject?.resource;

  const [child] = childrenOf(entities);
  request.child = child ?? (intent === 'ATTACH_FILE' ? 'Attachment' : undefined);
  request.childOriginalString = matchesOf(
    entities,
    VK_STANDARD_CHILD,
    VK_CUSTOM_CHILD,
  )[0]?.originalString.toLowerCase();

  if (textsOf(entities, VK_STANDARD_OBJECT_ENTITY).includes(PIPELINE_ENTITY) && !isPipelineFiltered(entities)) {
    request.predefinedQuery = BotQueryTypes.PIPELINE;
  } else if (intent === 'SALES_BRIEFING') request.predefinedQuery = BotQueryTypes.SALES_BRIEFING;

  if (request.method === 'GET') {
    const { resource } = request;
    const fields = fieldsOf(entities).map((id) => ({ id }));
    request.requestedFields = resource
      ? await Promise.all(fields.map((field) => processRequestedField(field, resource, map, request.child)))
      : fields;
    request.isFieldQuery = fields.length > 0;
  }
  if (request.method === 'GET' || (request.method === 'UPDATE' && requestedObject)) {
    const identifyingEntities = request.method === 'GET' ? entities : beforeChange(entities, answer.query);
    request.params = await readParams(identifyingEntities, request, map);
    request.furtherProcessing = await readOrder(entities, request.resource, map);
  }
  return request;
}
