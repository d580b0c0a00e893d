/*
 * Turns what a user says into a search request for feed screens. An utterance is first transformed
 * into a general request; its remaining words are then tried as conditions on the resource, and
 * conditions for a type of communication are added last. Whether the leftover keyword is sent
 * along depends on the conditions collected by then, so that decision has to come after these
 * steps. The result is a list with one request, and failures leave as a ResourceError.
 */
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { convertDateTimeForFeed } from '../language/dates.ts';
import { constructBotEntities, textsOf } from '../language/entities.ts';
import {
  getCommunicationEntityDefaultParams,
  getDefaultDynamicParams,
  processDynamicParamsEachWordForChild,
} from '../language/params.ts';
import { transform } from '../transform/transform.ts';
import { filterAllQuery } from './words.ts';

/** A search in a feed. Words that correspond to conditions are replaced by them, other words are keywords. */
export interface FeedRequest {
  /** Undefined for feeds of all types. */
  readonly resource: string | undefined;
  readonly child: string | undefined;
  readonly filter?: unknown;
  readonly query: { readonly params: readonly BotQueryParam[]; readonly keyword: string };
  readonly utterance: string;
}

/** Attribute that contains the type of a message. Feeds of messages are also searched for keywords. */
const MESSAGE_TYPE = 'messages.MessageTypeCd';

/**
 * Copies a condition, so that the one in the request keeps its original value. "A::B" is converted
 * as two moments and joined again; a string without "::" is converted as a whole, and values of
 * other types pass unchanged.
 */
function toFeedParam({ id, operator, value, position, conjunction }: BotQueryParam): BotQueryParam {
  // A period consists of two dates.
  const moments = typeof value === 'string' ? value.split('::').map(convertDateTimeForFeed).join('::') : value;
  return new BotQueryParam(id, operator, moments, position, conjunction);
}

async function processFeedRequest(request: BotQueryRequest, answer: IBotResponse): Promise<FeedRequest> {
  const { resource, child, filter, utterance, recordName, title } = request;
  // Without a resource there is nothing to look up conditions for, so the whole utterance is the
  // keyword.
  let keyword = resource ? filterAllQuery(answer, request) : utterance;
  let { params } = request;
  if (resource && keyword) {
    const keywordParams = await getDefaultDynamicParams(resource, keyword, child);
    if (keywordParams.length > 0) {
      params = [...params, ...keywordParams];
      keyword = '';
    } else if (child) {
      keyword = await processDynamicParamsEachWordForChild(keyword, request);
      // Read again from the request, which the call above received: the local list was taken
      // before it.
      params = request.params;
    }
  }
  const [communication] = textsOf(constructBotEntities(answer), BotEntity.VK_COMMUNICATION);
  if (resource && communication) {
    params = [...params, ...(await getCommunicationEntityDefaultParams(resource, communication, child))];
  }
  // Only the first condition is compared with the message type, so the order of the list matters.
  // With other conditions, a keyword survives only if it equals the record's name or title.
  const includesKeyword =
    params.length === 0 || params[0]?.id === MESSAGE_TYPE || [recordName, title].includes(keyword);
  return {
    resource,
    child,
    ...(filter !== undefined && { filter }),
    query: { params: params.map(toFeedParam), keyword: includesKeyword ? keyword : '' },
    utterance,
  };
}

/** Converts an utterance to requests for feeds, for screens that show them. */
export async function processFeed(answer: IBotResponse): Promise<readonly FeedRequest[]> {
  // Declared outside the try block so that the error can name the resource. It's still undefined
  // if the transformation itself fails.
  let resource: string | undefined;
  try {
    const request = await transform(answer);
    resource = request.resource;
    return [await processFeedRequest(request, answer)];
  } catch (error) {
    if (error instanceof ResourceError) throw error;
    const message = 'Error processing feed request';
    VKCoreLogger.getLogger().error(message, error);
    throw new ResourceError(VKCoreErrorCode.BOT_ERROR_PROCEESING_FEED, message, error, resource);
  }
}
