/** Functions that the application imports as `Utility`. Each is declared in the folder that it belongs to. */
export { getHalcyneEndpoint, setHalcyneEndpoint } from '../connection/halcyneEndpoint.ts';
export { mergeRowsWithFavoriteFlag } from '../data/local/favoriteFlags.ts';
export { isInDemoMode, isRemoteFetchEnabled } from '../definition/demoMode.ts';
export {
  isAppointmentLocalNotificiationEnabled,
  isBotEnabled,
  isCpqSettingsActive,
  isFavoritesEnabled,
  isLumafactFeatureActive,
  isNewRecommendationEnabled,
  isNextBestActionsEnabled,
  isNotificationFeatureActive,
  isRecommendationFeatureActive,
  isRecommendationObjectEnabled,
  isSalesInsightsEnabled,
  isSalesSuggestionsEnabled,
  isScriptEnabled,
  isToastBannerFeatureActive,
  isUserRegionEnabled,
  isUserRoleEnabled,
} from '../definition/featureSwitches.ts';
export { getGlobalSearchEnabledFeatures, getGlobalSearchEnabledResources } from '../definition/globalSearch.ts';
export { getGraphQLPrefixURL, initGraphqlProperties, useGQL } from '../definition/graphQL.ts';
export { isHalcyneAvailable } from '../definition/halcyneAvailability.ts';
export { getVKMUseInternalConfig } from '../definition/internalConfig.ts';
export {
  isDeferredWriteEnabled,
  isOfflineReadEnabled,
  isOfflineWriteEnabled,
  useDocumentStoreForCache,
} from '../definition/offlineSwitches.ts';
export {
  getM2MQueryParams,
  getMappedQueryParams,
  getPrimaryKeyValueFromRequest,
  getQueryParams,
  isAccountingCalendarSetUp,
  replaceParamsKey,
  updateQueryParamForClosePeriod,
  useBCRestFetchSource,
} from '../definition/requestQueries.ts';
export {
  getActiveResources,
  getActivityFunctionCodeForAlias,
  getAliasResourceName,
  getAllFeatureResources,
  getRealTypeActiveResources,
  getRealTypeOfResource,
  getResourceNameToUse,
  getTypeLibResourceNames,
} from '../definition/resourceNames.ts';
export {
  getEntitiesFetchedFlag,
  isElasticServerAvailable,
  setElasticServerAvailable,
  setElasticServerUnavailable,
  setEntitiesFetchedFlag,
} from '../definition/searchAvailability.ts';
export { getDetailQuery, getDetailShapeDef, getListQuery, getShapeDef } from '../definition/shapes.ts';
export { hasAccessPermission, userOwnsRow } from '../definition/user/recordRights.ts';
export { exitDemoMode } from '../demo/changeOver.ts';
export { getRequestChannelName, isOnDevice } from '../device/device.ts';
export { isOffline, isOnline } from '../device/deviceInfoProvider.ts';
export { extractServerErrorTextFromError } from '../errors/serverErrorText.ts';
export { isDCLCustomField, isVNYForecastType } from '../model/choiceFields.ts';
export { doesPayloadContainFavoriteAndLocalKey, getFavoriteFieldValueFromPayload } from '../model/favorites.ts';
export { compareEntityToResourceCriteria } from '../model/typeLibrary.ts';
export { decryptObject } from '../offline/documents/cipher.ts';
export { stopScanProcess } from '../scan/scanProcess.ts';
export { syncAndFlushAll } from '../security/endSession.ts';
export { getDeviceLocale, setChannelLocale } from '../security/userLocale.ts';
export { deleteUsageLogs } from '../usage/deleteUsageLogs.ts';
export {
  generateAttachmentFileLinkFromFilename,
  getFilenameFromAttachmentFileLink,
  isAttachmentFileLink,
} from '../util/attachmentLinks.ts';
export {
  addCreatedFieldToChanges,
  addDeletedFieldToChanges,
  addUpdatedFieldToChanges,
  changesContainLocalKey,
  removeMatchingAttributesFromChanges,
} from '../util/changes.ts';
export { calculateDateReplacement, getCurrentMonth, getTimestamp } from '../util/dates.ts';
export { getEcid } from '../util/ecid.ts';
export { hashUrl } from '../util/hashes.ts';
export { generateUID } from '../util/ids.ts';
export { resizeImage } from '../util/image.ts';
export { decodeJSON } from '../util/json.ts';
export { getPrimaryKeyFromLocalPrimaryKey, getPrimaryKeyFromObjectId, isLocalPrimaryKey } from '../util/keys.ts';
export { getMappedUserLocale } from '../util/languageCodeMapper.ts';
export { mergeData, removeMatchingAttributeFromExistingData } from '../util/merge.ts';
export { findSelfLinkFromRow, getEtagHash } from '../util/recordContext.ts';
export { setCurrentTimeToFlag, shouldRefreshOrSync } from '../util/refreshTimes.ts';
export { getUserLocale } from '../util/userLocale.ts';
