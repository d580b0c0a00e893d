import { useDocumentStoreForCache } from '../definition/offlineSwitches.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { UrlDescrip } from './descriptors/urlDescrip.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';

/** Returns the manager that stores records in the document database. */
export const documentCache = new Hook<(() => Promise<PersistenceManager>) | undefined>(undefined);

/** Access to the records and writes that are stored on the device, for the rest of the core. */
export class PersistenceManager {
  readonly #sql = Runtime.current.get(PersistenceManagerSQL);

  getCurrentDatabaseSize = this.#sql.storage.getCurrentDatabaseSize;
  setMaximumStorageLimit = this.#sql.storage.setMaximumStorageLimit;
  getMaximumStorageLimit = this.#sql.storage.getMaximumStorageLimit;

  addObject = this.#sql.records.addObject;
  updateObject = this.#sql.records.updateObject;
  getObject = this.#sql.records.getObject;
  deleteObject = this.#sql.records.deleteObject;
  updateObjectAccess = this.#sql.records.updateObjectAccess;
  getSearchedObjects = this.#sql.records.getSearchedObjects;
  getChildObjectsForParent = this.#sql.records.getChildObjectsForParent;
  createIndicesTableForResource = this.#sql.records.createIndicesTableForResource;
  getObjectIndicesForPrimaryKey = this.#sql.records.getObjectIndicesForPrimaryKey;

  getObjectsWithQuery = this.#sql.queries.getObjectsWithQuery;
  getObjectsUsingSearchTextAndQParams = this.#sql.queries.getObjectsUsingSearchTextAndQParams;
  findByText = this.#sql.queries.findByText;
  getIndices = this.#sql.queries.getIndices;

  addUrl = (answer: UrlDescrip): Promise<number | undefined> => this.#sql.pages.addUrl(answer);
  getUrlId = this.#sql.pages.getUrlId;
  findUrl = this.#sql.pages.findUrl;
  getObjectsFromUrl = this.#sql.pages.getObjectsFromUrl;
  removeRecords = this.#sql.pages.removeRecords;
  storeObjects = this.#sql.pages.storeObjects;
  storeChildObjects = this.#sql.pages.storeChildObjects;
  storeElasticObjects = this.#sql.pages.storeElasticObjects;
  storeGraphQLObjects = this.#sql.pages.storeGraphQLObjects;
  storeGraphQLNestedInfo = this.#sql.pages.storeGraphQLNestedInfo;
  storeGraphQLAnswer = this.#sql.pages.storeGraphQLAnswer;
  getGraphQLNestedInfo = this.#sql.pages.getGraphQLNestedInfo;

  addToLocalKeyMap = this.#sql.keys.addToLocalKeyMap;
  getRemoteKeyForLocalKey = this.#sql.keys.getRemoteKeyForLocalKey;
  getPrimaryKeyForObjectId = this.#sql.keys.getPrimaryKeyForObjectId;
  getObjectIdForPrimaryKey = this.#sql.keys.getObjectIdForPrimaryKey;
  getCreatedRecords = this.#sql.keys.getCreatedRecords;

  addLOV = this.#sql.answers.addLOV;
  getLOV = this.#sql.answers.getLOV;
  addBiData = this.#sql.answers.addBiData;
  getBiData = this.#sql.answers.getBiData;
  addLumafact = this.#sql.answers.addLumafact;
  getLumafact = this.#sql.answers.getLumafact;

  addPreference = this.#sql.preferences.addPreference;
  getPreference = this.#sql.preferences.getPreference;
  getPreferences = this.#sql.preferences.getPreferences;
  clearAllPreferences = this.#sql.preferences.clearAllPreferences;

  addDraft = this.#sql.drafts.addDraft;
  getDrafts = this.#sql.drafts.getDrafts;
  deleteDraft = this.#sql.drafts.deleteDraft;
  hasWritten = this.#sql.drafts.hasWritten;

  updateKeyword = this.#sql.keywords.updateKeyword;
  getCountForFieldValue = this.#sql.keywords.getCountForFieldValue;
  getKeywords = this.#sql.keywords.getKeywords;
  deleteKeywords = this.#sql.keywords.deleteKeywords;

  createObjectLocally = this.#sql.localWrites.createObjectLocally;
  updateObjectLocally = this.#sql.localWrites.updateObjectLocally;
  deleteObjectLocally = this.#sql.localWrites.deleteObjectLocally;
  updateTransientDataForObject = this.#sql.localWrites.updateTransientDataForObject;

