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
  /** For names: the types whose records have this name. For words such as "this lead": the type of the record. */
  readonly resources?: readonly string[];
  /** For names: true for the owner of the requested records, as in "deals at Mallow Creamery". */
  readonly isParent?: boolean;
  /** True for the company in "Seamus from Kerrigan", which says which Seamus is meant. */
  readonly isEmployer?: boolean;
  /** True for the second value in "in proposal or negotiation". */
  readonly isAlternative?: boolean;
  /** For values of lists, and amounts that name their field: the field, as the service calls it. */
  readonly field?: string;
}

/** Text, or a record for entities that every assistant knows, such as dates and persons. */
export type EntityValue = string | Readonly<Record<string, unknown>>;

/**
 * Whether the user talks about something that has taken place ("it took an hour", "no, yesterday"), that will take place
 * ("it'll take an hour", "can we do Thursday"), or about the present plan ("when is it", "it's on Monday now").
 */
export type Tense = 'past' | 'ahead' | 'present';

/**
 * Meanings of a whole sentence that no entity contains. Each property has the user's words that say it, and is undefined if
 * the sentence doesn't. The examples mark these words.
 */
export interface Meanings {
  /** A participant won't come, but the appointment still takes place: "Seamus *can't make it*" */
  readonly absent?: string;
  /** Something takes place once more: "when do I see him *again*" */
  readonly again?: string;
  /** The sentence adds something to the last one: "*and* a call at 10" */
  readonly also?: string;
  /** The sentence is about one more record like the last one: "*another* one with Helen", "*the same* for Lucia" */
  readonly another?: string;
  /** The user has called somebody: "I've *called* him" */
  readonly called?: string;
  /** The sentence says when something took place: "*the call was* yesterday" */
  readonly dated?: string;
  /** The first word of what the user replaces: "not *Seamus*, Tomasz" */
  readonly former?: string;
  /** Something replaces what the user doesn't name. Includes the words after it: "Ana's coming *instead*" */
  readonly instead?: string;
  /** The user asks for the latest: "what did we say *last* time" */
  readonly last?: string;
  /** The user asks only for what isn't over: "what's *left* for Ballymore" */
  readonly left?: string;
  /** A new appointment or report is a meal: "log *lunch* with Aoife" */
  readonly meal?: string;
  /** A question says nothing but the kind of records: "how many *visits*", "*which customers are there*" */
  readonly onlyKind?: string;
  /** The user asks about the place of the last record: "when am I *there* again" */
  readonly there?: string;
  /** The user says where he is: "*I'm at* Bandon Mills" */
  readonly whereabouts?: string;
}

/** First and last millisecond. */
export interface Period {
  readonly startDate: number;
  readonly endDate: number;
}

/** The assistant service's analysis of an utterance. The engine itself only knows single words, such as "it". */
export interface IBotResponse {
  /** The user's whole text. */
  query: string;
  /** The text to which the analysis belongs, if the user has corrected something, or made two requests. */
  readonly correctedQuery?: string;
  /** The second request of the text, which the user has to make again. */
  readonly nextQuery?: string;
  /**
   * Words that the service can't interpret. The engine then neither searches nor changes anything, and says which words
   * they are. Only an answer to a question for a text may contain any words.
   */
  readonly unknownWords?: readonly string[];
  /** True if a sentence with unknown words is about the last person, as in "ask him about the survey". */
  readonly isAboutPerson?: boolean;
  /** True if a sentence with unknown words has a time or amount, as in "Tomasz is at 3". "Make it 4" can be about that. */
  readonly saysValue?: boolean;
  /** True if a sentence with unknown words is about a new appointment, as in "book breakfast with Marek at 7". */
  readonly isBooking?: boolean;
  /** Another analysis, for use after a call or during a visit. "He's happy" is then a report. */
  readonly afterCall?: IBotResponse;
  /** The same after a record was saved. "He's happy with the price" is then a note. */
  readonly afterSave?: IBotResponse;
  /** When a sentence takes place, if its words say so. A report is "ahead" if it says that an appointment changes. */
  readonly tense?: Tense;
  readonly meanings?: Meanings;
  /**
   * A day in a report or in a sentence with unknown words, as in "she's back on Monday". In the next sentence, "then" and
   * "that day" can refer to it.
   */
  readonly namedDay?: Period;
  entityMatches: Record<string, EntityValue[]>;
  /** By entity, in the same order as in `entityMatches`. */
  fullEntityMatches: Record<string, FullMatch[]>;
  readonly intentMatches?: {
    readonly summary?: readonly { readonly score: number; readonly intent: string }[];
  };
  /** A query that the service has already resolved. */
  readonly botQuery?: { readonly params?: readonly { readonly value?: unknown }[] };
}

/** The values found in an utterance, by entity. Stopwords are included as the user wrote them. */
export interface BotEntities {
  [entity: string]: EntityValue[] | Record<string, FullMatch[]>;
  fullEntityMatches: Record<string, FullMatch[]>;
}
