/** Something that the assistant service recognised, and where in the utterance. */
export interface FullMatch {
  readonly beginOffset: number;
  /** Of the character behind it. */
  readonly endOffset: number;
  readonly entityName: string;
  /** As the user wrote it. */
  readonly originalString: string;
  readonly type?: string;
  readonly value: unknown;
  readonly primaryLanguageValue?: unknown;
  readonly canonicalName?: string;
}

/** A text, or a record for what every assistant knows, such as dates and persons. */
export type EntityValue = string | Readonly<Record<string, unknown>>;

/** What the assistant service makes of an utterance. The engine takes out what it finds to be meant otherwise. */
export interface IBotResponse {
  query: string;
  entityMatches: Record<string, EntityValue[]>;
  /** Under each entity in the order of `entityMatches`. */
  fullEntityMatches: Record<string, FullMatch[]>;
  readonly intentMatches?: {
    readonly summary?: readonly { readonly score: number; readonly intent: string }[];
  };
  /** A query that the service has resolved by itself. */
  readonly botQuery?: { readonly params?: readonly { readonly value?: unknown }[] };
}

/** The matches of an answer by their entities, the words without meaning as they were written. */
export interface BotEntities {
  [entity: string]: EntityValue[] | Record<string, FullMatch[]>;
  fullEntityMatches: Record<string, FullMatch[]>;
}
