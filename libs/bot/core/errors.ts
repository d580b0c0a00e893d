/** The names of all failures of the client. Each is the message of an error. */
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

export type CoreError = keyof typeof CoreError;

/** `cause` is for whoever looks into the failure; callers go by the name alone. */
export const coreError = (name: CoreError, cause?: unknown): Error =>
  new Error(name, cause === undefined ? undefined : { cause });
