import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { BotDeviceAction } from './botDeviceAction.ts';
import type { BotResponseType } from './responseTypes.ts';
import type { BotUserAction } from './userActions.ts';

type RowsByResource = ReadonlyMap<string, CollectionOfRows>;

const copyOf = (rows: RowsByResource) => new Map([...rows].map(([resource, found]) => [resource, found.clone()]));

/** The assistant's answer: records by object type, in the order in which they were found, and the next question. */
export class BotQueryResult {
  rows: Map<string, CollectionOfRows> = new Map();
  suggestionRows: Map<string, CollectionOfRows> = new Map();
  resource: string | undefined;
  userAction: BotUserAction | undefined;
  responseType: BotResponseType | undefined;
  deviceAction: BotDeviceAction | undefined;
  searchText: string | undefined;
  /** Key for fetching another page of the same records. */
  paginationKey: string | undefined;
  isPersonEntityResolved = false;
  isSingularResource: boolean | undefined;
  child: string | undefined;
  parentResource: string | undefined;
  parentRecordName: string | undefined;
  intent: string | undefined;
  isFilter: boolean | undefined;
  /** The user's words for conditions of the last list that records of this type don't have. */
  omittedWords: readonly string[] | undefined;
  followUp = false;
  showTip: string | undefined;
  predefinedQueries: boolean | undefined;
  /** Answers for other types of records, which are shown below this one. */
  others: readonly BotQueryResult[] = [];
  /** Question about an unsaved record from before the request. It's open again, and shown below the answer. */
  reminder: BotQueryResult | undefined;
  /** The sentence of a note that was analyzed, and the phrases found in it. */
  originalText: string | undefined;
  verbNounPhrases: readonly string[] = [];

  /** Returns the rows of the current object type. */
  getRows(): CollectionOfRows | undefined {
    return this.getRowsForResource(this.resource);
  }

  getRowsForResource(resource: string | undefined): CollectionOfRows | undefined {
    return resource === undefined ? undefined : this.rows.get(resource);
  }

  setRows(resource: string, rows: CollectionOfRows): void {
    this.rows.set(resource, rows);
  }

  setAllRows(rows: RowsByResource): void {
    this.rows = new Map(rows);
  }

  clearRows(): void {
    this.rows.clear();
  }

  /** Returns the suggested rows of the current object type. */
  getSuggestionRows(): CollectionOfRows | undefined {
    return this.getSuggestionRowsForResource(this.resource);
  }

  getSuggestionRowsForResource(resource: string | undefined): CollectionOfRows | undefined {
    return resource === undefined ? undefined : this.suggestionRows.get(resource);
  }

  setSuggestionRows(resource: string, rows: CollectionOfRows): void {
    this.suggestionRows.set(resource, rows);
  }

  /** The copy has its own collections, but they contain the same rows. */
  clone(): BotQueryResult {
    const rows = { rows: copyOf(this.rows), suggestionRows: copyOf(this.suggestionRows) };
    return Object.assign(new BotQueryResult(), this, rows);
  }
}
