/*
 * Answers GraphQL queries and requests for the description of types. `run` parses the text,
 * accepts a single query and hands each top-level field to its entry in `otherFields` or, if there
 * is none, to `answerList` as a type of records. `answerEach` combines the results into the `data`
 * of the response.
 */
import { type FieldNode, GraphQLError, Kind, OperationTypeNode, parse } from 'graphql';
import { memberOf } from '../../memberOf.ts';
import { valuesOf } from '../../present.ts';
import { type CrmRequest, type JsonObject, Refusal, type Route } from '../../route.ts';
import type { State } from '../../state.ts';
import { answerRecommendations } from '../recommendations.ts';
import { describe } from './describe.ts';
import { answerGlobal, answerList } from './records.ts';
import { answerEach, fieldsOf } from './selection.ts';

const root = '/graphqlApi';

/** Top-level fields of a query that aren't types of records. */
const otherFields: Readonly<Record<string, (field: FieldNode, request: CrmRequest, state: State) => JsonObject>> = {
  Global: answerGlobal,
  Recommendation: answerRecommendations,
};

function run(text: string, request: CrmRequest, state: State): JsonObject {
  // Fragments are definitions too, so a query with a named fragment is refused like a request with
  // two queries.
  const [query, ...others] = parse(text).definitions;
  if (query?.kind !== Kind.OPERATION_DEFINITION || query.operation !== OperationTypeNode.QUERY || others.length > 0) {
    throw new Refusal(400, 'A request must contain one query and nothing else');
  }
  return answerEach(fieldsOf(query), (field) =>
    (memberOf(otherFields, field.name.value) ?? answerList)(field, request, state),
  );
}

/** Read-only access to the records with GraphQL. It finds the same records as the search service. */
export const graphQL: readonly Route[] = [
  { method: 'GET', path: `${root}/describe`, answer: (request, state) => describe(request, state) },
  {
    method: 'GET',
    path: `${root}/describe/:version`,
    // With the caller's version in the path, `describe` can answer with 304 instead of the whole
    // description.
    answer: (request, state) => describe(request, state, request.param('version')),
  },
  {
    method: 'POST',
    path: root,
    answer(request, state) {
      // A missing query becomes an empty text. Parsing that throws a GraphQLError, which the
      // client receives like other errors in a query.
      const text = String(valuesOf(request).query ?? '');
      try {
        return { status: 200, body: { data: run(text, request, state) } };
      } catch (error) {
        // Clients of GraphQL expect the errors of a query in the body.
        if (!(error instanceof GraphQLError || error instanceof Refusal)) throw error;
        // An error in one field discards the results of the others too, because `run` returns
        // nothing once it throws.
        return { status: 200, body: { data: null, errors: [{ message: error.message }] } };
      }
    },
  },
];
