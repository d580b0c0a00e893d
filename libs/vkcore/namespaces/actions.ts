export { fetchAddressGeographies, resetAddressGeographies } from '../actions/addresses.ts';
export {
  commitAttachments,
  commitAttachmentsError,
  commitAttachmentsLoading,
  commitAttachmentsReset,
  commitAttachmentsSuccess,
  getAttachmentsProvider,
} from '../actions/attachments/commitAttachments.ts';
export { fetchAttachment } from '../actions/attachments/fetchAttachment.ts';
export { uploadAttachment, uploadAttachmentBlob } from '../actions/attachments/uploadAttachment.ts';
export {
  fetchAvatar,
  fetchAvatarList,
  fetchAvatarListError,
  fetchAvatarListLoading,
  fetchAvatarListSuccess,
} from '../actions/avatars.ts';
export { deleteBotMessage } from '../actions/chatHistory.ts';
export { fetchLumafact } from '../actions/companyNews.ts';
export {
  urlDownload,
  urlDownloadError,
  urlDownloadLoading,
  urlDownloadSuccess,
} from '../actions/downloads/urlDownload.ts';
export { type FeedRequest, fetchFeedsHistoryRemote, fetchFeedsTodoRemote } from '../actions/feeds.ts';
export { fetchCalendarInRange } from '../actions/lists/fetchCalendarInRange.ts';
export { fetchDcl, fetchNextDcl } from '../actions/lists/fetchDcl.ts';
export { fetchHomePageCard, fetchHomePageCardDataSuccess } from '../actions/lists/fetchHomePageCard.ts';
export { fetchNext } from '../actions/lists/fetchNext.ts';
export {
  fetchElasticObjectsRemote,
  fetchObjects,
  fetchObjectsRemote,
  fetchRecords as fetch,
} from '../actions/lists/fetchObjects.ts';
export {
  fetchObjectsError,
  fetchObjectsLoading,
  fetchObjectsRemoteError,
  fetchObjectsRemoteLoading,
  fetchObjectsRemoteSuccess,
  fetchObjectsSuccess,
} from '../actions/lists/listActions.ts';
export {
  fetchFavorites,
  fetchFavoritesError,
  fetchFavoritesLoading,
  fetchFavoritesSuccess,
  fetchRecents,
  fetchRecentsError,
  fetchRecentsLoading,
  fetchRecentsSuccess,
  fetchShareList,
  fetchShareListError,
  fetchShareListLoading,
  fetchShareListSuccess,
  fetchUserMarkedFavorites,
  getSmartAccessDP,
} from '../actions/lists/ownLists.ts';
export { fetchChildLov, fetchLovChildRemote, refreshLov } from '../actions/lov/dependentLovs.ts';
export { fetchLov, fetchLovRemote, refreshParentLov } from '../actions/lov/fetchLov.ts';
export { fetchLovError, fetchLovLoading, fetchLovSuccess } from '../actions/lov/lovActions.ts';
export { LovPrefetcher } from '../actions/lov/lovPrefetcher.ts';
export { fetchNotifications, receivedNotification } from '../actions/notifications.ts';
export {
  onPageEvent,
  onPageEventError,
  onPageEventLoading,
  onPageEventReset,
  onPageEventSuccess,
} from '../actions/pageEvents.ts';
export {
  fetchUserPreferenceError,
  fetchUserPreferenceSuccess,
  getUserPreference,
  storeUserPreference,
  storeUserPreferenceError,
  storeUserPreferenceSuccess,
} from '../actions/preferences.ts';
export {
  deleteAllPTQTransactions,
  deletePTQTransactions,
  discardConflicts,
  processPendingTransactionQ,
  retryPTQTransactions,
  updatePTQProcessed,
} from '../actions/queue.ts';
export {
  fetchDetailError,
  fetchDetailLoading,
  fetchDetailRemoteError,
  fetchDetailRemoteLoading,
  fetchDetailRemoteSuccess,
  fetchDetailSuccess,
} from '../actions/records/detailActions.ts';
export { fetchDetail, fetchDetailRemote } from '../actions/records/fetchDetail.ts';
export {
  fetchDuplicates,
  fetchDuplicatesRemoteError,
  fetchDuplicatesRemoteLoading,
  fetchDuplicatesRemoteSuccess,
} from '../actions/records/fetchDuplicates.ts';
export { fetchRecommendation } from '../actions/records/fetchRecommendation.ts';
export { fetchNextRelated, fetchNextRelatedRemote, fetchRelatedObjects } from '../actions/records/fetchRelated.ts';
export { fetchSuggestions } from '../actions/records/fetchSuggestions.ts';
export {
  fetchNextRelatedError,
  fetchNextRelatedLoading,
  fetchNextRelatedRemoteError,
  fetchNextRelatedRemoteLoading,
  fetchNextRelatedRemoteSuccess,
  fetchNextRelatedSuccess,
  fetchRelatedObjectsSuccess,
} from '../actions/records/relatedActions.ts';
export {
  simpleFetchDirect,
  simpleFetchRemote,
  simpleFetchRemoteError,
  simpleFetchRemoteLoading,
  simpleFetchRemoteSuccess,
  simpleFetchReset,
} from '../actions/records/simpleFetch.ts';
export { submitRecommendationFeedback } from '../actions/records/submitRecommendationFeedback.ts';
export { fetchBIReport } from '../actions/reports.ts';
export type { RouteDef } from '../actions/requests/routeDef.ts';
export { aggregationSummary } from '../actions/search/aggregationSummary.ts';
export {
  elasticEntitiesError,
  elasticEntitiesLoading,
  elasticEntitiesReset,
  elasticEntitiesSuccess,
  fetchEntities,
} from '../actions/search/entities.ts';
export { fetchSSReport } from '../actions/search/fetchSSReport.ts';
export { recentSearchObjects } from '../actions/search/recentSearchObjects.ts';
export { fetchSavedSearches } from '../actions/search/savedSearches.ts';
export { searchObjectsSuccess } from '../actions/search/searchActions.ts';
export { type SearchOptions, searchObjects } from '../actions/search/searchObjects.ts';
export { checkForLogSync, logObjectUsage, logRecentItem, logUserAction } from '../actions/usage.ts';
export { addNewChildRow, commitChildRow } from '../actions/writes/childRows.ts';
export { type CommitRequest, commitRow } from '../actions/writes/commitRow.ts';
export { commitRows } from '../actions/writes/commitRows.ts';
export { deleteRow } from '../actions/writes/deleteRow.ts';
export { fetchNewRow } from '../actions/writes/fetchNewRow.ts';
export { invokeCustomMethod } from '../actions/writes/invokeCustomMethod.ts';
export {
  commitError,
  commitLoading,
  commitSuccess,
  rowError,
  rowLoading,
  rowSuccess,
  toggleFavoriteError,
  toggleFavoriteLoading,
  toggleFavoriteSuccess,
} from '../actions/writes/rowActions.ts';
export { changeShownRows } from '../actions/writes/shownRows.ts';
export { toggleFavorite, toggleFavoriteRemote } from '../actions/writes/toggleFavorite.ts';
export { copiesRecord, isMethodDone, isMethodOffered } from '../data/replay/hooks.ts';
export { reportScriptFailure } from '../data/scripts.ts';
export { writeReasons } from '../data/updaters/writeReasons.ts';
export { reportOverruled } from '../data/writes/logRecord.ts';
export { askToOverwrite } from '../data/writes/overwritePrompt.ts';
export { fieldValueChange } from '../scripting/events/fieldValueChange.ts';
export {
  actionUpdateDisableAction,
  fieldUpdateChildRowAdded,
  fieldUpdateChildRowDeleted,
  fieldUpdateDisplayType,
  fieldUpdateMandatory,
  fieldUpdateReset,
  fieldUpdateUpdatable,
  fieldUpdateValue,
  fieldUpdateVisible,
  fieldValueChangeError,
  fieldValueChangeProcessing,
  fieldValueChangeReset,
  fieldValueChangeSuccess,
  resetScriptOutcome,
  resetScriptState,
  updateScriptOutcome,
} from '../scripting/events/scriptActions.ts';
export {
  appDefStatusUpdate,
  appSettingsStatusUpdate,
  demoModeStateUpdate,
  networkStateUpdate,
  releaseReads,
  resetObjectState,
  serverReachableStateUpdate,
} from '../state/actions/common.ts';
export { scanOcrProcess } from '../state/actions/scan.ts';
export {
  traversalEntityError,
  traversalEntityLoading,
  traversalEntitySuccess,
} from '../state/actions/traversal.ts';
