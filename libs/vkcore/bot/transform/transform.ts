import {
  BotQueryParam,
  BotQueryRequest,
  type BotResource,
  type BotQueryRequest as Request,
} from '../contract/botQueryRequest.ts';
import type { BotEntities, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity, BotQueryTypes } from '../contract/vocabulary.ts';
import { updateIncorrectEntityTimestamp } from '../language/dates.ts';
import {
  constructBotEntities,
  isWithin,
  matchesOf,
  replaceEntities,
  selectEntities,
  textsOf,
} from '../language/entities.ts';
import type { BotEntityMap } from '../language/entityMap.ts';
import { getEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { childrenOf, fieldsOf } from '../language/objectMatches.ts';
import { removePhrases, singularOf } from '../language/phrases.ts';
import { isAboutThing, isNeuter, isPersonal } from '../language/pronouns.ts';
import { processRequestedField, resolveAttribute } from './attributes.ts';
import { intentOf } from './intents.ts';
import { readConditions } from './params.ts';
import { readSelection } from './selection.ts';

const {
  VK_STANDARD_OBJECT_ENTITY,
  VK_CUSTOM_OBJECT_ENTITY,
  VK_STANDARD_CHILD,
  VK_CUSTOM_CHILD,
  VK_RECORD_NAME,
  VK_FOLLOWUP,
  VK_PRONOUNS,
  APPOINTMENT_NEXT_CURR_ENTITY,
  PIPELINE_ENTITY,
  REQUEST_TYPE_ENTITY,
  STOPWORDS_ENTITY,
  TEXT_ENTITY,
  MAIL_SUBJECT_ENTITY,
  NEW_VALUE_ENTITY,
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
  SEND_EMAIL: { action: 'EMAIL', attributes: ['EmailAddress'] },
  SEND_SMS: { action: 'SMS', attributes: ['MobileNumber'] },
  SCAN_CARD: { action: 'CARDSCAN' },
};

const objectMatchesOf = (entities: BotEntities) =>
  matchesOf(entities, VK_STANDARD_OBJECT_ENTITY, VK_CUSTOM_OBJECT_ENTITY);

/** Returns the object type that the user names. If their words mean several types or none, it's the preferred one. */
function findObject(entities: BotEntities, preferredType?: string): BotResource | undefined {
  const matches = objectMatchesOf(entities);
  if (matches.length === 0 && preferredType) return { resource: preferredType, isSingular: false };
  const match = matches.find(({ value }) => value === preferredType) ?? matches[0];
  if (!match || typeof match.value !== 'string' || match.value === PIPELINE_ENTITY) return undefined;
  const words = match.originalString.trim().toLowerCase();
  return { resource: match.value, resourceOriginalString: words, isSingular: singularOf(words) === words };
}

const wordsOf = ({ originalString }: FullMatch) => originalString.trim();

export const removeAllStopWords = (entities: BotEntities, text: string): string =>
  removePhrases(text, textsOf(entities, STOPWORDS_ENTITY));

function readFurtherProcessing(entities: BotEntities, resource: string | undefined, map: BotEntityMap) {
  const [kind] = textsOf(entities, APPOINTMENT_NEXT_CURR_ENTITY);
  const mapping = resource && kind ? getEntityMapping(APPOINTMENT_NEXT_CURR_ENTITY, resource, map) : undefined;
  const kindMapping = kind === undefined ? undefined : mapping?.values?.[kind];
  if (!mapping || !kindMapping) return undefined;
  const count = Number(textsOf(entities, BotEntity.COUNT_ENTITY)[0]) || undefined;
  return { id: mapping.id ?? '', key: kindMapping.key ?? '', sort: kindMapping.sort, count };
}

/** Returns the request for the next or last one of its records. Undefined for types without an order in time. */
export async function toNextOrLast(request: Request, which: 'next' | 'last'): Promise<Request | undefined> {
  const { resource } = request;
  const map = await loadEntityMap();
  const entityName = APPOINTMENT_NEXT_CURR_ENTITY;
  const match = { entityName, value: which, originalString: which, beginOffset: 0, endOffset: 4 };
  const word = { [entityName]: [which], fullEntityMatches: { [entityName]: [match] } };
  const entities = replaceEntities(request.values, word, [entityName]);
  const furtherProcessing = readFurtherProcessing(entities, resource, map);
  const { params } = await readConditions(entities, { resource, isElastic: true }, map);
  return furtherProcessing && Object.assign(request.clone(), { furtherProcessing, params });
}

/** Adds the names that the user says: that of the record itself, and that of its customer or person. */
function addNames(request: Request, entities: BotEntities, ownWords: readonly FullMatch[]): void {
  const names = matchesOf(entities, VK_RECORD_NAME);
  // "The Mallow freezer deal" is one that has both in its name.
  const own = names.filter((name) => !name.isParent && !isWithin(name, ownWords));
  const recordTypes = own.map(({ resources = [] }) => resources);
  const isPerson = ({ resources = [] }: FullMatch) => !resources.includes('accounts');
  const parents = names.filter((name) => name.isParent && !isWithin(name, ownWords));
  // A person says more than their company.
  const parent = parents.find(isPerson) ?? parents[0];
  request.otherParents = parents.filter((name) => name !== parent);
  if (own.length > 0) {
    request.recordName = own.map(({ value }) => String(value)).join(' ');
    request.recordTypes = recordTypes[0]?.filter((type) => recordTypes.every((types) => types.includes(type))) ?? [];
  }
  if (parent) Object.assign(request, { parentRecordName: String(parent.value), parentTypes: parent.resources ?? [] });
  request.mentionedNames = names.filter((name) => isWithin(name, ownWords));
}

/** Adds the conditions for records that belong to several others, as in "visits to Dunmore Bakery with Helen Power". */
async function addOtherParents(request: Request, map: BotEntityMap): Promise<void> {
  for (const { value, originalString, resources = [] } of request.otherParents) {
    const word = resources.includes('accounts') ? 'Account' : 'Contact';
    const attribute = request.resource && (await resolveAttribute(word, request.resource, map));
    if (attribute)
      request.params = [...request.params, new BotQueryParam(attribute, 'contains', value, 0, 'and', String(value))];
    else request.unusableWords = [...request.unusableWords, originalString];
  }
}

/** Joins the parts of a text around its day, as in "call Ana" and "she wants a quote". Keeps the comma between these. */
const joinTexts = (texts: readonly FullMatch[], utterance = '') =>
  texts
    .map(({ value, beginOffset }, index) => {
      const separator = /,\s*$/.test(utterance.slice(0, beginOffset)) ? ', ' : ' ';
      return `${index > 0 ? separator : ''}${String(value).trim()}`;
    })
    .join('');

/** Returns the user's own words. They don't tell which records the request is about. */
function readOwnWords(all: BotEntities) {
  // A moment can interrupt the user's own text: "call Gerard tomorrow about the quote".
  const texts = matchesOf(all, TEXT_ENTITY);
  const mailSubjects = matchesOf(all, MAIL_SUBJECT_ENTITY);
  const newValues = matchesOf(all, NEW_VALUE_ENTITY);
  return { texts, mailSubjects, newValues, ownWords: [...texts, ...mailSubjects, ...newValues] };
}

type OwnWords = ReturnType<typeof readOwnWords>;

/** Returns the entities that tell which records the request is about. */
function findDescription(all: BotEntities, { texts, newValues, ownWords }: OwnWords): BotEntities {
  const isNamed = (newValue: FullMatch) =>
    matchesOf(all, VK_RECORD_NAME, BotEntity.ORDINAL_ENTITY).some((match) => isWithin(match, [newValue]));
  const newRecords = newValues.filter(isNamed);
  // In "schedule a video call", the words are the subject, and one of them is the type. But in "no, for the Kerrigan
  // deal", the type belongs to the new customer. "No answer" also says that a call took no time.
  const isType = (match: FullMatch) =>
    (match.entityName === VK_STANDARD_OBJECT_ENTITY && !isWithin(match, newRecords)) ||
    ((match.entityName === BotEntity.LIST_VALUE_ENTITY || match.entityName === BotEntity.SHIFT_ENTITY) &&
      isWithin(match, texts));
  return selectEntities(all, (match) => isType(match) || !isWithin(match, ownWords));
}

/** Adds the user's own text, and the new values of a change. */
function addOwnWords(request: Request, all: BotEntities, { texts, mailSubjects, newValues }: OwnWords): void {
  // The service spells names in texts as the CRM does.
  request.text = joinTexts(texts, request.utterance) || undefined;
  const isNumber = ({ entityName }: FullMatch) => entityName === BotEntity.ORDINAL_ENTITY;
  request.numbersInText = selectEntities(all, (match) => isNumber(match) && isWithin(match, texts));
  request.mailSubject = mailSubjects.map(wordsOf)[0];
  request.newValueText = newValues.map(wordsOf).join(' ') || undefined;
}

/** Adds the pronoun in the text of a new record, as in "remind me to call her". */
function addTextPronoun(request: Request, all: BotEntities, texts: readonly FullMatch[]): void {
  // In "ask Gerard about it", the word can mean anything, but "this deal" is always a record.
  const isReference = (match: FullMatch) => request.mentionedNames.length === 0 || match.resources !== undefined;
  const pronouns = matchesOf(all, VK_PRONOUNS).filter((match) => isWithin(match, texts) && isReference(match));
  const person = pronouns.find((match) => isPersonal(wordsOf(match)));
  const [textPronoun] = person ? [person] : pronouns;
  request.textPronoun = textPronoun && wordsOf(textPronoun);
  request.mentionsThing =
    isAboutThing(request.text) || (person !== undefined && pronouns.some((match) => isNeuter(wordsOf(match))));
  if (request.pronoun === undefined) request.pronounTypes = textPronoun?.resources ?? [];
}

/** Adds the fields that the user asks about, or wants to change. */
async function addFields(
  request: Request,
  entities: BotEntities,
  child: string | undefined,
  map: BotEntityMap,
): Promise<void> {
  const { resource } = request;
  const fields = fieldsOf(entities);
  request.fieldWords = matchesOf(entities, BotEntity.VK_STANDARD_FIELDS).map(wordsOf)[0];
  if (request.method !== 'GET') {
    [request.changedField] = fields;
    return;
  }
  // "Call Gerard on his mobile" doesn't ask for the number.
  request.isFieldQuery = fields.length > 0 && !request.deviceAction;
  request.requestedFields = await Promise.all(
    fields.map((id) => (resource ? processRequestedField({ id }, resource, map, child) : { id })),
  );
}

/** Adds the conditions that the records have to meet. */
async function addConditions(request: Request, entities: BotEntities, map: BotEntityMap): Promise<void> {
  // In a request to create a record, all values belong to the new one. Those of a follow-up describe the appointment.
  if (request.method !== 'CREATE' || request.child || request.isFollowUp) {
    const described = { resource: request.isFollowUp ? 'appointments' : request.resource, isElastic: true };
    request.furtherProcessing = readFurtherProcessing(entities, described.resource, map);
    Object.assign(request, await readConditions(entities, described, map));
    await addOtherParents(request, map);
  }
  // In "anything from Gerard on it", the records would have to belong to both.
  const isList = request.method === 'GET' && request.resource && !request.isFieldQuery && !request.deviceAction;
  if (isList && request.parentRecordName && request.pronoun && isNeuter(request.pronoun))
    request.unusableWords = [...request.unusableWords, request.pronoun];
}

/** Converts the assistant service's analysis of an utterance to a request for one object type. */
export async function transform(answer: IBotResponse, preferredType?: string): Promise<Request> {
  const all = updateIncorrectEntityTimestamp(constructBotEntities(answer, true));
  const intent = intentOf(answer) || undefined;
  const own = readOwnWords(all);
  const entities = findDescription(all, own);
  const map = await loadEntityMap();
  const object = findObject(entities, preferredType);
  const request = new BotQueryRequest();

  request.utterance = answer.query;
  request.queries = answer.botQuery;
  request.intentType = intent;
  request.tense = answer.tense;
  request.meanings = answer.meanings ?? {};
  request.hasRequestWords = textsOf(entities, REQUEST_TYPE_ENTITY).length > 0;
  request.method = methods[intent ?? ''] ?? 'GET';
  request.deviceAction = deviceActions[intent ?? ''];
  request.userSelection = readSelection(entities);
  request.index = request.userSelection.index ?? -1;
  request.indexWords = matchesOf(entities, BotEntity.ORDINAL_ENTITY).map(wordsOf)[0];
  request.isFollowUp = textsOf(entities, VK_FOLLOWUP).length > 0;
  addOwnWords(request, all, own);
  request.values = own.newValues.length > 0 ? selectEntities(all, (match) => isWithin(match, own.newValues)) : entities;
  const [pronoun] = matchesOf(entities, VK_PRONOUNS);
  request.pronoun = pronoun && wordsOf(pronoun);
  request.pronounTypes = pronoun?.resources ?? [];
  request.resource = object?.resource;
  request.resourceOriginalString = object?.resourceOriginalString;
  request.botResource = object;
  const objects = objectMatchesOf(entities);
  request.allResources = objects
    .filter(({ beginOffset }) => beginOffset === objects[0]?.beginOffset)
    .map(({ value }) => String(value));
  addNames(request, all, own.ownWords);

  const [child] = childrenOf(entities);
  request.child = child ?? (intent === 'ATTACH_FILE' ? 'Attachment' : undefined);
  const [childMatch] = matchesOf(entities, VK_STANDARD_CHILD, VK_CUSTOM_CHILD);
  request.childOriginalString = childMatch?.originalString.toLowerCase();
  if (request.method === 'CREATE' && !request.child) addTextPronoun(request, all, own.texts);

  if (textsOf(entities, VK_STANDARD_OBJECT_ENTITY).includes(PIPELINE_ENTITY)) {
    request.predefinedQuery = BotQueryTypes.PIPELINE;
  } else if (intent === 'SALES_BRIEFING') request.predefinedQuery = BotQueryTypes.SALES_BRIEFING;
  await addFields(request, entities, child, map);
  await addConditions(request, entities, map);
  return request;
}
