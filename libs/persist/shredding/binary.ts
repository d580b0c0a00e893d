/*
 * Keeps a whole response body as one Blob row, and later puts that Blob back into a response that
 * carries the mark of a stored answer.
 */
import { CACHED_RESPONSE, RESPONSE_URL } from '../http/marks.ts';
import { setResponsePayload } from '../http/records.ts';
import { getOnlyElement, isSingleResource, type Shredder, type Unshredder } from './shredder.ts';

/** Stores a photo or a file under its URL. */
export const simpleBinaryDataShredding = {
  getShredder:
    (name: string): Shredder =>
    async (response) => {
      // A response built on the device has an empty `url`, so its key comes from the header that
      // `echo` sets.
      const key = response.url || response.headers.get(RESPONSE_URL);
      const resourceIdentifier = response.headers.get('Etag');
      return [{ name, resourceIdentifier, keys: [key], data: [await response.clone().blob()], resourceType: 'single' }];
    },
  getUnshredder: (): Unshredder => async (shredded, response) => {
    const element = getOnlyElement(shredded);
    const result = await setResponsePayload(response, isSingleResource(element) ? element.data[0] : element.data);
    result.headers.set(CACHED_RESPONSE, '');
    return result;
  },
};
