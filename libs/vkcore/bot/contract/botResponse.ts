/** An entity that the assistant service has recognized, and its position in the utterance. */
export interface FullMatch {
  readonly beginOffset: number;
  /** Position after the last character. */
  readonly endOffset: number;
  readonly entityName: string;
  /** The user's own words. */
  readonly originalString: string;
  readonly type?: string;
  readonly value: unknown;
  readonly primaryLanguageValue?: unknown;
  readonly canonicalName?: string;
}

/** Text, or a record for entities that every assistant knows, such as dates and persons. */
export type EntityValue = string | Readonly<Record<string, unknown>>;

/** The assistant service's analysis of an utterance. The engine removes entities that the user didn't mean. */
export interface IBotResponse {
  query: string;
  /** The user's own words, if the service has turned them into a plainer `query`. */
  readonly spokenQuery?: string;
  /** Instructions such as "and assign it to Orla" that the service hasn't understood, and has left out of `query`. */
  readonly omittedWords?: readonly string[];
  entityMatches: Record<string, EntityValue[]>;
  /** By entity, in the same order as in `entityMatches`. */
  fullEntityMatches: Record<string, FullMatch[]>;
  readonly intentMatches?: {
    readonly summary?: readonly { readonly score: number; readonly intent: string }[];
  };
  /** Analysis of the words as a reply about a new record. Undefined if the service only analyzes them as a request. */
  readonly asReply?: IBotResponse;
  /** A query that the service has already resolved. */
  readonly botQuery?: { readonly params?: readonly { readonly value?: unknown }[] };
}

/** The values found in an utterance, by entity. Stopwords are included as the user wrote them. */
export interface BotEntities {
  [entity: string]: EntityValue[] | Record<string, FullMatch[]>;
  fullEntityMatches: Record<string, FullMatch[]>;
}
