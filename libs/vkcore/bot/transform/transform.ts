import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryRequest, type BotResource } from '../contract/botQueryRequest.ts';
import type { BotEntities, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity, BotQueryTypes } from '../contract/vocabulary.ts';
import { updateIncorrectEntityTimestamp } from '../language/dates.ts';
import { constructBotEntities, findNewName, matchesOf, namesOf, textsOf, valuesOf } from '../language/entities.ts';
import { type BotEntityMap, getEntityMapping, loadEntityMap } from '../language/entityMap.ts';
import { childrenOf, fieldsOf } from '../language/objectMatches.ts';
import { removePhrases, singularOf } from '../language/phrases.ts';
import { removeEntityWithFileExtension, removeUnintentedEntities } from '../language/pruning.ts';
import { processRequestedField, resolveAttribute } from './attributes.ts';
import { readParams } from './params.ts';
import { readSelection } from './selection.ts';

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

/** Returns the object types that the user names, in the order of the utterance. */
function findObjects(entities: BotEntities): readonly BotResource[] {
  return [...matchesOf(entities, VK_STANDARD_OBJECT_ENTITY, VK_CUSTOM_OBJECT_ENTITY)]
    .sort((one, other) => one.beginOffset - other.beginOffset)
    .flatMap(({ value, originalString }) => {
      const words = originalString.trim().toLowerCase();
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
  const candidates = field === undefined && !isPerson ? ['accounts'] : ['contacts', 'accounts', 'opportunities'];
  for (const resource of candidates) {
    if (field === undefined || (await resolveAttribute(field, resource, map))) return resource;
  }
  return undefined;
}

/** Guesses the object type of requests such as "and tomorrow?": that of the shown list, or else appointments. */
function guessTypeByDate(entities: BotEntities, map: BotEntityMap): string | undefined {
  const [period] = [DURATION_ENTITY, DATE_ENTITY].filter((entity) => valuesOf(entities, entity).length > 0);
  const list = BotMultiRowContextHandler.getInstance().getContext();
  const listedType = list?.response.resource;
  const dateConditions = (period && listedType && getEntityMapping(period, listedType, map)?.params) || [];
  // Lists other than tasks must already be filtered by date. A list of accounts, for example, isn't about the days of
  // visits.
  const isFilteredByDate = dateConditions.some(
    ({ attribute }) => listedType === 'tasks' || list?.request.params.some(({ id }) => id === attribute),
  );
  return isFilteredByDate ? listedType : period && 'appointments';
}

function readFurtherProcessing(entities: BotEntities, resource: string | undefined, map: BotEntityMap) {
  const [kind] = textsOf(entities, APPOINTMENT_NEXT_CURR_ENTITY);
  const mapping = resource && kind ? getEntityMapping(APPOINTMENT_NEXT_CURR_ENTITY, resource, map) : undefined;
  const kindMapping = kind === undefined ? undefined : mapping?.values?.[kind];
  if (!mapping || !kindMapping) return undefined;
  return { id: mapping.id ?? '', key: kindMapping.key ?? '', sort: kindMapping.sort };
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

/** Keeps the entities before a change. In "move tomorrow's visit to Friday", the new day doesn't identify the visit. */
const beforeChange = (entities: BotEntities, utterance: string): BotEntities =>
  findEntitiesBefore(entities, / (?:to|as) /i.exec(utterance)?.index ?? utterance.length);

/**
 * Finds the text of a note in "add a note to Kerrigan saying …" or "note that …". Names in it don't refer to records to
 * find.
 */
const noteTextPattern = /(?<=\bnotes?\b.*?)(?:\s+(?:saying|that(?: says)?)|:)\s+(\S.*)$/is;

/**
 * Finds the reason in "text her that I'm running late" or "call him about the compressor". Names in it don't refer to
 * the recipient. "Call that account" contains no reason.
 */
const reasonPattern =
  /(?<!\b(?:call|phone|ring|dial|e-?mail|text|message|to))\sthat\s|\s(?:saying|about|because|to (?:say|tell|ask))\s|:\s/i;

/** Converts the assistant service's analysis of an utterance to a request. */
export async function transform(answer: IBotResponse): Promise<BotQueryRequest> {
  removeEntityWithFileExtension(answer);
  removeUnintentedEntities(answer);
  const allEntities = updateIncorrectEntityTimestamp(constructBotEntities(answer, true));
  const intent = intentOf(answer);
  const isForPerson = deviceActions[intent ?? '']?.attributes !== undefined;
  const isNote = methods[intent ?? ''] === 'CREATE' && childrenOf(allEntities)[0] === 'Note';
  const note = isNote ? noteTextPattern.exec(answer.query) : null;
  const end = note?.index ?? (isForPerson ? reasonPattern.exec(answer.query)?.index : undefined);
  const entities = end === undefined ? allEntities : findEntitiesBefore(allEntities, end);
  const map = await loadEntityMap();
  const request = new BotQueryRequest();
  const [requestedObject, ...others] = findObjects(entities);
  const context = others.find(({ resource }) => resource !== requestedObject?.resource);
  const newName = methods[intent ?? ''] === 'CREATE' ? findNewName(answer)?.value : undefined;
  const name = textsOf(entities, VK_RECORD_NAME).find((text) => text !== newName);

  request.utterance = answer.query.slice(0, end);
  request.noteText = note?.[1];
  request.queries = answer.botQuery;
  request.intentType = intent;
  request.method = methods[intent ?? ''] ?? 'GET';
  request.deviceAction = deviceActions[intent ?? ''];
  request.userSelection = readSelection(answer.query, entities);
  request.index = request.userSelection.index ?? -1;
  request.isFollowUp = textsOf(entities, VK_FOLLOWUP).length > 0;

  const guessedType = requestedObject ? undefined : isForPerson ? 'contacts' : await guessResource(entities, map);
  const isPlainQuestion =
    !request.isFollowUp && !childrenOf(entities)[0] && !fieldsOf(entities)[0] && intent !== 'HELP';
  const typeByDate =
    !requestedObject && !guessedType && request.method === 'GET' && isPlainQuestion
      ? guessTypeByDate(entities, map)
      : undefined;
  request.canGuessBotResource = (guessedType ?? typeByDate) !== undefined;
  request.resource = requestedObject?.resource ?? guessedType ?? typeByDate;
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

  if (textsOf(entities, VK_STANDARD_OBJECT_ENTITY).includes(PIPELINE_ENTITY)) {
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
    request.furtherProcessing = readFurtherProcessing(entities, request.resource, map);
  }
  return request;
}
