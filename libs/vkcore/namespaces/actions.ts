export { fetchAddressGeographies, resetAddressGeographies } from '../data/actions/addresses.ts';
export {
  commitAttachments,
  commitAttachmentsError,
  commitAttachmentsLoading,
  commitAttachmentsReset,
  commitAttachmentsSuccess,
  getAttachmentsProvider,
} from '../data/actions/attachments/commitAttachments.ts';
export { fetchAttachment } from '../data/actions/attachments/fetchAttachment.ts';
export { uploadAttachment, uploadAttachmentBlob } from '../data/actions/attachments/uploadAttachment.ts';
export {
  fetchAvatar,
  fetchAvatarList,
  fetchAvatarListError,
  fetchAvatarListLoading,
  fetchAvatarListSuccess,
} from '../data/actions/avatars.ts';
export { deleteBotMessage } from '../data/actions/chatHistory.ts';
export { fetchLumafact } from '../data/actions/companyNews.ts';
export {
  urlDownload,
  urlDownloadError,
  urlDownloadLoading,
  urlDownloadSuccess,
} from '../data/actions/downloads/urlDownload.ts';
export { type FeedRequest, fetchFeedsHistoryRemote, fetchFeedsTodoRemote } from '../data/actions/feeds.ts';
export { fetchCalendarInRange } from '../data/actions/lists/fetchCalendarInRange.ts';
export { fetchDcl, fetchNextDcl } from '../data/actions/lists/fetchDcl.ts';
export { fetchHomePageCard, fetchHomePageCardDataSuccess } from '../data/actions/lists/fetchHomePageCard.ts';
export { fetchNext } from '../data/actions/lists/fetchNext.ts';
export {
  fetchElasticObjectsRemote,
  fetchObjects,
  fetchObjectsRemote,
  fetchRecords as fetch,
} from '../data/actions/lists/fetchObjects.ts';
export {
  fetchObjectsError,
  fetchObjectsLoading,
  fetchObjectsRemoteError,
  fetchObjectsRemoteLoading,
  fetchObjectsRemoteSuccess,
  fetchObjectsSuccess,
} from '../data/actions/lists/listActions.ts';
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
} from '../data/actions/lists/ownLists.ts';
export { fetchChildLov, fetchLovChildRemote, refreshLov } from '../data/actions/lov/dependentLovs.ts';
export { fetchLov, fetchLovRemote, refreshParentLov } from '../data/actions/lov/fetchLov.ts';
export { fetchLovError, fetchLovLoading, fetchLovSuccess } from '../data/actions/lov/lovActions.ts';
export { fetchNotifications, receivedNotification } from '../data/actions/notifications.ts';
export {
  onPageEvent,
  onPageEventError,
  onPageEventLoading,
  onPageEventReset,
  onPageEventSuccess,
} from '../data/actions/pageEvents.ts';
export {
  fetchUserPreferenceError,
  fetchUserPreferenceSuccess,
  getUserPreference,
  storeUserPreference,
  storeUserPreferenceError,
  storeUserPreferenceSuccess,
} from '../data/actions/preferences.ts';
export {
  deletePTQTransactions,
  processPendingTransactionQ,
  retryPTQTransactions,
  updatePTQProcessed,
} from '../data/actions/queue.ts';
export {
  fetchDetailError,
  fetchDetailLoading,
  fetchDetailRemoteError,
  fetchDetailRemoteLoading,
  fetchDetailRemoteSuccess,
  fetchDetailSuccess,
} from '../data/actions/records/detailActions.ts';
export { fetchDetail, fetchDetailRemote } from '../data/actions/records/fetchDetail.ts';
export {
  fetchDuplicates,
  fetchDuplicatesRemoteError,
  fetchDuplicatesRemoteLoading,
  fetchDuplicatesRemoteSuccess,
} from '../data/actions/records/fetchDuplicates.ts';
export { fetchRecommendation } from '../data/actions/records/fetchRecommendation.ts';
export { fetchNextRelated, fetchNextRelatedRemote, fetchRelatedObjects } from '../data/actions/records/fetchRelated.ts';
export { fetchSuggestions } from '../data/actions/records/fetchSuggestions.ts';
export {
  fetchNextRelatedError,
  fetchNextRelatedLoading,
  fetchNextRelatedRemoteError,
  fetchNextRelatedRemoteLoading,
  fetchNextRelatedRemoteSuccess,
  fetchNextRelatedSuccess,
  fetchRelatedObjectsSuccess,
} from '../data/actions/records/relatedActions.ts';
export {
  simpleFetchDirect,
  simpleFetchRemote,
  simpleFetchRemoteError,
  simpleFetchRemoteLoading,
  simpleFetchRemoteSuccess,
  simpleFetchReset,
} from '../data/actions/records/simpleFetch.ts';
export { submitRecommendationFeedback } from '../data/actions/records/submitRecommendationFeedback.ts';
export { fetchBIReport } from '../data/actions/reports.ts';
export type { RouteDef } from '../data/actions/requests/routeDef.ts';
export { aggregationSummary } from '../data/actions/search/aggregationSummary.ts';
export {
  elasticEntitiesError,
  elasticEntitiesLoading,
  elasticEntitiesReset,
  elasticEntitiesSuccess,
  fetchEntities,
} from '../data/actions/search/entities.ts';
export { fetchSSReport } from '../data/actions/search/fetchSSReport.ts';
export { recentSearchObjects } from '../data/actions/search/recentSearchObjects.ts';
export { fetchSavedSearches } from '../data/actions/search/savedSearches.ts';
export { searchObjectsSuccess } from '../data/actions/search/searchActions.ts';
export { type SearchOptions, searchObjects } from '../data/actions/search/searchObjects.ts';
export { checkForLogSync, logObjectUsage, logRecentItem, logUserAction } from '../data/actions/usage.ts';
export { addNewChildRow, commitChildRow } from '../data/actions/writes/childRows.ts';
export { type CommitRequest, commitRow } from '../data/actions/writes/commitRow.ts';
export { commitRows } from '../data/actions/writes/commitRows.ts';
export { deleteRow } from '../data/actions/writes/deleteRow.ts';
export { fetchNewRow } from '../data/actions/writes/fetchNewRow.ts';
export { invokeCustomMethod } from '../data/actions/writes/invokeCustomMethod.ts';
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
} from '../data/actions/writes/rowActions.ts';
export { changeShownRows } from '../data/actions/writes/shownRows.ts';
export { toggleFavorite, toggleFavoriteRemote } from '../data/actions/writes/toggleFavorite.ts';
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
export {
  traversalEntityError,
  traversalEntityLoading,
  traversalEntitySuccess,
} from '../state/actions/traversal.ts';