  getPendingTransactionQ = this.#sql.queue.getPendingTransactionQ;
  hasWaitingWrites = this.#sql.queue.hasWaitingWrites;
  beginSending = this.#sql.queue.beginSending;
  getPendingTransactionQFromSeqNo = this.#sql.queue.getPendingTransactionQFromSeqNo;
  addToPendingTransactionQAndSetSeqNo = this.#sql.queue.addToPendingTransactionQAndSetSeqNo;
  addToPendingTransactionQExclusiveLy = this.#sql.queue.addToPendingTransactionQExclusiveLy;
  updatePendingTransaction = this.#sql.queue.updatePendingTransaction;
  keepUnsent = this.#sql.queue.keepUnsent;
  splitWrite = this.#sql.queue.splitWrite;
  deleteFromPendingTransactionQ = this.#sql.queue.deleteFromPendingTransactionQ;
  retryPendingTransaction = this.#sql.queue.retryPendingTransaction;
  retryPendingTransactions = this.#sql.queue.retryPendingTransactions;

  finishSave = this.#sql.settledWrites.finishSave;
  finishUpdate = this.#sql.settledWrites.finishUpdate;
  finishDelete = this.#sql.settledWrites.finishDelete;
  deleteItemsFromPendingTransactionQ = this.#sql.settledWrites.deleteItemsFromPendingTransactionQ;

  bringBackWrites = this.#sql.parkedWrites.bringBackWrites;

  getRecents = this.#sql.usedRecords.getRecents;
  getFavorites = this.#sql.usedRecords.getFavorites;
  getUserMarkedFavorites = this.#sql.usedRecords.getUserMarkedFavorites;
  toggleFavorite = this.#sql.usedRecords.toggleFavorite;
  setUserFavoriteValue = this.#sql.usedRecords.setUserFavoriteValue;
  updateAccessDatesForRecentItems = this.#sql.usedRecords.updateAccessDatesForRecentItems;
  getObjectsUsingPrimaryKeys = this.#sql.usedRecords.getObjectsUsingPrimaryKeys;
  getObjectsUsingObjectTypeAndPrimaryKeys = this.#sql.usedRecords.getObjectsUsingObjectTypeAndPrimaryKeys;
  addElasticObject = this.#sql.usedRecords.addElasticObject;

  addNotification = this.#sql.notifications.addNotification;
  deleteNotifications = this.#sql.notifications.deleteNotifications;
  deleteExpiredNotifications = this.#sql.notifications.deleteExpiredNotifications;
  getAllNotifications = this.#sql.notifications.getAllNotifications;
  getFiredNotifications = this.#sql.notifications.getFiredNotifications;
  getAllPushNotifications = this.#sql.notifications.getAllPushNotifications;
  lookupNotifications = this.#sql.notifications.lookupNotifications;
  updateNotificationData = this.#sql.notifications.updateNotificationData;

  insertNativeAppointments = this.#sql.calendar.insertNativeAppointments;
  getAppointmentsBySyncState = this.#sql.calendar.getAppointmentsBySyncState;
  updateAppointmentObjectId = this.#sql.calendar.updateAppointmentObjectId;
  updateAppointment = this.#sql.calendar.updateAppointment;

  getAttachmentsByUrlId = this.#sql.attachments.getAttachmentsByUrlId;
  getAttachment = this.#sql.attachments.getAttachment;
  getAttachmentsByType = this.#sql.attachments.getAttachmentsByType;
  addAttachment = this.#sql.attachments.addAttachment;
  deleteAttachmentsByIds = this.#sql.attachments.deleteAttachmentsByIds;

  insertActions = this.#sql.actions.insertActions;
  updateAction = this.#sql.actions.updateAction;
  getActions = this.#sql.actions.getActions;

  addTransactionLog = this.#sql.log.addTransactionLog;
  getTransactionLog = this.#sql.log.getTransactionLog;
  getAllTransaxtionLogs = this.#sql.log.getAllTransaxtionLogs;
  clearOldTransactionLogs = this.#sql.log.clearOldTransactionLogs;

  clearTypes = this.#sql.clearing.clearTypes;
  clearOldUrls = this.#sql.clearing.clearOldUrls;
  clearIndices = this.#sql.clearing.clearIndices;
  dropAllTables = this.#sql.clearing.dropAllTables;
  discardParkedWrites = this.#sql.clearing.discardParkedWrites;
  clearAllTables = this.#sql.clearing.clearAllTables;
  claim = this.#sql.clearing.claim;
  flushLOVData = this.#sql.clearing.flushLOVData;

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
}
