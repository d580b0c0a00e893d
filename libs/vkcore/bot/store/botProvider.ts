/*
 * Turns chat messages into plain JSON documents in the device's store and back into messages.
 * Saving splits a page of records into paging data and row data, and writes actions as JSON text;
 * loading reverses this and looks up each record's shape in the metadata. Both directions use the
 * same field lists, so a listed field is stored and restored alike. Saving and looking up report a
 * failure as false, whereas reading and deleting the history throw.
 */
import type { Json } from 'platform';
import { importRow } from '../../definition/importRow.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import type { RecordValues } from '../../util/values.ts';
import { BotDeviceAction } from '../contract/botDeviceAction.ts';
import { BotMessage } from './botMessage.ts';
import { exportUserAction, importResponseType, importUserAction } from './storedActions.ts';

/** Contains enough information to find the record's shape again. */
interface StoredRow {
  readonly rowValue: RecordValues;
  readonly resourceName: string;
  readonly viewType: string;
  /** The whole record if it has unsaved changes, so that they can still be saved after a restart. */
  readonly unsaved?: unknown;
}

const USER_FIELDS = ['id', 'payload', 'displayLabel', 'isBot', 'errorCode'] as const;
/**
 * Each name is both a property of the message and a key in the document. `followUp` isn't listed
 * because its key is spelled `followup`, which needs separate handling in both directions.
 */
const ASSISTANT_FIELDS = [
  ...USER_FIELDS,
  'resourceName',
  'searchText',
  'predefinedQueries',
  'isSingularResource',
  'child',
  'paginationKey',
  'parentResource',
  'intent',
  'showTip',
  'isFilter',
  'omittedWords',
] as const;

const log = () => VKCoreLogger.getLogger();

/**
 * A missing page gives an empty list. Spreading `false` adds nothing, so `unsaved` exists only for
 * rows with changes.
 */
const storeRows = (page: CollectionOfRows | undefined): StoredRow[] =>
  (page?.rows ?? []).map((row) => ({
    rowValue: row.currentValues,
    resourceName: row._getResourceName(),
    viewType: row.getDefinition().getViewType(),
    ...(Object.keys(row.getChanges()).length > 0 && { unsaved: row.export() }),
  }));

function storePage(page: CollectionOfRows | undefined) {
  if (!page) return undefined;
  const { hasMore, offset, totalResults } = page;
  return { hasMore, offset, totalResults };
}

const textOf = (value: object | undefined) => (value ? JSON.stringify(value) : '');

/** Removes undefined values and applies `toJSON`, because only plain data can be stored. */
const asJson = (record: object): Json => JSON.parse(JSON.stringify(record));

/**
 * User messages consist of the listed fields only. `isBot` selects the format here, but loading
 * selects it by the stored `isBot` field, so the argument and the message's own flag have to
 * agree.
 */
function toStoredMessage(message: BotMessage, isBot: boolean): Json {
  const fields = isBot ? ASSISTANT_FIELDS : USER_FIELDS;
  const values = Object.fromEntries(fields.map((field) => [field, message[field]]));
  if (!isBot) return asJson(values);
  return asJson({
    ...values,
    followup: message.followUp,
    rows: storePage(message.rows),
    dbRows: storeRows(message.rows),
    suggestionRows: storePage(message.suggestionRows),
    dbSuggestionRows: storeRows(message.suggestionRows),
    userAction: textOf(message.userAction && exportUserAction(message.userAction)),
    responseType: textOf(message.responseType),
    deviceAction: textOf(message.deviceAction),
  });
}

const isStoredRow = (value: unknown): value is StoredRow => isObject(value) && isObject(value.rowValue);

/** Stores the chat history on the device. */
export class BotProvider {
  /**
   * The latest deletion, or undefined before the first. It stays set after it has finished, when
   * awaiting it no longer holds anything up.
   */
  #deletion: Promise<void> | undefined;

  static getInstance(): BotProvider {
    return Runtime.current.get(BotProvider);
  }

  /** Deletes the history. Messages that are sent in the meantime are stored afterwards, so that they aren't deleted. */
  async deleteBefore(deleteAll: () => Promise<void>): Promise<void> {
    // Assigned before the await, so that a save that starts while the deletion is running finds
    // the promise and waits for it.
    this.#deletion = deleteAll();
    await this.#deletion;
  }

