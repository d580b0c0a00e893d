/*
 * Keeps the subject of a bot conversation, either a record or just an object type, and publishes
 * it to the shared bot contexts. Both setters end in startContext, which wraps rows in a query
 * result, pairs it with a request built on the spot, resets the multi-row context and then sets
 * the parent context. Setting a record also stores the given context per user, where
 * getRequestContext reads it; setting an object type leaves that stored value alone. Both setters
 * log a failure and rethrow it as a ResourceError.
 */
import { Constants } from '../../constants/index.ts';
import { DataManagerFactory } from '../../data/manager/dataManagerFactory.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { ResourceError } from '../../errors/resourceError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { fetchDetailByPrimaryKey, unknownRequest } from '../request/queries.ts';
import { onlyRow } from '../request/rows.ts';

/** The record with which the assistant is opened, or to which a note belongs. */
export interface RequestContext {
  readonly resource?: string | undefined;
  readonly key?: string | number | undefined;
  /** The field of the record that contains the text. */
  readonly textField?: string | undefined;
}

class ParentContext {
  context: RequestContext | undefined;
}

export const getRequestContext = (): RequestContext | undefined => Runtime.current.getOfUser(ParentContext).context;

function startContext(resource: string, rows: CollectionOfRows, requestValues: Partial<BotQueryRequest>): void {
  const result = new BotQueryResult();
  result.resource = resource;
  result.setRows(resource, rows);
  // The caller's values are assigned last, so they win over the fields set here.
  const request = Object.assign(new BotQueryRequest(), { resource, botResource: { resource }, ...requestValues });
  BotMultiRowContextHandler.getInstance().resetContext();
  BotContextManager.getInstance().setParentContextByResponse(result, request);
}

function failureOf(resource: string, error: unknown): ResourceError {
  const message = 'Unable to set request context';
  VKCoreLogger.getLogger().error(`${message}: `, error);
  return new ResourceError(VKCoreErrorCode.BOT_REQ_CONTEXT_ERROR, message, error, resource);
}

/** Makes a record the subject of the conversation. */
export async function setRequestContext(context: RequestContext): Promise<void> {
  const { key } = context;
  // A missing resource or a falsy key, such as 0 or an empty string, ends the call silently and
  // the earlier context stays in place.
  if (!context.resource || !key) return;
  try {
    // From here on the concrete alias of an activity is used, both for the fetch and for finding
    // the primary key's name.
    const resource =
      context.resource === 'activities'
        ? await DataManagerFactory.getInstance().createDataManager().findActivityAliasForPrimaryKey(key)
        : context.resource;
    const rows = await fetchDetailByPrimaryKey(resource, key);
    const primaryKey = (await MetadataProvider.getInstance()).findType(resource)?.primaryKey;
    if (!rows?.rows[0] || !primaryKey) {
      const message = 'Invalid context. No row resolved.';
      throw new ResourceError(VKCoreErrorCode.BOT_REQ_CONTEXT_INVALID, message, undefined, resource);
    }
    startContext(resource, rows, { params: [new BotQueryParam(primaryKey, 'equals', key)] });
    // Stored after everything else has succeeded, so a failed call keeps the previous value. The
    // caller's object is stored as it is: for an activity its resource is still 'activities', not
    // the alias.
    Runtime.current.getOfUser(ParentContext).context = context;
  } catch (error) {
    // The "No row resolved" error from above passes through here too, so callers see
    // BOT_REQ_CONTEXT_ERROR with that error handed on inside it.
    throw failureOf(context.resource, error);
  }
}

/** Makes an object type the subject of the conversation, without choosing a record. */
export async function setRequestContextWithoutRows({
  resource,
  version,
}: {
  readonly resource?: string | undefined;
  readonly version?: unknown;
}): Promise<void> {
  if (!resource) return;
  try {
    const shape = await (await MetadataProvider.getInstance()).getShapeTypeByViewType(resource, Constants.DETAIL_VIEW);
    if (!shape) throw unknownRequest(resource);
    startContext(resource, onlyRow(new Row(shape)), { version });
  } catch (error) {
    throw failureOf(resource, error);
  }
}
