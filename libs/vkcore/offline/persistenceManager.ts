import { useDocumentStoreForCache } from '../definition/offlineSwitches.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { ParkedWrites } from './parking/parkedWrites.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';
import type { ActionUse } from './sql/actionUse.ts';
import type { Attachments } from './sql/attachments.ts';
import type { CachedAnswers } from './sql/caches.ts';
import type { CalendarSync } from './sql/calendar.ts';
import type { Clearing } from './sql/clearing.ts';
import type { Keywords } from './sql/keywords.ts';
import type { LocalKeys } from './sql/localKeys.ts';
import type { LocalWrites } from './sql/localWrites.ts';
import type { Notifications } from './sql/notifications.ts';
import type { CachedPages } from './sql/pages.ts';
import type { Preferences } from './sql/preferences.ts';
import type { LocalQueries } from './sql/queries.ts';
import type { TransactionQueue } from './sql/queue.ts';
import type { UsedRecords } from './sql/recents.ts';
import type { CachedRecords } from './sql/records.ts';
import type { SettledWrites } from './sql/settledWrites.ts';
import type { StorageUse } from './sql/storage.ts';
import type { TransactionLog } from './sql/transactionLog.ts';

/** Gives the manager that keeps records in the document database. */
export const documentCache = new Hook<(() => Promise<PersistenceManager>) | undefined>(undefined);

/** All that the rest of the core may do with the records and writes that the device keeps. */
export class PersistenceManager {
  readonly #sql: PersistenceManagerSQL;

  constructor(runtime: Runtime) {
    this.#sql = runtime.get(PersistenceManagerSQL);
  }

  /** Never fails: see `isDBCreated`. */
  static async getInstance(): Promise<PersistenceManager> {
    const openDocuments = useDocumentStoreForCache() && documentCache.current;
    if (openDocuments) return openDocuments();
    const manager = Runtime.current.get(PersistenceManager);
    await PersistenceManagerSQL.getInstance();
    return manager;
  }

  /** Whether records are kept in the document database instead, which takes no offline writes. */
  isNonSQL(): boolean {
    return false;
  }

  /** Whether the database is open. Without it, offline reading and writing are off. */
  isDBCreated(): boolean {
    return this.#sql.isDBCreated();
  }

  getCurrentDatabaseSize: StorageUse['getCurrentDatabaseSize'] = () => this.#sql.storage.getCurrentDatabaseSize();
  setMaximumStorageLimit: StorageUse['setMaximumStorageLimit'] = (bytes) =>
    this.#sql.storage.setMaximumStorageLimit(bytes);
  getMaximumStorageLimit: StorageUse['getMaximumStorageLimit'] = () => this.#sql.storage.getMaximumStorageLimit();

  addObject: CachedRecords['addObject'] = (...all) => this.#sql.records.addObject(...all);
  updateObject: CachedRecords['updateObject'] = (...all) => this.#sql.records.updateObject(...all);
  getObject: CachedRecords['getObject'] = (...all) => this.#sql.records.getObject(...all);
  deleteObject: CachedRecords['deleteObject'] = (...all) => this.#sql.records.deleteObject(...all);
  updateObjectAccess: CachedRecords['updateObjectAccess'] = (...all) => this.#sql.records.updateObjectAccess(...all);
  getSearchedObjects: CachedRecords['getSearchedObjects'] = (...all) => this.#sql.records.getSearchedObjects(...all);
  getChildObjectsForParent: CachedRecords['getChildObjectsForParent'] = (...all) =>
    this.#sql.records.getChildObjectsForParent(...all);
  createIndicesTableForResource: CachedRecords['createIndicesTableForResource'] = (...all) =>
    this.#sql.records.createIndicesTableForResource(...all);
  getObjectIndicesForPrimaryKey: CachedRecords['getObjectIndicesForPrimaryKey'] = (...all) =>
    this.#sql.records.getObjectIndicesForPrimaryKey(...all);

  getObjectsWithQuery: LocalQueries['getObjectsWithQuery'] = (...all) => this.#sql.queries.getObjectsWithQuery(...all);
  getObjectsUsingSearchTextAndQParams: LocalQueries['getObjectsUsingSearchTextAndQParams'] = (...all) =>
    this.#sql.queries.getObjectsUsingSearchTextAndQParams(...all);
  findByText: LocalQueries['findByText'] = (...all) => this.#sql.queries.findByText(...all);
  getIndices: LocalQueries['getIndices'] = () => this.#sql.queries.getIndices();

