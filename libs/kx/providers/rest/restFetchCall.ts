/*
 * Performs one request to a REST service and turns the answer into rows. The transforms for the
 * fetch type may build the request and extract the rows; without them, the plain URL is fetched
 * and the parsed body is used. Either way, the result must pass the same check before it is
 * returned.
 */
import { deepFreeze } from '../../kernel/metadata/deepFreeze.ts';
import { isRecord } from '../values.ts';
import type { FetchType, RequestDetails, RestResponse, RestRows, RestTransforms } from './transforms.ts';

export interface FetchCallOptions<Type extends FetchType, Row> extends RequestDetails<Type> {
  readonly transforms: RestTransforms<Row>;
}

function hasRows<Row>(value: unknown): value is RestRows<Row> {
  return isRecord(value) && Array.isArray(value.data);
}

/**
 * Invalid JSON, such as an empty body, gives undefined, so that an error answer still carries its
 * status and headers.
 */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Sends a request to the service, and reads the response. */
export class RESTFetchCall<Type extends FetchType, Row> {
  readonly #options: FetchCallOptions<Type, Row>;

  constructor(options: FetchCallOptions<Type, Row>) {
    this.#options = options;
  }

  /** Rejects with the response if its status is an error. */
  async fetch(): Promise<RestRows<Row>> {
    const { transforms, ...details } = this.#options;
    const transform = transforms[details.fetchType];
    if (!transform) throw new Error(`"transforms" has no entry "${details.fetchType}"`);
    // The transforms were split off above, so freezing covers just what the request transform
    // receives.
    deepFreeze(details);
    const response = await fetch(transform.request ? await transform.request(details) : details.url);
    const { status, headers } = response;
    // An interrupted response rejects here, instead of being treated as invalid JSON.
    const answer: RestResponse = { status, headers, body: parse(await response.text()) };
    // Comes before the response transform, which therefore only sees successful answers.
    if (!response.ok) return Promise.reject(answer);
    if (transform.response) deepFreeze(answer);
    const rows: unknown = transform.response ? await transform.response(answer) : answer.body;
    if (hasRows<Row>(rows)) return rows;
    throw new Error(
      '"data" should be an array. Please use the response transform to extract the data array from the response if needed.',
    );
  }
}
