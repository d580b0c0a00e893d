/** Error of a failed sign-in. Callers distinguish failures only by `errorCode`. */
export class SignInError extends Error {
  override readonly name = 'SignInError';

  constructor(
    readonly errorCode: string,
    message: string,
  ) {
    super(message);
  }
}

/**
 * Returns the `errorCode` of an error, whether it comes from the core, the phone or the app. Undefined if it has none.
 */
export function errorCodeOf(error: unknown): string | undefined {
  const code = typeof error === 'object' && error !== null && 'errorCode' in error ? error.errorCode : undefined;
  return typeof code === 'string' ? code : undefined;
}
