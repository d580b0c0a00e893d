/** Names of the client's errors, used as error messages. */
export const CoreError = {
  ConnectionNone: 'ConnectionNone',
  ConnectionExplicitClose: 'ConnectionExplicitClose',
  MessageInvalid: 'MessageInvalid',
  NetworkFailure: 'NetworkFailure',
  NetworkOffline: 'NetworkOffline',
  ProfileInvalid: 'ProfileInvalid',
  TtsNotAvailable: 'TtsNotAvailable',
  TTSNoWebAPI: 'TTSNoWebAPI',
  SuggestionsEmptyRequest: 'SuggestionsEmptyRequest',
  SuggestionsInvalidRequest: 'SuggestionsInvalidRequest',
  SuggestionsTimeout: 'SuggestionsTimeout',
  UploadBadFile: 'UploadBadFile',
  UploadMaxSize: 'UploadMaxSize',
  UploadNetworkFail: 'UploadNetworkFail',
  UploadNotAvailable: 'UploadNotAvailable',
  UploadZeroSize: 'UploadZeroSize',
  LocationNoAPI: 'LocationNoAPI',
  LocationNotAvailable: 'LocationNotAvailable',
  LocationTimeout: 'LocationTimeout',
  LocationInvalid: 'LocationInvalid',
  RecognitionNotAvailable: 'RecognitionNotAvailable',
  RecognitionNotReady: 'RecognitionNotReady',
  RecognitionNoAPI: 'RecognitionNoAPI',
  RecognitionProcessingFailure: 'RecognitionProcessingFailure',
  RecognitionTooMuchSpeechTimeout: 'RecognitionTooMuchSpeechTimeout',
  RecognitionNoSpeechTimeout: 'RecognitionNoSpeechTimeout',
  RecognitionMultipleConnection: 'RecognitionMultipleConnection',
  AuthNoToken: 'AuthNoToken',
  AuthExpLessThanIat: 'AuthExpLessThanIat',
  AuthExpiredToken: 'AuthExpiredToken',
} as const;

/**
 * Shares its name with the object above: as a value `CoreError` holds the names, as a type it is
 * the union of the object's keys. A misspelt name therefore fails to compile. Key and value of an
 * entry must be equal, because the type comes from the keys while callers may pass the values:
 * with an entry `A: 'B'`, `coreError(CoreError.A)` would be rejected, as 'B' is no key. `as const`
 * keeps the values literal, which such calls need.
 */
export type CoreError = keyof typeof CoreError;

/** Callers only rely on the name. `cause` is for debugging. */
export const coreError = (name: CoreError, cause?: unknown): Error =>
  new Error(name, cause === undefined ? undefined : { cause });
