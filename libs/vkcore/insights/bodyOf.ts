import type { RestResponse } from '../errors/restResponse.ts';
import { isObject } from '../runtime/isObject.ts';
import type { RecordValues } from '../util/values.ts';

/** Undefined if the service refused the request, or sent no data. */
export const bodyOf = ({ ok, data }: RestResponse): RecordValues | undefined =>
  ok && isObject(data) ? data : undefined;
