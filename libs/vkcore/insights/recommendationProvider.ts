/*
 * Asks the server for the recommendations of one record through a GraphQL query, and posts a
 * user's reaction to one of them. Both calls run inside `logged`, so a failure is written to the
 * log and still rejects for the caller. They differ when `bodyOf` finds no body: the read falls
 * back to a count of zero, whereas the feedback logs the status and resolves to undefined.
 */
import { getRequestHandler } from '../definition/serverAnswers.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { logged } from '../log/attempts.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { toLiteral } from '../search/graphQL/syntax.ts';
import type { RecordValues } from '../util/values.ts';
import { bodyOf } from './bodyOf.ts';
import type { RecommendationFeedback } from './queries.ts';

/**
 * Joined with spaces into the query. GraphQL returns just the fields that are named, so a field
 * that readers need has to be added here.
 */
const fields = [
  'RecommendationSourceId',
  'RecordClassificationCode',
  'ObjectId',
  'ObjectType',
  'Position',
  'RecommendationDetail',
  'RecommendationContext',
  'RecommendationSourceType',
  'RecommendationSourceSubType',
  'RecommendationText',
  'RecommendationActOnData',
  'RecommendedAction',
  'RecommendedContacts',
  'RecommendationExplainability',
];

/**
 * Members copied into the posted body. `RecommendationSourceId` isn't among them because it goes
 * into the URL.
 */
const feedbackMembers = [
  'RecommendationFeedbackType',
  'RecommendationContext',
  'ObjectId',
  'ObjectType',
  'RecommendationSourceType',
  'RecommendationSourceSubType',
] as const;

const feedbackFailed = 'Error posting to recommendations feedback service: ';

function toQuery(objectType: string, objectId: string | number, sourceType: string): string {
  // The service expects the ID without quotes, so special characters could change the query.
  if (!/^[A-Za-z0-9]+$/.test(String(objectId))) {
    // The pattern admits no sign, point or blank, so -5, 1.5 and an empty string end here.
    // `JSON.stringify` puts quotes around strings, which keeps an empty ID visible in the message.
    throw new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, `${JSON.stringify(objectId)} is not the ID of a record`);
  }
  const filter = `ObjectType: ${toLiteral(objectType)} ObjectId: ${objectId} RecommendationSourceType: ${toLiteral(sourceType)}`;
  return `{ Recommendation (${filter} ) { nodes { ${fields.join(' ')} } }  } `;
}

/** Reads the server's recommendations for a record, and sends the user's feedback. */
export class RecommendationProvider {
  static getInstance(): RecommendationProvider {
    return Runtime.current.get(RecommendationProvider);
  }

  /** The answer contains the recommendations in `data.Recommendation.nodes`. */
  getRecommendationDataRemote(objectType: string, objectId: string | number, sourceType = ''): Promise<RecordValues> {
    return logged('Error performing remote Recommendation search: ', async () => {
      // Built inside the callback, so that a refused ID is logged and rejects the promise instead
      // of throwing at the caller.
      const query = toQuery(objectType, objectId, sourceType);
      return bodyOf(await (await getRequestHandler()).getGraphQLResponse(query)) ?? { total_count: 0 };
    });
  }

  /** Undefined if the service didn't accept the feedback. */
  submitRecommendationsFeedback(feedback: RecommendationFeedback): Promise<RecordValues | undefined> {
    return logged(feedbackFailed, async () => {
      const handler = await getRequestHandler();
      const url = handler.getRecommendationsFeedbackUrl(String(feedback.RecommendationSourceId));
      const answer = await handler.post(url, Object.fromEntries(feedbackMembers.map((name) => [name, feedback[name]])));
      const body = bodyOf(answer);
      if (!body) VKCoreLogger.getLogger().info(feedbackFailed, `${answer.status} ${answer.statusText}`);
      return body;
    });
  }
}