  addUrl: CachedPages['addUrl'] = (...all) => this.#sql.pages.addUrl(...all);
  getUrlId: CachedPages['getUrlId'] = (...all) => this.#sql.pages.getUrlId(...all);
  findUrl: CachedPages['findUrl'] = (...all) => this.#sql.pages.findUrl(...all);
  getObjectsFromUrl: CachedPages['getObjectsFromUrl'] = (...all) => this.#sql.pages.getObjectsFromUrl(...all);
  removeRecords: CachedPages['removeRecords'] = (...all) => this.#sql.pages.removeRecords(...all);
  storeObjects: CachedPages['storeObjects'] = (...all) => this.#sql.pages.storeObjects(...all);
  storeChildObjects: CachedPages['storeChildObjects'] = (...all) => this.#sql.pages.storeChildObjects(...all);
  storeElasticObjects: CachedPages['storeElasticObjects'] = (...all) => this.#sql.pages.storeElasticObjects(...all);
  storeGraphQLObjects: CachedPages['storeGraphQLObjects'] = (...all) => this.#sql.pages.storeGraphQLObjects(...all);
  storeGraphQLNestedInfo: CachedPages['storeGraphQLNestedInfo'] = (...all) =>
    this.#sql.pages.storeGraphQLNestedInfo(...all);
  storeGraphQLAnswer: CachedPages['storeGraphQLAnswer'] = (...all) => this.#sql.pages.storeGraphQLAnswer(...all);
  getGraphQLNestedInfo: CachedPages['getGraphQLNestedInfo'] = (...all) => this.#sql.pages.getGraphQLNestedInfo(...all);

  addToLocalKeyMap: LocalKeys['addToLocalKeyMap'] = (...all) => this.#sql.keys.addToLocalKeyMap(...all);
  getRemoteKeyForLocalKey: LocalKeys['getRemoteKeyForLocalKey'] = (...all) =>
    this.#sql.keys.getRemoteKeyForLocalKey(...all);
  getPrimaryKeyForObjectId: LocalKeys['getPrimaryKeyForObjectId'] = (...all) =>
    this.#sql.keys.getPrimaryKeyForObjectId(...all);
  getObjectIdForPrimaryKey: LocalKeys['getObjectIdForPrimaryKey'] = (...all) =>
    this.#sql.keys.getObjectIdForPrimaryKey(...all);

  addLOV: CachedAnswers['addLOV'] = (...all) => this.#sql.answers.addLOV(...all);
  getLOV: CachedAnswers['getLOV'] = (...all) => this.#sql.answers.getLOV(...all);
  addBiData: CachedAnswers['addBiData'] = (...all) => this.#sql.answers.addBiData(...all);
  getBiData: CachedAnswers['getBiData'] = (...all) => this.#sql.answers.getBiData(...all);
  addLumafact: CachedAnswers['addLumafact'] = (...all) => this.#sql.answers.addLumafact(...all);
  getLumafact: CachedAnswers['getLumafact'] = (...all) => this.#sql.answers.getLumafact(...all);

  addPreference: Preferences['addPreference'] = (...all) => this.#sql.preferences.addPreference(...all);
  getPreference: Preferences['getPreference'] = (...all) => this.#sql.preferences.getPreference(...all);
  getPreferences: Preferences['getPreferences'] = (...all) => this.#sql.preferences.getPreferences(...all);
  clearAllPreferences: Preferences['clearAllPreferences'] = (...all) =>
    this.#sql.preferences.clearAllPreferences(...all);

  updateKeyword: Keywords['updateKeyword'] = (...all) => this.#sql.keywords.updateKeyword(...all);
  getCountForFieldValue: Keywords['getCountForFieldValue'] = (...all) =>
    this.#sql.keywords.getCountForFieldValue(...all);

