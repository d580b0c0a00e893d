import { EXPIRATION, RESPONSE_URL } from '../http/marks.ts';
import { setResponsePayload } from '../http/records.ts';
import { isAlone, type Shredder, theOnly, type Unshredder } from './shredder.ts';

/** Stores a photo or a file under its URL. */
export const simpleBinaryDataShredding = {
  getShredder:
    (name: string): Shredder =>
    async (response) => {
      const key = response.url || response.headers.get(RESPONSE_URL);
      const resourceIdentifier = response.headers.get('Etag');
      return [{ name, resourceIdentifier, keys: [key], data: [await response.clone().blob()], resourceType: 'single' }];
    },
  getUnshredder: (): Unshredder => async (shredded, response) => {
    const element = theOnly(shredded);
    const result = await setResponsePayload(response, isAlone(element) ? element.data[0] : element.data);
    result.headers.set(EXPIRATION, '');
    return result;
  },
};
