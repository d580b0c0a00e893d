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
  requestedFields: readonly RequestedField[] = [];
  isFieldQuery = false;
  recordName: string | undefined;
  title: string | undefined;
  parentRecordName: string | undefined;
  userSelection: UserSelection | undefined;
  userRelevantSearch = false;
  /** Whether the search service supports this object type. */
  isElastic = true;
  deviceAction: { readonly action: string; readonly attributes?: readonly string[] } | undefined;
  furtherProcessing: { readonly id?: string; readonly key?: string; readonly sort?: unknown } | undefined;
  isFollowUp = false;
  followUpResource: string | undefined;
  predefinedQuery: BotQueryTypes | undefined;
  version: unknown;
  /** The number that the user has chosen, or -1. */
  index = -1;
  queries: unknown;
  filter: unknown;
  /** True when the user didn't name the object type, so that it had to be guessed. */
  canGuessBotResource = false;

  isCreateOrEdit(): boolean {
    return this.method === 'CREATE' || this.method === 'UPDATE';
  }

  clone(): BotQueryRequest {
    return Object.assign(new BotQueryRequest(), this);
  }
}
