/*
 * Moves an answer one page forward or back. handlePageRequests restores the original request from
 * its page key, fetches from the new offset and cuts the rows to what can be shown. Before it
 * returns, updateShownList puts the new rows into whichever shared state holds the list: a pending
 * choice, or the multi-row context. Without that, a follow-up such as "the second one" would be
 * looked up on the page before.
 */
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { PagingResponseType } from '../contract/responseTypes.ts';
import { PickOneUserAction } from '../contract/userActions.ts';
import { BotLimits, BotPostbackActionType, BotResponseTypes } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { fetchPage } from './pages.ts';

const { SHOWN_RECORDS } = BotLimits;
const { BOT_PAGING_ERROR, BOT_PAGING_MISSING_REQUIRED_INFO } = VKCoreErrorCode;

/** Whether a list has records without a card. */
export const hasMoreToShow = ({ rows, hasMore }: Pick<CollectionOfRows, 'rows' | 'hasMore'>): boolean =>
  hasMore || rows.length > SHOWN_RECORDS;

/** Updates the list that the user sees, because numbers and filters refer to it. */
function updateShownList(resource: string, rows: CollectionOfRows, result: BotQueryResult): void {
  const pending = BotConversationHandler.getInstance().getLastConversation();
  const list = BotMultiRowContextHandler.getInstance();
  // A pending choice comes first, because the user is picking from that list. Only its rows are
  // replaced, so the question itself stays open.
  if (pending?.response.userAction instanceof PickOneUserAction) pending.response.setRows(resource, rows);
  else if (list.getContext()) {
    const { request = new BotQueryRequest(), response } = list.getContext() ?? {};
    response?.setRows(resource, rows);
    // "Move them to Friday" no longer means the record that was chosen from the page before.
    BotContextManager.getInstance().setContextByResponse(result, request);
  } else if (rows.rows.length > 1) {
    // No list is known yet, so this page becomes one. A single record isn't a list and leaves the
    // context as it was.
    list.setContextByResponse(result, Object.assign(new BotQueryRequest(), { resource }));
  }
}

/** The page of an answer that the user wants to leave, and the direction. */
export interface PageRequest {
  readonly type: string;
  /**
   * Offset of the page being left, not of the one wanted. Zero is valid for the first page, so it
   * must be compared with undefined and not tested for being truthy.
   */
  readonly offset?: number | undefined;
  readonly pageKey?: string | undefined;
  readonly resourceName?: string | undefined;
  readonly userRelevantSearch?: boolean | undefined;
}

/** Shows the next or previous page of an answer. Undefined if there is none. */
export async function handlePageRequests(page: PageRequest): Promise<BotQueryResult | undefined> {
  const { type, offset, pageKey, resourceName, userRelevantSearch = false } = page;
  if (offset === undefined || !pageKey) {
    throw new ResourceError(BOT_PAGING_MISSING_REQUIRED_INFO, 'Missing offset or pageKey', undefined, resourceName);
  }
  const isNext = type === BotPostbackActionType.NEXT_PAGE;
  // If SHOWN_RECORDS were 5, leaving offset 10 would lead to 15 or 5. Going back from offset 3
  // gives 0 instead of -2. Each type other than NEXT_PAGE goes back.
  const from = isNext ? offset + SHOWN_RECORDS : Math.max(0, offset - SHOWN_RECORDS);
  const pagedRequest = BotRestRequest.fromJSON(BotRestRequest.getBotRestReqFromPaginationKey(pageKey));
  const resource = pagedRequest?.resource;
  if (!pagedRequest || !resource) return undefined;
  const result = new BotQueryResult();
  try {
    const found = await fetchPage(pagedRequest, from, userRelevantSearch, result);
    // Returns before any shared state is touched, so after an empty page the list on screen stays
    // the current one.
    if (!found?.rows.length) return undefined;
    // The fetched page can hold more rows than are shown. hasMore has to be worked out from the
    // uncut rows, otherwise the surplus would be lost from the count.
    const shown = { rows: found.rows.slice(0, SHOWN_RECORDS), hasMore: hasMoreToShow(found) };
    const rows = Object.assign(found.clone(), shown);
    result.resource = resource;
    result.setRows(resource, rows);
    // Has to come after setRows, since the result itself may be stored as the new context.
    updateShownList(resource, rows, result);
    const response = new PagingResponseType(isNext ? BotResponseTypes.NEXT_PAGE : BotResponseTypes.PREV_PAGE);
    response.botRestRequest = pagedRequest;
    result.responseType = response;
    return result;
  } catch (error) {
    VKCoreLogger.getLogger().error(`Error in paging ${resource}`, error);
    // Errors of the library keep their own code. Others are wrapped as BOT_PAGING_ERROR with the
    // original error attached.
    if (error instanceof VKCoreError) throw error;
    throw new ResourceError(BOT_PAGING_ERROR, error instanceof Error ? error.message : String(error), error, resource);
  }
}
