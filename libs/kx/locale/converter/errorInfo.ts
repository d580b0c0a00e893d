/** Details of an error, with which converters can report it in the user's language. */
export interface ErrorInfo {
  readonly errorCode: string;
  readonly parameterMap: Readonly<Record<string, unknown>>;
}

export type ErrorWithInfo = Error & { readonly errorInfo: ErrorInfo };

export function withErrorInfo(error: Error, errorCode: string, parameterMap: ErrorInfo['parameterMap']): ErrorWithInfo {
  return Object.assign(error, { errorInfo: { errorCode, parameterMap } });
}

export function hasErrorInfo(error: unknown): error is ErrorWithInfo {
  return error instanceof Error && 'errorInfo' in error;
}
