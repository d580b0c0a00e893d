import { Constants } from '../../constants/index.ts';
import { closeLocalRecords } from '../../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { AttachmentDescrip } from '../descriptors/attachmentDescrip.ts';
import { EnrichmentSignalRecord } from '../descriptors/enrichmentSignalRecord.ts';
import { PersistenceManager } from '../persistenceManager.ts';
import { PersistenceManagerSQL } from '../persistenceManagerSQL.ts';
import type { Draft } from '../sql/drafts.ts';
import { DocumentAnswers, type UrlEntry } from './answers.ts';
import { Entries } from './entries.ts';
import { DocumentRecords } from './records.ts';

const doNothing = async () => {};
const returnNothing = async () => [];

/**
 * Cache in the document database. It stores answers of the server, but no offline writes. Methods that aren't
 * overridden here fail as on a device whose SQL database is closed.
 */
export class PersistenceManagerDocStore extends PersistenceManager {
  readonly #entries = new Entries();
  readonly #records = new DocumentRecords(this.#entries);
  readonly #answers = new DocumentAnswers(this.#entries, this.#records);
  readonly #logger = VKCoreLogger.getLogger();
  #opening: Promise<boolean> | undefined;

  constructor() {
    super();
    Object.assign(this, this.#records, this.#answers);
  }

  /** Never rejects. If the document database doesn't open, offline reading is turned off. */
  static override async getInstance(): Promise<PersistenceManagerDocStore> {
    const runtime = Runtime.current;
    const manager = runtime.get(PersistenceManagerDocStore);
    WebStoreFactory.getSessionStore().set('offline_writeEnabled', false);
    manager.#opening ??= manager.#succeeds('open', () => manager.#entries.open());
    if (!(await manager.#opening) && !runtime.ended.aborted) closeLocalRecords();
    return manager;
  }

  override isNonSQL(): boolean {
    return true;
  }

  override isDBCreated(): boolean {
    return false;
  }

  /** Returns only marked favorites, since this cache doesn't count uses. */
  override getFavorites: PersistenceManager['getFavorites'] = this.#records.getUserMarkedFavorites;
  override storeGraphQLObjects = this.#answers.storeObjects;

  // Runs in order: encryption takes a moment, during which the draft could otherwise be removed before it's stored.
  override addDraft = (key: string, data: string) =>
    this.#entries.change(() => this.#entries.write(`draft/${key}`, { key, data }));
  override getDrafts = async () => (await this.#entries.list<Draft>('draft/')).map(([, draft]) => draft);
  override deleteDraft = (key: string) => this.#entries.change(() => this.#entries.remove(`draft/${key}`));

  // Other code calls these methods without checking which cache is in use. This one never has such data.
  override getPendingTransactionQ = returnNothing;
  override getCreatedRecords = returnNothing;
  override hasWaitingWrites = async () => false;
  override mustWait = async () => false;
  override hasWritten = async () => false;
  override bringBackWrites = doNothing;
  override getRecents = returnNothing;
  override updateObjectAccess = doNothing;
  override getAttachment = async () => new AttachmentDescrip();
  override addAttachment = doNothing;
  override deleteAttachmentsByIds = doNothing;
  override getLumafact = async () => new EnrichmentSignalRecord();
  override addLumafact = doNothing;
  override deleteExpiredNotifications = doNothing;
  override clearOldTransactionLogs = doNothing;

  /** Also clears the types' child collections and pages. The pages would otherwise look like empty answers. */
  override clearTypes = (resources: readonly string[]) =>
    this.#clear('clearTypes', async () => {
      for (const resource of resources) {
        for (const prefix of [`obj/${resource}/`, `obj/${resource}.`]) await this.#entries.removeAll(prefix);
      }
      await this.#entries.removeWhere<UrlEntry>('url/', ({ obj_type }) =>
        resources.includes(obj_type.replace(/\..*/, '')),
      );
    });

  /** Keeps the records of old answers. */
  override clearOldUrls = () =>
    this.#clear('clearOldUrls', async () => {
      const oldest = Date.now() - Constants.URL_RETENTION_DAYS * Constants.MS_IN_A_DAY;
      const isOld = ({ timestamp = oldest }: { readonly timestamp?: number }) => timestamp < oldest;
      for (const prefix of ['lov/', 'url/']) await this.#entries.removeWhere(prefix, isOld);
    });

  override flushLOVData = () => this.#clear('flushLOVData', () => this.#entries.removeAll('lov/'));
  override expireLists = this.flushLOVData;

  /** Also clears the SQL database, which may have data from a time when it was in use. Rejects if data remains. */
  override clearAllTables = async (owner: string) => {
    await Promise.all([
      this.#entries.clear(),
      Runtime.current.get(PersistenceManagerSQL).operations.clearAllTables(owner),
    ]);
  };

  #clear(operation: string, work: () => Promise<void>): Promise<boolean> {
    return this.#succeeds(operation, () => this.#entries.change(work));
  }

  async #succeeds(operation: string, work: () => Promise<void>): Promise<boolean> {
    try {
      await work();
      return true;
    } catch (error) {
      this.#logger.error(`PersistenceManagerDocStore ${operation} ERROR: `, error);
      return false;
    }
  }
}