  createObjectLocally: LocalWrites['createObjectLocally'] = (...all) =>
    this.#sql.localWrites.createObjectLocally(...all);
  updateObjectLocally: LocalWrites['updateObjectLocally'] = (...all) =>
    this.#sql.localWrites.updateObjectLocally(...all);
  deleteObjectLocally: LocalWrites['deleteObjectLocally'] = (...all) =>
    this.#sql.localWrites.deleteObjectLocally(...all);
  updateTransientDataForObject: LocalWrites['updateTransientDataForObject'] = (...all) =>
    this.#sql.localWrites.updateTransientDataForObject(...all);

  getPendingTransactionQ: TransactionQueue['getPendingTransactionQ'] = (...all) =>
    this.#sql.queue.getPendingTransactionQ(...all);
  hasWaitingWrites: TransactionQueue['hasWaitingWrites'] = (...all) => this.#sql.queue.hasWaitingWrites(...all);
  beginSending: TransactionQueue['beginSending'] = (...all) => this.#sql.queue.beginSending(...all);
  getPendingTransactionQFromSeqNo: TransactionQueue['getPendingTransactionQFromSeqNo'] = (...all) =>
    this.#sql.queue.getPendingTransactionQFromSeqNo(...all);
  addToPendingTransactionQAndSetSeqNo: TransactionQueue['addToPendingTransactionQAndSetSeqNo'] = (...all) =>
    this.#sql.queue.addToPendingTransactionQAndSetSeqNo(...all);
  addToPendingTransactionQExclusiveLy: TransactionQueue['addToPendingTransactionQExclusiveLy'] = (...all) =>
    this.#sql.queue.addToPendingTransactionQExclusiveLy(...all);
  updatePendingTransaction: TransactionQueue['updatePendingTransaction'] = (...all) =>
    this.#sql.queue.updatePendingTransaction(...all);
  keepUnsent: TransactionQueue['keepUnsent'] = (...all) => this.#sql.queue.keepUnsent(...all);
  deleteFromPendingTransactionQ: TransactionQueue['deleteFromPendingTransactionQ'] = (...all) =>
    this.#sql.queue.deleteFromPendingTransactionQ(...all);
  retryPendingTransaction: TransactionQueue['retryPendingTransaction'] = (...all) =>
    this.#sql.queue.retryPendingTransaction(...all);
  retryPendingTransactions: TransactionQueue['retryPendingTransactions'] = (...all) =>
    this.#sql.queue.retryPendingTransactions(...all);

  finishSave: SettledWrites['finishSave'] = (...all) => this.#sql.settledWrites.finishSave(...all);
  finishDelete: SettledWrites['finishDelete'] = (...all) => this.#sql.settledWrites.finishDelete(...all);
  deleteItemsFromPendingTransactionQ: SettledWrites['deleteItemsFromPendingTransactionQ'] = (...all) =>
    this.#sql.settledWrites.deleteItemsFromPendingTransactionQ(...all);

  bringBackWrites: ParkedWrites['bringBackWrites'] = (...all) => this.#sql.parkedWrites.bringBackWrites(...all);

  getRecents: UsedRecords['getRecents'] = (...all) => this.#sql.usedRecords.getRecents(...all);
  getFavorites: UsedRecords['getFavorites'] = (...all) => this.#sql.usedRecords.getFavorites(...all);
  getUserMarkedFavorites: UsedRecords['getUserMarkedFavorites'] = (...all) =>
    this.#sql.usedRecords.getUserMarkedFavorites(...all);
  toggleFavorite: UsedRecords['toggleFavorite'] = (...all) => this.#sql.usedRecords.toggleFavorite(...all);
  setUserFavoriteValue: UsedRecords['setUserFavoriteValue'] = (...all) =>
    this.#sql.usedRecords.setUserFavoriteValue(...all);
  updateAccessDatesForRecentItems: UsedRecords['updateAccessDatesForRecentItems'] = (...all) =>
    this.#sql.usedRecords.updateAccessDatesForRecentItems(...all);
  getObjectsUsingPrimaryKeys: UsedRecords['getObjectsUsingPrimaryKeys'] = (...all) =>
    this.#sql.usedRecords.getObjectsUsingPrimaryKeys(...all);
  getObjectsUsingObjectTypeAndPrimaryKeys: UsedRecords['getObjectsUsingObjectTypeAndPrimaryKeys'] = (...all) =>
    this.#sql.usedRecords.getObjectsUsingObjectTypeAndPrimaryKeys(...all);
  addElasticObject: UsedRecords['addElasticObject'] = (...all) => this.#sql.usedRecords.addElasticObject(...all);

