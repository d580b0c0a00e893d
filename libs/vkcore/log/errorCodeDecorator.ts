import { toError } from '../errors/toError.ts';
import { AsyncDecoratedError, DecoratedError, type VKCoreError } from '../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

export interface ErrorCodeOptions {
  readonly errorCode: VKCoreErrorCode;
}

type CodedError = new (errorCode: VKCoreErrorCode, message: string, child: unknown) => VKCoreError;

function addErrorCode(Coded: CodedError, errorCode: VKCoreErrorCode, cause: unknown): VKCoreError {
  return new Coded(errorCode, toError(cause).message, cause);
}

/** Logs a rejection, and adds the code unless the error already is of this class. */
function addCodeToRejection<Result>(promise: Promise<Result>, Coded: CodedError, errorCode: VKCoreErrorCode) {
  return promise.catch((error: unknown): never => {
    VKCoreLogger.getLogger().error(error);
    throw error instanceof Coded ? error : addErrorCode(Coded, errorCode, error);
  });
}

/** Adds a code to the method's errors, whether it throws them or returns a rejected promise. */
export function ErrorCodeDecorator({ errorCode }: ErrorCodeOptions) {
  return <This, Args extends unknown[], Result>(
    method: (this: This, ...args: Args) => Result,
    _context: ClassMethodDecoratorContext<This>,
  ) =>
    function (this: This, ...args: Args): Result {
      let result: Result;
      try {
        result = method.apply(this, args);
      } catch (error) {
        throw addErrorCode(DecoratedError, errorCode, error);
      }
      // The promise resolves to the same type, so it still matches the method's return type.
      return result instanceof Promise ? (addCodeToRejection(result, DecoratedError, errorCode) as Result) : result;
    };
}

/** Adds a code to the method's rejections. Errors that it throws synchronously remain unchanged. */
export function AsyncErrorCodeDecorator({ errorCode }: ErrorCodeOptions) {
  return <This, Args extends unknown[], Result>(
    method: (this: This, ...args: Args) => Promise<Result>,
    _context: ClassMethodDecoratorContext<This>,
  ) =>
    function (this: This, ...args: Args): Promise<Result> {
      return addCodeToRejection(method.apply(this, args), AsyncDecoratedError, errorCode);
    };
}