  /**
   * Never rejects: a missing store, a failed write or a message that can't be serialised all give
   * false. The message is converted after the wait, so changes made to it until then are stored
   * too.
   */
  async saveChatHistory(id: string, message: BotMessage, isBot: boolean): Promise<boolean> {
    try {
      await this.#deletion;
      const store = await DocumentStoreRegistry.getBotStore();
      return (await store?.upsert(id, null, toStoredMessage(message, isBot))) ?? false;
    } catch (error) {
      log().error('Failed to store a chat message: ', error);
      return false;
    }
  }

  async contains(id: string): Promise<boolean> {
    try {
      return (await (await DocumentStoreRegistry.getBotStore())?.findByKey(id)) !== undefined;
    } catch (error) {
      log().error('Failed to look up a chat message: ', error);
      return false;
    }
  }

  /**
   * Returns the messages in chronological order. If a message's records can't be restored, it still contains its text.
   */
  async getChatHistory(from?: string, to?: string): Promise<BotMessage[]> {
    try {
      const store = await DocumentStoreRegistry.getBotStore();
      const documents = (await store?.getRangeDocuments(from, to)) ?? [];
      // `Promise.all` keeps the order of the documents even if later ones are restored sooner. The
      // `await` is needed for a rejection to reach the catch block below.
      return await Promise.all(
        documents.map(({ _id, data }) => this.createBotMessage(_id, isObject(data) ? data : {})),
      );
    } catch (error) {
      log().error('Failed to read the chat history: ', error);
      throw new VKCoreError(VKCoreErrorCode.BOT_HISTORY_FETCH_ERROR, 'Unable to fetch bot chat history', error);
    }
  }

  async flush(): Promise<true> {
    try {
      // Clears the store without setting `#deletion`, so only a deletion that is run through
      // `deleteBefore` makes saves wait.
      await (await DocumentStoreRegistry.getBotStore())?.clearAll();
      return true;
    } catch (error) {
      log().error('Failed to delete the chat history: ', error);
      throw new VKCoreError(VKCoreErrorCode.BOT_HISTORY_FLUSH_ERROR, 'Unable to flush bot chat history', error);
    }
  }

  async createBotMessage(id: string, record: Readonly<Record<string, unknown>>): Promise<BotMessage> {
    const message = new BotMessage(id);
    const fields = record.isBot ? ASSISTANT_FIELDS : USER_FIELDS;
    // Skips null, undefined and empty text, so that the defaults of the new message remain, but
    // keeps false and 0. The ID comes from the document's key instead.
    const isSet = (field: string) => field !== 'id' && (record[field] ?? '') !== '';
    Object.assign(message, Object.fromEntries(fields.filter(isSet).map((field) => [field, record[field]])));
    if (!record.isBot) return message;
    message.followUp = record.followup === true;
    // The parts are assigned one by one, so a failure keeps what was restored before it. If the
    // device action can't be read, the user action and response type remain, but both sets of rows
    // stay undefined.
    try {
      const text = (name: string) => (typeof record[name] === 'string' ? record[name] : '');
      message.userAction = text('userAction') ? await importUserAction(text('userAction')) : undefined;
      message.responseType = text('responseType') ? importResponseType(text('responseType')) : undefined;
      message.deviceAction = text('deviceAction') ? BotDeviceAction.fromJSON(text('deviceAction')) : undefined;
      message.rows = await this.#readRows(record.dbRows, record.rows);
      message.suggestionRows = await this.#readRows(record.dbSuggestionRows, record.suggestionRows);
    } catch (error) {
      log().error('Failed to restore the records of a chat message: ', error);
    }
    return message;
  }

  async #readRows(storedRows: unknown, page: unknown): Promise<CollectionOfRows | undefined> {
    const validRows = Array.isArray(storedRows) ? storedRows.filter(isStoredRow) : [];
    if (validRows.length === 0) return undefined;
    const provider = await MetadataProvider.getInstance();
    const restore = async ({ rowValue, resourceName, viewType, unsaved }: StoredRow) => {
      const shape = provider.findShape(resourceName, viewType);
      // Unsaved changes take precedence over the plain values. If there are none to import and the
      // shape is unknown, the row becomes undefined and is dropped below: three stored rows with
      // one unknown shape give two. If all are dropped, the collection is empty, not undefined.
      return (await importRow(unsaved)) ?? (shape && new Row(shape, rowValue));
    };
    const rows = (await Promise.all(validRows.map(restore))).filter((row) => row !== undefined);
    const { hasMore, offset, totalResults } = isObject(page) ? page : {};
    return Object.assign(new CollectionOfRows(), {
      rows,
      hasMore: hasMore === true,
      offset: typeof offset === 'number' ? offset : 0,
      totalResults: typeof totalResults === 'number' ? totalResults : undefined,
    });
  }
}
