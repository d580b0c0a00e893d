import type { IBotResponse } from './botResponse.ts';
import type { BotQueryTypes } from './vocabulary.ts';

/** A condition that the requested records must meet. */
export class BotQueryParam {
  constructor(
    readonly id: string,
    readonly operator: string = 'equals',
    readonly value?: unknown,
    readonly position: number = 0,
    readonly conjunction: 'and' | 'or' = 'and',
  ) {}
}

/** An object type that the user names, and the record in whose context the user asks about it. */
export interface BotResource {
  readonly resource?: string | undefined;
  /** The user's words for the object type. */
  readonly resourceOriginalString?: string | undefined;
  readonly isSingular?: boolean | undefined;
  readonly context?: (BotResource & { readonly utterance?: string | undefined }) | undefined;
  readonly version?: unknown;
}

/** The user's choice, made with a button or in words. */
export interface UserSelection {
  /** Starts at 1. */
  readonly index?: number | undefined;
  readonly yes_no?: 'YES' | 'NO' | undefined;
  readonly runStandaloneQuery?: boolean | undefined;
  readonly searchAllResults?: boolean | undefined;
  readonly startNewSearch?: boolean | undefined;
}

/** A field that the user asks about: either its value, or the record to which it refers. */
export interface RequestedField {
  readonly id: string;
  readonly entity?: string | undefined;
  readonly type?: 'key' | 'field' | string | undefined;
  readonly targetKey?: string | undefined;
  readonly targetResource?: string | undefined;
}

/** Records of another type that the listed ones must have or not have, as in "customers without an open deal". */
export interface RecordFilter {
  readonly resource: string;
  readonly params: readonly BotQueryParam[];
  /** Words that the records must contain. */
  readonly name: string | undefined;
  readonly kind: 'some' | 'none' | 'most' | 'except';
  /** Keys of the listed records that "except" leaves out. Only for the list with this name and these conditions. */
  readonly keys?: ReadonlySet<unknown>;
  /** Order of the records, as in "which customer has the biggest deal". Only the owner of the first one counts. */
  readonly sort?: unknown;
  /** Number of records, as in "more than one open deal". */
  readonly limits: readonly [minimum: number, maximum: number];
  /** Describes the filter in answers. */
  readonly words: string;
  /** The user's words, as in "that have an open deal". */
  readonly spokenWords: string;
}

/** A request of the user, as far as the utterance was understood. */
export class BotQueryRequest {
  utterance = '';
  resource: string | undefined;
  /** The user's words for the object type. */
  resourceOriginalString: string | undefined;
  botResource: BotResource | undefined;
  child: string | undefined;
  /** The user's words for the child collection. */
  childOriginalString: string | undefined;
  /** Text of a new note, if the user has already said it. */
  noteText: string | undefined;
  method: 'GET' | 'CREATE' | 'UPDATE' | 'GET_ANOTHER' | string = 'GET';
  intentType: string | undefined;
  queryId: string | undefined;
  query: { readonly key?: string; readonly params?: readonly unknown[] } | undefined;
  params: readonly BotQueryParam[] = [];
  recordFilters: readonly RecordFilter[] = [];
  requestedFields: readonly RequestedField[] = [];
  isFieldQuery = false;
  recordName: string | undefined;
  /** Part of `recordName` that filters a list, as in "only the creameries". "And in Ennis?" keeps it. */
  filterWords: string | undefined;
  title: string | undefined;
  parentRecordName: string | undefined;
  userSelection: UserSelection | undefined;
  userRelevantSearch = false;
  /** Whether the search service supports this object type. */
  isElastic = true;
  deviceAction: { readonly action: string; readonly attributes?: readonly string[] } | undefined;
  /** The utterance with the text of a message, if the user has answered a question about its recipient since. */
  messageSource: IBotResponse | undefined;
  /** `limit` is the number in "my five biggest deals". */
  furtherProcessing:
    | { readonly id?: string; readonly key?: string; readonly sort?: unknown; readonly limit?: number | undefined }
    | undefined;
  isFollowUp = false;
  followUpResource: string | undefined;
  /** True if the user wants a series of new records, as in "every Monday". */
  isSeries = false;
  /** Another request that isn't handled, as in "log the call and remind me to ring him on Friday". */
  otherRequest: string | undefined;
  /** Corrections of the new record that the user made before choosing its customer. */
  corrections: readonly IBotResponse[] = [];
  predefinedQuery: BotQueryTypes | undefined;
  version: unknown;
  /** The number that the user has chosen, or -1. */
  index = -1;
  queries: unknown;
  filter: unknown;
  /** True when the user didn't name the object type, so that it had to be guessed. */
  canGuessBotResource = false;
  /** True for questions such as "what did I do last week", which are also about reports of unplanned visits. */
  isAboutPastVisits = false;

  isCreateOrEdit(): boolean {
    return this.method === 'CREATE' || this.method === 'UPDATE';
  }

  clone(): BotQueryRequest {
    return Object.assign(new BotQueryRequest(), this);
  }
}
