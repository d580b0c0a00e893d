/*
 * Answers GraphQL queries for recommendations and records the users' feedback on them. The two
 * halves meet in the `recommendations` records: the feedback route stores
 * `RecommendationFeedbackType`, and the next query leaves out records whose feedback is final.
 */
import type { FieldNode } from 'graphql';
import { valuesOf } from '../present.ts';
import { type CrmRequest, type JsonObject, Refusal, type Route } from '../route.ts';
import type { State } from '../state.ts';
import { businessObjectsRoot, recordOf } from './businessObjects.ts';
import { answerEach, argumentsOf, nodeFieldsOf } from './graphQL/selection.ts';

/** Feedback after which a recommendation isn't shown again. */
const finalFeedback = ['DISMISSED', 'ACTED_ON'];

/**
 * Returns the open recommendations for a record, from the given sources or from all. `ObjectType` can be a GraphQL type
 * or a resource.
 */
export function answerRecommendations(field: FieldNode, _request: CrmRequest, state: State): JsonObject {
  const { ObjectType: type, ObjectId: id, RecommendationSourceType: source } = Object.fromEntries(argumentsOf(field));
  // Records store the resource, so the name of a GraphQL type is translated first. A name that
  // matches no search entity is taken as the resource itself.
  const resource = state.searchEntities.find(({ name }) => name === type)?.resource ?? type;
  const sources = source ? String(source).split(',') : undefined;
  // Keys are compared as texts, so 42 in a record matches "42" in a query. Without any
  // recommendations, the list is empty.
  const found = (state.resources.get('recommendations')?.all ?? []).filter(
    (each) =>
      each.ObjectType === resource &&
      String(each.ObjectId) === String(id) &&
      (sources?.includes(String(each.RecommendationSourceType)) ?? true) &&
      !finalFeedback.includes(String(each.RecommendationFeedbackType)),
  );
  const requestedFields = nodeFieldsOf(field);
  // An attribute that a record lacks is answered with null, not with an error.
  return { nodes: found.map((each) => answerEach(requestedFields, ({ name }) => each[name.value] ?? null)) };
}

export const recommendationFeedback: readonly Route[] = [
  {
    method: 'POST',
    path: `${businessObjectsRoot}/recommendations/:key/feedback`,
    answer(request, { resources }) {
      const records = resources.get('recommendations');
      if (!records) throw new Refusal(404, 'This server makes no recommendations');
      const { RecommendationFeedbackType } = valuesOf(request);
      if (!RecommendationFeedbackType) throw new Refusal(400, 'The feedback has no type');
      // Only the feedback type is passed on, so other attributes in the request have no effect.
      records.update(recordOf(request, records), { RecommendationFeedbackType });
      return { status: 200, body: { RecommendationFeedbackType } };
    },
  },
];
