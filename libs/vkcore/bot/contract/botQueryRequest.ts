import type { BotQueryTypes } from './vocabulary.ts';

/** A condition on the records that the user asks for. */
export class BotQueryParam {
  constructor(
    readonly id: string,
    readonly operator: string = 'equals',
    readonly value?: unknown,
    readonly position: number = 0,
    readonly conjunction: 'and' | 'or' = 'and',
  ) {}
}

/** The object type that an utterance names, and the record in whose context it is asked about. */
export interface BotResource {
  readonly resource?: string | undefined;
  /** The words by which the user named it. */
  readonly resourceOriginalString?: string | undefined;
  readonly isSingular?: boolean | undefined;
  readonly context?: (BotResource & { readonly utterance?: string | undefined }) | undefined;
  readonly version?: unknown;
}

/** What the user chose, by a button or in words. */
export interface UserSelection {
  /** Counted from 1. */
  readonly index?: number | undefined;
  readonly yes_no?: 'YES' | 'NO' | undefined;
  readonly runStandaloneQuery?: boolean | undefined;
  readonly searchAllResults?: boolean | undefined;
  readonly startNewSearch?: boolean | undefined;
}

/** A field that the user asks about: the value itself, or the record to which it refers. */
export interface RequestedField {
  readonly id: string;
  readonly entity?: string | undefined;
  readonly type?: 'key' | 'field' | string | undefined;
  readonly targetKey?: string | undefined;
  readonly targetResource?: string | undefined;
}

/** What the user asks for, as far as the utterance tells. */
export class BotQueryRequest {
  utterance = '';
  resource: string | undefined;
  /** The words by which the user named the object type. */
  resourceOriginalString: string | undefined;
  botResource: BotResource | undefined;
  child: string | undefined;
  /** The words by which the user named the child collection. */
  childOriginalString: string | undefined;
  /** What a new note is to say, where the user has said so. */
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
  /** Whether the search service knows records of this type. */
  isElastic = true;
  deviceAction: { readonly action: string; readonly attributes?: readonly string[] } | undefined;
  furtherProcessing: { readonly id?: string; readonly key?: string; readonly sort?: unknown } | undefined;
  isFollowUp = false;
  followUpResource: string | undefined;
  predefinedQuery: BotQueryTypes | undefined;
  version: unknown;
  /** The number that the user picked, -1 for none. */
  index = -1;
  queries: unknown;
  filter: unknown;
  /** The object type follows from a name alone, so the user can be asked about it. */
  canGuessBotResource = false;

  isCreateOrEdit(): boolean {
    return this.method === 'CREATE' || this.method === 'UPDATE';
  }

  clone(): BotQueryRequest {
    return Object.assign(new BotQueryRequest(), this);
  }
}
