import type { Http, HttpRequest, HttpResponse } from '../http/index.ts';
import { IdentityError } from './index.ts';

/** Default timeout of sign-in requests, in milliseconds. */
const timeout = 30_000;

/** Sends a request for a sign-in flow. Rejects with "noAnswer" if the server doesn't respond. */
export async function sendRequest(http: Http, request: HttpRequest): Promise<HttpResponse> {
  if (!URL.canParse(request.url)) throw new IdentityError('addressInvalid', 'This is not the address of a server');
  try {
    return await http.request({ timeout, ...request });
  } catch (cause) {
    throw new IdentityError('noAnswer', 'The server does not answer', { cause });
  }
}
