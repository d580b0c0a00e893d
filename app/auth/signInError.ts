/** Signing in failed. Callers tell failures apart by the code alone. */
export class SignInError extends Error {
  override readonly name = 'SignInError';

  constructor(
    readonly errorCode: string,
    message: string,
  ) {
    super(message);
  }
}

/** The code of any failure that carries one: the core's, the phone's and the app's own. */
export function errorCodeOf(error: unknown): string | undefined {
  const code = typeof error === 'object' && error !== null && 'errorCode' in error ? error.errorCode : undefined;
  return typeof code === 'string' ? code : undefined;
}
