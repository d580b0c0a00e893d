import { toError } from './toError.ts';
import type { VKCoreErrorCode } from './vkCoreErrorCode.ts';

/** Base class of all errors that the core reports. */
export class VKCoreError extends Error {
  /** The error that caused this one. */
  readonly child: Error | undefined;

  constructor(
    readonly errorCode: VKCoreErrorCode,
    message: string,
    child?: unknown,
  ) {
    super(message);
    this.child = child === undefined || child === null ? undefined : toError(child);
  }

  getErrorCode(): VKCoreErrorCode {
    return this.errorCode;
  }

  getChildError(): Error | undefined {
    return this.child;
  }

  /** Returns the stacks of this error and its causes, up to the first one from outside the core. */
  getStackTrace(): string {
    let trace = `${this.stack ?? ''} \n`;
    let cause = this.child;
    while (cause) {
      const coded = cause instanceof VKCoreError ? cause : undefined;
      const code = coded ? `ERROR_CODE: ${coded.errorCode} - ` : '';
      trace += `ChildError: ${code}Message: ${cause.message} - STACK_TRACE: ${cause.stack ?? ''}\n`;
      cause = coded?.child;
    }
    return trace;
  }
}

/** A business script failed. If thrown before a save, it cancels the save. */
export class ScriptError extends VKCoreError {}

/** The app didn't provide something that the core needs. */
export class ProviderError extends VKCoreError {}

/** A record couldn't be updated on the server, or a file couldn't be downloaded. */
export class RemoteRequestError extends VKCoreError {}

/** The activity feeds couldn't be read. */
export class FeedsServiceError extends VKCoreError {}

/** An error that got its code from the `ErrorCodeDecorator` of the failed method. */
export class DecoratedError extends VKCoreError {}

/** Like `DecoratedError`, for methods with an `AsyncErrorCodeDecorator`. */
export class AsyncDecoratedError extends VKCoreError {}
