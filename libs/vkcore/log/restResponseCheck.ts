/*
 * Turns failed server calls into errors of one type. A wrapped method's answer passes through
 * unless it's a response that isn't ok; such a response becomes a `RestError`, and so does
 * anything else that the method throws. Each failure is logged once here before it's thrown again.
 */
import { RestError } from '../errors/restError.ts';
import { RestResponse } from '../errors/restResponse.ts';
import { getErrorMessage } from '../errors/serverErrorText.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

type AsyncMethod<This, Args extends unknown[], Result> = (this: This, ...args: Args) => Promise<Result>;

function errorOf(response: RestResponse): RestError {
  const message = getErrorMessage(response);
  const error =
    RestError.getErrorByStatusCode(`VK-${response.status}`, message) ??
    new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, message);
  // The log relies on this response to replace the server's message with the status, so it must be
  // set before the error is logged.
  error.setRestResponse(response);
  return error;
}

/** Wraps the operation, so that it rejects with a `RestError` if the server responds with an error, or not at all. */
export function restChecked<This, Args extends unknown[], Result>(
  call: AsyncMethod<This, Args, Result>,
): AsyncMethod<This, Args, Result> {
  return async function (this: This, ...args: Args) {
    try {
      // Without `await` here, a rejection would bypass the `catch` block.
      const answer = await call.apply(this, args);
      if (answer instanceof RestResponse && !answer.ok) throw errorOf(answer);
      return answer;
    } catch (error) {
      VKCoreLogger.getLogger().error(error);
      // Keeps the class and response of an error from `errorOf` or from a nested check.
      if (error instanceof RestError) throw error;
      throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, toError(error).message, error);
    }
  };
}

/** Applies `restChecked` to a method. */
export function RestResponseCheck<This, Args extends unknown[], Result>(
  method: AsyncMethod<This, Args, Result>,
  _context: ClassMethodDecoratorContext<This>,
): AsyncMethod<This, Args, Result> {
  return restChecked(method);
}
