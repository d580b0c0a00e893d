import { toError } from './toError.ts';
import type { VKCoreErrorCode } from './vkCoreErrorCode.ts';

/** Every failure that the core reports. */
export class VKCoreError extends Error {
  /** The failure that caused this one. */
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

  /** The stacks of this error and of its causes, down to the first one that is not of the core. */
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

/** A business script failed. Raised before a save, it stops the save. */
export class ScriptError extends VKCoreError {}

/** The app did not provide something that the core needs. */
export class ProviderError extends VKCoreError {}

/** A record could not be updated on the server, or a file not be downloaded. */
export class RemoteRequestError extends VKCoreError {}

/** The activity feeds could not be read. */
export class FeedsServiceError extends VKCoreError {}

/** A failure that was given its code by the operation it left. */
export class DecoratedError extends VKCoreError {}

/** Like `DecoratedError`, of an operation that only ever fails asynchronously. */
export class AsyncDecoratedError extends VKCoreError {}