  addNotification: Notifications['addNotification'] = (...all) => this.#sql.notifications.addNotification(...all);
  deleteNotifications: Notifications['deleteNotifications'] = (...all) =>
    this.#sql.notifications.deleteNotifications(...all);
  deleteExpiredNotifications: Notifications['deleteExpiredNotifications'] = (...all) =>
    this.#sql.notifications.deleteExpiredNotifications(...all);
  getAllNotifications: Notifications['getAllNotifications'] = (...all) =>
    this.#sql.notifications.getAllNotifications(...all);
  getFiredNotifications: Notifications['getFiredNotifications'] = (...all) =>
    this.#sql.notifications.getFiredNotifications(...all);
  getAllPushNotifications: Notifications['getAllPushNotifications'] = (...all) =>
    this.#sql.notifications.getAllPushNotifications(...all);
  lookupNotifications: Notifications['lookupNotifications'] = (...all) =>
    this.#sql.notifications.lookupNotifications(...all);
  updateNotificationData: Notifications['updateNotificationData'] = (...all) =>
    this.#sql.notifications.updateNotificationData(...all);

  insertNativeAppointments: CalendarSync['insertNativeAppointments'] = (...all) =>
    this.#sql.calendar.insertNativeAppointments(...all);
  getAppointmentsBySyncState: CalendarSync['getAppointmentsBySyncState'] = (...all) =>
    this.#sql.calendar.getAppointmentsBySyncState(...all);
  updateAppointmentObjectId: CalendarSync['updateAppointmentObjectId'] = (...all) =>
    this.#sql.calendar.updateAppointmentObjectId(...all);
  updateAppointment: CalendarSync['updateAppointment'] = (...all) => this.#sql.calendar.updateAppointment(...all);

  getAttachmentsByUrlId: Attachments['getAttachmentsByUrlId'] = (...all) =>
    this.#sql.attachments.getAttachmentsByUrlId(...all);
  getAttachment: Attachments['getAttachment'] = (...all) => this.#sql.attachments.getAttachment(...all);
  getAttachmentsByType: Attachments['getAttachmentsByType'] = (...all) =>
    this.#sql.attachments.getAttachmentsByType(...all);
  addAttachment: Attachments['addAttachment'] = (...all) => this.#sql.attachments.addAttachment(...all);
  deleteAttachmentsByIds: Attachments['deleteAttachmentsByIds'] = (...all) =>
    this.#sql.attachments.deleteAttachmentsByIds(...all);

  insertActions: ActionUse['insertActions'] = (...all) => this.#sql.actions.insertActions(...all);
  updateAction: ActionUse['updateAction'] = (...all) => this.#sql.actions.updateAction(...all);
  getActions: ActionUse['getActions'] = (...all) => this.#sql.actions.getActions(...all);

  addTransactionLog: TransactionLog['addTransactionLog'] = (...all) => this.#sql.log.addTransactionLog(...all);
  getTransactionLog: TransactionLog['getTransactionLog'] = (...all) => this.#sql.log.getTransactionLog(...all);
  getAllTransaxtionLogs: TransactionLog['getAllTransaxtionLogs'] = (...all) =>
    this.#sql.log.getAllTransaxtionLogs(...all);
  clearOldTransactionLogs: TransactionLog['clearOldTransactionLogs'] = (...all) =>
    this.#sql.log.clearOldTransactionLogs(...all);

  clearTypes: Clearing['clearTypes'] = (...all) => this.#sql.clearing.clearTypes(...all);
  clearOldUrls: Clearing['clearOldUrls'] = (...all) => this.#sql.clearing.clearOldUrls(...all);
  flushLOVData = (): Promise<unknown> => this.#sql.clearing.flushLOVData();
  clearIndices: Clearing['clearIndices'] = (...all) => this.#sql.clearing.clearIndices(...all);
  dropAllTables: Clearing['dropAllTables'] = (...all) => this.#sql.clearing.dropAllTables(...all);
  discardParkedWrites: Clearing['discardParkedWrites'] = () => this.#sql.clearing.discardParkedWrites();
  clearAllTables: Clearing['clearAllTables'] = (...all) => this.#sql.clearing.clearAllTables(...all);
}
