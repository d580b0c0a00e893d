export {
  getRowAfterSync,
  updateListAfterSync,
  updateRelatedObjectDataforMM,
} from './afterSync.ts';
export { setMessageToBot } from './assistantHandover.ts';
export { setAvatarForField, setAvatarsForList } from './avatars.ts';
export {
  populateLumafactIntoListTemplate,
  populateLumafactTemplate,
  shapeLumafactData,
} from './companyNews.ts';
export { isDrilldownDisabledForChildRecord, isFieldSetToBeRendered } from './conditions.ts';
export { getContextualActionsToBeRendered, getCreateEnabledForChild, isRowUpdatable } from './contextualActions.ts';
export { isDoNotCallEnabled, isDoNotEmailEnabled } from './doNotContact.ts';
export { populateRowDataIntoDetailTemplates } from './fillDetail.ts';
export { populateRowDataIntoEditTemplates } from './fillForm.ts';
export { populateRowDataIntoListTemplate } from './fillList.ts';
export { populateRowDataIntoSearchTemplate } from './fillSearch.ts';
export {
  findItemIndexUsingKey,
  findItemTypeForField,
  findItemUsingKey,
  findRowUsingKey,
  getLovFields,
  getLovFieldsForSummary,
} from './findItems.ts';
export { getFormattedItemValue } from './formatValue.ts';
export { getFilteredRecommendations, populateRecommendationIntoListTemplate } from './recommendations.ts';
export {
  populateLovDataIntoDetailTemplate,
  populateLovDataIntoEditTemplate,
  populateLovDataIntoListTemplate,
} from './refreshLovs.ts';
export { getFilteredSalesSuggestions, populateSalesSuggestionsIntoListTemplate } from './salesSuggestions.ts';
export { getCollectionOfRows, handleStateUpdate } from './storeSlice.ts';
export { getSuggestionCardTitle, getSuggestionReason } from './suggestionTexts.ts';
export { updateSyncStatusForDetail, updateSyncStatusForList } from './syncStatus.ts';
