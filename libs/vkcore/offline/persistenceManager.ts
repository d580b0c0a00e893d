import { useDocumentStoreForCache } from '../definition/offlineSwitches.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';

/** Returns the manager that stores records in the document database. */
export const documentCache = new Hook<(() => Promise<PersistenceManager>) | undefined>(undefined);

/** Methods that the rest of the core may call, by topic of the database. */
const delegatedMethods = {
  storage: ['getCurrentDatabaseSize', 'setMaximumStorageLimit', 'getMaximumStorageLimit'],
  records: [
    'addObject',
    'updateObject',
    'getObject',
    'deleteObject',
    'updateObjectAccess',
    'getSearchedObjects',
    'getChildObjectsForParent',
    'createIndicesTableForResource',
    'getObjectIndicesForPrimaryKey',
  ],
  queries: ['getObjectsWithQuery', 'getObjectsUsingSearchTextAndQParams', 'findByText', 'getIndices'],
  pages: [
    'addUrl',
    'getUrlId',
    'findUrl',
    'getObjectsFromUrl',
    'removeRecords',
    'storeObjects',
    'storeChildObjects',
    'storeElasticObjects',
    'storeGraphQLObjects',
    'storeGraphQLNestedInfo',
    'storeGraphQLAnswer',
    'getGraphQLNestedInfo',
  ],
  keys: [
    'addToLocalKeyMap',
    'getRemoteKeyForLocalKey',
    'getPrimaryKeyForObjectId',
    'getObjectIdForPrimaryKey',
    'getCreatedRecords',
  ],
  answers: ['addLOV', 'getLOV', 'addBiData', 'getBiData', 'addLumafact', 'getLumafact'],
  preferences: ['addPreference', 'getPreference', 'getPreferences', 'clearAllPreferences'],
  drafts: ['addDraft', 'getDrafts', 'deleteDraft', 'hasWritten'],
  keywords: ['updateKeyword', 'getCountForFieldValue', 'getKeywords', 'deleteKeywords'],
  localWrites: ['createObjectLocally', 'updateObjectLocally', 'deleteObjectLocally', 'updateTransientDataForObject'],
  queue: [
    'getPendingTransactionQ',
    'hasWaitingWrites',
    'beginSending',
    'getPendingTransactionQFromSeqNo',
    'addToPendingTransactionQAndSetSeqNo',
    'addToPendingTransactionQExclusiveLy',
    'updatePendingTransaction',
    'keepUnsent',
    'splitWrite',
    'deleteFromPendingTransactionQ',
    'retryPendingTransaction',
    'retryPendingTransactions',
  ],
  settledWrites: ['finishSave', 'finishUpdate', 'finishDelete', 'deleteItemsFromPendingTransactionQ'],
  parkedWrites: ['bringBackWrites'],
  usedRecords: [
    'getRecents',
    'getFavorites',
    'getUserMarkedFavorites',
    'toggleFavorite',
    'setUserFavoriteValue',
    'updateAccessDatesForRecentItems',
    'getObjectsUsingPrimaryKeys',
    'getObjectsUsingObjectTypeAndPrimaryKeys',
    'addElasticObject',
  ],
  notifications: [
    'addNotification',
    'deleteNotifications',
    'deleteExpiredNotifications',
    'getAllNotifications',
    'getFiredNotifications',
    'getAllPushNotifications',
    'lookupNotifications',
    'updateNotificationData',
  ],
  calendar: [
    'insertNativeAppointments',
    'getAppointmentsBySyncState',
    'updateAppointmentObjectId',
    'updateAppointment',
  ],
  attachments: [
    'getAttachmentsByUrlId',
    'getAttachment',
    'getAttachmentsByType',
    'addAttachment',
    'deleteAttachmentsByIds',
  ],
  actions: ['insertActions', 'updateAction', 'getActions'],
  log: ['addTransactionLog', 'getTransactionLog', 'getAllTransaxtionLogs', 'clearOldTransactionLogs'],
  clearing: [
    'clearTypes',
    'clearOldUrls',
    'clearIndices',
    'dropAllTables',
    'discardParkedWrites',
    'clearAllTables',
    'claim',
  ],
} as const satisfies {
  readonly [Topic in keyof PersistenceManagerSQL]?: readonly (keyof PersistenceManagerSQL[Topic])[];
};

type DelegatedMethods = typeof delegatedMethods;
type MethodsOfTopic<Topic extends keyof DelegatedMethods> = Pick<
  PersistenceManagerSQL[Topic],
  DelegatedMethods[Topic][number] & keyof PersistenceManagerSQL[Topic]
>;
type Intersection<Topics> = (Topics extends unknown ? (topic: Topics) => void : never) extends (all: infer All) => void
  ? All
  : never;
/** The methods of all topics in one type. */
type Delegated = Intersection<{ [Topic in keyof DelegatedMethods]: MethodsOfTopic<Topic> }[keyof DelegatedMethods]>;

const Delegates = class {
  constructor(sql: PersistenceManagerSQL) {
    for (const [topic, names] of Object.entries(delegatedMethods)) {
      for (const name of names) {
        const owner: object = Reflect.get(sql, topic);
        // Looks the method up at each call, since tests spy on the topics.
        Reflect.set(this, name, (...args: readonly unknown[]) => Reflect.apply(Reflect.get(owner, name), owner, args));
      }
    }
  }
} as new (
  sql: PersistenceManagerSQL,
) => Delegated;

/** Access to the records and writes that are stored on the device, for the rest of the core. */
export class PersistenceManager extends Delegates {
  readonly #sql: PersistenceManagerSQL;

  constructor(runtime: Runtime) {
    const sql = runtime.get(PersistenceManagerSQL);
    super(sql);
    this.#sql = sql;
  }

  /** Never rejects. Check `isDBCreated` for the outcome. */
  static async getInstance(): Promise<PersistenceManager> {
    const openDocuments = useDocumentStoreForCache() && documentCache.current;
    if (openDocuments) return openDocuments();
    const manager = Runtime.current.get(PersistenceManager);
    await PersistenceManagerSQL.getInstance();
    return manager;
  }

  /** True when records are stored in the document database instead, which doesn't support offline writes. */
  isNonSQL(): boolean {
    return false;
  }

  /** True when the database is open. Without it, offline reading and writing are off. */
  isDBCreated(): boolean {
    return this.#sql.isDBCreated();
  }

  /** True when the database can't be opened because another tab of this browser uses it. */
  isInOtherTab(): boolean {
    return this.#sql.isInOtherTab;
  }

  flushLOVData = (): Promise<unknown> => this.#sql.clearing.flushLOVData();
}
