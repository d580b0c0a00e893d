import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { DueTasks } from '../request/dueTasks.ts';
import type { Total } from '../request/totals.ts';
import type { BotDeviceAction } from './botDeviceAction.ts';
import type { RecordFilter } from './botQueryRequest.ts';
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
  /** The words by which the user has filtered the list last. `searchText` also contains the earlier ones. */
  filterWords: string | undefined;
  /** Conditions on the records that the listed ones have. */
  recordFilters: readonly RecordFilter[] = [];
  followUp = false;
  showTip: string | undefined;
  predefinedQueries: boolean | undefined;
  /** Attributes by which the records were filtered. */
  appliedConditions: ReadonlySet<string> | undefined;
  /** The user's words for requested conditions by which the records couldn't be filtered. */
  ignoredConditions: readonly string[] | undefined;
  /** Sums that the user has asked for. Empty if the assistant can't calculate them. */
  totals: readonly Total[] | undefined;
  /** Conditions of the previous list that the user narrowed down, if they don't apply to the new list. */
  earlierConditions: readonly string[] = [];
  /** Open tasks in the period of a question that didn't only ask for appointments. */
  dueTasks: DueTasks | undefined;
  /** Start of an appointment after the customer's last contact that nobody has completed. */
  unloggedVisit: string | undefined;
  /** Earlier question about an unsaved record, which is repeated below the answer. */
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
