import { toError } from '../errors/toError.ts';
import { AsyncDecoratedError, DecoratedError, type VKCoreError } from '../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

export interface ErrorCodeOptions {
  readonly errorCode: VKCoreErrorCode;
}

type CodedError = new (errorCode: VKCoreErrorCode, message: string, child: unknown) => VKCoreError;

function coded(Coded: CodedError, errorCode: VKCoreErrorCode, cause: unknown): VKCoreError {
  return new Coded(errorCode, toError(cause).message, cause);
}

/** The promise, its failure logged and given a code unless it has one of that class. */
function codedPromise<Result>(promise: Promise<Result>, Coded: CodedError, errorCode: VKCoreErrorCode) {
  return promise.catch((error: unknown): never => {
    VKCoreLogger.getLogger().error(error);
    throw error instanceof Coded ? error : coded(Coded, errorCode, error);
  });
}

/** For methods whose failures, thrown at once or later, shall have a code. */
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
        throw coded(DecoratedError, errorCode, error);
      }
      // A promise of the same result is of the method's own type.
      return result instanceof Promise ? (codedPromise(result, DecoratedError, errorCode) as Result) : result;
    };
}

/** For methods whose later failures shall have a code. What they throw at once passes as it is. */
export function AsyncErrorCodeDecorator({ errorCode }: ErrorCodeOptions) {
  return <This, Args extends unknown[], Result>(
    method: (this: This, ...args: Args) => Promise<Result>,
    _context: ClassMethodDecoratorContext<This>,
  ) =>
    function (this: This, ...args: Args): Promise<Result> {
      return codedPromise(method.apply(this, args), AsyncDecoratedError, errorCode);
    };
}
