import type { Row } from '../../model/row.ts';
import type { BotEntities, FullMatch, Meanings, Tense } from './botResponse.ts';
import type { SavedSearchMatchResult } from './botRestRequest.ts';
import type { BotQueryTypes } from './vocabulary.ts';

/** A condition that the requested records must meet. */
export class BotQueryParam {
  constructor(
    readonly id: string,
    readonly operator: string = 'equals',
    readonly value?: unknown,
    readonly position: number = 0,
    readonly conjunction: 'and' | 'or' = 'and',
    /** The user's words for the condition, if its value means nothing to them. */
    readonly words?: string,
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

/** Index that stands for the last record of a list. */
export const LAST = Number.MAX_SAFE_INTEGER;

/** A request of the user. It contains everything that the user has said, so nothing reads the utterance again. */
export class BotQueryRequest {
  utterance = '';
  resource: string | undefined;
  /** The user's words for the object type. */
  resourceOriginalString: string | undefined;
  botResource: BotResource | undefined;
  /** All types that the user's words for `resource` mean. "What do I have tomorrow" is about appointments and tasks. */
  allResources: readonly string[] = [];
  child: string | undefined;
  /** The user's words for the child collection. */
  childOriginalString: string | undefined;
  method: 'GET' | 'CREATE' | 'UPDATE' | 'GET_ANOTHER' | string = 'GET';
  intentType: string | undefined;
  tense: Tense | undefined;
  meanings: Meanings = {};
  /** Whether the sentence begins with words such as "show me" or "who". */
  hasRequestWords = false;
  queryId: string | undefined;
  query: { readonly key?: string; readonly params?: readonly unknown[] } | undefined;
  /** Conditions for the records that the request is about. */
  params: readonly BotQueryParam[] = [];
  /** Words for conditions and values that records of this type don't have. */
  unusableWords: readonly string[] = [];
  requestedFields: readonly RequestedField[] = [];
  isFieldQuery = false;
  /** Name of the record that the request is about. Can also be a part of it. */
  recordName: string | undefined;
  /** Types of the records with this name. Empty if the assistant service doesn't know them. */
  recordTypes: readonly string[] = [];
  title: string | undefined;
  /** Name of the record to which the requested records belong. */
  parentRecordName: string | undefined;
  parentTypes: readonly string[] = [];
  /** Further ones, such as the company in "visit Helen Power at Dunmore Bakery". */
  otherParents: readonly FullMatch[] = [];
  /** Names in the user's own text, as in "a task to call Gerard". */
  mentionedNames: readonly FullMatch[] = [];
  /** Names in the user's own text that several records have. The new record isn't linked to any of them. */
  unlinkedNames: readonly string[] = [];
  /** A word such as "her", which refers to a record in the chat. */
  pronoun: string | undefined;
  /**
   * Such a word that doesn't have to refer to a record, as in the text for a new one: "send her the quote". Undefined
   * if the text contains a name.
   */
  textPronoun: string | undefined;
  /** Whether a text also refers to a thing next to a person, as in "send it to him". */
  mentionsThing = false;
  /** Types of the record that such a word names, as in "this lead". Empty for "it" and "her". */
  pronounTypes: readonly string[] = [];
  /** The place or day of a record in the last lists, as in "the one in Galway" and "the one on Tuesday". */
  placeOfListed: BotEntities | undefined;
  /** The record that the request is about, once it's found. */
  subject: Row | undefined;
  /** The record to which the requested records belong, once it's found. */
  parent: Row | undefined;
  /** The customer or person to whom a record moves, if the user has chosen one. */
  newOwner: Row | undefined;
  /** Further records to which a new one is linked, once they're found. */
  others: readonly Row[] = [];
  /** Whether `parent` is a new guest or contact of a record, whom the user has chosen among several with this name. */
  asksForPerson = false;
  /** Whether the user has chosen the record for a new item, or confirmed that it belongs to the selected one. */
  isContextConfirmed = false;
  /** Text that the user has dictated, such as a subject or a note. */
  text: string | undefined;
  mailSubject: string | undefined;
  /** Numbers in that text, as in "call the first one". */
  numbersInText: BotEntities = { fullEntityMatches: {} };
  /** Values for a new record, or the new value in a change. */
  values: BotEntities = { fullEntityMatches: {} };
  /** The user's words for the new value in a change. */
  newValueText: string | undefined;
  /** The field that changes, as the assistant service calls it. */
  changedField: string | undefined;
  /** The user's words for a field. */
  fieldWords: string | undefined;
  userSelection: UserSelection | undefined;
  userRelevantSearch = false;
  /** Whether the search service supports this object type. */
  isElastic = true;
  deviceAction: { readonly action: string; readonly attributes?: readonly string[] } | undefined;
  furtherProcessing:
    | { readonly id?: string; readonly key?: string; readonly sort?: unknown; readonly count?: number | undefined }
    | undefined;
  /** Last action of the app for the user, such as a call. A new report is about that. */
  reportedAction: string | undefined;
  /** When the user has started that call. */
  reportedTime: number | undefined;
  isFollowUp = false;
  followUpResource: string | undefined;
  predefinedQuery: BotQueryTypes | undefined;
  /** The saved search that the user has named. */
  savedSearch: SavedSearchMatchResult | undefined;
  version: unknown;
  /** Position in a list that the user has chosen, starting at 1, or `LAST`. -1 if there is none. */
  index = -1;
  /** The user's words for this position. */
  indexWords: string | undefined;
  queries: unknown;
  filter: unknown;

  isCreateOrEdit(): boolean {
    return this.method === 'CREATE' || this.method === 'UPDATE';
  }

  clone(): BotQueryRequest {
    return Object.assign(new BotQueryRequest(), this);
  }
}
