import type { Http, HttpRequest, HttpResponse } from '../http/index.ts';
import { IdentityError } from './index.ts';

/** Nobody waits longer for being let in. */
const timeout = 30_000;

/** A request of a sign-in. It fails as "noAnswer" when none comes. */
export async function ask(http: Http, request: HttpRequest): Promise<HttpResponse> {
  if (!URL.canParse(request.url)) throw new IdentityError('addressInvalid', 'This is no address of a server');
  try {
    return await http.request({ timeout, ...request });
  } catch (cause) {
    throw new IdentityError('noAnswer', 'The server does not answer', { cause });
  }
}
