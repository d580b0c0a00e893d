/*
 * Turns one analyzed sentence of a note into a query result. processSentence transforms the answer
 * into a request, and fillResult copies the request's description into the result before it
 * branches. A create or edit request goes to createActivity, which builds a row; otherwise
 * processResource may look for the one record meant, and processEntities runs last. The same
 * result object is filled step by step, so whatever was set before a failure is still returned.
 * The note's own record is read from the parent context of BotContextManager.
 */
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, textsOf } from '../language/entities.ts';
import { singularOf } from '../language/phrases.ts';
import { hasAccess } from '../request/access.ts';
import { applyContext } from '../request/applyContext.ts';
import { createRowWithoutContext } from '../request/newRow.ts';
import { executeQuery, search, unknownRequest } from '../request/queries.ts';
import { onlyRow } from '../request/rows.ts';
import { getRequestQuery } from '../request/words.ts';
import { transform } from '../transform/transform.ts';
import { updateAdditionalInfo } from './activities.ts';
import { getParentContextParams, processEntities } from './people.ts';
import { VerbNounExtraction } from './verbNounExtraction.ts';

const log = () => VKCoreLogger.getLogger();

/** Returns the phrases that say what to do. Phrases with the name of the object type don't add anything. */
async function extractPhrases(query: string, resource: string | undefined): Promise<readonly string[]> {
  let phrases = VerbNounExtraction.extractSubject(query);
  // Null means that the tagger isn't loaded yet. An empty array means that nothing was found, and
  // doesn't trigger another load.
  if (!phrases) {
    await VerbNounExtraction.init();
    phrases = VerbNounExtraction.extractSubject(query) ?? [];
  }
  // If singularOf returns "quote", "send the new quote" is dropped and "call the customer" stays.
  // When nothing is left, the whole sentence serves as the single phrase.
  const specificPhrases = phrases.filter((phrase) => !resource || !phrase.toLowerCase().includes(singularOf(resource)));
  return specificPhrases.length > 0 ? specificPhrases : [query];
}

const ownRecords = [new BotQueryParam('_userRelevantItems', '$eq', true)];

function findRecords(
  answer: IBotResponse,
  request: BotQueryRequest,
  contextParams: readonly BotQueryParam[],
  result: BotQueryResult,
): Promise<CollectionOfRows | undefined> {
  const { resource = '', params, isElastic } = request;
  // Explicit parameters take precedence over words: a single one is enough to run a query, with
  // the parameters of the scope appended. Otherwise the words of the request are searched within
  // the scope, and without words there is no search at all.
  if (params.length > 0) return executeQuery({ resource, params: [...params, ...contextParams], isElastic }, result);
  const words = getRequestQuery(answer, request);
  return words ? search({ resource, words, params: contextParams }) : Promise.resolve(undefined);
}

/**
 * Finds the one record that a sentence refers to: among those related to the note's record, then among the user's own.
 */
export async function processResource(
  answer: IBotResponse,
  request: BotQueryRequest,
): Promise<BotQueryResult | undefined> {
  const result = new BotQueryResult();
  result.resource = request.resource;
  const relatedParams = await getParentContextParams(request.resource ?? '');
  // Without related parameters the user's own records are the only scope.
  for (const params of relatedParams ? [relatedParams, ownRecords] : [ownRecords]) {
    const rows = await findRecords(answer, request, params, result);
    const count = rows?.rows.length ?? 0;
    if (rows && count === 1) {
      result.setRows(request.resource ?? '', rows);
      return result;
    }
    // Two or more hits make the reference ambiguous, so the next scope isn't tried. With no hits
    // the loop goes on: 0 related records and then 1 own record gives that own record.
    if (count > 1) return undefined;
  }
  return undefined;
}

async function createActivity(answer: IBotResponse, request: BotQueryRequest, result: BotQueryResult): Promise<void> {
  const isFollowUp = textsOf(constructBotEntities(answer), BotEntity.VK_FOLLOWUP).length > 0;
  // Fills in a missing object type but keeps one that the request already has. It's written to the
  // request itself, which is passed on to createRowWithoutContext below.
  if (isFollowUp) request.resource ??= 'appointments';
  const { resource } = request;
  result.resource = resource;
  if (!resource) return;
  await processEntities(answer);
  const parent = BotContextManager.getInstance().parentContext?.response.resource;
  const row = await createRowWithoutContext(resource, request, parent);
  // The row is made first and then linked to the parent's object type; updateAdditionalInfo works
  // on the row after that.
  await applyContext(resource, row, parent);
  updateAdditionalInfo(row, resource, answer, request.isFollowUp);
  result.setRows(resource, onlyRow(row));
}

async function fillResult(
  result: BotQueryResult,
  answer: IBotResponse,
  request: BotQueryRequest | undefined,
): Promise<void> {
  if (!request) throw unknownRequest(undefined, 'unable to parse bot repsonse');
  result.resource = request.resource;
  result.intent = request.method;
  result.isSingularResource = request.botResource?.isSingular;
  result.followUp = request.isFollowUp;
  const isAllowed = await hasAccess(request);
  if (answer.query) {
    result.originalText = answer.query;
    result.verbNounPhrases = await extractPhrases(answer.query, request.resource);
  }
  if (request.isCreateOrEdit()) return createActivity(answer, request, result);
  if (isAllowed && request.resource && !request.child) {
    const named = await processResource(answer, request);
    // A record that was found becomes the current context before the entities are processed. When
    // nothing or more than one was found, the context stays as it was.
    if (named) BotContextManager.getInstance().setContextByResponse(named, request);
  }
  await processEntities(answer);
}

/**
 * Analyzes a sentence of a note, and creates an activity if the sentence asks for one. Undefined if it wasn't
 * understood.
 */
export async function processSentence(answer: IBotResponse): Promise<BotQueryResult | undefined> {
  const result = new BotQueryResult();
  try {
    // Thrown inside the try, so being offline is logged below and the caller gets an empty result
    // instead of an exception.
    if (isOffline()) {
      throw new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline');
    }
    // Null marks a transform that failed and makes the sentence count as not understood. An
    // undefined request is different: fillResult throws for it, the error is logged, and the still
    // empty result is returned.
    const request = await transform(answer).catch((error: unknown) => {
      log().error('Failed to read a sentence of a note: ', error);
      return null;
    });
    if (request === null) return undefined;
    await fillResult(result, answer, request);
  } catch (error) {
    log().error('Failed to analyze a sentence of a note: ', error);
  }
  return result;
}
