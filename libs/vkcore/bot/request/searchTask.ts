import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { BotResponseTypes } from '../contract/vocabulary.ts';
import { APPOINTMENT_NEXT_CURRENT_KEY, handleAppointmentResults } from '../language/appointments.ts';

/** Input and output of a search. */
export interface SearchTask {
  readonly request: BotQueryRequest;
  readonly answer: IBotResponse;
  readonly result: BotQueryResult;
}

/** Selects "the next appointment" or "the last visit" from the appointments in order. */
export function processDynamicQueryResults(
  { furtherProcessing: processing, botResource }: Pick<BotQueryRequest, 'furtherProcessing' | 'botResource'>,
  found: CollectionOfRows,
): CollectionOfRows {
  if (processing?.id !== APPOINTMENT_NEXT_CURRENT_KEY) return found;
  const { hasMore, querySuccessful, offset, source } = found;
  // "My next three visits" are the first ones, since all are ahead.
  const rows = processing.count
    ? found.rows.slice(0, processing.count)
    : handleAppointmentResults(processing.key, found.rows, botResource?.isSingular);
  return Object.assign(new CollectionOfRows(), { rows, hasMore, querySuccessful, offset, source });
}

/** Adds the search conditions to the answer. */
export function describeConditions(
  { request, result }: Pick<SearchTask, 'request' | 'result'>,
  params: readonly BotQueryParam[],
): void {
  const response = new DynamicParamsResponseType(BotResponseTypes.DYNAMIC_PARAMS);
  response.dynamicParams = params;
  response.id = request.furtherProcessing?.key ?? request.query?.key;
  result.responseType = response;
}
